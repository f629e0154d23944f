#pragma once

#include <array>
#include <string>
#include <vector>

#include "engine/assets/pixel_file.hpp"

// A picture on its way into a page: what the index says about it, and its pixels until it is packed.
struct PackedPicture {
    std::string name;
    double scale = 1;  // pixels per unit
    double width = 0;  // the whole picture in units
    double height = 0;
    bool alone = false;  // on a page of its own, whatever its size
    bool tint = false;
    bool sliced = false;
    std::array<double, 4> slice{};
    const PixelFile::Pixels* pixels = nullptr;

    // The part that is kept, in pixels of the whole picture, and where it ends up.
    int left = 0;
    int top = 0;
    int w = 0;
    int h = 0;
    using Part = std::array<int, 4>;  // x, y, width, height in the whole picture
    bool opaque = false;              // all that is kept
    Part solid{};                     // nothing is seen through it
    std::vector<Part> inked;          // beside these it is clear; none when that is not worth a thought
    size_t page = 0;
    int x = 0;
    int y = 0;
};

struct Page {
    std::string name;
    PixelFile::Pixels pixels;
};

// Puts pictures into pages of at most 4096 x 2048 pixels, adding pages as needed. Empty edges are cut off, and the edge
// of each rectangle is repeated outwards, so that neighbours never shine through when a picture is drawn small.
class Packer {
public:
    std::vector<Page> pages;

    void pack(const std::string& pageName, std::vector<PackedPicture*> pictures);

private:
    void packAlone(PackedPicture& picture);
    void fill(const std::string& pageName, int width, int height, const std::vector<PackedPicture*>& pictures);
};
