#pragma once

#include "base/value/text.hpp"

// What dialogs need of the music and of the device.
namespace neighbours {
void startMusic(const Text& playlist);  // unless music is off
void restartScreenMusic();
bool isBigScreen();
}  // namespace neighbours
