#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "base/life/event.hpp"
#include "base/value/value.hpp"
#include "engine/draw/sprite.hpp"

class SoundClip;
class Template;

// Content that is fetched when it is needed: packs, pictures from the web.
namespace Fetched {
// Those that the table "asset_bundles" has for a language. Calls back when all have ended, whether they can be had or
// not: nobody waits for ever for a picture with words on it.
void loadLanguagePacks(const Text& code, Action callback);
// By its name. Nobody is called when the pack cannot be had.
void loadBundle(const Text& name, std::function<void()> callback);
void loadBundles(std::vector<Text> names, Action callback);  // one after the other
bool bundleExists(const Text& name);
std::shared_ptr<const Template> templateFrom(const Text& bundle, const Text& path);
SpritePtr pictureFrom(const Text& bundle, const Text& path);  // none when the pack lacks it
std::optional<std::string> fileFrom(const Text& bundle, const Text& path, std::string_view type);
std::shared_ptr<SoundClip> clipFrom(const Text& bundle, const Text& path);  // the voices came with the game
// Both are kept on the device for a week.
void loadRemotePicture(const Text& address, std::function<void(SpritePtr)> callback);
// An address, a path on the game's server, or the id of a setting that holds one.
void loadRemoteClip(const Text& address, std::function<void(std::shared_ptr<SoundClip>)> callback);
}  // namespace Fetched
