#pragma once

#include "data/ml/tabulon_ml.hpp"
#include "display/counters/mono_shared.hpp"
#include "engine/scene/object.hpp"
#include "fx/text/polishing_text_tween.hpp"

class Button;

// How much the player has of something, as a number that counts. A reward that is still to fly is first taken off what
// is shown, and added as it lands.
class SharedInventory : public MonoShared {
    REGISTERED_CLASS
public:
    using Mode = PolishingTextTween::AnimationMode;

    virtual int32_t getCurrentValue() = 0;    // what the player has
    virtual int32_t getDisplayedValue() = 0;  // what is shown
    // All completions come once, also when there is nothing to show.
    virtual void updateDisplayValue(Action onComplete = {}, float duration = 0.25f) = 0;
    virtual void hardSetValue(double, Mode = Mode::Default, Action = {}, float = 0.25f) {}
    // Without what this token, or these, have paid.
    virtual void updateMinusValue(TabulonMLLeaf&, Action) {}
    virtual void updateMinusValue(TabulonML&) {}
    // How much of this the expression is about, if it is at all.
    virtual std::optional<int32_t> checkML(TabulonML& ml) = 0;

    void handleDirtyUpdate() override { updateDisplayValue(); }
    bool listenForUpdates() const { return _listenForUpdates; }
    void setListenForUpdates(bool listen);

    Object* atobTarget() const { return _atobTarget.get(); }
    Button* button();  // the first one below it
    virtual void setButtonEnabled(bool enabled);
    bool isVisible() const { return _backgroundObject && _backgroundObject->active(); }
    void hideInventory(bool hide);

protected:
    // Authored.
    Ref<Object> _backgroundObject;  // all that is seen of it
    Ref<Object> _atobTarget;        // where rewards land
    Ref<Button> _buttonAnim;

    int32_t _lastDisplayedValue = 0;
    bool _displayValueInitialized = false;
};
