#pragma once

#include "common/audio/playlist.hpp"

// Music of dialogs and scenes, which the screen's own takes over from again when they end.
namespace Helpers {
// Unless the player has switched music off.
void MusicStartNew(const PlaylistPtr& playlist);
void MusicStartNew(const Text& path);
// That of the newest dialog that is still open and has some, else the screen's own.
void MusicRestartMain();
}  // namespace Helpers
