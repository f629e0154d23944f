/*
 * Takes the wheel from loading to idle, through a spin to the reward, and at last to done. make
 * builds the fields and lamps at scale 0; init reads the server's reply, which settles the prize
 * before anything turns, and goes idle. tapSpin or spin then starts the turn, which only plays out
 * the way to _stopIndex, and its end starts the payment. The reward state does not leave by
 * itself: onAfterSpin reports the outcome, and the wheel stays there until init, awaitPrize or
 * done is called.
 */
#include "features/wheel/disc/shared_wheel_v2.hpp"

#include <cmath>
#include <optional>

#include "base/value/contents.hpp"
#include "base/value/convert.hpp"
#include "common/analytics/analytics_manager.hpp"
#include "common/game/deferred.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/logging.hpp"
#include "common/templates/templates.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/text/label.hpp"
#include "features/collections/inventory/shared_inventory_toast1.hpp"
#include "features/store/popups/modal_free_spin_offer.hpp"
#include "features/wheel/dialog/modal_daily_spin_v2.hpp"
#include "features/wheel/disc/chicklet_wheel_slice.hpp"
#include "features/wheel/trim/daily_spin_button.hpp"
#include "features/wheel/trim/daily_spin_lights.hpp"
#include "features/wheel/trim/daily_spin_sparkles.hpp"
#include "framework/dialogs/refusal.hpp"
#include "framework/lists/mono_tray2.hpp"
#include "framework/screens/lobby_pause.hpp"
#include "fx/tween/sequence_extensions.hpp"
#include "net/commands/round/games.hpp"
#include "net/diagnostics/big_data.hpp"
#include "net/pipeline/server_time.hpp"
#include "sync/local/local_inventory_manager.hpp"

using OttosWheel = SharedWheelV2;
using TweenSequenceExtensions::AppendSound;

const ClassInfo OttosWheel::info(
    "SharedWheelV2", &MonoStateMachine::info, makes<OttosWheel>(),
    {field("_wheelTray", &OttosWheel::_wheelTray), field("_priceTextLow", &OttosWheel::_priceTextLow),
     field("_priceTextHigh", &OttosWheel::_priceTextHigh), field("_wheel", &OttosWheel::_wheel),
     field("_wheelSpinner", &OttosWheel::_wheelSpinner), field("_button", &OttosWheel::_button),
     field("_lightMachine", &OttosWheel::_lightMachine), field("_freeObjs", &OttosWheel::_freeObjs),
     field("_withSpins", &OttosWheel::_withSpins), field("_withoutSpins", &OttosWheel::_withoutSpins),
     field("_premiumObjs", &OttosWheel::_premiumObjs), field("_freeColours", &OttosWheel::_freeColours),
     field("_premiumColours", &OttosWheel::_premiumColours), field("_rewardDim", &OttosWheel::_rewardDim),
     field("_sparkles", &OttosWheel::_sparkles), field("_wheelInSfx", &OttosWheel::_wheelInSfx),
     field("_wheelSpinSfx", &OttosWheel::_wheelSpinSfx), field("_slowing", &OttosWheel::_slowing),
     field("_turnSeconds", &OttosWheel::_turnSeconds)},
    {method("tapSpin", &OttosWheel::tapSpin)});

namespace {
constexpr int slices = 12;
constexpr float sliceAngle = 360.f / slices;
}  // namespace

class OttosWheel::StateLoading : public MonoState {};
class OttosWheel::StateIdle : public StateOf<OttosWheel> {
    void enter() override { _m->_lightMachine->rest(); }
};
class OttosWheel::StateDone : public StateOf<OttosWheel> {
    void enter() override { _m->setSpinnable(false); }
};

