#pragma once

#include "framework/dialogs/mono_modal.hpp"
#include "fx/tween/named_eases.hpp"

// A dialog that slides in from below, a little tilted at first, and sinks again before it closes. Meanwhile it answers
// nobody. Nearly all dialogs are of this kind.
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
    bool slides() const { return _modal && _animationMode == AnimationMode::Basic; }
    Sequence slide(Vec2 to, AnimationEase ease, float tilt);

    AnimationMode _animationMode = AnimationMode::Basic;
    Ref<Object> _modal;  // the panel, which moves; without one nothing does
    AnimationEase _introEase = AnimationEase::EaseInOut3, _outroEase = AnimationEase::EaseAntElastic1;
    bool _animateOnMake = true;
    Vec2 _targetPos, _enterPos;  // the panel's place at rest, and below the screen
    Sequence _motion;
};
