#pragma once

#include <string>

#include "base/life/event.hpp"
#include "engine/input/input.hpp"

// Everything the player did, with the frame in which the game took it over. Played back with the same frame times it
// leads to the same place, so that a fault that was seen once can be seen again. One act a line.
class InputJournal {
public:
    // Adds what happens from now on.
    void record();
    const std::string& text() const { return _text; }

    // From now on reports each act in its frame. Says false when a line cannot be read; nothing is played then.
    bool play(const std::string& text);
    // By whoever runs the frames, before each.
    void beginFrame();
    bool playing() const { return _next < _acts.size(); }

private:
    struct Entry {
        int64_t frame;
        InputAct act;
    };
    std::string _text;
    std::vector<Entry> _acts;
    size_t _next = 0;
    int64_t _start = 0;
    ScopedConnection _listening;
};
