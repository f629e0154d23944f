#pragma once

#include <map>
#include <optional>
#include <set>
#include <string>

#include "base/geometry/vec2.hpp"
#include "base/time/random.hpp"

// What a finger could press now, and how often it has done so: the rarer, the more it tempts, and so does what it was
// last seen to lead to. So chance finds its way into every corner of the game, and out of those that it knows. The
// entries of a list count as one door, however many there are.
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
    double temptation(const std::string& name);
    void remember(const std::set<std::string>& names);

    std::map<std::string, int> _pressed, _pressedHere;
    std::map<std::string, double> _behind;  // the temptation of what each leads to
    std::set<std::string> _reachable;
    std::string _last;
};
