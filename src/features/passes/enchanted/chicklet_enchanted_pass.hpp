#pragma once

#include "engine/text/label.hpp"
#include "framework/lists/mono_chicklet.hpp"

class MLDisplay;

// The Lantern Pass on the shop's shelf: what it brings, or while it runs its day, and the gift or the time until then.
class ChickletProgressionShopItemEnchantedPass : public MonoChicklet {
    REGISTERED_CLASS
public:
    static constexpr int32_t DaysRemainingToAllowRenew = 3;
    void tapActivate();
    void tapClaim();

private:
    class StateTime : public MonoState {};
    class StateIdle;

    void onStarted() override;
    void update();

    // Authored.
    Ref<MLDisplay> getNowRewards, getDailyRewards;
    Ref<Label> daysRemainingValue, currentDayText, nextClaimTime;
    Colour passEndingSoonColour;
    Ref<Object> activeButton, claimButton;

    Colour _usualColour;
};
