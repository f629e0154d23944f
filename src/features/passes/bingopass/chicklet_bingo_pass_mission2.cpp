/*
 * Runs one mission row through its states: in progress, claimable, queued, being claimed, and
 * complete. determineState() picks a resting state from the player's data and the view, while
 * tapClaim() puts the row into the modal's queue, so that claims take their turns. When its turn
 * comes, StateProcessClaim asks the server, flies the reward off and slides the row to the end of
 * the list. It then settles the state anew and tells the modal that the queue may go on.
 */
#include "features/passes/bingopass/chicklet_bingo_pass_mission2.hpp"

#include "common/audio/sound_player.hpp"
#include "common/content/content_slot.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "display/counters/mono_shared.hpp"
#include "display/rules/ml_display.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/layout/layout_element.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/motion/sequence.hpp"
#include "engine/ui/button.hpp"
#include "features/collections/payout/left_behind.hpp"
#include "features/passes/bingopass/modal_bingo_pass_v2.hpp"
#include "features/passes/widgets/ready_pulse.hpp"
#include "framework/core/countdown.hpp"
#include "framework/dialogs/refusal.hpp"
#include "framework/lists/mono_tray2.hpp"
#include "framework/root/game.hpp"
#include "framework/screens/context.hpp"
#include "sync/rewards/mission_sync.hpp"

using MissionRow = ChickletBingoPassMission2;

const ClassInfo MissionRow::info(
    "ChickletBingoPassMission2", &MonoChicklet::info, makes<MissionRow>(),
    {field("_view", &MissionRow::_view), field("_icon", &MissionRow::_icon), field("_timeLeft", &MissionRow::_timeLeft),
     field("_inset", &MissionRow::_inset), field("_spinner", &MissionRow::_spinner),
     field("_canvasGroup", &MissionRow::_canvasGroup), field("_subject", &MissionRow::_subject),
     field("_layoutElement", &MissionRow::_layoutElement), field("_claimSfx", &MissionRow::_claimSfx),
     field("_rewardSfx", &MissionRow::_rewardSfx), field("_progressGainSfx", &MissionRow::_progressGainSfx),
     field("_slideOutSfx", &MissionRow::_slideOutSfx)},
    {method("tapClaim", &MissionRow::tapClaim)});

class MissionRow::StateProgress : public StateOf<MissionRow> {
    void enter() override {
        // Once the mission is done, determineState() finds the view done and moves the row on to
        // claimable.
        _m->_view->onDone.add(this, [this] { _m->determineState(); });
    }
};

// The button is enabled in this state alone; init() disables it beforehand and exit() does so
// again.
class MissionRow::StateClaimable : public StateOf<MissionRow> {
    void enter() override {
        _m->_inset->setEnabled(true);
        ReadyPulse::start(&_m->_inset->object(), 0.98f, 1);
    }
    void exit() override {
        // The state can also be left when the button is already gone.
        if (!_m->_inset) return;
        _m->_inset->setEnabled(false);
        ReadyPulse::stop(&_m->_inset->object());
    }
};

class MissionRow::StateComplete : public StateOf<MissionRow> {
    void enter() override { showClaimed(true); }
    // Leaving happens when a claimed mission is open again, so the look is undone here and the
    // view is filled afresh.
    void exit() override {
        if (_m->_subject) showClaimed(false);
    }
    void showClaimed(bool claimed) {
        _m->_subject->setAlpha(claimed ? 0.55f : 1);
        _m->_view->payout()->object().setActive(!claimed);
        _m->_timeLeft.textDisplays().front()->object().setActive(!claimed);
        if (!claimed) _m->_view->show(_m->_missionTypeRow);  // the same one again, on a new day
    }
};

// Each way through this state has to end in finish(), otherwise the modal is never told to start
// the next claim.
class MissionRow::StateProcessClaim : public StateOf<MissionRow> {
    void enter() override {
        auto* missions = Context::Get<MissionSync>();
        // Without a sync to ask, this goes the way of a refusal.
        if (!missions) return afterMissionClaim(false);
        missions->missionClaim(_m->_missionTypeRow->id(), whileHere([this](const ServerRequest& reply) {
                                   afterMissionClaim(reply.wasSuccessful());
                               }));
    }

    // By then this row is in its next state, and the next one may begin.
    void finish() {
        // The modal is copied first, so that nothing of this state is needed after
        // determineState() has left it.
        Ref<ModalBingoPassV2> modal = _m->_modal;
        _m->determineState();
        if (modal) modal->finishedQueueAction();
    }

