#include "features/wheel/dialog/modal_spin_ad.hpp"

#include "common/game/session.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/settings.hpp"
#include "common/templates/templates.hpp"
#include "data/user/user.hpp"
#include "framework/core/ticking_timer.hpp"
#include "framework/dev/menu/dialog_samples.hpp"

const ClassInfo ModalSpinAd::info("ModalSpinAd", &MonoModalAnimated::info, makes<ModalSpinAd>(),
                                  {field("_textTimer", &ModalSpinAd::_textTimer), field("_line", &ModalSpinAd::_line)},
                                  {method("tapNoThanks", &ModalSpinAd::tapNoThanks),
                                   method("tapWatch", &ModalSpinAd::tapWatch)});

namespace {
const DialogSample spinAdSample("another spin", [] { ModalSpinAd::Make({}, {}); });
}  // namespace

class ModalSpinAd::StateContinue : public MonoState {};
class ModalSpinAd::StateTimer : public StateOf<ModalSpinAd> {
    void enter() override {
        constexpr int32_t waitSetting = 142;
        _waitTime = Helpers::settingInt(waitSetting);
        if (_waitTime < 1) return void(toState<StateContinue>());
        _m->_textTimer.apply({_waitTime});
        TickingTimer(this, 1, [this] {
            _m->_textTimer.apply({--_waitTime});
            if (_waitTime < 1) toState<StateContinue>();
        });
    }
    int32_t _waitTime = 0;
};

void ModalSpinAd::Make(Action notWatch, Action rewardWatch) {
    auto* offer = Helpers::Create<ModalSpinAd>("modal/ModalSpinAd");
    if (!offer) {
        if (notWatch) notWatch();
        return;
    }
    offer->_notWatch = std::move(notWatch);
    offer->_rewardWatch = std::move(rewardWatch);
    offer->make();
    TabulonRowPtr golden = Game::Me()->getRowSet("currencies")->get(int32_t{Constants::Currencies::GoldenSpinId});
    if (golden && golden->getInt("amount") > 0) offer->_line->textDisplay().setKey("spin_extra_ad_golden");
    bool hasBought = Game::Me()->getRowSet("iaps")->sum("buys") > 0;
    hasBought ? void(offer->toState<StateContinue>()) : void(offer->toState<StateTimer>());
}

void ModalSpinAd::answer(Action& which) {
    Action call = std::move(which);
    _notWatch = _rewardWatch = {};
    if (call) call();
    close();
}

void ModalSpinAd::tapNoThanks() {
    answer(_notWatch);
}
void ModalSpinAd::tapWatch() {
    answer(_rewardWatch);
}
void ModalSpinAd::processInput() {
    if (state<StateContinue>()) tapNoThanks();
}
