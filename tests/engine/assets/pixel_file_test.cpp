#include "engine/assets/pixel_file.hpp"

#include <gtest/gtest.h>

#include <cstring>
#include <random>

namespace {
// Flat areas, gradients, repeated rows and noise: every code of the format turns up.
PixelFile::Pixels patchwork(int width, int height, int channels) {
    PixelFile::Pixels pixels(width, height, channels);
    std::mt19937 random(7);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            for (int c = 0; c < channels; ++c) {
                int kind = (x / 50 + y / 9) % 5;
                int value = kind == 0   ? 0
                            : kind == 1 ? x * (c + 1) + y
                            : kind == 2 ? x * x / 3 + c
                            : kind == 3 ? static_cast<int>(random() % 256)
                                        : static_cast<int>(random() % 6) * (3 + c);
                pixels.at(x, y)[c] = static_cast<uint8_t>(value);
            }
    return pixels;
}
}  // namespace

TEST(PixelFile, KeepsEveryPixel) {
    for (int channels : {4, 1})
        for (auto [width, height] : {std::pair{701, 93}, {1, 1}, {3, 40}}) {
            PixelFile::Pixels before = patchwork(width, height, channels);
            PixelFile::Pixels after = PixelFile::decode(PixelFile::encode(before));
            ASSERT_TRUE(after.bytes) << width << " x " << height << " x " << channels;
            ASSERT_EQ(after.size(), before.size());
            EXPECT_EQ(std::memcmp(after.bytes.get(), before.bytes.get(), before.size()), 0);
        }
}

TEST(PixelFile, ShrinksWhatIsFlat) {
    PixelFile::Pixels page(512, 512, 4);
    std::memset(page.bytes.get(), 0, page.size());
    EXPECT_LT(PixelFile::encode(page).size(), page.size() / 300);
}

TEST(PixelFile, SurvivesBrokenFiles) {
    std::mt19937 random(3);
    for (int channels : {4, 1}) {
        std::string whole = PixelFile::encode(patchwork(120, 40, channels));
        EXPECT_FALSE(PixelFile::decode("").bytes);
        EXPECT_FALSE(PixelFile::decode(whole.substr(0, whole.size() / 2)).bytes);
        for (int i = 0; i < 2000; ++i) {
            std::string broken = whole;
            for (int k = 0; k < 4; ++k) broken[12 + random() % (broken.size() - 12)] = static_cast<char>(random());
            PixelFile::decode(broken);  // the sanitizers watch
        }
    }
}
