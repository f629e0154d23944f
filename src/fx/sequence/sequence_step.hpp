#pragma once

#include "base/registry/convert_geometry.hpp"
#include "engine/motion/tween.hpp"
#include "engine/scene/object.hpp"
#include "fx/sequence/vector3.hpp"

// One line in the list of a PolishingSequence: moves, scales, fades, colours or shakes an object. Which of the values
// count depends on the kind.
struct SequenceStep {
    enum class AttachMethod : uint8_t { Append, Join };  // behind the steps before it, or together with the last one
    enum class TweenType : uint8_t { Move, LocalMove, Scale, Fade, Color, ShakeRotation };
    enum class MoveType : uint8_t { To, From };  // From: ends where the object is now
    // By what `_delayFactor` is multiplied: the place of the list item around the object, or its own among its
    // siblings.
    enum class DelayType : uint8_t { Time, ChickletIndex, SiblingIndex, SiblingIndexReverse };
    enum class AutoKillMode : uint8_t { Kill, KeepAlive };  // KeepAlive: can be played again without being built anew

    // None when the object has nothing that could do it.
    Tween render(Object& object) const;

    AttachMethod _attachMethod{};
    TweenType _tweenType{};
    float _duration = 1;  // Fade and Color take `_delay` for it, and begin that much later
    DelayType _delayType{};
    float _delay = 0, _delayFactor = 0;
    bool _ignoreTimeScale = false;
    Ease _ease = Ease::Linear;
    int _loops = 0;
    Loop _loopType = Loop::Restart;
    MoveType _moveType{};
    AutoKillMode _autoKillMode{};

    bool _bool_1 = false;  // relative; ShakeRotation: fades out
    bool _bool_2 = false;  // moves: whole units only
    Vector3 _vector3_1;    // place or scale; ShakeRotation: its z is the strength
    float _float_1 = 0;    // Fade: opacity; ShakeRotation: randomness in degrees
    float _float_2 = 0;
    int _int_1 = 0;  // ShakeRotation: shakes a second
    Colour _color_1{0, 0, 0, 1};

private:
    Tween make(Object& object) const;
    double delayFor(const Object& object) const;
};

template <>
struct ConvertType<SequenceStep> : ConvertStruct<SequenceStep> {};
