#include "tools/atlas/sheet.hpp"

#include <stb/stb_image_resize.h>
#include <stb/stb_image_write.h>
#include <stb/stb_truetype.h>

#include <algorithm>
#include <fstream>
#include <iterator>

namespace {
constexpr int cell = 132;
constexpr int columns = 14;
constexpr int letters = 13;  // height of the names

struct Canvas {
    PixelFile::Pixels pixels;

    Canvas(int width, int height) : pixels(width, height, 4) {
        const uint8_t panel[] = {0xF6, 0xE3, 0xBE, 0xFF};
        for (size_t i = 0; i < pixels.size(); ++i) pixels.bytes[i] = panel[i % 4];
    }

    void over(int x, int y, const float* colour) {  // premultiplied, 0 to 255
        if (x < 0 || y < 0 || x >= pixels.width || y >= pixels.height) return;
        uint8_t* to = pixels.at(x, y);
        for (int c = 0; c < 3; ++c)
            to[c] = static_cast<uint8_t>(std::min(255.f, colour[c] + to[c] * (1 - colour[3] / 255) + .5f));
    }
};

void place(Canvas& canvas, const Page& page, const PackedPicture& picture, int left, int top, double room) {
    double k = std::min(1.0, room / std::max(picture.w, picture.h));
    int w = std::max(1, static_cast<int>(picture.w * k)), h = std::max(1, static_cast<int>(picture.h * k));
    PixelFile::Pixels small(w, h, 4);
    stbir_resize_uint8_generic(page.pixels.at(picture.x, picture.y), picture.w, picture.h, page.pixels.width * 4,
                               small.bytes.get(), w, h, 0, 4, 3, STBIR_FLAG_ALPHA_PREMULTIPLIED, STBIR_EDGE_CLAMP,
                               STBIR_FILTER_DEFAULT, STBIR_COLORSPACE_LINEAR, nullptr);
    for (int y = 0; y < h; ++y)
        for (int x = 0; x < w; ++x) {
            const uint8_t* from = small.at(x, y);
            float colour[] = {float(from[0]), float(from[1]), float(from[2]), float(from[3])};
            canvas.over(left + (cell - w) / 2 + x, top + (static_cast<int>(room) - h) / 2 + y, colour);
        }
}

void write(Canvas& canvas, const stbtt_fontinfo& font, const std::string& text, int left, int base) {
    float scale = stbtt_ScaleForPixelHeight(&font, letters), x = static_cast<float>(left);
    for (char c : text) {
        int w, h, dx, dy, advance, bearing;
        unsigned char* bits = stbtt_GetCodepointBitmap(&font, 0, scale, c, &w, &h, &dx, &dy);
        for (int i = 0; i < w * h; ++i) {
            float a = bits[i], ink[] = {0x3A * a / 255, 0x21 * a / 255, 0x49 * a / 255, a};
            canvas.over(static_cast<int>(x) + dx + i % w, base + dy + i / w, ink);
        }
        stbtt_FreeBitmap(bits, nullptr);
        stbtt_GetCodepointHMetrics(&font, c, &advance, &bearing);
        x += static_cast<float>(advance) * scale;
    }
}
}  // namespace

void drawSheet(const std::string& file, const std::string& font, const std::vector<Page>& pages,
               const std::vector<PackedPicture>& pictures) {
    std::ifstream in(font, std::ios::binary);
    std::string bytes{std::istreambuf_iterator<char>(in), {}};
    stbtt_fontinfo face;
    bool named = !bytes.empty() && stbtt_InitFont(&face, reinterpret_cast<const unsigned char*>(bytes.data()), 0);

    int rows = (static_cast<int>(pictures.size()) + columns - 1) / columns;
    Canvas canvas(columns * cell, rows * cell);
    for (size_t i = 0; i < pictures.size(); ++i) {
        int left = static_cast<int>(i) % columns * cell, top = static_cast<int>(i) / columns * cell;
        place(canvas, pages[pictures[i].page], pictures[i], left, top + 4, cell - 28);
        std::string name = pictures[i].name.substr(pictures[i].name.find('/') + 1);
        if (named) write(canvas, face, name, left + 6, top + cell - 8);
    }
    stbi_write_png(file.c_str(), canvas.pixels.width, canvas.pixels.height, 4, canvas.pixels.bytes.get(), 0);
}
