#pragma once

#include <optional>

#include "base/value/value.hpp"
#include "data/user/alliance.hpp"
#include "data/user/user.hpp"

class Regular;
struct CommandCall;

// What a club's log tells: rows of the table "activity_log", with the names that its sentences ask for.
enum class ClubEvent {
    Founded = 1,  // who
    Joined,       // who
    Left,         // who
    Kicked,       // who, by
    StayedAway,   // who
    Promoted,     // who, rank
    Demoted,      // who, rank
    FullCard,     // who
};

// A club, as commands see it: one that a player has founded, or a shelf of the regulars, which nobody has stored. Made
// where it is needed and good for that command. What time has brought the club is in it already.
//     Club club = Club::need(call);                 // the player's own
//     call.need(club.allows("can_recruit"));
//     club.invite(call.needPlayer("whoId"));
// Its rows may be read and written through rows(); who belongs to it changes only by the functions below.
class Club {
public:
    enum JoinRules : int32_t { Open, ByInvitation, Closed };
    static constexpr int32_t host = 4;  // the highest rank

    static std::optional<Club> find(CommandCall& call, int64_t id);
    static std::optional<Club> mine(CommandCall& call);
    static Club need(CommandCall& call);  // the player's own; without one the command is refused
    static std::vector<int64_t> all(CommandCall& call);
    // Also one that has closed. Whoever has played for it this week still wins its prize, so it stays until then.
    static std::optional<Club> findInContest(CommandCall& call, int64_t id);
    // The player becomes its host, and leaves the club that he is in. The columns are those of "alliances".
    static Club found(CommandCall& call, const Map& columns);

    int64_t id() const;
    Alliance& rows() const { return *_rows; }
    bool shelf() const;   // one of the regulars' own
    bool closed() const;  // see findInContest
    void forget();
    void forgetUnlessPlayedFor();  // a closed one

    // Members, by their user ids.
    TabulonRowSet& members() const { return *(*_rows)["members"]; }
    TabulonRowPtr member(const Text& player) const { return members().get(player); }
    std::vector<std::pair<TabulonRowPtr, Regular>> regulars() const;  // those of them whom the game plays
    int32_t rankOf(const Text& player) const;                         // 0 for others
    bool full() const;                        // regulars give their chairs up, and so does who has stayed away too long
    bool deserted() const;                    // its people have all stayed away for as long as a newcomer may
    bool highEnough(User& player) const;      // for its least level, and for clubs at all
    bool keepsOut(const User& player) const;  // for a day after he was put out, unless he is asked back by a letter
    // Wants a free chair. Whoever comes leaves the club that he was in.
    void join(User& player, int32_t rank = 1);
    // The last person to leave a founded club closes it.
    void leave(const Text& player, ClubEvent how = ClubEvent::Left);
    TabulonRowSet& leftThisWeek() const { return *(*_rows)["_left"]; }  // of those who had played, as members' rows
    void setRank(TabulonRow& member, int32_t rank);
    void fillRanks();  // that somebody must hold, as when who led the club has gone

    // Whether the signed-in player's rank has this right, or up to which rank: columns of "alliance_ranks".
    int32_t right(std::string_view column) const;
    bool allows(std::string_view column) const { return right(column) > 0; }

    // The passcode opens a club by invitation. Only members hear of it whose rank may see it.
    void renewPasscode();

    TabulonRowSet& invitations() const { return *(*_rows)["invites"]; }
    void invite(User& player);  // a row with "send_time"; joining takes it away, and so does time
    void inviteEverybody();
    int64_t everybodyUntil() const;                 // so long anybody may come, also into a club by invitation
    void withdraw(TabulonRow& invitation);          // and its letter
    int64_t lastInvited(const User& player) const;  // also when it was taken back; 0: not lately
    // The last fifty entries stay.
    void log(ClubEvent what, Map names);
    // A letter about what has become of his chair while he did not look.
    static constexpr int32_t farewell = 19010, hostRelieved = 19014;
    void write(const Text& player, int32_t text);
    // What was changed of the club, its members' games fetch at once.
    void wakeMembers();

    // The week's contest.
    int64_t score() const;
    void addScore(int64_t points);
    Map standing() const;  // "rankInfo" of replies: rank and score
    // For all time: "event_score", "collections_completed", "club_balls_called".
    void count(const Text& stat, int64_t times);

private:
    Club(CommandCall& call, Alliance& rows) : _call(&call), _rows(&rows) {}
    void catchUp();
    void letToadsGo();
    void seatToads();
    void settleInvitations();
    void countRegulars();
    void seat(User& player, int32_t rank, int64_t since);
    void remember(const TabulonRow& member);
    void resume(TabulonRow& member);
    void takeLetterBack(const Text& player);
    void freeChair();
    void giveUpChair(TabulonRow& regular);
    void keepWhatHeWon(const TabulonRow& member);
    void bringBackRegulars();
    void close();

    CommandCall* _call;
    Alliance* _rows;
};
