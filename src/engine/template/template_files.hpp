#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Where the game's templates lie. Each feature keeps its own in a folder, which is no part of their paths:
// "templates/clubs/modal/modalClub.json" is "modal/modalClub". A path that two features take is an error line.
namespace TemplateFiles {
std::optional<std::string> read(std::string_view path);
// The paths of all features that begin so, in their order: "dev/". "" gives all.
std::vector<std::string> paths(std::string_view beginning = {});
}  // namespace TemplateFiles
