#pragma once

#include "engine/motion/curve.hpp"
#include "engine/motion/sequence.hpp"
#include "engine/scene/component.hpp"

class Image;
class Label;
class PolishingTextTween;

// What the bingos on the streak's ember cards have paid so far. It only counts.
class SharedBingoStreakFireCardDisplay : public Component {
    REGISTERED_CLASS
public:
    static SharedBingoStreakFireCardDisplay* Make();
    void addBingo();
    void updateScore(int32_t value);

private:
    void onCreated() override { updateScore(0); }

    // Authored.
    Ref<Object> _contentParent;
    Ref<PolishingTextTween> _pointsText;

    int32_t _totalPoints = 0;
};

// A banner over a card for its bonus bingos: "x3". The more they are, the more it brings along. It plays as soon as it
// is made, calls back, and goes.
class SharedBonusBingos : public Component {
    REGISTERED_CLASS
public:
    static SharedBonusBingos* Make(int32_t bonusCount, Object* parent, Action callback = {});

private:
    void make(int32_t bonusCount, Object* parent, Action callback);
    void startLoops(int32_t bonusCount);
    Sequence comeIn(int32_t bonusCount);
    Tween bounceIn(const Ref<Object>& part, double seconds, float scale = 1) const;

    // Authored.
    Ref<Object> _lamp, _crown, _burstA, _burstB, _bingoSprite, _bonusText, _cloudsSet, _burstSparkleSet;
    Ref<Image> _whiteRing;
    Ref<Label> _multipleText;
    std::vector<Ref<Object>> _sparkles;
    std::vector<Ref<Image>> _burstSparkles;
    std::vector<Text> _fontMaterials;  // for two, three, and more
    Curve _bounceIntro = Curve::straight(), _bounceOutro = Curve::straight();
};
