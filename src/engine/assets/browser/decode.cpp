#include "base/log/log.hpp"
#include "engine/assets/picture.hpp"

// The page has decoded what came from outside, since only it does so later: see the network of a browser.
std::optional<Picture> Picture::decode(std::string_view file, std::string_view name) {
    Picture picture = unpack(file);
    if (!picture.empty()) return picture;
    Log::warning("picture " + std::string(name) + ": the browser could not read it");
    return std::nullopt;
}
