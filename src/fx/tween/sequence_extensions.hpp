#pragma once

#include "common/audio/sound_player.hpp"
#include "engine/motion/sequence.hpp"
#include "engine/particles/particles.hpp"
#include "framework/canvas/canvas_manager.hpp"
#include "fx/tween/named_eases.hpp"

// The steps that screens put into their sequences besides plain tweens. Each gives back the sequence, so that calls
// chain. What a step works on may have gone when its time comes; then it does nothing.
namespace TweenSequenceExtensions {
// Without an action nothing is added.
inline Sequence& AppendCallback(Sequence& sequence, Action action) {
    return sequence.call(std::move(action));
}
inline Sequence& PrependCallback(Sequence& sequence, Action action) {
    return sequence.prependCall(std::move(action));
}

Sequence& AppendParticlesPlay(Sequence& sequence, Particles* particles);
Sequence& AppendParticlesPlayAll(Sequence& sequence, const std::vector<Particles*>& all);  // from their beginning

// From here on the tween loops on a time of its own, until the sequence ends.
Sequence& AppendInfiniteLoop(Sequence& sequence, Tween tween, Loop loop);

// By a path, such as "effects/coin-fly", or the clip itself; see SoundPlayer.
Sequence& AppendSound(Sequence& sequence, const Text& path, const HowToPlay& how = {});
Sequence& AppendSound(Sequence& sequence, const SoundClipPtr& clip, const HowToPlay& how = {});
Sequence& InsertSound(Sequence& sequence, double at, const Text& path, const HowToPlay& how = {});
Sequence& InsertSound(Sequence& sequence, double at, const SoundClipPtr& clip, const HowToPlay& how = {});

// The object moves to that layer and stays where it is on the screen.
Sequence& AppendLayer(Sequence& sequence, Object* object, CanvasManager::Layer layer);

template <class Motion>
Motion& SetEase(Motion& motion, AnimationEase ease) {
    return motion.ease(AnimationCurveLibrary::GetCurve(ease));
}
}  // namespace TweenSequenceExtensions
