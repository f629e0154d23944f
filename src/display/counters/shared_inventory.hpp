#pragma once

#include "data/ml/tabulon_ml.hpp"
#include "display/counters/mono_shared.hpp"
#include "engine/scene/object.hpp"
#include "fx/text/polishing_text_tween.hpp"

class Button;
class TabulonMLLeafCell;

// How much the player has of something, as a number that counts. A reward that is still to fly is first taken off what
// is shown, and added when it lands.
class SharedInventory : public MonoShared {
    REGISTERED_CLASS
public:
    using Mode = PolishingTextTween::AnimationMode;

    virtual int32_t getCurrentValue() = 0;  // what the player has
    virtual int32_t getDisplayedValue() { return _lastDisplayedValue; }
    // How much of this the expression is about, if it is at all.
    virtual std::optional<int32_t> checkML(TabulonML& ml) = 0;

    // All completions come once, also when there is nothing to show.
    virtual void updateDisplayValue(Action onComplete = {}, float duration = 0.25f);
    virtual void hardSetValue(double amount, Mode mode = Mode::Default, Action callback = {}, float duration = 0.25f);
    // Without what this token, or these, have paid.
    virtual void updateMinusValue(TabulonMLLeafCell& leaf, Action onComplete = {});
    virtual void updateMinusValue(TabulonML& payout);
    // The same for all of the screen, with what he has had before it flies. They show it when the given action is
    // called, or so many seconds have passed.
    static Action HoldBack(TabulonML& payout, double autoRelease = 0);
    void handleDirtyUpdate() override { updateDisplayValue(); }

    bool listenForUpdates() const { return _listenForUpdates; }
    void setListenForUpdates(bool listen);

    Object* atobTarget() const { return _atobTarget.get(); }
    PolishingTextTween* valueDisplay() const { return _valueDisplay.get(); }
    Button* buttonAnim();                         // the first one below it when none is named
    virtual void setButtonEnabled(bool enabled);  // all that it has
    bool isVisible() const { return _backgroundObject && _backgroundObject->active(); }
    void hideInventory(bool hide);

protected:
    // Authored.
    Ref<Object> _backgroundObject;  // all that is seen of it
    Ref<Object> _atobTarget;        // where rewards land
    Ref<Button> _buttonAnim;
    Ref<PolishingTextTween> _valueDisplay;

    int32_t _lastDisplayedValue = 0;
    bool _displayValueInitialized = false;
};
