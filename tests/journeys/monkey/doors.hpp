#pragma once

#include <map>
#include <optional>
#include <string>

#include "base/geometry/vec2.hpp"
#include "base/time/random.hpp"

// What a finger could press now, and how often it has done so: the rarer, the more it tempts. So chance finds its way
// into every corner of the game. The entries of a list count as one door, however many there are.
class Doors {
public:
    struct Door {
        std::string name;
        Vec2 point;
    };
    std::optional<Door> choose(Random& chance);  // none when nothing answers

    // Whoever stays in one place tries all its doors in turn.
    void enterNewPlace() { _pressedHere.clear(); }

private:
    std::map<std::string, int> _pressed, _pressedHere;
};
