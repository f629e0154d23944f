#pragma once

#include "engine/text/label.hpp"
#include "framework/dialogs/mono_modal_animated.hpp"

class Button;
class MLDisplay;
class ServerRequest;

// Today's gift of the running Lantern Pass, and in its last days a way to renew it. Without a pass it closes at once.
class ModalEnchantedPassClaim : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static void Make(Step<ModalEnchantedPassClaim> initialization = {},
                     const Text& prefabKey = "modal_enchanted_pass_claim");
    void make() override;
    void processInput() override;
    void tapClaim();
    void tapRenew();

private:
    void setUp();
    void claimAfterTheEnd();
    void afterClaim(const ServerRequest& reply, int32_t daysRemaining);

    // Authored.
    Ref<MLDisplay> loginRewardMLDisplay;
    Ref<Object> renewButtonObject;
    Ref<Label> daysRemainingValue, currentDayText;
    Colour rewardsEndingSoonColour;
    Ref<Button> claimButton;

    Colour _usualColour;
    Action _resumeInput;
};
