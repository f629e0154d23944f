// The shared card: any member calls a ball, and it daubs the cards of all.
#include <set>

#include "base/time/random.hpp"
#include "common/rules/feature_unlocks.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/settings.hpp"
#include "data/types/type_select.hpp"
#include "server/commands/clubs/club.hpp"
#include "server/commands/clubs/club_card.hpp"
#include "server/commands/clubs/club_week.hpp"
#include "server/commands/clubs/contest/club_contest.hpp"
#include "server/commands/command.hpp"
#include "server/commands/missions/deeds.hpp"
#include "server/commands/others.hpp"
#include "server/commands/settling.hpp"
#include "server/definitions/short_rule.hpp"
#include "server/regulars/regulars.hpp"

namespace {
constexpr int32_t allBalls = 75;

// Half of all calls are sure to help the caller.
int32_t drawBall(const ClubCard& card) {
    std::vector<int32_t> open = card.open();
    if (open.empty() || !Random::current().percent(50))
        return static_cast<int32_t>(Random::current().integer(1, allBalls + 1));
    return open[static_cast<size_t>(Random::current().integer(0, std::ssize(open)))];
}

// A regular's card is not kept. It holds a third of the numbers, and half of these are still open.
bool regularHolds(const Regular& regular, const ClubWeek& week, int32_t ball) {
    return regular.chance(week.id * (allBalls + 1) + ball, "card") < 1 / 6.0;
}

struct CalledBall {
    int32_t ball;
    bool hitMe;
    List hits;  // the others whose cards it has daubed
};

CalledBall callBall(CommandCall& call, Club& club, const ClubWeek& week) {
    ClubCard mine(call.me());
    CalledBall called{drawBall(mine), false, {}};
    called.hitMe = mine.daub(called.ball, call.me().id());
    for (TabulonRow& member : &club.members()) {
        Text id = member.getString("userid");
        if (id == call.me().id()) continue;
        std::optional<Regular> regular = Regular::find(member.getLong("userid"));
        if (regular ? regularHolds(*regular, week, called.ball)
                    : ClubCard(call.world.user(id)).daub(called.ball, call.me().id()))
            called.hits.add(id);
    }

    TabulonRowPtr caller = club.member(call.me().id());
    int64_t before = caller->getLong("called_schedule") == week.id ? caller->getLong("called") : 0;
    caller->set("called_schedule", week.id);
    caller->set("called", before + 1);
    club.count("club_balls_called", 1);
    ClubContest(call).payLatecomer(club, *caller);
    countDeed(call, "call_balls");
    return called;
}

void callOne(CommandCall& call) {
    Club club = Club::need(call);
    call.need(!ClubCard(call.me()).open().empty() &&
              call.charge(Helpers::settingString(Constants::Settings::ClubBallCost)));
    CalledBall called = callBall(call, club, ClubWeek::now(call));
    call.reply.set("letter", std::string(1, "BINGO"[(called.ball - 1) / 15]));
    call.reply.set("number", called.ball);
    call.reply.set("hitMe", called.hitMe ? 1 : 0);
    call.reply.set("hits", called.hits);
    call.reply.set("rankInfo", club.standing());
}

// Stops when the caller's card is full, and costs only what was called.
void callMany(CommandCall& call) {
    constexpr int64_t everyOne = -1, mostAtOnce = 1000;
    int64_t wanted = call.number("betAmount");
    call.need(wanted == everyOne || (wanted > 0 && wanted <= mostAtOnce));
    Club club = Club::need(call);
    ClubWeek week = ClubWeek::now(call);
    ClubCard card(call.me());
    call.need(!card.open().empty());

    int64_t calls = 0;
    List hits;
    while (calls < (wanted == everyOne ? mostAtOnce : wanted) && !card.open().empty()) {
        if (!call.charge(Helpers::settingString(Constants::Settings::ClubBallCost))) break;
        for (const Value& hit : callBall(call, club, week).hits)
            if (std::ranges::count(hits, hit) == 0) hits.add(hit);
        ++calls;
    }
    call.need(calls > 0 && (wanted == everyOne || calls == wanted || card.open().empty()));
    call.reply.set("called", calls);
    call.reply.set("hits", hits);
    call.reply.set("rankInfo", club.standing());
}

void confirmDaubs(CommandCall& call) {
    countDeed(call, "club_card_numbers", ClubCard(call.me()).confirm());
}

// One of those that he has fewest of, so that who saves up for a better day has whole collections by then.
int32_t drawKeepsake(CommandCall& call, const ClubWeek& week) {
    std::vector<int32_t> fewest;
    int64_t least = INT64_MAX;
    for (TypeRow& item : TypeSelect::Select("club_collection_items")) {
        if (item.getInt("collection") != week.collection) continue;
        int64_t count = week.keepsakesOf(call, item.id());
        if (count > least) continue;
        if (count < least) fewest.clear();
        least = count;
        fewest.push_back(item.id());
    }
    if (fewest.empty()) throw GameError("a collection of keepsakes is empty");
    return fewest[static_cast<size_t>(Random::current().integer(0, std::ssize(fewest)))];
}

void claimBingo(CommandCall& call) {
    Club club = Club::need(call);
    ClubCard card(call.me());
    call.need(card.full());
    ClubWeek week = ClubWeek::now(call);
    int32_t pick = drawKeepsake(call, week);
    TabulonRowPtr keepsake = call.me()["club_collection_items"]->getOrCreate(pick, week.id);
    keepsake->set("type", pick);
    keepsake->set("schedule_id", week.id);
    keepsake->set("amount", keepsake->getInt("amount") + 1);
    card.deal();
    club.log(ClubEvent::FullCard, {{"who", call.me().id()}});
    countDeed(call, "finish_club_cards");
    countDeed(call, "win_keepsakes");
    call.reply.set("pick", pick);
    call.reply.set("payout", week.payoutOf(pick));
}

// Also with those who have called on the player's card and sit in the club no more.
void tellCollection(CommandCall& call) {
    Club club = Club::need(call);
    std::set<std::string> callers;
    for (TabulonRow& cell : call.me()["club_card_cells"]) callers.insert(cell.getString("daubed_by").string());
    for (const std::string& caller : callers) tellAbout(call, caller);
    call.reply.set("collection", ClubWeek::now(call).told());
    call.reply.set("rankInfo", club.standing());
}

// The welcome, once: the first balls.
void openClubs(CommandCall& call) {
    TabulonRowPtr own = call.me().personal();
    bool due = Helpers::settingInt(Constants::Settings::NoTutorialRoom) == 1 ||
               Helpers::IsFeatureUnlocked(Constants::FeatureUnlocks::ClubsId);
    call.need(due && !own->getBool("club_unlocked"));
    own->set("club_unlocked", 1);
    int32_t balls = Helpers::settingInt("clubs_unlocked_amount", 0);
    if (balls > 0) call.reward(*ShortRule::read("currencies/13 += " + std::to_string(balls)));
}

const Command clubCardCommands[] = {
    {"ClubCollection", tellCollection}, {"ClubBallCall", callOne},     {"ClubBallBulkCallWithBet", callMany},
    {"ClubCardConfirm", confirmDaubs},  {"ClubCallBingo", claimBingo}, {"ClubUnlocked", openClubs},
};

// Who was prepared as a member of a club has no chair there yet. When all are taken, the next shelf has one.
std::optional<Club> takeFirstChair(CommandCall& call) {
    int64_t wanted = call.me().getInt("alliance");
    if (wanted == 0) return {};
    call.me().defaultRow()->set("alliance", 0);
    for (int64_t id = wanted; std::optional<Club> club = Club::find(call, id); ++id)
        if (!club->full()) {
            club->join(call.me());
            return club;
        }
    return {};
}

// What the regulars have called since the player was last heard of.
const Settling regularsCallBalls("club_calls", [](CommandCall& call, Elapsed time) {
    std::optional<Club> club = Club::mine(call);
    if (!club) club = takeFirstChair(call);
    if (!club) return;
    ClubCard card(call.me());
    call.me().personal()->set("club_card_schedule", ClubWeek::now(call).id);  // the card outlasts the week

    int64_t since = std::max(time.lately().from, club->member(call.me().id())->getLong("joined"));
    for (auto& [member, regular] : club->regulars())
        for (const Regular::Call& called : regular.calls(std::max(since, member->getLong("joined")), time.until))
            card.daub(called.ball, member->getString("userid"));
});
}  // namespace
