#pragma once

#include "common/localization/text_localized.hpp"
#include "framework/core/ticking_timer.hpp"
#include "framework/states/mono_state_machine.hpp"

class Button;
class ServerRequest;

// Invites everybody at once: the club's invitation appears in the chat for all. Then the button counts down until it
// can be used again. A full club needs none.
class SharedGlobalClubInvite : public MonoStateMachine {
    REGISTERED_CLASS
public:
    static SharedGlobalClubInvite* Make();
    SharedGlobalClubInvite& make() { return *this; }

    void detectState();
    void tapRecruit();
    void updateTimer();

    class ParentState;
    class StateFull;
    class StateReady;
    class StateCoolDown;

private:
    void onStarted() override;
    void readLastInvite();
    int64_t secondsLeft() const;
    void ask();
    static void inviteEverybody();

    // Authored.
    TextLocalized timeLeft;
    Ref<Button> _button;

    int64_t lastGlobalInvite = 0;
    TickingTimer _timer;
};
