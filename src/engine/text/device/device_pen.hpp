#pragma once

#include <cstdint>

// How each platform draws text with all the fonts that the device has: desktops by a library of the system, browsers by
// the page's canvas, whose scripts can only be called as C functions. Sizes are pixels.
extern "C" {
struct DeviceMeasures {
    float advance;      // of the pen
    float rise, depth;  // how far ink reaches above the baseline and below
};
// False when the device has no font for it.
bool measureText(const char* text, int em, DeviceMeasures* measures);
// In black, unless the characters have colours of their own; the pen begins at the given place of the clear picture.
// Pixels are red, green, blue and opacity.
void drawText(const char* text, int em, float x, float baseline, int width, int height, uint8_t* pixels);
}
