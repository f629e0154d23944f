#include "server/commands/social/photos.hpp"

#include "base/codec/bytes.hpp"
#include "base/codec/digest.hpp"
#include "base/text/strings.hpp"
#include "engine/assets/picture.hpp"
#include "server/commands/command.hpp"

namespace {
// It is written anew, so that others get its pixels and nothing else. Its address changes with it.
void uploadPhoto(CommandCall& call) {
    constexpr int shorterSide = 256, longerSide = 4096;
    call.need(call.me().personal()->getInt("ban_profile_pic") <= 0);
    std::optional<Picture> photo = Picture::decode(call.text("avatar"), "an uploaded photo");
    call.need(photo && std::min(photo->width, photo->height) <= shorterSide &&
              std::max(photo->width, photo->height) <= longerSide);

    std::string png = photo->png(), path = "avatars/" + call.me().id().string() + "/" + Digest::md5(png) + ".png";
    call.store.objects.save({"photo", call.me().id().string()},
                            {"photos", "", Json::write(Map{{"path", "/" + path}, {"png", Bytes::toBase64(png)}})});
    constexpr int chosen = 2;  // no account's picture replaces it
    call.me().defaultRow()->set("image", path);
    call.me().defaultRow()->set("image_method", chosen);
}
const Command avatarUpload("AvatarUpload", uploadPhoto);
}  // namespace

std::optional<std::string> findPhoto(StoredObjects& objects, std::string_view path) {
    if (!path.starts_with("/avatars/")) return std::nullopt;
    Value photo = objects.columns({"photo", std::string(Strings::split(path, "/")[2])}, "photos");
    return photo["path"].text() == path ? Bytes::fromBase64(photo["png"].text()) : std::nullopt;
}
