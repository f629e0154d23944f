#pragma once

#include <functional>
#include <memory>

#include "base/value/text.hpp"
#include "common/remote/device_copy.hpp"

class SoundClip;

// Music by web address, by a path on the game's server, or by the id of a setting that holds an address. All who ask
// for a clip share its download. When it cannot be had nobody is called, and the next request tries again.
namespace RemoteAudioLoader {
void LoadClip(std::function<void(std::shared_ptr<SoundClip>)> callback, const Text& path, DiskCache disk = {});
}
