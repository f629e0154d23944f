#pragma once

#include "common/settings/constants.hpp"
#include "fx/tween/named_eases.hpp"
#include "room/powerup/power_up_display.hpp"

class Button;
class CanvasGroup;
class Image;
class Label;
class Particles;
class PolishingSequence;
class SkeletonAnimationController;

// The power-up as the rooms show it: ink rises in a vial, and when that is full the power-up pops into the ring above
// it and pulses until it is tapped.
class SharedProgressionPowerUpDisplay : public PowerUpDisplay {
    REGISTERED_CLASS
public:
    static constexpr int32_t AutoPowerupPinkTicketSettingId = Constants::Settings::AutoPowerUpPinkTickets;

    void setAutomatic(bool automatic) override;

protected:
    void onCreated() override;
    void setup() override;
    void updateProgressVisual(float progress) override;
    void startGathering() override;
    void powerUpReadyAnim() override;
    void autoPowerUpAnim() override;
    void noInventory() override;
    void setPowerUpPurchaseCost(const TypeRowPtr& powerUp, bool noStock) override;
    void filledEmptyInventory() override;
    void preparePowerUp(const TypeRowPtr& powerUp) override;
    void tapPowerUpAnimGeneric() override;
    void lockIcon() override { setIconTakesTaps(false); }

private:
    void showCharge(float charge);
    void setChargeParticles(float charge);
    void setReadyParticles(bool emit);
    void setIconTakesTaps(bool takes);
    bool takesTaps() const;
    Sequence lightRing(float amount, double seconds);
    void showEasyModeArrow();
    PolishingSequence* indicator() const { return (_shopSwitch ? _buyMoreIcon : _noStockIcon).get(); }

    // Authored.
    Ref<Image> _easyModeArrow, _barMask, _bar, _icon;
    Ref<Object> _barContainer, _barTop;
    Ref<CanvasGroup> _readyGlow, _readyHalo;  // behind the ring, and in it
    float _smokeGravity = 0, _sparkleGravity = 0;
    Ref<Particles> _smoke, _sparkle, _readySmoke, _readySparkle;
    Ref<Button> _iconButton, _barButton;
    Ref<PolishingSequence> _noStockIcon, _buyMoreIcon;
    Ref<Object> _autoPowerUpLabel, _purchaseCostParent;
    Ref<SkeletonAnimationController> _popCircle;
    Colour _popColor;
    AnimationEase _readyEase = AnimationEase::EaseInOutElastic2;
    Ref<Label> _purchaseCost;
    Text _fireEffect, _failSound;

    float _charge = 0;  // as it is drawn
    Tween _filling, _pulse;
    Sequence _nudge;
};
