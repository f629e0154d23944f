#include "fx/tween/sequence_extensions.hpp"

#include "framework/canvas/transform_extensions.hpp"

namespace {
Action playing(const SoundClipPtr& clip, const HowToPlay& how) {
    return [=] { SoundPlayer::PlaySoundClip(clip, how); };
}
Action playing(const Text& path, const HowToPlay& how) {
    return [=] { SoundPlayer::PlaySound(path, how); };
}
}  // namespace

Sequence& TweenSequenceExtensions::AppendParticlesPlay(Sequence& sequence, Particles* particles) {
    return sequence.call([particles = Ref(particles)] {
        if (particles) particles->play();
    });
}

Sequence& TweenSequenceExtensions::AppendParticlesPlayAll(Sequence& sequence, const std::vector<Particles*>& all) {
    for (Particles* one : all)
        sequence.call([particles = Ref(one)] {
            if (particles) particles->restart();
        });
    return sequence;
}

Sequence& TweenSequenceExtensions::AppendInfiniteLoop(Sequence& sequence, Tween tween, Loop loop) {
    tween.pause();
    sequence.call([tween, loop]() mutable { tween.loops(-1, loop).play(); });
    return sequence.onKill([tween]() mutable { tween.kill(); });
}

Sequence& TweenSequenceExtensions::AppendSound(Sequence& sequence, const Text& path, const HowToPlay& how) {
    return sequence.call(playing(path, how));
}
Sequence& TweenSequenceExtensions::AppendSound(Sequence& sequence, const SoundClipPtr& clip, const HowToPlay& how) {
    return sequence.call(playing(clip, how));
}
Sequence& TweenSequenceExtensions::InsertSound(Sequence& sequence, double at, const Text& path, const HowToPlay& how) {
    return sequence.insertCall(at, playing(path, how));
}
Sequence& TweenSequenceExtensions::InsertSound(Sequence& sequence, double at, const SoundClipPtr& clip,
                                               const HowToPlay& how) {
    return sequence.insertCall(at, playing(clip, how));
}

Sequence& TweenSequenceExtensions::AppendLayer(Sequence& sequence, Object* object, CanvasManager::Layer layer) {
    return sequence.call([object = Ref(object), layer] {
        if (object) TransformExtensions::SetCanvasLayer(*object, layer, Placement::KeepWorld);
    });
}
