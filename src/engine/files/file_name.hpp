#pragma once

#include <string_view>

// File names come from tables, packs and servers. One that is safe stays inside the folder it is used in.
namespace FileName {
// Relative, with "/" between its parts, none of them "." or "..", and nothing that a file system reads otherwise.
bool safe(std::string_view name);

// "chests/gold.json": stem "gold", type "json".
std::string_view stem(std::string_view name);
std::string_view type(std::string_view name);
}  // namespace FileName
