#pragma once

#include "framework/canvas/screen_position.hpp"
#include "framework/states/mono_state_machine.hpp"

class Button;
class CanvasGroup;
class Image;
class Label;

// What such a card counts; a tutorial's has nothing of it.
class SharedTutorialCollectionItems {};

// A card with some things to collect, as a tutorial shows it before the player has any: it appears, he claims them, and
// they fly to where they belong. Nothing is paid.
class SharedTutorialDummyCollectionItems : public MonoStateMachine {
    REGISTERED_CLASS
public:
    static SharedTutorialDummyCollectionItems* Make();
    SharedTutorialDummyCollectionItems* make();

    void setAmount(int32_t given);
    void animateIn(Action callback);  // which the claim button calls
    void tapClaim();
    void animateTo(const ScreenPosition& target, Action callback);

private:
    void onCreated() override;
    // For tutorials, whose next steps wait for the player by themselves.
    void appear() { animateIn({}); }
    void flyTo(const Text& target) { animateTo(target, {}); }

    Ref<CanvasGroup> _canvasGroup;
    int32_t _amount = 0;
    Ref<Label> _amountText;
    Ref<Image> _sprite;
    Ref<Button> _button;
    Action _callback;
};
