#pragma once

#include <string>
#include <vector>

// Shows templates by themselves, side by side, each in a frame of the screen's shape: so that nobody has to guess what
// a dialog looks like.
void showPreviews(const std::vector<std::string>& templates);
