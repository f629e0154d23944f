#include "room/powerup/shared_progression_power_up_display.hpp"

#include "base/registry/convert_geometry.hpp"
#include "base/text/format.hpp"
#include "bingo/caller/bingo_ball_caller.hpp"
#include "bingo/player/active_cards.hpp"
#include "bingo/player/power_up_manager.hpp"
#include "common/audio/sound_player.hpp"
#include "common/content/content_slot.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/constants_bingo.hpp"
#include "common/settings/settings.hpp"
#include "data/live/row.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/draw/image.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/motion/tweens.hpp"
#include "engine/particles/particles.hpp"
#include "engine/puppet/puppet.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/button.hpp"
#include "framework/screens/context.hpp"
#include "framework/widgets/shared_quick_popup.hpp"
#include "fx/sequence/polishing_sequence.hpp"
#include "fx/skeleton/skeleton_animation_controller.hpp"
#include "fx/tween/sequence_extensions.hpp"

const ClassInfo SharedProgressionPowerUpDisplay::info(
    "SharedProgressionPowerUpDisplay", &PowerUpDisplay::info, makes<SharedProgressionPowerUpDisplay>(),
    {field("_easyModeArrow", &SharedProgressionPowerUpDisplay::_easyModeArrow),
     field("_barMask", &SharedProgressionPowerUpDisplay::_barMask),
     field("_bar", &SharedProgressionPowerUpDisplay::_bar),
     field("_icon", &SharedProgressionPowerUpDisplay::_icon),
     field("_barContainer", &SharedProgressionPowerUpDisplay::_barContainer),
     field("_barTop", &SharedProgressionPowerUpDisplay::_barTop),
     field("_readyGlow", &SharedProgressionPowerUpDisplay::_readyGlow),
     field("_readyHalo", &SharedProgressionPowerUpDisplay::_readyHalo),
     field("_smokeGravity", &SharedProgressionPowerUpDisplay::_smokeGravity),
     field("_sparkleGravity", &SharedProgressionPowerUpDisplay::_sparkleGravity),
     field("_smoke", &SharedProgressionPowerUpDisplay::_smoke),
     field("_sparkle", &SharedProgressionPowerUpDisplay::_sparkle),
     field("_readySmoke", &SharedProgressionPowerUpDisplay::_readySmoke),
     field("_readySparkle", &SharedProgressionPowerUpDisplay::_readySparkle),
     field("_iconButton", &SharedProgressionPowerUpDisplay::_iconButton),
     field("_barButton", &SharedProgressionPowerUpDisplay::_barButton),
     field("_noStockIcon", &SharedProgressionPowerUpDisplay::_noStockIcon),
     field("_buyMoreIcon", &SharedProgressionPowerUpDisplay::_buyMoreIcon),
     field("_autoPowerUpLabel", &SharedProgressionPowerUpDisplay::_autoPowerUpLabel),
     field("_purchaseCostParent", &SharedProgressionPowerUpDisplay::_purchaseCostParent),
     field("_popCircle", &SharedProgressionPowerUpDisplay::_popCircle),
     field("_popColor", &SharedProgressionPowerUpDisplay::_popColor),
     field("_readyEase", &SharedProgressionPowerUpDisplay::_readyEase),
     field("_purchaseCost", &SharedProgressionPowerUpDisplay::_purchaseCost),
     field("_fireEffect", &SharedProgressionPowerUpDisplay::_fireEffect),
     field("_failSound", &SharedProgressionPowerUpDisplay::_failSound)});

namespace {
Text currencySprite(int32_t id) {
    TypeRowPtr currency = TypeSelect::Select("currencies", id);
    return currency ? currency->getString("sprite") : Text();
}

// There the game plays all by itself.
bool inAutoPlayRoom() {
    constexpr int32_t epic = 4;
    TabulonRowPtr personal = Game::Me()->personal();
    TypeRowPtr room = TypeSelect::Select("bingo_rooms", personal->getInt("last_bingo_room"));
    return personal->getBool("auto_play") && room && room->getInt("card_boost_level") == epic;
}
}  // namespace

void SharedProgressionPowerUpDisplay::onCreated() {
    for (Object* hidden :
         {&*_purchaseCostParent, &_noStockIcon->object(), &_buyMoreIcon->object(), &_easyModeArrow->object()})
        hidden->setActive(false);
    _icon->object().setScale(0);
    _readyGlow->setAlpha(0);
    _readyHalo->setAlpha(0);
    showCharge(0);
    _smoke->setEmits(false);
    _sparkle->setEmits(false);
    setReadyParticles(false);
}

