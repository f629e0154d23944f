#include "common/base/versions.hpp"

#include <array>

#include "base/life/guard.hpp"
#include "base/text/strings.hpp"
#include "base/value/convert.hpp"

namespace {
std::optional<std::array<int64_t, 3>> parse(std::string_view version) {
    std::array<int64_t, 3> parts{};
    size_t at = 0;
    for (std::string_view piece : Strings::split(version, ".")) {
        std::optional<int64_t> number = Convert::parseInteger(piece);
        if (!number) return {};
        if (at < parts.size()) parts[at++] = *number;
    }
    return parts;
}
}  // namespace

Helpers::VersionComparison Helpers::CompareVersions(std::string_view version1, std::string_view version2) {
    auto a = parse(version1), b = parse(version2);
    if (!a || !b) throw GameError("\"" + std::string(a ? version2 : version1) + "\" is no version");
    return *a < *b ? VersionComparison::Older : *a > *b ? VersionComparison::Newer : VersionComparison::Equal;
}

bool Helpers::IsAtLeastVersion(std::string_view version) {
    auto wanted = parse(version);
    return wanted && *wanted <= *parse(Version());
}
