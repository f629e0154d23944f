#pragma once

#include <functional>
#include <optional>

#include "base/value/text.hpp"
#include "engine/assets/picture.hpp"

// The way to the photos on the player's device.
namespace PhotoImporter {
enum class Permission { Denied, Granted, ShouldAsk };
enum class PermissionType { Read, Write };

void RequestPermission(std::function<void(Permission)> callback, PermissionType type);
Permission GetPermission(std::string_view answer);
void GetImageFromGallery(std::function<void(const Text& path)> callback, const Text& title);  // empty: he chose none
std::optional<Picture> LoadImageAtPath(const Text& path);  // none when it is no picture

inline bool CanOpenSettings() {
    return true;
}
void OpenSettings();

// As it is uploaded: its shorter side about 200 pixels. None when that would make the other one absurdly long.
std::optional<Picture> scaledForAvatar(const Picture& photo);
}  // namespace PhotoImporter
