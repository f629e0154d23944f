#pragma once

#include <string>
#include <vector>

#include "tools/atlas/pack.hpp"
#include "tools/atlas/svg.hpp"

// Compares all parts at rest, drawn over each other from their places in the pages, with the whole drawing. Throws when
// a player could see a difference: then something in the SVG cannot be taken apart.
void provePuppet(const std::string& name, const PixelFile::Pixels& whole,
                 const std::vector<const PackedPicture*>& parts, const std::vector<Page>& pages);

std::string puppetRig(const SvgPicture& whole, const SvgPuppet& puppet);
