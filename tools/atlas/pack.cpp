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
PackedPicture::Part solidPart(const PackedPicture& picture) {
    if (picture.opaque) return {picture.left, picture.top, picture.w, picture.h};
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

// Where a picture shows anything, or may when it is drawn between its pixels.
class Ink {
public:
    explicit Ink(const PackedPicture& picture) : _picture(picture), _near(size_t(picture.w) * picture.h) {
        constexpr int reach = 2;
        for (int y = 0; y < picture.h; ++y)
            for (int x = 0; x < picture.w; ++x) {
                if (picture.pixels->at(picture.left + x, picture.top + y)[3] == 0) continue;
                for (int row = std::max(y - reach, 0); row <= std::min(y + reach, picture.h - 1); ++row)
                    std::memset(&_near[size_t(row) * picture.w + std::max(x - reach, 0)], 1,
                                std::min(x + reach, picture.w - 1) - std::max(x - reach, 0) + 1);
            }
    }

    // Found in a grid, whose cells join into rows, and rows into blocks.
    std::vector<PackedPicture::Part> blocks(int cells) const {
        std::vector<PackedPicture::Part> made, open;
        auto line = [&](int size, int at) { return size * at / cells; };
        for (int row = 0; row < cells; ++row) {
            int top = line(_picture.h, row), height = line(_picture.h, row + 1) - top;
            std::vector<PackedPicture::Part> runs;
            for (int column = 0; column < cells; ++column) {
                int left = line(_picture.w, column), width = line(_picture.w, column + 1) - left;
                if (!shown({left, top, width, height})[2]) continue;
                if (!runs.empty() && runs.back()[0] + runs.back()[2] == left)
                    runs.back()[2] += width;
                else
                    runs.push_back({left, top, width, height});
            }
            for (PackedPicture::Part& run : runs) {
                auto same = [&](const auto& above) { return above[0] == run[0] && above[2] == run[2]; };
                auto above = std::find_if(open.begin(), open.end(), same);
                if (above == open.end()) continue;
                run = {run[0], (*above)[1], run[2], (*above)[3] + height};
                open.erase(above);
            }
            made.insert(made.end(), open.begin(), open.end());
            open = std::move(runs);
        }
        made.insert(made.end(), open.begin(), open.end());
        for (PackedPicture::Part& part : made) part = shown(part);
        return made;
    }

private:
    // The smallest part around what shows in it.
    PackedPicture::Part shown(const PackedPicture::Part& in) const {
        int left = in[0] + in[2], top = in[1] + in[3], right = 0, bottom = 0;
        for (int y = in[1]; y < in[1] + in[3]; ++y)
            for (int x = in[0]; x < in[0] + in[2]; ++x)
                if (_near[size_t(y) * _picture.w + x]) {
                    left = std::min(left, x), right = std::max(right, x + 1);
                    top = std::min(top, y), bottom = std::max(bottom, y + 1);
                }
        return {left, top, std::max(right - left, 0), std::max(bottom - top, 0)};
    }

    const PackedPicture& _picture;
    std::vector<char> _near;
};

// The grid that saves most; each part is one more to draw, and so must save some of the picture.
std::vector<PackedPicture::Part> inkedParts(const PackedPicture& picture) {
    constexpr int least = 128;
    constexpr double worthAPart = 0.004;
    if (picture.opaque || std::min(picture.w, picture.h) < least) return {};
    Ink ink(picture);
    std::vector<PackedPicture::Part> best;
    double lowest = 0.93;
    for (int cells : {6, 8, 12, 16, 24}) {
        std::vector<PackedPicture::Part> parts = ink.blocks(cells);
        double pixels = 0;
        for (const PackedPicture::Part& part : parts) pixels += part[2] * part[3];
        double cost = pixels / (picture.w * picture.h) + worthAPart * static_cast<double>(parts.size());
        if (cost >= lowest) continue;
        lowest = cost;
        best = std::move(parts);
    }
    for (PackedPicture::Part& part : best) part[0] += picture.left, part[1] += picture.top;
    return best;
}

// Packs as many as fit, and says whether all do.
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
        picture->inked = inkedParts(*picture);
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
