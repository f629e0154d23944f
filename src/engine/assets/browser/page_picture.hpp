#pragma once

#include <cstdint>
#include <string>

// A picture that the page has decoded, as a file that Picture::decode reads. The pixels are red, green, blue and
// opacity, from the top down.
std::string packPagePicture(const uint8_t* pixels, int width, int height);
