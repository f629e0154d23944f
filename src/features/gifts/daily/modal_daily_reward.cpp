#include "features/gifts/daily/modal_daily_reward.hpp"

#include "base/text/format.hpp"
#include "base/value/convert.hpp"
#include "common/analytics/analytics_manager.hpp"
#include "common/audio/sound_player.hpp"
#include "common/format/durations.hpp"
#include "common/settings/config.hpp"
#include "data/user/user.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/particles/particles.hpp"
#include "engine/ui/button.hpp"
#include "features/collections/inventory/shared_currency_display1.hpp"
#include "features/gifts/daily/daily_gift.hpp"
#include "features/progression/mascot/mascot_entrence.hpp"
#include "framework/core/countdown.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/dialogs/modal_blocker.hpp"
#include "framework/dialogs/refusal.hpp"
#include "framework/root/game.hpp"
#include "fx/flight/bursts.hpp"
#include "fx/flight/receivers.hpp"
#include "fx/skeleton/animation_sequence_skeleton.hpp"
#include "fx/skeleton/skeleton_animation_controller.hpp"
#include "net/pipeline/server_time.hpp"
#include "sync/honours/vip_sync.hpp"
#include "sync/local/local_inventory_manager.hpp"
#include "sync/rewards/login_reward_groups.hpp"

using GiftDialog = ModalDailyReward;

const ClassInfo SharedDailyRewardMascot::info("SharedDailyRewardMascot", &Component::info,
                                              makes<SharedDailyRewardMascot>());

const ClassInfo GiftDialog::info("ModalDailyReward", &MonoModal::info, makes<GiftDialog>(),
                                 {field("_isMainQueue", &GiftDialog::_isMainQueue),
                                  field("_atobSprite", &GiftDialog::_atobSprite),
                                  field("_currencyDisplay", &GiftDialog::_currencyDisplay),
                                  field("_mascot", &GiftDialog::_mascot),
                                  field("_mascotEntrance", &GiftDialog::_mascotEntrance),
                                  field("_chest", &GiftDialog::_chest),
                                  field("_animatedChest", &GiftDialog::_animatedChest),
                                  field("_collectButton", &GiftDialog::_collectButton),
                                  field("_closeButton", &GiftDialog::_closeButton),
                                  field("_levelBonusAmountText", &GiftDialog::_levelBonusAmountText),
                                  field("_dailyTokenAmountText", &GiftDialog::_dailyTokenAmountText),
                                  field("_totalRewardAmountText", &GiftDialog::_totalRewardAmountText),
                                  field("_levelText", &GiftDialog::_levelText),
                                  field("_timeText", &GiftDialog::_timeText),
                                  field("_centralModal", &GiftDialog::_centralModal),
                                  field("_levelBonusTransform", &GiftDialog::_levelBonusTransform),
                                  field("_dailyTokenTransform", &GiftDialog::_dailyTokenTransform),
                                  field("_sidePanel", &GiftDialog::_sidePanel),
                                  field("_dailySpinTransform", &GiftDialog::_dailySpinTransform),
                                  field("_flareBurst", &GiftDialog::_flareBurst),
                                  field("_collectSound", &GiftDialog::_collectSound),
                                  field("_chestSound", &GiftDialog::_chestSound),
                                  field("_chestParticles", &GiftDialog::_chestParticles),
                                  field("_circlePopFx", &GiftDialog::_circlePopFx),
                                  field("_atobAnim", &GiftDialog::_atobAnim)},
                                 {method("tapCollectButton", &GiftDialog::tapCollectButton),
                                  method("tapCloseButton", &GiftDialog::tapCloseButton)});

class GiftDialog::StateAvailable : public MonoState {};
class GiftDialog::StateUnavailable : public MonoState {};

namespace {
constexpr double giftOvershoot = 1.05;
constexpr float offLeft = -1700, offRight = 1700;

const DialogSample sameAsThePlainOne("modal_daily_reward_*", nullptr);
}  // namespace

void SharedDailyRewardMascot::getExcited() {
    auto* puppet = object().getBelow<SkeletonAnimationController>();
    if (puppet) puppet->playExcited(false, whileAlive(puppet, [puppet] { puppet->playCustom("idle", true); }));
}

void GiftDialog::Make(Step<ModalDailyReward> initialization, const Text& prefabKey) {
    MonoModal::Make<ModalDailyReward>(std::move(initialization), prefabKey);
}

