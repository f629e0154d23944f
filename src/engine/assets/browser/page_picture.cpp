#include "engine/assets/browser/page_picture.hpp"

#include "engine/assets/picture.hpp"
#include "engine/assets/pixel_file.hpp"

std::string packPagePicture(const uint8_t* pixels, int width, int height) {
    Picture picture(width, height);
    std::copy_n(pixels, picture.bytes.size(), picture.bytes.data());
    picture.premultiply();
    PixelFile::Pixels page(width, height, 4);
    std::copy_n(picture.bytes.data(), page.size(), page.bytes.get());
    return PixelFile::encode(page);
}
