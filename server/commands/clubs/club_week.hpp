#pragma once

#include "server/store/scores.hpp"

struct CommandCall;

// The week of clubs: a collection of keepsakes, and a contest between all clubs. One follows the other without a gap.
struct ClubWeek {
    static ClubWeek now(CommandCall& call);
    ClubWeek before(CommandCall& call) const;
    ClubWeek after(CommandCall& call) const;

    int64_t id, start, end;
    int32_t collection;  // of "club_collections"

    Map told() const;  // as "collection" of a reply
    // What all clubs have scored, for ClubContest.
    Scores::Board board() const { return {"event/" + std::to_string(id), "alliance"}; }
    // Of these, what people have brought in; the rest is the regulars'.
    Scores::Board byPeople() const { return {"people/" + std::to_string(id), "alliance"}; }
    // What a member's next collection scores, who has turned in so many this week.
    static int64_t pointsFor(CommandCall& call, int64_t turnedIn);
};
