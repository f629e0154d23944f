/*
 * Turns missions that become claimable into toasts, one at a time. onStarted() notes the progress
 * and listens to MissionSync; handleMissionReadyForClaim() keeps one candidate, and
 * createMissionToast() shows it once toasts are on, none is showing and the lobby is quiet. A
 * finished toast calls setToastAutoPlay(), which looks for the next candidate.
 */
#include "services/notifications/toast_listener.hpp"

#include "bingo/flow/bingo_prepare.hpp"
#include "common/base/conversions.hpp"
#include "common/settings/settings.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "features/passes/missions/shared_mission_toast.hpp"
#include "features/toasts/quiet_lobby.hpp"
#include "framework/lists/mono_tray2.hpp"
#include "framework/root/game.hpp"
#include "framework/screens/context.hpp"
#include "sync/rewards/mission_sync.hpp"

const ClassInfo ToastListener::info("ToastListener", &Component::info, makes<ToastListener>(),
                                    {field("_autoPlayToasts", &ToastListener::_autoPlayToasts)});

namespace {
bool getsToasts(const TypeRowPtr& mission) {
    TypeRowPtr group = mission ? TypeSelect::Select("mission_groups", mission->getInt("group")) : nullptr;
    return group && group->getInt("progress_toast") == 1;
}

// Empty when none serves the group.
Text toastKeyOf(int32_t group) {
    // The first prefab in the setting's order that lists the group wins.
    for (const Text& key : Helpers::settingListString("mission_toast_prefabs")) {
        Value groups = Helpers::GetPrefabData(key).value_or(Map())["mission_groups"];
        if (groups.ifList() && std::ranges::count(Helpers::ConvertToIntList(*groups.ifList()), group) > 0) return key;
    }
    return {};
}
}  // namespace

void ToastListener::onStarted() {
    auto* sync = Context::Get<MissionSync>();
    if (!sync) return;
    // The toast starts its progress from these numbers; a mission not noted here starts from 0.
    for (TabulonRow& mine : (*Game::Me())["missions"])
        if (mine.getBool("active") && getsToasts(mine.type()))
            _cachedMissionProgress[mine.type()->id()] =
                static_cast<int32_t>(mine.type()->getZML("requires")->progressHuman());
    sync->onMissionBecomeClaimable.add(this, &ToastListener::handleMissionReadyForClaim);
}

void ToastListener::setToastAutoPlay(bool on) {
    _autoPlayToasts = on;
    if (on) createMissionToast();
}

void ToastListener::handleMissionReadyForClaim(TabulonRow* mission) {
    if (!getsToasts(mission->type()) || mission->getBool("toast_seen")) return;
    // At equal priority the newer one wins: with a 3 waiting, another 3 replaces it and a 2 is
    // dropped.
    if (!_missionPRow || mission->type()->getInt("priority") >= _missionPRow->type()->getInt("priority"))
        _missionPRow = mission->shared_from_this();
    if (_autoPlayToasts) createMissionToast();
}

// One that gets no toast after all does not stand in the way of the next.
void ToastListener::createMissionToast() {
    if (!_missionPRow || _toast || _waitsForQuiet) return;
    if (isLobbyBusy()) {
        // Keeps later calls from queuing a second wait. Toasts may be switched off meanwhile,
        // hence the check inside.
        _waitsForQuiet = true;
        return whenLobbyQuiet(whileAlive(this, [this] {
            _waitsForQuiet = false;
            if (_autoPlayToasts) createMissionToast();
        }));
    }
    TabulonRowPtr mission = std::exchange(_missionPRow, nullptr);
    const TypeRow& type = *mission->type();
    // Each mission type gets one try per listener; its id is noted even if the checks below turn
    // it away.
    if (!_calledMissionIds.insert(type.id()).second) return;
    Text key = toastKeyOf(type.getInt("group"));
    // Tested only now because the mission may have been seen or claimed while it waited.
    if (key.empty() || mission->getBool("toast_seen") || mission->getBool("claimed") ||
        !type.getZML("requires")->canAfford())
        return;
    // Handing the switch its present value changes nothing in itself; it only starts the search
    // for the next toast.
    _toast = SharedMissionToast::Make(
        key, mission,
        {.progressPrev = _cachedMissionProgress[type.id()],
         .isInteractable = !BingoPrepare::prepareStarted(),
         .postFinishCallback = whileAlive(this, [this] { setToastAutoPlay(_autoPlayToasts); })});
}
