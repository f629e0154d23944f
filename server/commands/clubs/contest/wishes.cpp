// A regular who hears in the club that somebody lacks a keepsake sends one, ten minutes later and twice a week.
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
    call.need(item->getInt("collection") == week.collection);
    TabulonRowPtr wish = call.me()["_club_wish"]->getOrCreateKey("");
    if (wish->getLong("week") != week.id) wish->set("granted", 0);
    wish->set("week", week.id);
    wish->set("item", item->id());
    wish->set("time", call.now);
}

// Of those whom the player has not blocked.
std::optional<Regular> somebodyIn(const Club& club, User& player, int64_t moment) {
    std::vector<Regular> members;
    for (TabulonRow& member : &club.members())
        if (std::optional<Regular> regular = Regular::find(member.getLong("userid"));
            regular && !player["blocked"]->get(regular->id()))
            members.push_back(*regular);
    if (members.empty()) return {};
    double chance = members.front().chance(moment, "keepsake");
    return members[static_cast<size_t>(chance * static_cast<double>(members.size()))];
}

void grantWish(CommandCall& call, Elapsed time) {
    constexpr int64_t looking = 600, aWeek = 2;
    constexpr int32_t aroundGift = 19000;
    TabulonRowPtr wish = call.me()["_club_wish"]->getKey("");
    if (!wish || wish->getInt("item") == 0 || !time.holds(wish->getLong("time") + looking)) return;
    std::optional<Club> club = Club::mine(call);
    ClubWeek week = ClubWeek::now(call);
    std::optional<Regular> giver = club ? somebodyIn(*club, call.me(), wish->getLong("time")) : std::nullopt;
    if (!giver || wish->getLong("week") != week.id || wish->getInt("granted") >= aWeek) return;
    Text key = TabulonRowSet::toKey({wish->getInt("item"), week.id});
    Map keepsake{{"type", "cell"},   {"rowSet", "club_collection_items"},
                 {"rowKey", key},    {"column", "amount"},
                 {"operator", "+="}, {"target", 1}};
    sendLetter(call, call.me(), {.sender = giver->id(), .text = aroundGift, .gift = List{keepsake}, .until = week.end});
    tellDeed(call, *giver, "GIFT", wish->getLong("time") + looking);
    wish->set("granted", wish->getInt("granted") + 1);
    wish->set("item", 0);
}

const Command askingCommand("ClubItemAsk", askForKeepsake);
const Settling wishesAreGranted("club_wishes", grantWish);
}  // namespace
