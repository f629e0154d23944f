#pragma once

#include "engine/motion/sequence.hpp"
#include "engine/scene/component.hpp"
#include "fx/tween/named_eases.hpp"

class Label;
class PolishingTextTween;

// Reveals what one card has scored: its bingos by name, their points, and the score that takes these in. It is reset,
// set up and animated, in this order, as often as needed.
class AnimateRawCardPoints : public Component {
    REGISTERED_CLASS
public:
    void resetAnim();
    Label* setupAnim(float prevScore, float afterScore, int32_t bingoCount, int32_t bingoXp);  // shows the final score
    void animatePoints(Action callback = {});

private:
    Sequence grow(std::initializer_list<Object*> parts, float scale = 1) const;
    Label* wordFor(int32_t bingoCount) const;
    void revealWithoutBingo();
    void revealBingo();
    void end();

    // Authored.
    Ref<Object> BINGO_, _container, _trophy;
    Ref<PolishingTextTween> _cardScore;
    Ref<Label> _bingoPoints, _noBingoScore, _single, _double, _triple, _quadruple, _quintuple, _sextuple;
    AnimationEase _easeInOut = AnimationEase::EaseInOutElastic1;

    Ref<Label> animatedType;
    float _prevScore = 0, _afterScore = 0;
    int32_t _bingoCount = 0;
    Action _callback;
    Sequence _reveal;
    Tween _rocking;
};
