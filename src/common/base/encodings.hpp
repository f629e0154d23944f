#pragma once

#include "base/codec/bytes.hpp"
#include "base/codec/digest.hpp"
#include "base/value/json.hpp"

// The base's digests, Base64 and JSON, by the names that the game uses.
namespace Helpers {
inline std::string MD5(std::string_view text) {
    return Digest::md5(text);
}
inline std::string Base64Encode(std::string_view text) {
    return Bytes::toBase64(text);
}
inline std::optional<std::string> Base64Decode(std::string_view text) {
    return Bytes::fromBase64(text);
}

inline std::string jsonEncode(const Value& value) {
    return Json::write(value);
}
inline Value jsonDecode(std::string_view text) {  // none when it is no JSON
    return Json::read(text);
}
// What a map has under a key, or a list at an index; none when that is missing or of another kind.
template <class Key>
std::optional<Map> jsonDictionary(const Value& in, const Key& key) {
    const Value& found = in[key];
    return found.ifMap() ? std::optional(*found.ifMap()) : std::nullopt;
}
template <class Key>
std::optional<List> jsonArray(const Value& in, const Key& key) {
    const Value& found = in[key];
    return found.ifList() ? std::optional(*found.ifList()) : std::nullopt;
}
}  // namespace Helpers
