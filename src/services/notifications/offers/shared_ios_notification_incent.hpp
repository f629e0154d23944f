#pragma once

#include "common/localization/text_localized.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "framework/states/mono_state_machine.hpp"

class MLDisplay;

// The same offer as a small panel inside other screens, for players of the App Store. What it is to show it decides as
// it appears, and mostly that is nothing.
class SharedIOSNotificationIncent : public MonoStateMachine {
    REGISTERED_CLASS
public:
    static SharedIOSNotificationIncent* Make(Object* parent = nullptr);

    void tapPrompt();  // asks whether he means it
    void promptYes();

private:
    class ParentState;
    class StateNotAvailable;
    class StateAlreadyAsked;
    class StateNeverAsked;
    class StateJustAsked;
    class StateBecameRegistered;

    void onStarted() override;
    void detectState();

    Ref<MLDisplay> _reward;
    TextLocalized _registerForPush;
    TabulonMLPtr _payout;
};
