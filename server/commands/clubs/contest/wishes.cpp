// A regular who hears in the club that somebody lacks a keepsake sends one, ten minutes later or when one comes in.
// After two in a week they have none left, and say so.
#include <algorithm>

#include "common/rules/reply_codes.hpp"
#include "data/types/type_select.hpp"
#include "server/commands/clubs/club.hpp"
#include "server/commands/clubs/club_week.hpp"
#include "server/commands/command.hpp"
#include "server/commands/letters/letters.hpp"
#include "server/commands/others.hpp"
#include "server/commands/settling.hpp"
#include "server/regulars/regulars.hpp"

namespace {
void askForKeepsake(CommandCall& call) {
    Club::need(call);
    TypeRowPtr item = call.needRow("club_collection_items", "itemId");
    ClubWeek week = ClubWeek::now(call);
    call.need(item->getInt("collection") == week.collection, ReplyCode::settled);  // another week has begun
    TabulonRowPtr wish = call.me()["_club_wish"]->getOrCreate(item->id());
    bool ofThisWeek = wish->getLong("week") == week.id;
    if (ofThisWeek && wish->getInt("item") != 0) return;  // they are looking, and don't begin anew
    if (!ofThisWeek) wish->set("granted", 0);
    wish->set("week", week.id);
    wish->set("item", item->id());
    wish->set("time", call.now);
}

// Who is in first from that moment on, of those whom the player has not blocked.
std::optional<Regular> firstIn(const Club& club, User& player, int64_t moment) {
    std::vector<Regular> members;
    for (auto& [member, regular] : club.regulars())
        if (!player["blocked"]->get(regular.id())) members.push_back(regular);
    if (members.empty()) return {};
    return *std::ranges::min_element(members, {}, [moment](const Regular& regular) {
        return std::pair(regular.nextSeen(moment), regular.chance(moment, "keepsake"));
    });
}

int32_t grantedIn(const ClubWeek& week, TabulonRowSet& wishes) {
    int32_t granted = 0;
    for (TabulonRow& wish : &wishes)
        if (wish.getLong("week") == week.id) granted += wish.getInt("granted");
    return granted;
}

// What he has got elsewhere meanwhile is not sent as well.
void answerWish(CommandCall& call, const Club& club, const ClubWeek& week, TabulonRow& wish) {
    constexpr int64_t looking = 600;
    constexpr int32_t aWeek = 2, noneLeft = 19033;
    int64_t found = wish.getLong("time") + looking;
    std::optional<Regular> giver = firstIn(club, call.me(), found);
    if (!giver || call.now < giver->nextSeen(found)) return;
    found = giver->nextSeen(found);

    int32_t item = wish.getInt("item");
    wish.set("item", 0);
    if (week.keepsakesOf(call, item) > 0) return;

    Letter letter{.sender = giver->id(), .text = noneLeft, .time = found};
    bool gives = grantedIn(week, wish.rowSet()) < aWeek;
    if (gives) {
        letter.text = Letter::aroundGift;
        letter.gift = week.payoutOf(item);
        letter.until = week.end;
        wish.set("granted", wish.getInt("granted") + 1);
    }
    sendLetter(call, call.me(), letter);
    tellDeed(call, *giver, gives ? "GIFT" : "MSG", found);
}

void answerWishes(CommandCall& call, Elapsed) {
    std::optional<Club> club = Club::mine(call);
    if (!club) return;
    ClubWeek week = ClubWeek::now(call);
    for (TabulonRow& wish : call.me()["_club_wish"])
        if (wish.getInt("item") != 0 && wish.getLong("week") == week.id) answerWish(call, *club, week, wish);
}

const Command askingCommand("ClubItemAsk", askForKeepsake);
const Settling wishesAreAnswered("club_wishes", answerWishes);
}  // namespace
