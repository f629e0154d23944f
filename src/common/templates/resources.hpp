#pragma once

#include <optional>
#include <string>
#include <string_view>

struct TemplateSource;

// What came with the game, by its path and kind: Template, Sprite, Material, MusicPlayListDefinition. It is read once
// and then kept. None when there is no such thing.
namespace Helpers {
template <class T>
auto ResourceLoad(std::string_view path) {
    if constexpr (requires { T::exists(path); })
        return T::exists(path) ? T::find(path) : nullptr;
    else
        return T::find(path);
}

// All in a folder and below it, in the order of their names.
template <class T>
auto ResourceLoadAll(std::string_view folder) {
    return T::findAll(folder);
}

// A file as it is, each time anew; also from a pack that has been loaded. `type` is its ending: "json".
std::optional<std::string> ResourceRead(const TemplateSource& source, std::string_view type);
}  // namespace Helpers
