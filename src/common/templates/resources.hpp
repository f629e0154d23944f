#pragma once

#include <string_view>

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
}  // namespace Helpers
