#pragma once

#include "common/localization/text_localized.hpp"
#include "framework/input/back_receiver.hpp"
#include "framework/states/mono_state_machine.hpp"

// A bare frame for a room that needs nothing but a way out. Unlike ModalBingoRoom it leaves at once, without waiting
// for the server.
class SharedBingoHall : public Component, public IBackReceiver {
    REGISTERED_CLASS
public:
    static SharedBingoHall* Make();

    void tapLeave();
    void processBackInput() override;
    int32_t cardNum() const { return _cardNum; }

private:
    void onStarted() override;
    static void quitConfirmYes();

    Ref<Object> _leaveButton;
    TextLocalized _quitConfirm;
    int32_t _cardNum = 0;
    bool _canUseBackButton = false;
};

// A part of a story's room that stands in the layer of the interface by itself.
class SharedRoomUIProgression : public MonoStateMachine {
    REGISTERED_CLASS
    void onStarted() override;
};

// Marks the scene behind a SharedBingoHall.
class SharedOldHallBackground : public Component {
    REGISTERED_CLASS
public:
    SharedOldHallBackground() : Component(Steps::None) {}
};
