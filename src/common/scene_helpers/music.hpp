#pragma once

#include "common/audio/playlist.hpp"

// Music of dialogs and scenes, which the screen's own takes over from again when they end.
namespace Helpers {
// Unless the player has switched music off.
void MusicStartNew(const PlaylistPtr& playlist);
void MusicStartNew(const Text& path);
// The open screen's own.
void MusicRestartMain();
}  // namespace Helpers
