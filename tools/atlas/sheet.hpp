#pragma once

#include <string>
#include <vector>

#include "tools/atlas/pack.hpp"

// Draws every packed picture with its name on the colour of a panel, as a PNG to look at.
void drawSheet(const std::string& file, const std::string& font, const std::vector<Page>& pages,
               const std::vector<PackedPicture>& pictures);