// A quarter turn back for the swing, then forwards until the prize stands at the top.
class OttosWheel::StateSpinning : public StateOf<OttosWheel> {
    void enter() override {
        constexpr float fullTurns = 5 * 360;
        _m->onBeforeSpin();
        _m->setSpinnable(false);
        _m->_lightMachine->chase();
        Object* disc = _m->_wheelSpinner.get();
        // The call between the two turns brings the angle into 0 to 360, so that the end angle,
        // five turns lower, is far enough away. Say the last spin stopped at field 3, at 90 - 1800
        // = -1710. The swing back gives -1620, the call makes that 180, and the way to field 3
        // again is 1890 degrees; without the call it would be 90. Turn::Full is given because the
        // whole turns count, not just the final direction.
        AppendSound(_turning = Sequence(this), _m->_wheelSpinSfx)
            .append(tween::turnBy(disc, 90, 0.75).ease(Ease::InOutCubic))
            .wait(0.25)
            .call([disc] { disc->setRotation(disc->rotation() - 360 * std::floor(disc->rotation() / 360)); })
            .append(tween::turnTo(disc, _m->_rotationStep * static_cast<float>(_m->_stopIndex) - fullTurns,
                                  _m->_turnSeconds * _m->_spinner->pace(), tween::Turn::Full)
                        .ease(_m->_slowing))
            .call([this] { toState<StateReward>(); });
    }
    Sequence _turning;
};

// The prize comes forward while the server pays it, and flies to its counter. The lobby's pop-ups wait until then, or
// until the player has left.
class OttosWheel::StateReward : public StateOf<OttosWheel> {
    void enter() override {
        tween::fadeTo(_m->_rewardDim, 1, 0.25);
        _m->_prize->animate(
            whileAlive(_m->_rewardDim.get(), [dim = _m->_rewardDim.get()] { tween::fadeTo(dim, 0, 0.5); }));
        _m->_spinner->prizeShown();
        _m->_sparkles->animateSlice();
        _m->_sparkles->animateCircle();
        _m->_lightMachine->celebrate();
        // Held in an optional so that it can end early: endSpin lets go of it when the reward is
        // over, and exit does so when the state is left before that.
        _pause.emplace();
        bool film = _m->_wheelType == Free && _m->_spinner->successfulAdView();
        // The reply may come when this state is gone. The apology is still made if one is due, but
        // with no toast or flight left to finish, the local inventory rows are reset at once.
        Server::DailySpinPay(_m->_finalRewardId, film, [here = Ref(this), wheel = _m->_wheelType](auto& reply) {
            bool isHadElsewhere = wheel == Free && !ModalDailySpinV2::turnsFree();  // on his other device
            if (!reply.wasSuccessful() && !isHadElsewhere) apologizeForReward();
            if (here) return here->paid(reply);
            if (auto* shown = LocalInventoryManager::Instance()) shown->resetAllLocalRows();
        });
    }
    void exit() override { _pause.reset(); }

    void paid(const ServerRequest& reply) {
        if (!reply.wasSuccessful()) return notPaid();
        if (_m->_wheelType == Free)
            AnalyticsManager::LogEvent("daily_spin_last_claimed", {{"last_claim_time", ServerTime::Now()}});
        if (_m->_prize->Jackpot()) return endSpin(true);

        // A reference to the owner's field, so a toast made here is found again by the next spin,
        // which then only gives it new contents.
        Ref<SharedInventoryToast1>& toast = _m->_spinner->toast;
        if (toast)
            toast->init(_m->_prize->zml());
        else
            toast = makeToast();
        toast->holdBackPayout();
        toast->animateDown(1);
        // The prize stays in view for two seconds times the pace, so one second at a pace of 0.5.
        // Both callbacks are bound to this state, and leaving it breaks the chain before landed.
        Game::DelayedCallback(whileHere([this] { _m->_prize->atoB(whileHere([this] { landed(); })); }),
                              2 * _m->_spinner->pace());
    }
    // Beside the pointer, which shows what he has won.
    SharedInventoryToast1* makeToast() {
        constexpr float beside = 350;
        SharedInventoryToast1* toast = SharedInventoryToast1::Make(_m->_prize->zml());
        if (toast) toast->object().setAnchoredPosition({beside, 0});
        return toast;
    }
    // The callback given to animate fades the dim when a prize arrives. Here none will, so the dim
    // is lifted by hand.
    void notPaid() {
        _m->_prize->putBack();
        tween::fadeTo(_m->_rewardDim, 0, 0.25);
        endSpin(false);
    }
    void landed() {
        if (_m->_spinner->toast) _m->_spinner->toast->updateInventory();
        Game::DelayedCallback(whileHere([this] {
                                  SharedInventoryToast1::ResetAmounts(*_m->_prize->zml());
                                  endSpin(true);
                              }),
                              0.75);
    }
    // A jackpot, a prize that has landed and a refused payment all end here. onAfterSpin comes
    // last, so its listeners find the lobby released and the sparkles already going out.
    void endSpin(bool paid) {
        _pause.reset();
        if (_m->_spinner->toast) _m->_spinner->toast->animateUp(1);
        _m->_sparkles->clear();
        _m->onAfterSpin(paid);
    }

