#include "net/wire/signature.hpp"

#include <algorithm>

#include "base/codec/digest.hpp"
#include "base/value/convert.hpp"
#include "common/settings/secret_words.hpp"

namespace {
bool isCapital(char c) {
    return c >= 'A' && c <= 'Z';
}
// Its place among all characters, whatever its case.
int rank(char c) {
    if (isCapital(c)) c = static_cast<char>(c - 'A' + 'a');
    int group = c == '_' ? 1 : c >= '0' && c <= '9' ? 2 : c >= 'a' && c <= 'z' ? 3 : 0;
    return group * 256 + static_cast<unsigned char>(c);
}
}  // namespace

bool Signature::goesBefore(std::string_view a, std::string_view b) {
    size_t common = std::min(a.size(), b.size());
    for (size_t i = 0; i < common; ++i)
        if (rank(a[i]) != rank(b[i])) return rank(a[i]) < rank(b[i]);
    if (a.size() != b.size()) return a.size() < b.size();
    for (size_t i = 0; i < common; ++i)
        if (a[i] != b[i]) return isCapital(b[i]);
    return false;
}

std::string Signature::make(const Map& fields) {
    std::vector<const Map::Entry*> order;
    for (const Map::Entry& field : fields)
        if (field.key != "sig" && field.key != "raw") order.push_back(&field);
    std::sort(order.begin(), order.end(), [](auto* a, auto* b) { return goesBefore(a->key, b->key); });

    std::string text;
    for (const Map::Entry* field : order) (text += field->key.view()) += Convert::text(field->value).view();
    std::string inner = Digest::md5(text.append(Config::SignatureSuffix));
    return Digest::md5(std::string(Config::SignaturePrefix) + inner).substr(0, 8);
}
