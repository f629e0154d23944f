#include "net/wire/secrets.hpp"

#include <algorithm>
#include <array>

namespace {
constexpr std::array<std::string_view, 8> names{"auth",     "authKey",  "foreignAuth", "payload",
                                                "chat_key", "passcode", "password",    "token"};

// Where the value begins that belongs to the name ending here, or the end of the text when it was none. JSON in a text
// of other JSON has "\" before its quotes.
size_t valueAfter(std::string_view text, size_t nameEnd) {
    size_t colon = text.find_first_not_of("\\\" \t\r\n", nameEnd);
    if (colon == text.npos || text[colon] != ':') return text.size();
    return std::min(text.find_first_not_of(" \t\r\n", colon + 1), text.size());
}

// At the quote that closes the value: it has no more "\" before it than the one that opens it.
size_t valueEnd(std::string_view text, size_t begin) {
    size_t open = text.find_first_not_of('\\', begin);
    if (open == text.npos || text[open] != '"') return std::min(text.find_first_of(",}]", begin), text.size());
    for (size_t close = text.find('"', open + 1); close != text.npos; close = text.find('"', close + 1))
        if (close - text.find_last_not_of('\\', close - 1) - 1 <= open - begin) return close;
    return text.size();
}
}  // namespace

bool Secrets::isSecret(std::string_view name) {
    return std::find(names.begin(), names.end(), name) != names.end();
}

std::string Secrets::hide(std::string_view text) {
    std::string shown;
    size_t at = 0;
    for (size_t quote = text.find('"'); quote != text.npos; quote = text.find('"', quote + 1)) {
        size_t nameEnd = text.find_first_of("\"\\", quote + 1);
        if (nameEnd == text.npos) break;
        if (!isSecret(text.substr(quote + 1, nameEnd - quote - 1))) continue;
        size_t value = valueAfter(text, nameEnd);
        if (value == text.size()) continue;
        (shown += text.substr(at, value - at)) += "\"";
        at = quote = valueEnd(text, value);
        if (at == text.size()) break;
    }
    return shown += text.substr(at);
}
