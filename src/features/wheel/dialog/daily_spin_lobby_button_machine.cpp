#include "features/wheel/dialog/daily_spin_lobby_button_machine.hpp"

#include "common/format/durations.hpp"
#include "common/game/session.hpp"
#include "common/localization/string_localized.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/settings.hpp"
#include "data/user/user.hpp"
#include "engine/files/settings.hpp"
#include "engine/motion/move.hpp"
#include "engine/motion/sequence.hpp"
#include "engine/text/label.hpp"
#include "features/social/peer/shared_toast.hpp"
#include "features/toasts/quiet_lobby.hpp"
#include "features/wheel/dialog/modal_daily_spin_v2.hpp"
#include "framework/core/countdown.hpp"
#include "framework/screens/context.hpp"
#include "framework/screens/context_queue.hpp"
#include "net/pipeline/server_time.hpp"
#include "services/alerts/red_dot.hpp"

using SpinButton = DailySpinLobbyButtonMachine;

const ClassInfo SpinButton::info("DailySpinLobbyButtonMachine", &MonoStateMachine::info, makes<SpinButton>(),
                                 {field("_timeToSpin", &SpinButton::_timeToSpin),
                                  field("_amount", &SpinButton::_amount), field("_spinIcon", &SpinButton::_spinIcon),
                                  field("_spinDisplay", &SpinButton::_spinDisplay),
                                  field("_tellsOfGifts", &SpinButton::_tellsOfGifts)},
                                 {method("tapDailySpin", &SpinButton::tapDailySpin)});

namespace {
int32_t waitingSpins() {
    TabulonRowPtr golden = Game::Me()->getRowSet("currencies")->get(int32_t{Constants::Currencies::GoldenSpinId});
    return ModalDailySpinV2::freeSpinUsed() + ModalDailySpinV2::filmSpinWaiting() +
           (golden ? std::max(0, golden->getInt("amount")) : 0);
}
}  // namespace

// Something waits: the icon turns now and then.
class SpinButton::StateReady : public StateOf<SpinButton> {
    void enter() override {
        _s = Sequence(this);
        _s.append(tween::turnBy(_m->_spinIcon, -360, 1).ease(Ease::InOutBack)).wait(4).loops(-1);
    }
    void exit() override {
        _s.kill();
        if (_m->_spinIcon) _m->_spinIcon->setRotation(0);
    }
    Sequence _s;
};
class SpinButton::StateTime : public MonoState {};

void SpinButton::onStarted() {
    MonoStateMachine::onStarted();
    for (const char* set : {"personal", "currencies", "ad_placements"})
        Game::Me()->getRowSet(set)->onUpdate.add(this, [this](TabulonRow*) { update(); });
    eachSecond(this, [this] { update(); });
}

void SpinButton::update() {
    bool gift = ModalDailySpinV2::waitingGift() != nullptr;
    if (gift) tellOfGift();
    int32_t waiting = waitingSpins() + gift;
    _amount->setText(RedDot::number(waiting));
    if (waiting > 0) {
        if (!state<StateReady>()) toState<StateReady>();
        return;
    }
    int32_t left = Game::Me()->personal()->getInt("daily_spin_reset") - ServerTime::Now();
    _timeToSpin->setText(Helpers::TimeToHuman(std::max(left, 1), 2));
    if (!state<StateTime>()) toState<StateTime>();
}

// Once a day; not among the lobby's first pop-ups, nor while it would have to wait: who leaves meanwhile never sees it.
void SpinButton::tellOfGift() {
    auto* queue = Context::Get<ContextQueue>();
    if (!_tellsOfGifts || !queue || !queue->completed() || isLobbyBusy() || Toast::WouldWait()) return;
    std::string dayTold = Game::Me()->id().string() + "_gift_told";
    if (Settings::current().integer(dayTold) == ServerTime::getDay()) return;
    Settings::current().set(dayTold, ServerTime::getDay());
    auto* toast = SharedToast::Make(Game::Me()->id(), StringLocalized("login_reward_ready").value(), {},
                                    whileAlive(this, [this] { tapDailySpin(); }), "icons/wheel");
    if (toast) toast->comeBackOnlyWhile([] { return ModalDailySpinV2::waitingGift() != nullptr; });
}

void SpinButton::tapDailySpin() {
    bool opens = state<StateReady>() || Helpers::settingBool(Constants::Settings::DailySpinAlwaysOpen, false);
    if (!opens || ModalDailySpinV2::IsOpen()) return;
    auto* dialog = ModalDailySpinV2::MakeProgression();
    if (!dialog || dialog->closing() || !_spinDisplay) return;
    _spinDisplay->setActive(false);
    dialog->onClose.add(this, [this] { _spinDisplay->setActive(true); });
}
