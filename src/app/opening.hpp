#pragma once

struct Options;

// What every platform does once its backends stand.

// The stand-ins' answers, from the file that all platforms share.
void readServices();
bool playsGame(const Options& options);
// The game itself, unless the options ask to see something by itself.
void openScene(const Options& options);