    std::optional<LobbyPause> _pause;
};

// Building it

OttosWheel* OttosWheel::Make(ModalDailySpinV2& spinner) {
    auto* wheel = Helpers::Create<OttosWheel>("shared/sharedWheelV2");
    if (wheel) wheel->make(spinner);
    return wheel;
}

void OttosWheel::make(ModalDailySpinV2& spinner) {
    _spinner = &spinner;
    _rewardDim->setAlpha(0);
    toState<StateLoading>();
    object().setScale(0);
    setSpinnable(false);
    addSlices();
    addLights();
    // getOrCreate gives a row even to a player without golden spins, so that a later gain reaches
    // onUpdate. The direct call to updatePrice fills the labels until then.
    _spins = Game::Me()->getRowSet("currencies")->getOrCreate(int32_t{Constants::Currencies::GoldenSpinId}).get();
    _spins->onUpdate.add(this, [this](TabulonRow*) { updatePrice(); });
    updatePrice();
    _sparkles->init(*_wheelSpinner);
}

void OttosWheel::addSlices() {
    // Field 3 lies at -90 degrees, so a disc turned to +90 has it on top. StateSpinning relies on
    // this order and direction.
    for (int i = 0; i < slices; ++i)
        _wheelTray->addDefaultChicklet<ChickletWheelSlice>(
            [i](ChickletWheelSlice& slice) { slice.object().setRotation(-sliceAngle * static_cast<float>(i)); });
}

// None where the pointer hangs.
void OttosWheel::addLights() {
    std::vector<Ref<SharedDailySpinLight>> lights;
    // Starting at 1 keeps place 0 free: the machine's lamp 0 sits at -30 degrees and its last,
    // lamp 10, at -330.
    for (int i = 1; i < slices; ++i) {
        SharedDailySpinLight* light = SharedDailySpinLight::Make();
        if (!light) return;
        light->object().setParent(_wheel.get());
        light->object().setRotation(-sliceAngle * static_cast<float>(i));
        lights.emplace_back(light);
    }
    _lightMachine->init(std::move(lights));
}

// A prize may stand on several fields: it stops at the last of them.
bool OttosWheel::init(const ServerRequest& reply) {
    _wheelType = Convert::integer32(reply["wheelType"]).value_or(Free);
    _finalRewardId = Convert::integer32(reply["payout_id"]).value_or(0);
    _prizeIDs = listIn(reply["payout"]);
    const std::vector<Colour>& colours = _wheelType == Premium ? _premiumColours : _freeColours;
    _lightMachine->setGolden(_wheelType == Premium);
    _prize = nullptr;
    for (size_t i = 0; i < std::min(_prizeIDs.size(), _wheelTray->object().childCount()); ++i) {
        TypeRowPtr row = TypeSelect::Select("daily_spins", _prizeIDs[i]);
        auto* slice = _wheelTray->object().childAt(i)->get<ChickletWheelSlice>();
        // A skipped field still uses up its index, so the fields after it stay in step with their
        // ids and _stopIndex stays a place on the disc.
        if (!row || !slice) continue;
        slice->init(WheelReward(row));
        if (!colours.empty()) slice->setColour(colours[i % colours.size()]);
        if (row->id() != _finalRewardId) continue;
        _prize = slice;
        _stopIndex = static_cast<int32_t>(i);
    }
    // The state is left as it was, so after make or awaitPrize the button stays off.
    if (!_prize) return false;
    // Twelve ids give 30 degrees, the spacing used by addSlices.
    _rotationStep = 360 / static_cast<float>(_prizeIDs.size());
    toState<StateIdle>();
    return true;
}

