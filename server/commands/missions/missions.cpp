#include <algorithm>
#include <tuple>

#include "data/types/type_select.hpp"
#include "server/commands/command.hpp"
#include "server/commands/missions/deeds.hpp"
#include "server/commands/passes/unclaimed.hpp"

// For each day or week a group gives the player "at_once" of its missions that are open to him.
namespace {
// Several missions may ask for one deed, each with a count of its own from the moment when it was given.
TabulonRowPtr counterOf(CommandCall& call, const TypeRow& mission) {
    return call.me()["stats"]->getOrCreate("mission_" + mission.getString("key").string());
}

Text deedOf(const TypeRow& mission) {
    return mission.getString(mission.hasColumn("deed") ? "deed" : "key");
}

std::vector<TabulonRowPtr> countersOf(CommandCall& call, std::string_view deed) {
    std::vector<TabulonRowPtr> counters;
    for (TypeRow& mission : TypeSelect::Select("missions"))
        if (deedOf(mission) == deed) counters.push_back(counterOf(call, mission));
    return counters;
}

void countUp(TabulonRow& counter, int64_t times) {
    counter.set("c", counter.getLong("c") + times);
}

bool isGiven(CommandCall& call, const TabulonRow& mine) {
    return mine.getLong("expiration_time") >= call.now && mine.getBool("active");
}

// Today does not count for him who was here before: what comes once a day he may have had.
int64_t daysUntil(CommandCall& call, int64_t end) {
    int64_t begun = (end - call.now + 86399) / 86400;
    return call.me().personal()->getLong("last_visit_day") == call.today() ? begun - 1 : begun;
}

// One that takes "days" is not given to him who has come too late for it.
bool canBeFulfilled(const TypeRow& mission, int64_t daysLeft) {
    return mission.getBool("active") && daysLeft >= mission.getInt("days") && mission.getZML("req_ml")->canAfford();
}

void countForLife(CommandCall& call, std::string_view deed, int64_t times) {
    countUp(*call.me()["stats"]->getOrCreate("total_" + std::string(deed)), times);
}

void addToCounters(CommandCall& call, std::string_view deed, int64_t times) {
    countForLife(call, deed, times);
    for (const TabulonRowPtr& counter : countersOf(call, deed)) countUp(*counter, times);
}

bool isOwed(const TabulonRowPtr& mine) {
    return !mine->getBool("claimed") && mine->type()->getZML("requires")->canAfford();
}

// One that he has fulfilled pays and counts also when he has not claimed it in time.
void payLate(CommandCall& call, TabulonRow& mine) {
    mine.set("claimed", 1);
    Unclaimed::layBy(call, *mine.type()->getZML("payout"));
    addToCounters(call, "complete_missions", 1);
}

// Those that have ended since that moment, and are fulfilled only now.
void payEnded(CommandCall& call, std::string_view deed, int64_t moment) {
    for (TabulonRow& mine : call.me()["missions"])
        if (!mine.getBool("active") && mine.getLong("expiration_time") >= moment && mine.type() &&
            deedOf(*mine.type()) == deed && isOwed(mine.shared_from_this()))
            payLate(call, mine);
}

// One may ask for fulfilled missions.
void endMissions(CommandCall& call, const TypeRow& group) {
    std::vector<TabulonRowPtr> open;
    for (TabulonRow& mine : call.me()["missions"])
        if (mine.getBool("active") && mine.type() && mine.type()->getInt("group") == group.id())
            open.push_back(mine.shared_from_this());
    for (auto owed = std::ranges::find_if(open, isOwed); owed != open.end(); owed = std::ranges::find_if(open, isOwed))
        payLate(call, **owed);
    for (const TabulonRowPtr& mine : open) mine->set("active", 0);
}

// Those that he has had longest ago come first, and of them each seventh, since neighbours in the table ask for much
// the same: nobody has the tickets for all bonus games in one week.
std::vector<TypeRow*> nextMissions(CommandCall& call, const TypeRow& group, int64_t end) {
    constexpr int32_t kinds = 7;
    std::vector<TypeRow*> next;
    for (TypeRow& mission : TypeSelect::Select("missions"))
        if (mission.getInt("group") == group.id() && canBeFulfilled(mission, daysUntil(call, end)))
            next.push_back(&mission);
    std::ranges::sort(next, {}, [&](TypeRow* mission) {
        return std::tuple(counterOf(call, *mission)->getLong("given_until"), mission->id() % kinds, mission->id());
    });
    next.resize(std::min<size_t>(group.getInt("at_once"), next.size()));
    return next;
}

void giveMissions(CommandCall& call, const TypeRow& group, int64_t end) {
    endMissions(call, group);
    for (TypeRow* mission : nextMissions(call, group, end)) {
        TabulonRowPtr mine = call.me()["missions"]->getOrCreate(mission->id());
        for (auto& [column, value] :
             Map{{"active", 1}, {"claimed", 0}, {"toast_seen", 0}, {"expiration_time", end - 1}})
            mine->set(column, value);
        TabulonRowPtr counter = counterOf(call, *mission);
        counter->set("c", 0);
        counter->set("given_until", end);
        if (!counter->getString("things").empty()) counter->set("things", "");
    }
}

// Each day on which he plays or his game asks for missions. One that has slept over midnight may not ask: another deed
// has brought the new ones.
void noticeVisit(CommandCall& call) {
    TabulonRowPtr personal = call.me().personal();
    if (personal->getLong("last_visit_day") == call.today()) return;
    personal->set("last_visit_day", call.today());
    addToCounters(call, "visit_days", 1);
}

// To a device, a mission without a row is open.
void closeUnknown(CommandCall& call) {
    for (TypeRow& mission : TypeSelect::Select("missions"))
        if (!call.me()["missions"]->get(mission.id()))
            call.me()["missions"]->getOrCreate(mission.id())->set("active", 0);
}

// A device asks at each start and each midnight.
void missionsSync(CommandCall& call) {
    renewMissions(call);
    closeUnknown(call);
}

void missionsCleanUp(CommandCall& call) {
    renewMissions(call);  // first pays what he has fulfilled
    for (TabulonRow& mine : call.me()["missions"])
        if (!mine.type() || !isGiven(call, mine)) mine.rowSet().delete_(&mine);
}

// His device may notice midnight late. Until then the old missions stand there, and what he claims counts for their
// day.
void missionsClaim(CommandCall& call) {
    TypeRowPtr mission = call.needRow("missions", "missionType");
    TabulonRowPtr mine = call.me()["missions"]->get(mission->id());
    call.need(mine && mine->getBool("active") && !mine->getBool("claimed") && mission->getZML("requires")->canAfford());
    mine->set("claimed", 1);
    addToCounters(call, "complete_missions", 1);
    call.reward(mission->getRaw("payout"));
    call.reply.set("paid", Value(call.reply["payout"]));
}

// For developers, who do not want to daub sixty numbers to see a button.
void fillMission(CommandCall& call) {
    call.need(call.me().isDev());
    call.pay(call.needRow("missions", "missionType")->getRaw("requires"));
}

const Command missionCommands[] = {
    {"MissionsSync", missionsSync},
    {"MissionsCleanUp", missionsCleanUp},
    {"MissionsClaim", missionsClaim},
    {"MissionsDevSetProgressFull", fillMission},
};
}  // namespace

