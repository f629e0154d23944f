/*
 * Translates between the server's notation and the game's own values: number lists, row keys,
 * colours and packed texts. Colours that cannot be read become white, while a bad number in a list
 * throws. CompressString and DecompressString mirror each other step by step, so a change to one
 * needs the same change in the other.
 */
#include "common/base/conversions.hpp"

#include "base/codec/bytes.hpp"
#include "base/codec/gzip.hpp"
#include "base/text/strings.hpp"
#include "base/text/utf8.hpp"
#include "data/live/row_set.hpp"

namespace {
// Each character of a text is one byte, and each byte one character.
std::string charactersToBytes(std::string_view text) {
    std::string bytes;
    // The cast keeps the low eight bits, so only characters up to U+00FF come through whole.
    for (char16_t unit : Utf8::toUtf16(text)) bytes += static_cast<char>(unit);
    return bytes;
}
std::string bytesToCharacters(std::string_view bytes) {
    std::string text;
    for (char byte : bytes) Utf8::append(text, static_cast<unsigned char>(byte));
    return text;
}
}  // namespace

std::vector<int32_t> Helpers::ConvertToIntList(const List& list) {
    std::vector<int32_t> numbers;
    for (const Value& item : list) numbers.push_back(ToInt32(item));
    return numbers;
}

Text Helpers::ParseRowKey(const List& parts) {
    return TabulonRowSet::toKey(parts);
}

std::string Helpers::colorToString(const Colour& colour) {
    std::string text = colour.html();
    // Seven characters are "#" and six digits, without alpha, so full opacity is added.
    return text.size() == 7 ? text + "FF" : text;
}

Colour Helpers::stringToColor(std::string_view text) {
    if (text.starts_with('#')) text.remove_prefix(1);
    if (text.size() == 6 || text.size() == 8)
        if (std::optional<Colour> colour = Colour::parse("#" + std::string(text))) return *colour;

    std::vector<std::string_view> pieces = Strings::split(text, ",");
    float parts[3];
    for (size_t i = 0; i < 3; ++i) {
        // "255,128,0" becomes 1, about 0.5 and 0. One missing or unreadable piece makes the whole
        // colour white; pieces after the third are ignored.
        std::optional<double> part = i < pieces.size() ? Convert::parseNumber(pieces[i]) : std::nullopt;
        if (!part) return Colour::white;
        parts[i] = static_cast<float>(*part / 255);
    }
    return {parts[0], parts[1], parts[2], 1};
}

std::string Helpers::CompressString(std::string_view text) {
    // The packed bytes are written as characters before Base64, so a byte from 0x80 up takes two:
    // gzip's second byte, 8B, goes in as C2 8B. Plain Base64 of the gzip data would not be
    // readable by DecompressString.
    return Bytes::toBase64(bytesToCharacters(Gzip::pack(charactersToBytes(text))));
}

std::optional<std::string> Helpers::DecompressString(std::string_view text) {
    constexpr size_t longest = 1 << 20;  // no player has as much, but a few bytes can unpack to gigabytes
    std::optional<std::string> characters = Bytes::fromBase64(text);
    if (!characters) return {};
    std::optional<std::string> bytes = Gzip::unpack(charactersToBytes(*characters), longest);
    if (!bytes) return {};
    return bytesToCharacters(*bytes);
}
