#pragma once

#include "base/value/convert.hpp"

// What travels beside the form of a post, unsigned, so that a lost reply does no harm. A server may ignore both.
namespace PostHeaders {
// A post's own, and the same over all its attempts: a key that comes again gets the first reply, and nothing is done.
// It begins with the server's second in which the game asked, "1800000000-…": who was in time then is not late.
inline constexpr const char* key = "Idempotency-Key";
// The "change" of the last reply that the game has taken in: the rows that changed since are those it lacks.
inline constexpr const char* knownChange = "Known-Change";

inline std::optional<int64_t> askedAt(std::string_view postKey) {
    size_t end = postKey.find('-');
    return end == postKey.npos ? std::nullopt : Convert::parseInteger(postKey.substr(0, end));
}
}  // namespace PostHeaders
