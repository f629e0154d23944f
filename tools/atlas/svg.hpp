#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

// One SVG of the art folder with the hints it gives the packer. Reads just as much XML as the art kit uses.
struct SvgPicture {
    std::string name;  // "ui/close"
    std::string text;
    std::string page;  // where it is packed, empty: with its folder
    double width = 0;  // in units
    double height = 0;
    double scale = 0;  // pixels per unit, 0: as its folder has it
    double soft = 0;   // pixels per unit of a second, blurred copy, 0: none
    bool tint = false;
    bool sliced = false;
    std::array<double, 4> slice{};  // left, right, top, bottom

    SvgPicture(std::string pictureName, std::string svg);
};

// A character taken apart: every group with a data-pivot is a joint, and what is drawn between two joints a part.
struct SvgPuppet {
    struct Joint {
        std::string name;
        int parent = -1;  // stands before its children
        double x = 0;     // the pivot in units of the whole picture
        double y = 0;
    };
    struct Part {
        int joint = 0;
        std::string name;
        std::string svg;  // as large as the whole picture, all else left out
    };
    std::vector<Joint> joints;
    std::vector<Part> parts;  // in drawing order

    explicit SvgPuppet(const SvgPicture& whole);
};