    // Three outcomes: paid, the reward flies; refused and no longer due, it is handed over as left
    // behind; refused but still due, he gets an apology and finish() makes the row claimable
    // again.
    void afterMissionClaim(bool paid) {
        _m->_spinner->setActive(false);
        // tapClaim() hid the payout behind the spinner, and the flight needs it visible again.
        _m->_view->payout()->object().setActive(true);
        if (!paid && !_m->isDue())  // its day has ended meanwhile
            return LeftBehind::handOver(*_m->_modal, whileHere([this] { finish(); }));
        if (!paid) {
            apologizeForReward();
            return finish();
        }
        SoundPlayer::PlaySoundClip(_m->_claimSfx);
        SoundPlayer::PlaySoundClip(_m->_rewardSfx);
        constexpr double longestFlight = 2;
        Action landed = MonoShared::PauseUpdates(longestFlight);  // his tokens rise with his points
        _m->_view->payout()->aToB({.callback = whileHere([this, landed] {
                                       landed();
                                       afterAtoB();
                                   }),
                                   .disableOrigin = true});
    }

    void afterAtoB() {
        _m->missionClaimSuccess();
        SoundPlayer::PlaySoundClip(_m->_progressGainSfx);
        // The last row has nowhere to slide: with five children its index is 4, and 4 + 1 equals
        // 5, so it finishes at once.
        _m->object().siblingIndex() + 1 == _m->_parentTray->object().childCount() ? finish() : slideOut();
    }

    void slideOut() {
        Object& inset = _m->_inset->object();
        // Place and height are read before anything moves, because the row has to come back to
        // both.
        float x = inset.anchoredPosition().x, height = _m->_layoutElement->preferred().y;
        auto resize = [element = _m->_layoutElement](float from, float to, double seconds) {
            return tween::between(element.get(), from, to, seconds,
                                  [element](float h) { element->setPreferredHeight(h); });
        };
        SoundPlayer::PlaySoundClip(_m->_slideOutSfx);
        // The row moves out by twice its width, 600 for a width of 300, and fades. Then its height
        // shrinks to 0, so the rows below close up gently. It changes its place in the list while
        // it has no height, which spares the others a jump, and opens there, its x restored while
        // it is still transparent.
        Sequence(this)
            .append(tween::moveXTo(inset, x + _m->shiftLocalXValue(), 0.4).ease(Ease::InQuad))
            .append(tween::fadeTo(_m->_canvasGroup.get(), 0, 0.05))
            .append(resize(height, 0, 0.4))
            .call([this] { _m->object().toFront(); })
            .append(resize(0, height, 0.1))
            .join(tween::moveXTo(inset, x, 0))
            .append(tween::fadeTo(_m->_canvasGroup.get(), 1, 0.1))
            .call([this] { finish(); });
    }
};

void MissionRow::init(const TypeRowPtr& mission, const Text& icon, MonoTray2& parentTray, ModalBingoPassV2& modal) {
    // The mission, tray and modal are stored before determineState() below, since the states it
    // enters work with them.
    _missionTypeRow = mission;
    _parentTray = &parentTray;
    _modal = &modal;
    object().setName("mission-" + std::to_string(mission->id()));
    if (!icon.empty()) Helpers::SetContent(_icon.get(), icon);
    // The player's row is looked up each second, as it may be missing or replaced. The countdown
    // aims one second past the end: an expiration_time of 1000 counts to 1001.
    eachSecond(this, [this] {
        if (TabulonRowPtr mine = (*Game::Me())["missions"]->get(_missionTypeRow->id()))
            _timeLeft.apply({timeUntil(mine->getLong("expiration_time") + 1)});
    });
    _view->show(mission);
    _inset->setEnabled(false);
    // When the missions roll over, the row judges itself again, which is how a ticked one becomes
    // open.
    modal.missionRollOver.add(this, &MissionRow::determineState);
    determineState();
}

// Asks the data, not the state, so it also holds while the row is being claimed. A missing row
// counts as not due.
bool MissionRow::isDue() const {
    TabulonRowPtr mine = (*Game::Me())["missions"]->get(_missionTypeRow->id());
    return mine && mine->getBool("active") && !mine->getBool("claimed") && _view->done();
}

// Claimed is asked first, because a claimed mission can still count as done in its view and would
// otherwise be offered again.
void MissionRow::determineState() {
    TabulonRowPtr mine = (*Game::Me())["missions"]->get(_missionTypeRow->id());
    if (mine && mine->getBool("claimed"))
        toState<StateComplete>();
    else if (_view->done())
        toState<StateClaimable>();
    else
        toState<StateProgress>();
}

// The state changes before the row queues up, so a second tap finds it no longer claimable and
// cannot queue it twice.
void MissionRow::tapClaim() {
    if (!isClaimable()) return;
    toState<StateQueue>();
    _spinner->setActive(true);
    _view->payout()->object().setActive(false);
    // The turn may come much later, hence the guard for a row that is gone by then.
    _modal->enterQueue(whileAlive(this, [this] { toState<StateProcessClaim>(); }));
}

bool MissionRow::isClaimable() const {
    return state<StateClaimable>() != nullptr;
}

bool MissionRow::isClaimed() const {
    return state<StateComplete>() != nullptr;
}