void renewMissions(CommandCall& call) {
    for (TypeRow& group : TypeSelect::Select("mission_groups")) {
        int64_t interval = group.getInt("sync_interval"), offset = group.getInt("reset_offset");
        if (interval < 1) continue;
        int64_t start = (call.now - offset) / interval * interval + offset;
        TabulonRowPtr mine = call.me()["mission_groups"]->getOrCreate(group.id());
        if (mine->getLong("last_reset_time") == start || !group.getZML("req_ml")->canAfford()) continue;
        giveMissions(call, group, start + interval);
        mine->set("last_reset_time", start);
    }
    noticeVisit(call);
}

void countDeed(CommandCall& call, std::string_view deed, int64_t times) {
    if (times <= 0) return;
    renewMissions(call);  // what he does after midnight counts for the new day, also before his device has noticed
    addToCounters(call, deed, times);
    if (call.began < call.now) payEnded(call, deed, call.began);
}

void countEarlierDeed(CommandCall& call, std::string_view deed, int64_t moment) {
    countForLife(call, deed, 1);
    for (TypeRow& mission : TypeSelect::Select("missions")) {
        if (deedOf(mission) != deed) continue;
        TypeRowPtr group = TypeSelect::Select("mission_groups", mission.getInt("group"));
        TabulonRowPtr counter = counterOf(call, mission);
        if (!group || counter->getLong("given_until") - group->getInt("sync_interval") <= moment) countUp(*counter, 1);
    }
    payEnded(call, deed, moment);
}

void countDeedOnceFor(CommandCall& call, std::string_view deed, int32_t thing) {
    renewMissions(call);
    const std::string mark = "(" + std::to_string(thing) + ")";
    bool isNew = false;
    for (const TabulonRowPtr& counter : countersOf(call, deed)) {
        std::string counted = counter->getString("things").string();
        if (counted.find(mark) != std::string::npos) continue;
        counter->set("things", counted + mark);
        countUp(*counter, 1);
        isNew = true;
    }
    if (!isNew) return;
    countForLife(call, deed, 1);
    if (call.began < call.now) payEnded(call, deed, call.began);
}

bool isAskedFor(CommandCall& call, std::string_view deed) {
    for (TabulonRow& mine : call.me()["missions"])
        if (mine.type() && deedOf(*mine.type()) == deed && isGiven(call, mine) && !mine.getBool("claimed") &&
            !mine.type()->getZML("requires")->canAfford())
            return true;
    return false;
}
