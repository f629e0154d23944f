#pragma once

#include <set>
#include <string>
#include <vector>

class Object;

// Which rows of the table "prefabs" have come onto the screen.
class Reached {
public:
    void look();                               // notes what is there now
    std::vector<std::string> missing() const;  // the keys of all others

private:
    void look(const Object& object);
    std::set<std::string> _names;
};
