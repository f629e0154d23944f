#pragma once

#include "server/store/scores.hpp"

class Regular;
struct CommandCall;

// The week of clubs: a collection of keepsakes, and a contest between all clubs. One follows the other without a gap.
struct ClubWeek {
    static ClubWeek now(CommandCall& call);
    ClubWeek before(CommandCall& call) const;
    ClubWeek after(CommandCall& call) const;

    int64_t id, start, end;
    int32_t collection;  // of "club_collections"

    Map told() const;                    // as "collection" of a reply
    Text keyOf(int32_t keepsake) const;  // of its row in "club_collection_items"
    List payoutOf(int32_t keepsake) const;
    int64_t keepsakesOf(CommandCall& call, int32_t keepsake) const;  // also in letters that he has not opened yet
    // What all clubs have scored, for ClubContest.
    Scores::Board board() const { return {"event/" + std::to_string(id), "alliance"}; }
    // Of these, what people have brought in; the rest is the regulars'.
    Scores::Board byPeople() const { return {"people/" + std::to_string(id), "alliance"}; }
    // What a collection scores that a member turns in at that moment, who has turned in so many this week. The days
    // differ.
    int64_t pointsFor(int64_t moment, int64_t turnedIn) const;
    // What a regular has scored after one moment of the week, up to another.
    int64_t scoreOf(const Regular& regular, int64_t from, int64_t until) const;
    static int64_t usualPoints();  // a first collection's, on average
};
