#include "features/store/stockup/modal_free_tokens.hpp"

#include "common/game/screens.hpp"
#include "common/rules/feature_unlocks.hpp"
#include "common/settings/constants.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/motion/fade.hpp"
#include "engine/ui/button.hpp"
#include "features/gifts/daily/daily_gift.hpp"
#include "features/gifts/daily/modal_daily_reward.hpp"
#include "features/gifts/returning/lobby_tray.hpp"
#include "features/wheel/dialog/modal_daily_spin_v2.hpp"
#include "framework/buttons/rest_while_asked.hpp"
#include "framework/core/countdown.hpp"
#include "services/ads/ad_player.hpp"

using FreeTokens = ModalFreeTokens;

const ClassInfo FreeTokens::info("ModalFreeTokens", &MonoModalAnimated::info, makes<FreeTokens>(),
                                 {field("_gift", &FreeTokens::_gift), field("_tray", &FreeTokens::_tray),
                                  field("_wheel", &FreeTokens::_wheel)},
                                 {method("tapGift", &FreeTokens::tapGift), method("tapTray", &FreeTokens::tapTray),
                                  method("tapWheel", &FreeTokens::tapWheel), method("tapShop", &FreeTokens::tapShop)});

namespace {
bool giftWaits() {
    return Helpers::IsFeatureUnlocked(Constants::FeatureUnlocks::DailyRewardId) && DailyGift::secondsLeft() == 0;
}

// Otto has it in the lobby.
bool wheelWaits() {
    return Game::inLobby() && ModalDailySpinV2::turnsFree();
}

bool filmWaits() {
    constexpr int32_t filmForTokens = 3;
    return AdPlayer::IsReady() && AdPlayer::IsAdPlacementAvaliable(filmForTokens);
}
}  // namespace

bool FreeTokens::AnythingWaits() {
    return giftWaits() || LobbyTray::isFull() || wheelWaits() || filmWaits();
}

void FreeTokens::Make(const TabulonMLPtr& target, Step<ModalFreeTokens> initialization) {
    MonoModal::Make<FreeTokens>(
        [=](FreeTokens& dialog) {
            dialog._target = target;
            initialization(dialog);
        },
        "modal_free_tokens");
}

void FreeTokens::make() {
    MonoModalAnimated::make();
    if (TabulonRowPtr tray = LobbyTray::row())
        restWhileAsked(*_tray->child("take")->get<Button>(), "LoginRewardsGroupClaim2", {{"row_id", tray->rowKey()}});
    eachSecond(this, [this] { showWhatWaits(); });  // what he has just taken is gone when he is back
    // Each gift is shown in a dialog of its own.
    MonoModal::OnModalClose->add(this, [this](MonoModal& closed) {
        if (&closed != this) nextFrame([this] { decide(); });
    });
}

void FreeTokens::showWhatWaits() {
    _gift->setActive(giftWaits());
    _tray->setActive(LobbyTray::isFull());
    _wheel->setActive(wheelWaits());
    if (closing()) return;
    // Below the gift that was enough, or the last one, it does not light up once more.
    bool goesNext = !isOnTop() && ((_target && _target->canAfford()) || !AnythingWaits());
    if (std::exchange(_goesNext, goesNext) != goesNext) tween::fadeTo(rootCanvasGroup(), goesNext ? 0 : 1, 0.5);
}

// Not before a film that he has just watched has paid, or has been broken off.
void FreeTokens::decide() {
    if (closing() || AdPlayer::IsPlayingAd() || !isOnTop()) return;
    _covered = _target && _target->canAfford();
    if (_covered) return close();
    if (!AnythingWaits()) return tapShop();
    showWhatWaits();
}

void FreeTokens::tapGift() {
    ModalDailyReward::Make({}, "modal_daily_reward_progression");
}
void FreeTokens::tapTray() {
    LobbyTray::take(whileAlive(this, [this] { showWhatWaits(); }));
}
void FreeTokens::tapWheel() {
    ModalDailySpinV2::MakeProgression();
}

void FreeTokens::tapShop() {
    if (closing()) return;
    _leadsToShop = true;
    close();
}
