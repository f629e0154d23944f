#pragma once

#include "engine/motion/curve.hpp"
#include "engine/text/label.hpp"
#include "framework/core/promise.hpp"

// Lets the letters of each word hop up one after another and take on the text's colours as they do, or lose them. The
// text cannot be seen until it is played.
class VertexWordAnimationCurve : public Component {
    REGISTERED_CLASS
public:
    VertexWordAnimationCurve();

    // One at a time: a new one ends the one before. Calls back once, when it has ended in whatever way.
    void playAnimation(Action afterAnimation = {}) { animate(std::move(afterAnimation), false); }
    void playReverseAnimation(Action afterAnimation = {}) { animate(std::move(afterAnimation), true); }
    void resetTextColor();

protected:
    void onCreated() override;

private:
    void reveal() { playAnimation(); }
    void hide() { playReverseAnimation(); }
    void animate(Action afterAnimation, bool reverse);
    bool step();
    void end();
    double pace() const;
    void shape(Label& label);

    // Authored.
    Curve _curveData;  // seconds to heights; its end is the animation's
    float _curveAmplitudeScale = 10;
    float _delayBetweenLetters = 8;  // each letter is a second's so manieth part behind the one before
    float _waitTime = 0;             // between two steps
    float _speed = 1;
    float _changeColorLetterThreshold = 0, _reverseChangeColorLetterThreshold = 0.5f;
    Colour _colorStart{1, 1, 1, 0};

    Ref<Label> _text;
    Colour _colour;  // the label's own
    Text _shownText;
    Curve _hops;
    double _time = 0, _waited = 0;
    bool _playing = false, _reverse = false;
    Routine _routine;
    Promise _afterAnimation;
    ScopedConnection _glyphsMade;
};
