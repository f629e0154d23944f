#pragma once

#include "engine/motion/sequence.hpp"
#include "engine/scene/object.hpp"

class Label;

// Stands among the rewards of a new level, and says by how much the Daily Gift has grown.
class SharedDailyRewardBonus : public Component {
    REGISTERED_CLASS
public:
    static SharedDailyRewardBonus* Make(int32_t oldLevel, int32_t newLevel);
    // Flies into the gift's button, or fades where there is none; then calls, and is gone.
    void aToB(Action callback);

private:
    void make(int32_t oldLevel, int32_t newLevel);

    // Authored.
    Ref<Label> _textAmount;
    Ref<Object> _banner, _arrowTransform;

    int32_t _rewardDifference = 0;
    Sequence _arrowSequence;
};
