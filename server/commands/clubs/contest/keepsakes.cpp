// A complete collection is turned in for a payout, and scores for the club.
#include <algorithm>
#include <map>
#include <optional>

#include "common/rules/reply_codes.hpp"
#include "common/settings/settings.hpp"
#include "data/types/type_select.hpp"
#include "server/commands/clubs/contest/club_contest.hpp"
#include "server/commands/command.hpp"
#include "server/commands/missions/deeds.hpp"
#include "server/commands/passes/unclaimed.hpp"
#include "server/commands/settling.hpp"

namespace {
void countCollection(CommandCall& call, Club& club, const ClubWeek& week) {
    TabulonRowPtr member = club.member(call.me().id());
    bool first = member->getLong("claim_schedule") != week.id;
    int32_t before = first ? 0 : member->getInt("claim_count");
    int64_t points = week.pointsFor(call.now, before);
    for (auto& [column, value] : Map{{"claim_schedule", week.id},
                                     {"claim_count", before + 1},
                                     {"claim_time", call.now},
                                     {"event_score", (first ? 0 : member->getLong("event_score")) + points}})
        member->set(column, value);
    club.addScore(points);
    club.count("collections_completed", 1);
    ClubContest(call).payLatecomer(club, *member);
    countDeed(call, "turn_in_collections");
}

void turnIn(CommandCall& call) {
    Club club = Club::need(call);
    ClubWeek week = ClubWeek::now(call);
    bool any = false;
    for (TypeRow& item : TypeSelect::Select("club_collection_items")) {
        if (item.getInt("collection") != week.collection) continue;
        TabulonRowPtr owned = call.me()["club_collection_items"]->get(item.id(), week.id);
        call.need(owned && owned->getInt("amount") > 0, ReplyCode::settled);  // his were another week's
        owned->set("amount", owned->getInt("amount") - 1);
        any = true;
    }
    call.need(any);
    countCollection(call, club, week);
    TabulonMLPtr payout = TypeSelect::Select("club_collections", week.collection)->getZML("payout");
    call.pay(payout->asArray());
    call.reply.set("paid", payout->asArray());
    call.reply.set("rankInfo", club.standing());
}

int64_t completeSets(TabulonRowSet& keepsakes, int64_t week, int32_t collection) {
    std::optional<int64_t> fewest;
    for (TypeRow& item : TypeSelect::Select("club_collection_items")) {
        if (item.getInt("collection") != collection) continue;
        TabulonRowPtr owned = keepsakes.get(item.id(), week);
        int64_t amount = owned ? owned->getLong("amount") : 0;
        fewest = std::min(fewest.value_or(amount), amount);
    }
    return fewest.value_or(0);
}

// What is left of earlier weeks is bought back. A collection that was complete pays what it would have paid then, but
// scores no more.
TabulonMLPtr takeThoseBefore(CommandCall& call, const ClubWeek& first) {
    TabulonMLPtr payout = TabulonML::Make(List());
    auto pay = [&](const Value& rule, int64_t times) {
        payout->merge(Unclaimed::sumOf(rule, static_cast<int32_t>(times)));
    };
    TabulonRowSet& keepsakes = *call.me()["club_collection_items"];
    std::map<std::pair<int64_t, int32_t>, int64_t> sets;  // of a week and its collection
    for (TabulonRow& keepsake : &keepsakes) {
        int64_t week = keepsake.getLong("schedule_id");
        if (week >= first.id) continue;
        int32_t collection = keepsake.type() ? keepsake.type()->getInt("collection") : 0;
        auto [found, isNew] = sets.try_emplace({week, collection}, completeSets(keepsakes, week, collection));
        if (isNew && found->second > 0)
            pay(TypeSelect::Select("club_collections", collection)->getRaw("payout"), found->second);
        pay(Helpers::settingString("club_scrap_payout", "[]"), keepsake.getLong("amount") - found->second);
    }
    for (const TabulonRowPtr& keepsake : keepsakes.toList())
        if (keepsake->getLong("schedule_id") < first.id) keepsakes.delete_(keepsake.get());
    return payout;
}

Value payForOld(CommandCall& call) {
    Value payout = takeThoseBefore(call, ClubWeek::now(call))->asArray();
    call.pay(payout);
    return payout;
}

// Also for who has closed the offer without an answer. That may have paid him when he is asked once more.
void clearOld(CommandCall& call) {
    call.reply.set("paid", payForOld(call));
}

void claimPrize(CommandCall& call) {
    TabulonRowSet& prizes = *call.me()["club_prizes"];
    TabulonRowPtr won = prizes.get(call.number("scheduleId"));
    call.need(won != nullptr);
    TypeRowPtr prize = TypeSelect::Select("club_rewards", won->getInt("prize"));
    call.me().personal()->set(ClubContest::claimedWeek, won->getLong("schedule_id"));
    prizes.delete_(won.get());
    call.reward(prize->getRaw("payout"));
}

const Command keepsakeCommands[] = {
    {"ClubTradeIn", turnIn},
    {"ClubScrapItems", clearOld},
    {"ClubClearItems", clearOld},
    {"ClubPrizeClaim", claimPrize},
};

// A club's room buys them back. Who has no club any more gets that in the lobby, with what else he has left behind.
// After "letters", which hold some.
const Settling buyOldKeepsakes("old_keepsakes", [](CommandCall& call, Elapsed time) {
    constexpr int64_t aDay = 86400;
    if (time.times(aDay) > 0 && call.me().getInt("alliance") == 0 && call.me()["club_collection_items"]->count() > 0)
        Unclaimed::layBy(call, *takeThoseBefore(call, ClubWeek::now(call)));
});
}  // namespace
