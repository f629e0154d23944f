#include "tools/atlas/puppet.hpp"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <iostream>
#include <sstream>
#include <stdexcept>

namespace {
constexpr int roundings = 6;  // of 255: every part drawn over another may round once
}

void provePuppet(const std::string& name, const PixelFile::Pixels& whole,
                 const std::vector<const PackedPicture*>& parts, const std::vector<Page>& pages) {
    PixelFile::Pixels stage(whole.width, whole.height, 4);
    std::memset(stage.bytes.get(), 0, stage.size());
    for (const PackedPicture* part : parts)
        for (int y = 0; y < part->h; ++y)
            for (int x = 0; x < part->w; ++x) {
                const uint8_t* from = pages[part->page].pixels.at(part->x + x, part->y + y);
                uint8_t* to = stage.at(part->left + x, part->top + y);
                for (int c = 0; c < 4; ++c)
                    to[c] = static_cast<uint8_t>(from[c] + (to[c] * (255 - from[3]) + 127) / 255);
            }
    int worst = 0;
    for (size_t i = 0; i < whole.size(); ++i) worst = std::max(worst, std::abs(whole.bytes[i] - stage.bytes[i]));
    std::cout << name << ": " << parts.size() << " parts, at rest at most " << worst << "/255 off the whole drawing\n";
    if (worst > roundings) throw std::runtime_error(name + ": its parts do not add up to the whole drawing");
}

std::string puppetRig(const SvgPicture& whole, const SvgPuppet& puppet) {
    std::ostringstream out;
    out << "{\"size\": [" << whole.width << ", " << whole.height << "],\n \"joints\": [";
    const char* comma = "\n";
    for (const SvgPuppet::Joint& joint : puppet.joints) {
        out << comma << "  {\"name\": \"" << joint.name << "\", \"parent\": " << joint.parent << ", \"pivot\": ["
            << joint.x << ", " << joint.y << "]}";
        comma = ",\n";
    }
    out << "],\n \"parts\": [";
    comma = "\n";
    for (const SvgPuppet::Part& part : puppet.parts) {
        out << comma << "  {\"joint\": " << part.joint << ", \"picture\": \"" << whole.name << "/" << part.name
            << "\"}";
        comma = ",\n";
    }
    out << "]}\n";
    return out.str();
}
