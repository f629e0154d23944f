#pragma once

#include <string_view>

class Object;

// Finds what tutorials and tables point at in the scene. None when it is not there, or not active.
namespace Helpers {
// "name" or "name/child"      that, wherever it stands
// "?/name/child"              the same
// "@name/2/child"             step by step, also to what is not active; a number is the child's place, from 0
Object* findByPath(std::string_view path);

// By a name or a path, or the first that exists of several: ["lobby", "bingo"] as JSON.
Object* FindByName(std::string_view name);
}  // namespace Helpers
