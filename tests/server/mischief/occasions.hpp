#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/files/folder.hpp"
#include "server/practice_game.hpp"

// The right moment for each command that chance hardly meets: occasions.json tells what the player must have, and what
// he then sends. They build on each other, in their order.
//   with    rows that he is given; the columns of their keys need not be said
//   every   all rows of such a set: one for each row of the table of that name, or of "from"; keepsakes have a "week"
//   by      which of the people sends it; else the first
//   after   so many seconds
// @now+60 is a moment, @1 the second of the people, @run/5 what runs in that thread of the calendar, @type/5 its type,
// @first/5 what ran there when it was first asked for, @letter his newest letter, @keepsake one of this week's.
class Occasions {
public:
    Occasions(Folder& home, PracticeGame& game);

    size_t count() const { return _all.size(); }
    size_t sender(size_t index) const { return static_cast<size_t>(_all[index]["by"].integer()); }
    // Gives the sender what he needs, and tells what he sends.
    Map arrange(size_t index, const std::vector<int64_t>& people);

private:
    void give(const std::string& rowSet, const std::string& key, const Map& columns);
    void giveEvery(const std::string& rowSet, const Value& what);
    std::string resolve(std::string_view text);
    std::string meant(const std::string& word, const std::string& detail);
    Value turn(int64_t thread) const;

    PracticeGame& _game;
    List _all;
    std::vector<int64_t> _people;
    StoredObjects::Name _sender;
    std::map<std::string, std::string> _first;
};