void GiftDialog::make() {
    MonoModal::make();
    LoginRewardGroups::SetModalOpen(true);
    _currencyDisplay->resetInventoryDisplay();
    _timerNextClaim = eachSecond(this, [this] { updateTimer(); });
    openingAnimation();
    LoginRewardGroups::onLoginRewardGroupClaimed->add(this, &GiftDialog::logClaim);
}

// However it ends, the screen's counters show what the player has.
void GiftDialog::onDestroyed() {
    LoginRewardGroups::SetModalOpen(false);
    if (auto* shown = LocalInventoryManager::Instance(); shown && _phase >= Phase::Claiming) shown->resetAllLocalRows();
    MonoModal::onDestroyed();
}

void GiftDialog::showAmounts() {
    int32_t level = Game::Me()->getInt("level");
    DailyGift::Amounts amounts = DailyGift::amountsAt(level);
    _totalReward = amounts.total;
    _totalRewardAmountText->setText(Format::grouped(amounts.total));
    _dailyTokenAmountText->setText(Format::grouped(amounts.base));
    _levelBonusAmountText->setText("+" + Format::grouped(amounts.bonus()));
    _levelText.setText(StringLocalized(VipSync::isActive() ? "gift_level_patron" : "gift_level", {level}));
}

void GiftDialog::updateTimer() {
    if (_phase >= Phase::Claiming) return;
    // The purse only waits for the gift, not for what comes meanwhile. Who pays above it counts for himself.
    if (isOnTop()) _currencyDisplay->resetInventoryDisplay();
    showAmounts();  // they fall when a patron's month ends
    int32_t left = DailyGift::secondsLeft();
    bool due = left == 0;
    _timeText.apply({left > 0 ? Text(Helpers::TimeToHuman(left, 3)) : Text("…")});
    if (due ? state<StateAvailable>() != nullptr : state<StateUnavailable>() != nullptr) return;
    due ? (void)toState<StateAvailable>() : (void)toState<StateUnavailable>();
    _chest->setActive(!due);
    _animatedChest->setActive(due);
    updateButton();
}

// On its way in it answers nobody, but has its colours. Nor does the purse, which comes over the lobby's menu.
void GiftDialog::updateButton() {
    for (Object* part : {&_collectButton->object(), &_currencyDisplay->object()})
        part->get<CanvasGroup>()->setInteractable(_phase != Phase::Opening);
    for (Button* button : {_collectButton.get(), _closeButton.get()}) button->setResting(_phase == Phase::Claiming);
}

void GiftDialog::openingAnimation() {
    if (state<StateAvailable>()) _chestSoundSource = SoundPlayer::PlaySoundClip(_chestSound);
    _introSequence = Sequence(this);
    auto slideIn = [this](Object* part, float from, double seconds) {
        if (!part) return;
        Vec2 place = part->anchoredPosition();
        part->setAnchoredPosition({from, place.y});
        _introSequence.insert(0, tween::moveXTo(part, place.x, seconds).ease(Ease::OutBack, giftOvershoot));
    };
    slideIn(_mascot ? &_mascot->object() : nullptr, offLeft, 0.3);
    slideIn(&_currencyDisplay->object(), offRight, 0.3);
    slideIn(_sidePanel.get(), offRight, 1);
    slideIn(_dailySpinTransform.get(), offRight, 1);
    slideIn(_dailyTokenTransform.get(), -90, 0.5);
    slideIn(_levelBonusTransform.get(), 90, 0.5);
    constexpr double pageIsThere = 0.55;
    _introSequence.insertCall(pageIsThere, [this] {
        if (_mascotEntrance) _mascotEntrance->animateEntrence();
        _phase = Phase::Open;
        updateButton();
    });
}

// Collecting

void GiftDialog::tapCollectButton() {
    TabulonRowPtr gift = User::getDailyRewardListener();
    if (_phase != Phase::Open || !gift) return;
    int32_t rowId = Convert::integer32(gift->rowKey()).value_or(0);
    if (LoginRewardGroups::LoginRewardGroupClaim(rowId, {{"player_level", Game::Me()->getLevel()}}) !=
        LoginRewardGroups::Sent)
        return updateTimer();
    _phase = Phase::Claiming;
    updateButton();
    onCollect();
    tween::punchRotation(_animatedChest, 6, 0.4);
}

