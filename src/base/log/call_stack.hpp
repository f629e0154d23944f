#pragma once

#include <string>
#include <vector>

// The functions that are being carried out, the innermost first: "ModalShop::build". For whoever looks for an error's
// cause. What the standard library does in between is left out; a function whose name the program does not know is
// none, or in browsers "function 112".
std::vector<std::string> callStack();
