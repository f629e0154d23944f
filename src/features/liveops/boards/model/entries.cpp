#include "features/liveops/boards/model/entries.hpp"

#include "base/text/format.hpp"
#include "base/value/contents.hpp"
#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "data/types/type_select.hpp"

namespace {
Map copyOfEntry(const Value& entry) {
    return mapIn(entry).copy();
}
}  // namespace

void Boards::Entries::addMine(Map entry) {
    meIndex = all.size();
    all.push_back(std::move(entry));
}

Boards::Entries Boards::ofTournament(const List& leaders, const Value& me, const Map& shared) {
    Entries entries;
    auto add = [&](const Value& listed, bool mine) {
        Map entry = copyOfEntry(listed);
        for (auto& [key, value] : shared) entry.set(key, value);
        entry.set("name", Json::read(listed["object_data"].text())["name"]);
        entry.set("is_me", mine ? 1 : 0);
        mine ? entries.addMine(entry) : entries.all.push_back(entry);
    };
    for (const Value& leader : leaders) add(leader, whole(leader["me"]) == 1);
    if (!entries.meIndex && me.ifMap()) add(me, true);
    return entries;
}

Boards::Entries Boards::around(const List& nearby, const Text& myId, int32_t myRank, int32_t myTier) {
    constexpr int32_t window = 10, above = 5;
    auto idOf = [](const Value& entry) { return Convert::text(entry["userid"]); };
    auto count = static_cast<int32_t>(nearby.size());
    auto mine = static_cast<int32_t>(std::ranges::find(nearby, myId, idOf) - nearby.begin());
    int32_t first = std::max(0, std::min(mine - above, count - window));

    Entries entries;
    for (int32_t at = first; at < std::min(count, first + window); ++at) {
        Map entry = copyOfEntry(nearby[static_cast<size_t>(at)]);
        if (std::ranges::any_of(entries.all, [&](const Map& placed) { return idOf(placed) == idOf(entry); })) continue;
        if (!entry.has("rank")) entry.set("rank", myRank + at - mine);
        entry.set("is_me", at == mine ? 1 : 0);
        entry.set("my_tier", myTier);
        at == mine ? entries.addMine(entry) : entries.all.push_back(entry);
    }
    return entries;
}

Boards::Entries Boards::ofDailyLeaders(const List& leaders, int32_t myRank) {
    Entries entries;
    for (int32_t rank = 1; const Value& leader : leaders) {
        Map entry = copyOfEntry(leader);
        entry.set("rank", rank);
        entry.set("is_me", rank == myRank ? 1 : 0);
        entry.set("max_tier", true);
        rank++ == myRank ? entries.addMine(entry) : entries.all.push_back(entry);
    }
    return entries;
}

int32_t Boards::whole(const Value& value) {
    return Convert::integer32(Convert::number(value).value_or(0)).value_or(0);
}

Text Boards::grouped(const Value& value) {
    std::optional<int64_t> number = Convert::integer(value);
    return number ? Text(Format::grouped(*number)) : Convert::text(value);
}

TypeRowPtr Boards::rewardAt(int32_t group, int32_t rank) {
    for (TypeRow& tier : TypeSelect::Select("tiered_rewards"))
        if (tier.getInt("group_id") == group && tier.getString("cohort_method") == "Rank" &&
            tier.getInt("cohort_min") <= rank && rank <= tier.getInt("cohort_max"))
            return tier.shared();
    return nullptr;
}

TabulonMLPtr Boards::prizeOf(const TypeRow& tier) {
    List shown;
    for (const TabulonMLPtr& token : tier.getZML("payout")->tokens())
        if (Value part = token->asArray(); part["rowSet"].text() != "tiered_rewards") shown.add(part);
    return TabulonML::Make(shown);
}