void SharedProgressionPowerUpDisplay::setup() {
    PowerUpDisplay::setup();
    updateProgress(0);
    pwupManager()->onProgressChange.add(this, [this](float progress) {
        updateProgressVisual(progress >= 1 && !pwupManager()->powerUpReady() ? 0 : progress);
    });
    setupAutoPowerUp();
    _popCircle->skeleton()->setColour(_popColor);

    setIconTakesTaps(Context::Get<ActiveCards>()->tutorial() && takesTaps());
    _barButton->setEnabled(takesTaps());
    if (!_ballCaller) return;
    _ballCaller->onEasyModeAlert.add(this, &SharedProgressionPowerUpDisplay::showEasyModeArrow);
    _ballCaller->ftueGamesAlert.add(this, &SharedProgressionPowerUpDisplay::showEasyModeArrow);
}

// Where taps are off, only the automatic use is left to fire it.
bool SharedProgressionPowerUpDisplay::takesTaps() const {
    return !autoPowerUp || !inAutoPlayRoom();
}

void SharedProgressionPowerUpDisplay::setAutomatic(bool automatic) {
    PowerUpDisplay::setAutomatic(automatic);
    if (pwupManager()) _barButton->setEnabled(takesTaps() || pwupManager()->noInventory());
}

void SharedProgressionPowerUpDisplay::setIconTakesTaps(bool takes) {
    _icon->setTakesTaps(takes);
    _iconButton->setEnabled(takes);
}

// The vial

void SharedProgressionPowerUpDisplay::updateProgressVisual(float progress) {
    if (progress >= 1 && _charge >= 1) return;
    setChargeParticles(progress);
    if (progress > _charge && progress < 1) tween::overlayTo(_bar, 0, 0.35).from(0.45f);
    _filling.kill();
    _filling = tween::between(this, _charge, progress, 0.3, [this](float charge) { showCharge(charge); });
    if (progress >= 1)
        _filling.onComplete([this] {
            setChargeParticles(0);
            setReadyParticles(!_used);
        });
}

// The ink's surface narrows where the vial is round.
void SharedProgressionPowerUpDisplay::showCharge(float charge) {
    _charge = charge;
    float height = _barContainer->height() * charge, radius = _barContainer->width() / 2;
    float below = std::max(0.f, 1 - height / radius);
    _barMask->setFillAmount(charge);
    _barTop->setAnchoredPosition({0, height});
    _barTop->setScale(std::sqrt(1 - below * below));
}

// The less ink there is, the further they have to rise.
void SharedProgressionPowerUpDisplay::setChargeParticles(float charge) {
    for (auto [particles, gravity] : {std::pair(&*_smoke, _smokeGravity), std::pair(&*_sparkle, _sparkleGravity)}) {
        particles->setEmits(charge > 0);
        particles->emitter().gravity = {0, charge > 0 ? gravity / charge : gravity};
    }
}

void SharedProgressionPowerUpDisplay::setReadyParticles(bool emit) {
    _readySmoke->setEmits(emit);
    _readySparkle->setEmits(emit);
}

// The ring

Sequence SharedProgressionPowerUpDisplay::lightRing(float amount, double seconds) {
    return Sequence(this)
        .append(tween::fadeTo(_readyGlow.get(), amount, seconds))
        .join(tween::fadeTo(_readyHalo.get(), amount, seconds));
}

void SharedProgressionPowerUpDisplay::preparePowerUp(const TypeRowPtr& powerUp) {
    if (!powerUp) return;
    if (Helpers::settingInt("use_generic_powerups", 0) < 1)
        return Helpers::SetContent(_icon.get(), powerUp->getString("sprite"));
    int32_t rarity = powerUp->getInt("rarity");
    if (rarity < Constants::PowerUpRarities::CommonId || rarity > Constants::PowerUpRarities::EpicId)
        return _icon->setSprite(nullptr);
    Helpers::SetContent(_icon.get(), currencySprite(Constants::Currencies::CommonPowerUpId + rarity - 1));
}

// One that was used without a tap leaves the ring quietly.
void SharedProgressionPowerUpDisplay::startGathering() {
    if (_used) return;
    _readySequence.complete();
    _pulse.kill();
    _icon->object().setScale(0);
    setReadyParticles(false);
    lightRing(0, 0.1);
}

