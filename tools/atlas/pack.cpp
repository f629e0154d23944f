#include "tools/atlas/pack.hpp"

#include <stb/stb_rect_pack.h>

#include <algorithm>
#include <cstring>

namespace {
constexpr int widest = 4096, tallest = 2048;
constexpr int edge = 4;

// Keeps one empty pixel around the drawing where there is one: it smooths the outline of a turned picture.
void trim(PackedPicture& picture) {
    const PixelFile::Pixels& pixels = *picture.pixels;
    int left = pixels.width, top = pixels.height, right = 0, bottom = 0;
    if (picture.sliced) {
        left = top = 0;
        right = pixels.width, bottom = pixels.height;
    } else {
        for (int y = 0; y < pixels.height; ++y)
            for (int x = 0; x < pixels.width; ++x)
                if (pixels.at(x, y)[3] != 0) {
                    left = std::min(left, x), right = std::max(right, x + 1);
                    top = std::min(top, y), bottom = std::max(bottom, y + 1);
                }
    }
    picture.left = std::max(0, std::min(left, right) - 1);
    picture.top = std::max(0, std::min(top, bottom) - 1);
    picture.w = std::min(pixels.width, right + 1) - picture.left;
    picture.h = std::min(pixels.height, bottom + 1) - picture.top;
}

bool isOpaque(const PackedPicture& picture) {
    for (int y = picture.top; y < picture.top + picture.h; ++y)
        for (int x = picture.left; x < picture.left + picture.w; ++x)
            if (picture.pixels->at(x, y)[3] != 255) return false;
    return true;
}

// The part around its middle that nothing is seen through: it grows on each side in turn until none can.
std::array<int, 4> solidPart(const PackedPicture& picture) {
    auto opaque = [&](int left, int top, int right, int bottom) {
        if (left < picture.left || top < picture.top || right > picture.left + picture.w ||
            bottom > picture.top + picture.h)
            return false;
        for (int y = top; y < bottom; ++y)
            for (int x = left; x < right; ++x)
                if (picture.pixels->at(x, y)[3] != 255) return false;
        return true;
    };
    int left = picture.left + picture.w / 2, top = picture.top + picture.h / 2, right = left, bottom = top;
    if (!opaque(left, top, ++right, ++bottom)) return {};
    for (bool grows = true; grows;) {
        grows = false;
        if (opaque(left - 1, top, left, bottom)) --left, grows = true;
        if (opaque(right, top, right + 1, bottom)) ++right, grows = true;
        if (opaque(left, top - 1, right, top)) --top, grows = true;
        if (opaque(left, bottom, right, bottom + 1)) ++bottom, grows = true;
    }
    constexpr int soft = 4, least = 48;  // smaller copies of the page mix what lies side by side
    left += soft, top += soft, right -= soft, bottom -= soft;
    if (right - left < least || bottom - top < least) return {};
    return {left, top, right - left, bottom - top};
}

// Packs as many as fit; the others stay at page -1.
bool arrange(int width, int height, std::vector<stbrp_rect>& rects) {
    std::vector<stbrp_node> nodes(width);
    stbrp_context context;
    stbrp_init_target(&context, width, height, nodes.data(), width);
    return stbrp_pack_rects(&context, rects.data(), static_cast<int>(rects.size())) != 0;
}
}  // namespace

void Packer::pack(const std::string& pageName, std::vector<PackedPicture*> pictures) {
    std::vector<PackedPicture*> rest;
    for (PackedPicture* picture : pictures) {
        trim(*picture);
        picture->opaque = isOpaque(*picture);
        picture->solid = solidPart(*picture);
        if (picture->alone || std::max(picture->w, picture->h) > tallest / 2)
            packAlone(*picture);
        else
            rest.push_back(picture);
    }
    for (int number = 1; !rest.empty(); ++number) {
        std::vector<stbrp_rect> rects;
        for (size_t i = 0; i < rest.size(); ++i)
            rects.push_back({static_cast<int>(i), rest[i]->w + 2 * edge, rest[i]->h + 2 * edge, 0, 0, 0});
        int width = 64, height = 64;
        while (!arrange(width, height, rects) && width < widest) (width > height ? height : width) *= 2;

        std::vector<PackedPicture*> here, later;
        int used = 0;
        for (const stbrp_rect& rect : rects) {
            PackedPicture* picture = rest[rect.id];
            picture->x = rect.x + edge;
            picture->y = rect.y + edge;
            (rect.was_packed ? here : later).push_back(picture);
            if (rect.was_packed) used = std::max(used, rect.y + rect.h);
        }
        height = (used + 63) / 64 * 64;  // empty rows would cost memory; this many halve evenly for the smaller copies
        fill(pageName + (number > 1 ? "-" + std::to_string(number) : ""), width, height, here);
        rest = std::move(later);
    }
}

void Packer::packAlone(PackedPicture& picture) {
    std::string name = picture.name;
    std::replace(name.begin(), name.end(), '/', '-');
    fill(name, picture.w, picture.h, {&picture});
}

void Packer::fill(const std::string& pageName, int width, int height, const std::vector<PackedPicture*>& pictures) {
    PixelFile::Pixels page(width, height, 4);
    std::memset(page.bytes.get(), 0, page.size());
    for (PackedPicture* picture : pictures) {
        picture->page = pages.size();
        const PixelFile::Pixels& from = *picture->pixels;
        for (int y = std::max(0, picture->y - edge); y < std::min(height, picture->y + picture->h + edge); ++y)
            for (int x = std::max(0, picture->x - edge); x < std::min(width, picture->x + picture->w + edge); ++x) {
                int column = std::clamp(x - picture->x, 0, picture->w - 1) + picture->left;
                int row = std::clamp(y - picture->y, 0, picture->h - 1) + picture->top;
                std::memcpy(page.at(x, y), from.at(column, row), 4);
            }
    }
    pages.push_back({pageName, std::move(page)});
}
