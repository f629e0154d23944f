#pragma once

#include "engine/scene/component.hpp"

class ActiveBingoCardCell;
class BingoBallCaller;
class BingoInformation;

// In a first round nobody is left behind: while Tilde waits for the player, a hand shows him the number that he has not
// seen, or the power-up that is ready.
class HelpingHand : public Component {
    REGISTERED_CLASS
private:
    void onCreated() override;
    void onStarted() override;
    void point();
    Object* target() const;

    // Authored.
    Ref<Object> _hand, _powerUp;

    Ref<BingoInformation> _information;
    Ref<BingoBallCaller> _caller;
};
