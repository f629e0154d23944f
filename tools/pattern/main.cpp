/*
 * Loads a picture as four channels, multiplies its colours by their alpha and writes it as a page
 * of the same size.
 */
#include <stb/stb_image.h>

#include <iostream>

#include "engine/assets/pixel_file.hpp"
#include "tools/support/files.hpp"

// Packs a picture that repeats, without the edge that an atlas would put around it.
int main(int count, char** arguments) {
    if (count != 3) {
        std::cerr << "pattern PICTURE.png PAGE.pix\n";
        return 2;
    }
    int width = 0, height = 0, channels = 0;
    stbi_uc* read = stbi_load(arguments[1], &width, &height, &channels, 4);
    if (!read) {
        std::cerr << "pattern: cannot read " << arguments[1] << "\n";
        return 1;
    }
    PixelFile::Pixels page(width, height, 4);
    for (size_t i = 0; i < page.size(); ++i) {
        // Setting the two lowest bits leads to the alpha of the same pixel: byte 5 looks at byte
        // 7.
        int alpha = read[i | 3];
        // Adding 127 rounds to the nearest: 201 at alpha 128 gives (25728 + 127) / 255 = 101.
        // Alpha itself stays as it is.
        page.bytes[i] = static_cast<uint8_t>(i % 4 == 3 ? alpha : (read[i] * alpha + 127) / 255);
    }
    stbi_image_free(read);
    try {
        write(arguments[2], PixelFile::encode(page));
    } catch (const std::exception& error) {
        std::cerr << "pattern: " << error.what() << "\n";
        return 1;
    }
}
