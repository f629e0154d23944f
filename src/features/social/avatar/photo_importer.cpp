#include "features/social/avatar/photo_importer.hpp"

#include "common/content/pictures.hpp"
#include "engine/files/files.hpp"
#include "engine/services/device/device.hpp"
#include "engine/services/device/photos.hpp"

namespace PhotoImporter {
void RequestPermission(std::function<void(Permission)> callback, PermissionType type) {
    PhotoService::askPermission(type == PermissionType::Write,
                                [callback](const Value& answer) { callback(GetPermission(answer.text())); });
}

// A device without photos says nothing, and would say it again however often it were asked.
Permission GetPermission(std::string_view answer) {
    return answer == "granted"     ? Permission::Granted
           : answer == "shouldAsk" ? Permission::ShouldAsk
                                   : Permission::Denied;
}

void GetImageFromGallery(std::function<void(const Text&)> callback, const Text& title) {
    PhotoService::pick(title, [callback](const Value& path) { callback(path.text()); });
}

std::optional<Picture> LoadImageAtPath(const Text& path) {
    std::optional<std::string> bytes = Files::cache().read(path);
    return bytes ? Picture::decode(*bytes, path) : std::nullopt;
}

void OpenSettings() {
    DeviceService::openSettings();
}

std::optional<Picture> scaledForAvatar(const Picture& photo) {
    constexpr float shorterSide = 200, longestSide = 4096;
    if (std::min(photo.width, photo.height) < 1) return std::nullopt;
    float factor = shorterSide / static_cast<float>(std::min(photo.width, photo.height));
    float width = factor * static_cast<float>(photo.width), height = factor * static_cast<float>(photo.height);
    if (std::max(width, height) > longestSide) return std::nullopt;
    return Helpers::ResizeTexture(photo, static_cast<int>(width), static_cast<int>(height));
}
}  // namespace PhotoImporter
