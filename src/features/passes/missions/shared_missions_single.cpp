#include "features/passes/missions/shared_missions_single.hpp"

#include "base/value/convert.hpp"
#include "common/content/content_slot.hpp"
#include "common/rules/payouts.hpp"
#include "common/settings/settings.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "display/rules/ml_display.hpp"
#include "engine/layout/layout_element.hpp"
#include "engine/motion/move.hpp"
#include "engine/ui/button.hpp"
#include "features/collections/inventory/shared_inventory_toast1.hpp"
#include "features/collections/payout/left_behind.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "framework/buttons/rest_while_asked.hpp"
#include "framework/core/countdown.hpp"
#include "framework/lists/mono_tray2.hpp"
#include "framework/root/game.hpp"
#include "framework/screens/context.hpp"
#include "fx/skeleton/skeleton_player.hpp"
#include "sync/conversion/item_conversion_sequence.hpp"
#include "sync/rewards/mission_sync.hpp"

using MissionPanel = SharedMissionsSingle;

namespace {
TabulonRowPtr rowOf(const TypeRow& mission) {
    return (*Game::Me())["missions"]->get(mission.id());
}
bool isClaimed(const TabulonRowPtr& mine) {
    return mine && mine->getBool("claimed");
}
bool isOpen(const TabulonRowPtr& mine) {
    return mine && mine->getBool("active") && !isClaimed(mine);
}
}  // namespace

// The panel

const ClassInfo MissionPanel::info("SharedMissionsSingle", &MonoStateMachine::info, makes<MissionPanel>(),
                                   {field("_view", &MissionPanel::_view), field("_timeText", &MissionPanel::_timeText),
                                    field("_claimButton", &MissionPanel::_claimButton),
                                    field("_rewardImage", &MissionPanel::_rewardImage),
                                    field("_rewardAnimation", &MissionPanel::_rewardAnimation)},
                                   {method("init", &MissionPanel::init), method("tapClaim", &MissionPanel::tapClaim)});

class MissionPanel::StateInProgress : public StateOf<MissionPanel> {
    void enter() override {
        _m->_view->onDone.add(this, [this] { _m->updateMission(); });
        if (auto* missions = Context::Get<MissionSync>())  // another one may be done first
            missions->onClaimableCountChange.add(this, whileHere([this] { _m->updateMission(); }));
    }
};

// Another panel may have claimed it, if he left and came back on a slow line.
class MissionPanel::StateReady : public StateOf<MissionPanel> {
    void enter() override {
        (*Game::Me())["missions"]->OnFrameAfterChange.add(
            this, whileHere([this] {
                bool claimsItself = !_m->_claimButton->interactable();
                if (!claimsItself && isClaimed(rowOf(*_m->_currentMission))) _m->updateMission();
            }));
    }
};

// The server gives the new ones some time after midnight.
class MissionPanel::StateCooldown : public StateOf<MissionPanel> {
    void enter() override {
        constexpr int64_t day = 86400;
        TabulonRowPtr group = (*Game::Me())["mission_groups"]->getOrCreate(_m->_missionId);
        eachSecond(this, [this, next = group->getLong("last_reset_time") + day] {
            _m->_timeText->setText(StringLocalized("missions_new_in", {timeUntil(next)}).value());
        });
    }
};

MissionPanel* MissionPanel::Make(int32_t missionId) {
    auto* panel = Helpers::Create<MissionPanel>("shared/sharedMissionsSingle");
    if (!panel) return nullptr;
    panel->object().setParent(CanvasManager::GetLayer(CanvasManager::Layer::Modal));
    panel->init(missionId);
    return panel;
}

void MissionPanel::init(int32_t missionId) {
    if (std::exchange(_missionId, missionId) == 0)
        (*Game::Me())["mission_groups"]->getOrCreate(missionId)->onUpdate.add(
            this, [this](TabulonRow*) { nextFrame([this] { updateMission(); }); });  // a new day's missions have come
    updateMission();
}

// The open one of the lowest priority, but first those that can be claimed. One that the player has no row of yet is
// open, too.
TypeRowPtr MissionPanel::getMission() const {
    TypeRowPtr found;
    std::pair<bool, int32_t> place;
    for (TypeRow& mission : TypeSelect::Select("missions")) {
        if (mission.getInt("group") != _missionId || !mission.getBool("active")) continue;
        if (TabulonRowPtr mine = rowOf(mission); mine && !isOpen(mine)) continue;
        std::pair its(!mission.getZML("requires")->canAfford(), mission.getInt("priority"));
        if (!found || its < place) found = mission.shared(), place = its;
    }
    return found;
}

