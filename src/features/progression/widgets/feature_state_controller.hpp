#pragma once

#include "engine/draw/material.hpp"
#include "framework/states/mono_state_machine.hpp"

class Button;
class Label;
class SharedPopupText;

// Greys out the button of a feature that the player has not reached, and answers a tap on it with the level at which it
// opens, or the rounds after which it does. It does not keep the button's other listeners from hearing the tap.
class FeatureStateController : public MonoStateMachine {
    REGISTERED_CLASS
public:
    class ParentState;
    class StateLocked;
    class StateUnlocked;

    void determineState();
    void tapFeatureLocked();
    bool isFeatureUnlocked() const { return _isFeatureUnlocked; }

protected:
    void onStarted() override;

    Ref<Button> _button;  // authored

private:
    void dress(const MaterialPtr& material);

    // Authored.
    int32_t _featureUnlockId = 0;
    MaterialPtr _grayScaleMaterial;
    Ref<SharedPopupText> _lockedPopupMessage;
    Text _stringLocalizedUnlockPerGame;  // what it says of a feature that opens after some rounds
    Ref<Label> _levelReq;

    bool _isFeatureUnlocked = false;
};

// A title that stands above its screen, in the layer UI.
class SharedUnlockTitle : public MonoStateMachine {
    REGISTERED_CLASS
private:
    void onStarted() override;
};