void OttosWheel::awaitPrize() {
    toState<StateLoading>();
}

void OttosWheel::setSpinnable(bool spinnable) {
    // A wish to switch it on is dropped outside StateIdle and not remembered, so it has to be
    // repeated after init.
    _button->interactable(spinnable && state<StateIdle>());
}

void OttosWheel::updatePrice() {
    _spinAmount = std::max(0, _spins->getInt("amount"));
    for (Label* price : {_priceTextLow.get(), _priceTextHigh.get()}) price->setText("x" + std::to_string(_spinAmount));
    for (const Ref<Object>& each : _withSpins) each->setActive(_spinAmount > 0);
    for (const Ref<Object>& each : _withoutSpins) each->setActive(_spinAmount < 1);
}

// Spinning

void OttosWheel::tapSpin() {
    // Off at once, so that a second tap does not get in while this one is handled. The offer below
    // switches it on again, since no spin follows it.
    setSpinnable(false);
    if (!state<StateIdle>()) return;
    if (_wheelType != Premium) {
        AnalyticsManager::LogEvent("attribution_daily_spin_token");
        return spin();
    }
    if (_spinAmount < 1) {
        ModalFreeSpinOffer::Make({}, onAdWatched);
        return setSpinnable(true);
    }
    StatsLog::Log("premium_spins");
    constexpr int32_t jackpots[] = {89, 90};
    // This pair only decides what is logged. Whether the spin ends as a jackpot is asked of the
    // slice in StateReward.
    if (std::ranges::find(jackpots, _finalRewardId) != std::end(jackpots))
        Helpers::BigDataLog(Helpers::Log_type::QA, "premium_jackpot", "1", {{"payout_id", _finalRewardId}});
    spin();
}

void OttosWheel::spin() {
    updatePrice();
    if (state<StateIdle>()) toState<StateSpinning>();
}

bool OttosWheel::isSpinning() const {
    return state<StateSpinning>();
}

void OttosWheel::animateJackPot() {
    _prize->animateJackpot();
}

// Coming and going

void OttosWheel::animateIn(Action callback) {
    for (const Ref<Object>& each : _freeObjs) each->setActive(_wheelType != Premium);
    for (const Ref<Object>& each : _premiumObjs) each->setActive(_wheelType == Premium);
    _hidden = false;
    _rewardDim->setAlpha(0);
    // animateOut leaves the wheel at 720. Starting from 0 makes the way to -720 two full turns,
    // which end upright.
    object().setRotation(0);
    Sequence arriving(this);
    AppendSound(arriving, _wheelInSfx)
        .append(tween::scaleTo(object(), 1, 1))
        .join(tween::turnTo(object(), -720, 1, tween::Turn::Full))
        .call(std::move(callback));
}

void OttosWheel::animateOut(Action callback) {
    // _hidden starts as true, so a wheel that was never shown, or is already leaving, plays
    // nothing and runs the callback at once. That is how done closes a wheel that never came in.
    if (std::exchange(_hidden, true)) {
        if (callback) callback();
        return;
    }
    Sequence(this)
        .append(tween::scaleTo(object(), 0, 1))
        .join(tween::turnTo(_wheelSpinner, 0, 1))
        .join(tween::turnTo(object(), 720, 1, tween::Turn::Full))
        .call([this, callback = std::move(callback)] {
            _sparkles->clear();
            if (callback) callback();
        });
}

void OttosWheel::done() {
    // Leaving StateReward releases the lobby's pause, and StateDone switches the button off before
    // the wheel shrinks.
    toState<StateDone>();
    if (_prize) _prize->putBack();  // it has come forward, and would hang over the lobby
    animateOut(whileAlive(this, [this] { close(); }));
}

void OttosWheel::close() {
    object().destroy();
}
