#pragma once

#include "engine/draw/image.hpp"
#include "engine/motion/sequence.hpp"

// Sends trails of one colour from one place of a screen, as its buttons and animations ask.
class ParticleTrailCreator : public Component {
    REGISTERED_CLASS
public:
    virtual Sequence animateBingoRoomTrail(Object* end, bool hasOffset);
    virtual Sequence animateBezierTrail(Object* end, float startX, float startY, float endX, float endY);
    virtual Sequence animateCustomTrail(Object* end, bool smooth, const std::vector<Vec2>& pathPoints);

protected:
    // Authored.
    Ref<Object> _startTransform;
    Colour _trailColor;
    float _duration = 0.5f;
};

// Colours its trails by the boost of the room's cards, and lets the edge glow behind which a trail disappears.
class BoostLevelParticleTrailCreator : public ParticleTrailCreator {
    REGISTERED_CLASS
public:
    void setBoostLevel(int level);  // from 1; what has no colour keeps the one before
    Sequence animateBingoRoomTrail(Object* end, bool hasOffset) override;
    Sequence screenGlow(Object* end);

private:
    std::vector<Colour> _boostColors;
    Ref<Image> _topScreenGlow, _bottomScreenGlow;
};
