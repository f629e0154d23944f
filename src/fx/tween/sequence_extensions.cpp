#include "fx/tween/sequence_extensions.hpp"

#include "framework/canvas/transform_extensions.hpp"

namespace {
Action playing(const SoundClipPtr& clip, float volume, float pitch, bool forcePlay) {
    return [=] { SoundPlayer::PlaySoundClip(clip, volume, pitch, forcePlay); };
}
Action playing(const Text& path, float volume, float pitch, bool forcePlay) {
    return [=] { SoundPlayer::PlaySound(path, volume, pitch, forcePlay); };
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

Sequence& TweenSequenceExtensions::AppendSound(Sequence& sequence, const Text& path, float volume, float pitch,
                                               bool forcePlay) {
    return sequence.call(playing(path, volume, pitch, forcePlay));
}
Sequence& TweenSequenceExtensions::AppendSound(Sequence& sequence, const SoundClipPtr& clip, float volume, float pitch,
                                               bool forcePlay) {
    return sequence.call(playing(clip, volume, pitch, forcePlay));
}
Sequence& TweenSequenceExtensions::InsertSound(Sequence& sequence, double at, const Text& path, float volume,
                                               float pitch, bool forcePlay) {
    return sequence.insertCall(at, playing(path, volume, pitch, forcePlay));
}
Sequence& TweenSequenceExtensions::InsertSound(Sequence& sequence, double at, const SoundClipPtr& clip, float volume,
                                               float pitch, bool forcePlay) {
    return sequence.insertCall(at, playing(clip, volume, pitch, forcePlay));
}

Sequence& TweenSequenceExtensions::AppendLayer(Sequence& sequence, Object* object, CanvasManager::Layer layer) {
    return sequence.call([object = Ref(object), layer] {
        if (object) TransformExtensions::SetCanvasLayer(*object, layer, Placement::KeepWorld);
    });
}
