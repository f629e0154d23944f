/*
 * Declares a base that picks a mascot's way in and out by its position, and one kind that performs
 * it. Callers use animateEntrence and animateExit and learn of the end through the two events; the
 * kind overrides the protected moves behind them and keeps a single sequence for them all.
 */
#pragma once

#include "common/audio/clip_field.hpp"
#include "engine/draw/material.hpp"
#include "engine/motion/sequence.hpp"
#include "engine/scene/component.hpp"
#include "fx/tween/named_eases.hpp"

class AnimationSequenceSkeleton;
class Particles;
class Puppet;
class SkeletonAnimationController;

// Lets a mascot come and go at one of three places. This one only chooses the way; its kinds do the moving.
class MascotEntrence : public Component {
    REGISTERED_CLASS
public:
    enum class AnimationPosition { screenPosition, bottomLeft, bottomRight };
    AnimationPosition position = AnimationPosition::screenPosition;

    // Raised by the kind that does the moving, at the end of its move; the empty moves below raise
    // neither.
    Event<> entranceComplete, exitComplete;

    void animateEntrence();
    void animateExit();

    bool animateOnStart() const { return _animateOnStart; }
    // Read when the greeting plays, so it has to be set before that; an entrance that greets by
    // itself does so after popping in.
    void setOnEntrenceAnimation(const Text& clip) { _onEntrenceAnimation = clip; }

    // Under that corner's anchor.
    virtual void resetBottomLeft();
    virtual void resetBottomRight();

protected:
    void onCreated() override;
    void onStarted() override;

    // Empty and not pure, so a kind may override just the ways it needs; for the others the call
    // does nothing.
    virtual void animateInDefault() {}
    virtual void animateInBottomLeft() {}
    virtual void animateInBottomRight() {}
    virtual void animateOutDefault() {}
    virtual void animateOutBottomLeft() {}
    virtual void animateOutBottomRight() {}

    // Authored.
    Ref<Object> _mascot;
    Ref<AnimationSequenceSkeleton> _mascotController;
    Ref<Puppet> _mascotSkeletonGraphic;
    Ref<Object> _bottomLeftAnchor, _bottomRightAnchor;
    bool _animateOnStart = true;
    Text _onEntrenceAnimation = "greet";

    // The puppet's material as it was on creation, for moves that change it on the way.
    MaterialPtr _mascotMaterial;
};

// The mascot pops out of a puff of smoke, all white at first. It leaves by shrinking, or from a corner by sliding off.
class ProgressionMascotEntrence : public MascotEntrence {
    REGISTERED_CLASS
public:
    void playMascotGreet() { playOnce(_onEntrenceAnimation); }
    void playMascotExcite() { playOnce("excite"); }
    // Covers the growing alone, in seconds, without the greeting that may follow.
    float popInDuration() const { return _popInDurationTime; }

    void resetBottomLeft() override;
    void resetBottomRight() override;

private:
    void animateInDefault() override { popIn(_defaultTargetScale); }
    void animateInBottomLeft() override;
    void animateInBottomRight() override { popIn(_bottomRightTargetScale); }
    void animateOutDefault() override;
    void animateOutBottomLeft() override { slideTo(_bottomLeftExitTransform.get()); }
    void animateOutBottomRight() override { slideTo(_bottomRightExitTransform.get()); }

    void popIn(Vec2 scale);
    void slideTo(Object* exit);
    Sequence& beginMove();
    void puff(const Text& clip, const SoundClipPtr& sound);
    void playOnce(const Text& clip);

    // Authored.
    Ref<SkeletonAnimationController> _poofController;
    // Chosen by name and turned into a curve when popIn builds its tween.
    AnimationEase _popInEase = AnimationEase::EaseIn1;
    float _popInDurationTime = 0.25f;
    Vec2 _bottomLeftResetPosition, _bottomRightResetPosition;
    float _bottomLeftRotation = 0, _bottomRightRotation = 0;
    Vec2 _bottomLeftTargetScale{1, 1}, _bottomRightTargetScale{1, 1}, _defaultTargetScale{1, 1};
    Ref<Object> _bottomRightExitTransform, _bottomLeftExitTransform;
    float _exitSpeed = 0.25f;  // seconds
    Ref<Particles> _exitPopEffect;
    // Makes popIn end with the greeting; playMascotGreet can be called without it.
    bool _animateGreet = false;
    SoundClipPtr _introSound, _outroSound;

    // Entrances and exits both live here, so beginMove can finish the one before, whichever it
    // was.
    Sequence _move;
};
