#pragma once

#include "server/commands/clubs/club.hpp"
#include "server/commands/clubs/club_week.hpp"
#include "server/store/standings.hpp"

// The contest of one week among all clubs, running or over. What people bring in is stored; what the regulars add is
// worked out from the clock, so every week has a result, also one in which nobody has played.
class ClubContest {
public:
    explicit ClubContest(CommandCall& call) : ClubContest(call, ClubWeek::now(call)) {}
    ClubContest(CommandCall& call, const ClubWeek& week) : _call(&call), _week(week) {}

    const ClubWeek& week() const { return _week; }
    int64_t scoreOf(const Club& club) const;
    Standings standings() const;  // of all clubs as they are now

    // The rows of "club_rewards", the best first.
    static TypeRowPtr prizeFor(int64_t place);
    // All weeks that have ended and were not closed yet: clubs that have scored win medals, and who has played for any
    // finds a prize in his "club_prizes", also when he has left it since: of several clubs that of the one for which he
    // has done most, if it has scored, and of equals the best. Those of the first wear a crown in the chat for another
    // week.
    static void closeWhatIsOver(CommandCall& call);
    // After a deed that was done in time, but arrives when others have closed the week: a member's first wins him the
    // prize all the same, unless he has claimed that week's already.
    void payLatecomer(const Club& club, const TabulonRow& member) const;
    static constexpr const char* claimedWeek = "club_week_claimed";  // of his personal row: the last one
    // Clubs by the worth of their medals.
    static Scores::Board allTime() { return {"clubs", "alliance"}; }

private:
    void close(std::vector<Club>& clubs) const;
    void award(Club& club, const Standings::Line& line) const;
    void pay(const Club& club, const TabulonRow& member, const TypeRow& prize, const Standings::Line& line) const;
    int64_t deedsOf(const TabulonRow& member) const;
    int64_t until() const;
    int64_t scoreOfShelf(int64_t shelf) const;
    void write(int64_t club, int64_t score) const;

    CommandCall* _call;
    ClubWeek _week;
};