void GiftDialog::logClaim(const ServerRequest& reply) {
    TabulonRowPtr gift = User::getDailyRewardListener();
    bool isAnother = gift && Convert::text(reply.data()["row_id"]) != gift->rowKey();  // such as Otto's
    if (_phase != Phase::Claiming || isAnother) return;
    if (reply.wasSuccessful()) return collectAnimation();
    if (DailyGift::secondsLeft() == 0) apologizeForReward();  // else his other device has brought it
    _phase = Phase::Open;
    updateTimer();
    updateButton();
}

// The page falls away, and leaves the chest in the middle of the screen.
void GiftDialog::collectAnimation() {
    _phase = Phase::Bursting;
    updateButton();
    if (_mascot) _mascot->getExcited();
    sendBirdAway();
    _chestParticles->stop();
    fadeChestSound();
    SoundPlayer::PlaySoundClip(_collectSound);
    _animatedChest->setParent(&object(), Placement::KeepWorld);
    _centralModal->get<CanvasGroup>()->setInteractable(false);

    Sequence collecting(this);
    collecting.append(tween::moveYTo(_centralModal, -1400, 0.4).ease(Ease::InBack))
        .join(tween::turnTo(_centralModal, 15, 0.4))
        .join(tween::scaleTo(_flareBurst, 0, 0.4))
        .join(tween::moveWorldTo(_animatedChest, _circlePopFx->object().worldPosition(), 0.4))
        .join(tween::scaleTo(_animatedChest, 1.3f, 0.4))
        .append(tween::scaleTo(_animatedChest, {1.5f, 1.05f}, 0.15))
        .call([this] {
            tween::scaleTo(_animatedChest, 1.3f, 0.6).ease(Ease::OutElastic);
            _circlePopFx->play("medium");
            _phase = Phase::Collecting;
            onCollected();
        });
    atoB(collecting);
    collecting.wait(1.5).call([this] { closingAnimation(); });
}

void GiftDialog::atoB(Sequence& sequence) {
    constexpr int32_t mostTokens = 20;
    Action greet = whileAlive(this, [this] {
        _atobAnim->pulseIcon();
        SoundPlayer::PlaySound("coin-fly");
    });
    ABAnimation::BurstArc(sequence, _atobSprite,
                          {.from = _circlePopFx->object().worldPosition(),
                           .to = _atobAnim->receiverTransform(),
                           .amount = std::min(_totalReward, mostTokens),
                           .duration = 0.5,
                           .interval = 0.05,
                           .radius = 220,
                           .parent = &object(),  // below the wheel that he may open meanwhile
                           .onFirst = greet});
    sequence.call([this] {
        _currencyDisplay->resetInventoryDisplay();
        _currencyDisplay->updateDisplayValue();
        if (Config::HardwarePlatform() != HardwarePlatform::WebGL)
            AnalyticsManager::LogEvent("daily_reward_last_claimed", {{"last_claimed_time", ServerTime::Now()}});
    });
}

// Leaving

// It sits on the page, and goes when that does.
void GiftDialog::sendBirdAway() {
    if (Ref<MascotEntrence> bird = std::exchange(_mascotEntrance, {})) bird->animateExit();
}

// Until the chest bursts he stays: that brings the day's stamp, and the dialog closes by itself.
void GiftDialog::tapCloseButton() {
    if (_phase == Phase::Claiming || _phase == Phase::Bursting) return;
    fadeChestSound();
    closingAnimation();
}

void GiftDialog::processInput() {
    if (!_isMainQueue) tapCloseButton();
}

void GiftDialog::closingAnimation() {
    if (std::exchange(_phase, Phase::Leaving) == Phase::Leaving) return;
    _introSequence.kill();
    rootCanvasGroup().setInteractable(false);
    blocker()->fadeBlocker(0.3);
    Sequence leaving(this);
    for (Object* part : {_centralModal.get(), _animatedChest.get()})
        leaving.insert(0, tween::scaleTo(part, 0, 0.3).ease(Ease::InBack, giftOvershoot));
    sendBirdAway();
    for (auto [part, x] : {std::pair{_mascot ? &_mascot->object() : nullptr, offLeft},
                           {_sidePanel.get(), offRight},
                           {_dailySpinTransform.get(), offRight},
                           {&_currencyDisplay->object(), offRight}})
        leaving.insert(0, tween::moveXTo(part, x, 0.3).ease(Ease::InBack, giftOvershoot));
    leaving.call([this] { close(); });
}

void GiftDialog::fadeChestSound() {
    tween::volumeTo(_chestSoundSource, 0, 0.5);
}
