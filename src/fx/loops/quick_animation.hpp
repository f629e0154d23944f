#pragma once

#include "engine/motion/sequence.hpp"
#include "engine/scene/object.hpp"

// Small motions without end for icons, badges and buttons, chosen and timed in the template. Loops of one group can be
// brought into step; see AnimationMediator.
class QuickAnimation : public Component {
    REGISTERED_CLASS
public:
    enum class AnimType : uint8_t {
        InfiniteRotate,
        InfiniteRotateReverse,
        FadeInOut,
        Pulse,
        ScaleInOut,
        Bob,  // tilts to the right and back
        SmoothBob,
        Swivel,  // shakes its head twice, then rests
        Bounce,
        SmoothSwivel,
        Float,
    };

    void playQuickAnimation();  // a second one runs beside the first, unless they lift the object
    void stopSequence();        // the newest
    void restartSequence() { playQuickAnimation(); }

    // Such a motion, round after round. FadeInOut, ScaleInOut, Swivel and Bounce wait in each for `delay`.
    static Sequence make(AnimType kind, Object& object, double duration, double delay);

protected:
    void onStarted() override;
    void onDestroyed() override;

private:
    void synchronize(const Text& group);

    // Authored.
    AnimType _anim{};
    float _duration = 1, _delay = 0;
    Text _syncronizationGroup;
    bool _playOnStart = true;

    Sequence _seq;
    ScopedConnection _connection;
};

// The same with fewer kinds and fields of other names; it always begins by itself.
class QuickTween : public Component {
    REGISTERED_CLASS
public:
    enum class AnimType : uint8_t { InfiniteRotate, InfiniteRotateReverse, FadeInOut, Pulse, ScaleInOut, Bob, Swivel };

protected:
    void onStarted() override;
    void onDestroyed() override { _seq.kill(); }

private:
    // Authored.
    AnimType quickTweenAnim{};
    float quickTweenDuration = 1, quickTweenDelay = 0;
    Text quickTweenSyncronizationGroup;

    Sequence _seq;
};
