#pragma once

#include "engine/motion/sequence.hpp"
#include "engine/particles/particles.hpp"
#include "framework/core/promise.hpp"
#include "fx/tween/named_eases.hpp"

// A spark that travels from one place to another and leaves a trail behind: from a prize on a card to its counter. It
// is made from the template "shared/SharedParticleTrail" and goes when its last particles have died out. The kinds
// differ in the way that they take.
class AbstractParticleTrail : public Component {
    REGISTERED_CLASS
public:
    // Where a trail begins, and what it hangs below: without a parent that is the start, with which it then ends.
    struct Start {
        Start(Object* object);
        Start(Vec2 from, Object* below) : point(from), parent(below) {}
        Vec2 point;
        Object* parent;
    };

    Sequence animateTrail(double duration);

protected:
    template <class Kind>
    static Kind* make(const Start& start, Object* end, const Colour& colour, Action callback,
                      const Object* original = nullptr);

    virtual Sequence createPath(double duration) = 0;
    Object& traveller() { return _trailTransform ? *_trailTransform : object(); }
    Vec2 end() const;

    // Authored.
    Ref<Particles> _particleSystem;
    Ref<Object> _trailTransform;
    float _particleLifeTime = 0.25f;
    AnimationEase _easePreset = AnimationEase::EaseInOut2;

    Ref<Object> _endTransform;
    Vec2 _startPos;

private:
    static Object* makeObject(const Start& start, const Object* original);
    void setUp(const Start& start, Object* end, const Colour& colour, Promise callback);

    Promise _callback;
};

// Along a bow; see ABAnimation::bezierTweenTransform for the handles.
class SharedParticleTrailBezier : public AbstractParticleTrail {
    REGISTERED_CLASS
public:
    static SharedParticleTrailBezier* Make(const Start& start, Object* end, const Colour& colour, Vec2 startHandle,
                                           Vec2 endHandle, Action callback = {}, const Object* original = nullptr);

private:
    Sequence createPath(double duration) override;
    Vec2 _startHandle, _endHandle;
};

// In the arch that suits a bingo room; with an offset no two are alike.
class SharedParticleTrailBingoRoom : public AbstractParticleTrail {
    REGISTERED_CLASS
public:
    static SharedParticleTrailBingoRoom* Make(const Start& start, Object* end, const Colour& colour,
                                              bool hasOffset = false, Action callback = {});

private:
    Sequence createPath(double duration) override;
    bool _hasOffset = false;
};

// Through points of the world, and on to the end's present place.
class SharedParticleTrailCustom : public AbstractParticleTrail {
    REGISTERED_CLASS
public:
    static SharedParticleTrailCustom* Make(const Start& start, Object* end, const Colour& colour,
                                           std::vector<Vec2> pathPoints, bool smooth, Action callback = {});

private:
    Sequence createPath(double duration) override;
    std::vector<Vec2> _pathPoints;
    bool _smooth = false;
};
