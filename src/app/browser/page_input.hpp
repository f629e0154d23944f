#pragma once

#include <functional>

// From now on the game hears of the page's pointers, wheel and keys, its size, and whether anybody looks at it. What a
// tap or a key leads to happens in a frame of its own, run by `act`: only then may a page open keyboards and windows.
void listenToPage(std::function<void()> act);

// Before a frame: the canvas may have another size.
void fitToPage();
// Or the browser has taken it away for a while. Then the game stands still, as on a page that nobody looks at.
bool waitsForCanvas();
// After it: the page's own input field follows the game's.
void showTyping();