void MissionPanel::updateMission() {
    TypeRowPtr before = std::exchange(_currentMission, getMission());
    _view->object().setActive(_currentMission != nullptr);
    if (_currentMission && _currentMission != before) _view->show(_currentMission);
    if (_currentMission) restWhileAsked(*_claimButton, "MissionsClaim", {{"missionType", _currentMission->id()}});
    bool ready = _currentMission && _view->done();
    _claimButton->setInteractable(ready);
    setRewardAnim(ready);
    if (!_currentMission)
        toState<StateCooldown>();
    else if (ready)
        toState<StateReady>();
    else
        toState<StateInProgress>();
}

void MissionPanel::setRewardAnim(bool isAvailable) {
    if (_rewardAnimation) _rewardAnimation->playCustom(isAvailable ? "ready" : "idle", true);
}

void MissionPanel::tapClaim() {
    auto* missions = Context::Get<MissionSync>();
    if (!state<StateReady>() || !missions) return;
    _claimButton->setInteractable(false);
    missions->missionClaim(_currentMission->id(),
                           [panel = Ref(this), mission = _currentMission](const ServerRequest& reply) {
                               if (!reply.wasSuccessful()) LeftBehind::handOverOrApologize(isClaimed(rowOf(*mission)));
                               if (panel) return panel->afterClaim(reply);
                               if (reply.wasSuccessful())  // he has left meanwhile
                                   ModalItemsReceived::Make(Helpers::ServerRequestPayout(reply, "paid"),
                                                            {.req = &reply, .autoClaim = true});
                           },
                           {{"item_conversions_auto", "1"}});
}

void MissionPanel::afterClaim(const ServerRequest& reply) {
    if (!reply.wasSuccessful()) return updateMission();
    SharedInventoryToast1::CountIn(Helpers::ServerRequestPayout(reply, "paid"));
    auto conversions = std::make_shared<ItemConversionSequence>(reply, CanvasManager::Layer::TopMost);
    conversions->setOrigin(_rewardImage.get());
    Action next = whileAlive(this, [this] { updateMission(); });
    _view->payout()->aToB({.callback = [conversions, next] { conversions->run(next); }, .disableOrigin = true});
}

// The strip

const ClassInfo SharedMission::info("SharedMission", &MonoStateMachine::info, makes<SharedMission>(),
                                    {field("_view", &SharedMission::_view), field("_mascot", &SharedMission::_mascot)},
                                    {method("process", &SharedMission::process)});

// A claim that fails leaves the strip full: the mission waits in the Story Pass. Whoever has left gets a dialog.
class SharedMission::StateReady : public StateOf<SharedMission> {
    void enter() override {
        if (auto* missions = Context::Get<MissionSync>())
            missions->missionClaim(_m->_mission->id(), [here = Ref(this)](const ServerRequest& reply) {
                if (!reply.wasSuccessful()) return;
                TabulonMLPtr paid = Helpers::ServerRequestPayout(reply, "paid");
                here ? here->show(paid) : void(ModalItemsReceived::Make(paid, {.autoClaim = true}));
            });
    }
    void show(const TabulonMLPtr& paid) {
        _m->_view->payout()->show(paid);
        _m->_view->payout()->aToB({.callback = whileHere([this] { slideAway(); })});
    }
    void slideAway() {
        Object& strip = _m->object();
        strip.get<LayoutElement>()->setIgnoresLayout(true);
        tween::moveXTo(strip, -strip.width(), 1.25).ease(Ease::InBack).delay(0.5);
    }
};

class SharedMission::StateInProgress : public StateOf<SharedMission> {
    void enter() override {
        _m->_view->onDone.add(this, [this] { toState<StateReady>(); });
    }
};

SharedMission* SharedMission::Make(int32_t id) {
    auto* strip = Helpers::Create<SharedMission>("shared/sharedMission");
    if (strip) strip->make(id);
    return strip;
}

void SharedMission::process(const Value& data) {
    make(Convert::integer32(data).value_or(0));
}

void SharedMission::make(int32_t id) {
    _mission = TypeSelect::Select("missions", id);
    object().setActive(_mission && _mission->getBool("active") && isOpen(rowOf(*_mission)));
    if (!object().activeSelf()) return;
    Helpers::SetContent(_mascot.get(), Helpers::NamingService("shared_mission_mascot"));
    _view->show(_mission);
    _view->done() ? void(toState<StateReady>()) : void(toState<StateInProgress>());
}
