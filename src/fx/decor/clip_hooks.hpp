#pragma once

#include "engine/puppet/animator.hpp"
#include "framework/states/mono_anim_state_machine.hpp"

// Small parts that stand beside an animator: what clips call at their key frames, and what sets an animator up.

class SkeletonCharacterAnimation;

// Lets copies of one animation run out of step: each begins its loops at another share of them.
class AnimationOffset : public Component {
    REGISTERED_CLASS
protected:
    void onCreated() override;

private:
    float _offset = 0;
};

// An icon that is only shown when somebody asks for it.
class AnimatedPowerupIcon : public Component {
    REGISTERED_CLASS
protected:
    void onCreated() override;
};

// A present that tells when its lid flies off …
class AnimatedPresentController : public Component {
    REGISTERED_CLASS
public:
    Action openAction;
    void openEventAction();
};

// … and one that tells when it has come to its place.
class PresentPositionListeners : public Component {
    REGISTERED_CLASS
public:
    Action onIntroOver;
    void introComplete();
};

// Draws by chance which of three ways to idle comes next.
class AnimatedTurkeyController : public Component {
    REGISTERED_CLASS
public:
    void resetDecision();
    void decideNext();

private:
    Ref<Animator> _anim;
};

// Has states to show, and does nothing by itself.
class TurkeyItemAnimator : public MonoAnimStateMachine {
    REGISTERED_CLASS
public:
    class StateIdle;

protected:
    void onCreated() override;
};

// The host greets the player, or is glad to see him, and idles.
class PellamAnimator : public Component {
    REGISTERED_CLASS
public:
    void playGreet();
    void playExcited();
    void playIdle();

protected:
    void onCreated() override;

private:
    Ref<SkeletonCharacterAnimation> _pellamsSkeleton;
    bool _playGreetOnAwake = false, _playExcitedOnAwake = false;
};
