#pragma once

#include <deque>

#include "common/audio/clip_field.hpp"
#include "engine/motion/sequence.hpp"
#include "engine/scene/component.hpp"

class AnimationSequenceSkeleton;
class Image;
class Label;
class Particles;
class PolishingTextTween;

// The round's points, presented: they leave the player's badge for the middle of the screen, and each bonus that he has
// earned raises them and stays to be read. Afterwards its maker moves them aside, has them doubled, or sends them to
// the leaderboard. It only shows what the round has counted.
class SharedPointsAnimation : public Component {
    REGISTERED_CLASS
public:
    static SharedPointsAnimation* Make(Action callback);  // which comes after the last bonus

    Sequence animatePointsLeft();
    Sequence trophyBurstAnimation(Object& destination);
    void animateDoubledPoints(int32_t total, int32_t earned, Action endCallback);

    Object& pointsArea() const { return *_pointsArea; }
    PolishingTextTween& totalScore() const { return *_totalScore; }

private:
    struct Bonus {
        Ref<Object> badge;
        int32_t shown, total;  // what flies with it, and what the points are afterwards
        bool doubles = true;
    };
    void make(Action callback);
    void intro();
    void findBonuses();
    void nextBonus();
    void addBonus(const Bonus& bonus, Action then);
    void finish();
    void emit(bool on);

    // Authored.
    std::vector<Ref<Particles>> _particles;
    SoundClipPtr _trophyCollectionSFX, _trophyBurstSFX, _trophyCenterTweenSfx, _trophyParticlesSfx, _animBonusPointsSfx,
        _doublePointsSfx;
    Ref<Object> _perfectDaub, _doubleXP, _doublePayout, _adWatchDoublePoints;
    Ref<Label> _addedPoints;
    Ref<Object> _reasons;  // where the first badge comes to rest, and how large; the others stand below it
    float _reasonHeight = 90;
    Ref<Object> _totalBeforeContainer, _pointsArea;
    Ref<Image> _trophyImage;
    Ref<AnimationSequenceSkeleton> _popCircle;
    Ref<PolishingTextTween> _totalScore;
    double _pace = 1;       // of its moves and pauses
    double _bonusPace = 1;  // but for the bonuses, which want reading

    Action _callback;
    std::deque<Bonus> _bonuses;  // those still to come
    std::vector<Ref<Object>> _shown;
    bool _hasDoublePayout = false;
};
