#pragma once

#include "fx/flight/flying_art.hpp"

// Rewards that fly: copies of their art leave the place where it was won and land on its counter. Each function puts
// the flight into the caller's sequence, and what is in the air goes when that is cut off. Copies that end on the way,
// with their screen, are skipped; all calls still come, each once.
//   ABAnimation::BurstArc(sequence, "icons/star", {.from = button, .to = receiver->receiverTransform(), .amount = 10});
// RewardFlight does this and all that belongs to it.
namespace ABAnimation {
struct Flight {
    ScreenPosition from, to;
    int amount = 1;
    double duration = 0.45;
    double interval = 0.06;  // between two copies
    float endScale = 1;
    // Bursts on a circle: how wide it is, and how far each copy may stand beside its place.
    float radius = 85, offset = 5;
    Object* parent = nullptr;  // of the copies; else they fly in the layer TopMost
    // Takes each copy over when it has landed; else it ends there. None when it has ended before.
    std::function<void(Object*)> onArrival = {};
    Action onFirst = {};  // the first one has landed
};

// What one copy does: appends it to the copy's sequence.
using CopyMotion = std::function<void(Sequence& sequence, Object& copy, const ScreenPosition& to, double duration)>;
Sequence& Burst(Sequence& sequence, const CopyMotion& motion, const FlyingArt& art, const Flight& flight);
// Swells and scatters a little, then flies there and is sucked in.
void Anim_BurstSuck(Sequence& sequence, Object& copy, const ScreenPosition& to, double duration);
void Anim_BurstFade(Sequence& sequence, Object& copy, const ScreenPosition& to, double duration);  // fades on the spot
void Anim_LiftMovePlace(Sequence& sequence, Object& copy, const ScreenPosition& to, double duration);
void Anim_PopFly3D(Sequence& sequence, Object& copy, const ScreenPosition& to, double duration);  // spins as a coin

// Out onto a circle one after another, and from there along a bow.
Sequence& BurstArc(Sequence& sequence, const FlyingArt& art, const Flight& flight);
// All at once, which fade before they land.
Sequence& BurstArcImmediate(Sequence& sequence, const FlyingArt& art, const Flight& flight, float startScale);
// One copy first goes to the middle of the screen and bursts there.
Sequence& CenterBurstArc(Sequence& sequence, const FlyingArt& art, const Flight& flight);

// Copies that hover on their circle until they are sent on, or until nobody holds this any more.
class FloatingAtoBSequence {
public:
    // Now, or as soon as they hover.
    Sequence& triggerFinalAnimation();
    Sequence& finalSequence() { return _finalSequence; }

private:
    friend FloatingAtoBSequence BurstArcFloat(Sequence& sequence, const FlyingArt& art, const Flight& flight);
    Sequence _startSequence, _finalSequence;
    std::vector<Airborne> _floatingImages;
};
// `onArrival` tells that a copy hovers; it stays with the flight.
FloatingAtoBSequence BurstArcFloat(Sequence& sequence, const FlyingArt& art, const Flight& flight);
void IdleFloat(Object* object);

// To a place on a circle around a point: degrees from the right, anticlockwise.
Sequence& CircularBurst(Sequence& sequence, Object& copy, double duration, float angle, float radius, float offset,
                        Vec2 centre, float startScale);

// "+5": a copy of the art and a label that rise from their places and fade. Either may be none.
struct OneUp {
    Vec2 way{0, 120};
    double duration = 0.9;
    Object* parent = nullptr;
    bool whiteOut = false;
    Action onComplete = {};
};
Sequence& oneUp(Sequence& sequence, Object* art, Object* label, const OneUp& how);
}  // namespace ABAnimation
