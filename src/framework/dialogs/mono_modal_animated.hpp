#pragma once

#include "engine/motion/sequence.hpp"
#include "framework/dialogs/mono_modal.hpp"

// A dialog that arrives and leaves softly: its panel grows into place, and shrinks away before the dialog closes.
// Meanwhile it answers nobody. Nearly all dialogs are of this kind.
class MonoModalAnimated : public MonoModal {
    REGISTERED_CLASS
public:
    void make() override;
    // Plays the way out first. Closing once more meanwhile changes nothing …
    void close() override;
    // … but this ends it at once.
    void closeNoAnimation();

    // Whoever receives these can still extend them.
    Sequence intro();
    Sequence outro();
    // The dialog stands still and can be used.
    virtual void afterIntro();

    enum class AnimationMode : uint8_t { Basic, None };

private:
    Object& panel() const;

    AnimationMode _animationMode = AnimationMode::Basic;
    Ref<Object> _modal;  // the panel; the whole dialog when none is named
    bool _animateOnMake = true;
    Vec2 _size{1, 1};  // the panel's scale at rest
    Sequence _motion;
};
