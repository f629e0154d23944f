#pragma once

#include <string>
#include <vector>

// What the command line asks for.
struct Options {
    std::string shot;           // a picture of the last frame goes there, and the game ends
    int frames = 0;             // ends after so many
    int every = 0;              // a picture of each so many frames too, to see how something moves
    int width = 0, height = 0;  // of the window or the picture
    std::string profile;        // which device to be
    std::string server;
    std::string folder;                  // for the device's files, in place of the user's own
    std::string link;                    // the game is opened with it
    std::string screen;                  // the first one
    std::vector<std::string> previews;   // templates to look at instead of playing
    std::string recordInput, playInput;  // journals
    std::string recordSound;

    // Says what is wrong with the arguments, or nothing.
    std::string read(int count, char** arguments);
    static const char* help();
};
