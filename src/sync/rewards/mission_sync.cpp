#include "sync/rewards/mission_sync.hpp"

#include <cmath>
#include <map>

#include "base/time/clock.hpp"
#include "common/analytics/analytics_manager.hpp"
#include "common/game/deferred.hpp"
#include "common/settings/settings.hpp"
#include "framework/core/ticking_timer.hpp"
#include "framework/states/state_machine.hpp"
#include "net/commands/progress/missions.hpp"
#include "sync/detail/reading.hpp"

namespace {
struct MirroredMissions {
    Text playerId;  // for whom the first sync was started
    bool initialized = false;
    std::map<int32_t, std::shared_ptr<MissionSync::Mission>> byType;
    Event<> onFirstSync;
    Event<MissionSync::Mission&> onClaimableUpdated;
};
const PerWorld<MirroredMissions> mirroredMissions;

bool isOpenMission(const TabulonRow& row) {
    return row.getInt("active") == 1 && row.getInt("claimed") == 0;
}

void startFirstSync() {
    mirroredMissions->playerId = mirrors::myId();
    mirroredMissions->initialized = false;
    mirroredMissions->byType.clear();
    auto fetch = [] {
        ServerBase::MissionsSync([](const ServerRequest&) {
            mirroredMissions->initialized = true;
            mirroredMissions->onFirstSync();
            mirroredMissions->onFirstSync.clear();
        });
    };
    if (!Helpers::settingBool("mission_cleanup", false)) return fetch();
    ServerBase::MissionCleanUp([fetch](const ServerRequest&) { fetch(); });
}

// When the group's present stretch began, counted from the midnight of the device's date.
int64_t calendarTurn(const TypeRow& group, int64_t interval) {
    constexpr int64_t day = 86400;
    const Clock& clock = Clock::current();
    int64_t now = ServerTime::Now(), turn = (static_cast<int64_t>(clock.utc()) + clock.utcOffset()) / day * day;
    if (group.hasColumn("reset_offset")) turn += std::lrint(group.getFloat("reset_offset"));
    while (turn > now) turn -= day;
    while (now > turn + interval) turn += day;
    return turn;
}

bool isDueToRollOver(const TypeRow& group) {
    Text behaviour = group.getString("rollover_behaviour");
    int64_t interval = group.getInt("sync_interval");
    if (behaviour == "None" || interval == -1 || !group.getZML("req_ml")->canAfford()) return false;
    int64_t last = mirrors::myRows("mission_groups").getOrCreate(group.id())->getLong("last_reset_time");
    if (behaviour == "Calendar") return last + interval <= calendarTurn(group, interval);
    return behaviour == "Relative" && ServerTime::Now() > last + interval;
}
}  // namespace

class MissionSync::Mission : public StateMachine {
public:
    class StateActive : public State {};
    class StateClaimable : public State {};
    class StateDisabled : public State {};  // claimed, expired or taken back

    Mission(TabulonRow& row, const TypeRow& type)
        : pRow(row.shared_from_this()), groupId(type.getInt("group")), _ml(type.getZML("requires")) {
        row.onUpdate.add(this, [this](TabulonRow*) { lookNextFrame(); });
        _ml->onProgress.add(this, [this](TabulonML&) { lookNextFrame(); });
        _ml->activateEvents();
        lookNextFrame();
    }
    const TabulonRowPtr pRow;
    const int32_t groupId;

    bool claimable() const { return state<StateClaimable>() != nullptr; }

private:
    bool isExpired() const {
        int32_t end = pRow->getInt("expiration_time");
        return end >= 1 && end < ServerTime::Now();
    }

    // One reply may change the row and its counter: by then both are true.
    void lookNextFrame() {
        Game::WaitOneFrame(whileAlive(this, [this] { determineState(); }));
    }

    void determineState() {
        bool was = claimable();
        if (!isOpenMission(*pRow) || isExpired())
            toState<StateDisabled>();
        else if (_ml->canAfford())
            toState<StateClaimable>();
        else
            toState<StateActive>();
        if (claimable() != was) mirroredMissions->onClaimableUpdated(*this);
    }

    TabulonMLPtr _ml;
};

const ClassInfo MissionSync::info("MissionSync", &Component::info, makes<MissionSync>());

bool MissionSync::initialized() {
    return mirroredMissions->initialized;
}

void MissionSync::onStarted() {
    mirroredMissions->onClaimableUpdated.add(this, &MissionSync::handleClaimableUpdated);
    bool begun = mirroredMissions->playerId == mirrors::myId();
    if (begun && initialized()) return takeOver();
    mirroredMissions->onFirstSync.add(this, [this] {
        takeOver();
        onInitialized();
    });
    if (!begun) startFirstSync();
}

void MissionSync::takeOver() {
    constexpr double secondsBetweenChecks = 30;
    TickingTimer(this, secondsBetweenChecks, [this] { autoMissionUpdate(); });
    TabulonRowSet& rows = mirrors::myRows("missions");
    rows.onUpdate.add(this, &MissionSync::missionAdded);
    for (TabulonRow& row : &rows) mirror(row);
    onClaimableCountChange();
    autoMissionUpdate();  // the game may have slept over midnight
}

// None unless it is a new one.
MissionSync::Mission* MissionSync::mirror(TabulonRow& row) {
    TypeRowPtr type = row.type();
    if (!type || !isOpenMission(row) || mirroredMissions->byType.contains(type->id())) return nullptr;
    return (mirroredMissions->byType[type->id()] = std::make_shared<Mission>(row, *type)).get();
}

void MissionSync::missionAdded(TabulonRow* row) {
    if (mirror(*row)) onMissionAdded(row);
}

void MissionSync::handleClaimableUpdated(Mission& mission) {
    if (mission.claimable()) onMissionBecomeClaimable(mission.pRow.get());
    onClaimableCountChange();
}

int32_t MissionSync::activeMissionCount() {
    int32_t open = 0;
    for (TabulonRow& row : &mirrors::myRows("missions")) open += isOpenMission(row);
    return open;
}

int32_t MissionSync::claimableCount(int32_t groupId) {
    int32_t count = 0;
    for (auto& [type, mission] : mirroredMissions->byType)
        count += mission->claimable() && (groupId == -1 || mission->groupId == groupId);
    return count;
}

int32_t MissionSync::claimableCount(const std::vector<int32_t>& groups) {
    int32_t count = 0;
    for (int32_t group : groups) count += claimableCount(group);
    return count;
}

void MissionSync::missionClaim(int32_t missionType, ServerRequest::Callback callback, const Map& additionalParameters) {
    auto claimed = [=](const ServerRequest& reply) {
        if (TypeRowPtr type = reply.wasSuccessful() ? TypeSelect::Select("missions", missionType) : nullptr) {
            Map event{{"missionID", missionType}};
            DictionaryExtensions::AnalyticsDeltas(event, *type->getZML("payout"));
            AnalyticsManager::LogEvent("missionClaim", event);
        }
        if (callback) callback(reply);
    };
    ServerBase::MissionsClaim(missionType, claimed, additionalParameters);
}

void MissionSync::autoMissionUpdate() {
    for (TypeRow& group : mirrors::optionalTable("mission_groups"))
        if (isDueToRollOver(group)) return ServerBase::MissionsSync();
}
