#pragma once

#include <functional>

#include "base/value/value.hpp"
#include "engine/draw/sprite.hpp"

class Template;

// What the helpers need of content that is fetched, and of the player's club.
namespace elsewhere {
Text allianceName();  // of the player's club

void loadLanguagePacks(const Text& code, std::function<void()> callback);
// By its name. Nobody is called when the pack cannot be had.
void loadBundle(const Text& name, std::function<void()> callback);
bool bundleExists(const Text& name);
std::shared_ptr<const Template> templateFrom(const Text& bundle, const Text& path);
SpritePtr pictureFrom(const Text& bundle, const Text& path);  // none when the pack lacks it
void loadRemotePicture(const Text& address, std::function<void(SpritePtr)> callback);
}  // namespace elsewhere
