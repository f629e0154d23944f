#pragma once

// From now on the game hears of the page's pointers, wheel and keys, its size, and whether anybody looks at it.
void listenToPage();