void SharedProgressionPowerUpDisplay::powerUpReadyAnim() {
    _readySequence.kill();
    _pulse.kill();
    _icon->setAlpha(1);
    _icon->setOverlayAmount(1);
    _bar->setOverlayAmount(1);
    _icon->object().setScale(0);
    setReadyParticles(true);
    _readySequence =
        Sequence(this)
            .append(tween::scaleTo(_icon->object(), 1, 0.3).ease(AnimationCurveLibrary::GetCurve(_readyEase)))
            .join(tween::overlayTo(_icon, 0, 0.3))
            .join(tween::overlayTo(_bar, 0, 0.3))
            .join(lightRing(1, 0.3))
            .onComplete([this] {
                _pulse = tween::scaleTo(_icon->object(), 1.2f, 0.6).ease(Ease::InOutSine).loops(-1, Loop::Yoyo);
            });
}

void SharedProgressionPowerUpDisplay::tapPowerUpAnimGeneric() {
    _pulse.kill();
    _nudge.kill();
    for (Object* hidden : {&*_purchaseCostParent, &indicator()->object(), &_easyModeArrow->object()})
        hidden->setActive(false);
    _popCircle->playCustom("medium", false);
    if (!_fireEffect.empty()) Particles::burst(_fireEffect, object(), _icon->object().worldPosition());
    setReadyParticles(false);
    pwupManager()->requestUse();

    Sequence(this)
        .append(tween::overlayTo(_bar, 1, 0.2))
        .join(tween::scaleTo(_icon->object(), 1.5f, 0.2))
        .join(tween::overlayTo(_icon, 1, 0.2))
        .append(tween::scaleTo(_icon->object(), 0, 0.1))
        .join(lightRing(0, 0.1))
        .onComplete([this] {
            _bar->setOverlayAmount(0);
            afterFiring();
            // Free daubs of quick fingers may have made the next one ready meanwhile.
            if (!_used) powerUpReadyAnim();
        });
}

void SharedProgressionPowerUpDisplay::autoPowerUpAnim() {
    SharedQuickPopUp::Make(_autoPowerUpLabel->worldPosition(),
                           "x" + std::to_string(Helpers::settingInt(AutoPowerupPinkTicketSettingId)),
                           {.yOffset = 100,
                            .duration = 1.5f,
                            .picture = currencySprite(Constants::Currencies::PinkTicketId),
                            .textColor = SharedQuickPopUp::ColoredText::Green});
}

void SharedProgressionPowerUpDisplay::showEasyModeArrow() {
    if (!pwupManager()->powerUpReady() || _nudge.active()) return;
    Object& arrow = _easyModeArrow->object();
    arrow.setActive(true);
    arrow.setAnchoredPosition({});
    _nudge = Sequence(this).append(tween::fadeTo(_easyModeArrow.get(), 1, 0.5).from(0.f)).wait(0.5);
    TweenSequenceExtensions::AppendInfiniteLoop(_nudge, tween::punchPosition(arrow, {10, 0}, 1, 1, 1), Loop::Restart);
    _nudge.wait(3600);
}

// Out of stock

void SharedProgressionPowerUpDisplay::setPowerUpPurchaseCost(const TypeRowPtr& powerUp, bool noStock) {
    bool forSale = powerUp && noStock && Helpers::settingBool(Constants::Settings::PurchasablePowerups, false);
    _purchaseCostParent->setActive(forSale);
    if (forSale)
        _purchaseCost->setText(Format::grouped(powerUp->getZML(Constants::PowerUps::PowerUpCostFlag)->targetHuman()));
}

void SharedProgressionPowerUpDisplay::noInventory() {
    indicator()->object().setActive(true);
    indicator()->play();
    _icon->setEnabled(!_shopSwitch);
    if (!_readySequence.active()) {
        tween::scaleTo(_icon->object(), 1, 0.5);
        tween::overlayTo(_icon, 0, 0.5);
    }
    _barButton->setEnabled(true);  // nothing is bought by itself
    if (_shopSwitch) afterSeconds(0.5, [this] { SoundPlayer::PlayPrioritySound(_failSound); });
}

void SharedProgressionPowerUpDisplay::filledEmptyInventory() {
    indicator()->stop();
    indicator()->object().setActive(false);
    _barButton->setEnabled(takesTaps());
    _icon->setEnabled(true);
}
