#include "fx/tween/sequence_extensions.hpp"

#include "framework/canvas/transform_extensions.hpp"

namespace {
Action sound(std::shared_ptr<SoundClip> clip, float volume, float pitch) {
    return [=] { Sound::current().play(clip, {.volume = volume, .pitch = pitch}); };
}
Action sound(const Text& name, float volume, float pitch) {
    return [=] { Sound::current().play(name.view(), {.volume = volume, .pitch = pitch}); };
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

Sequence& TweenSequenceExtensions::AppendSound(Sequence& sequence, const Text& name, float volume, float pitch) {
    return sequence.call(sound(name, volume, pitch));
}
Sequence& TweenSequenceExtensions::AppendSound(Sequence& sequence, std::shared_ptr<SoundClip> clip, float volume,
                                               float pitch) {
    return sequence.call(sound(std::move(clip), volume, pitch));
}
Sequence& TweenSequenceExtensions::InsertSound(Sequence& sequence, double at, const Text& name, float volume,
                                               float pitch) {
    return sequence.insertCall(at, sound(name, volume, pitch));
}
Sequence& TweenSequenceExtensions::InsertSound(Sequence& sequence, double at, std::shared_ptr<SoundClip> clip,
                                               float volume, float pitch) {
    return sequence.insertCall(at, sound(std::move(clip), volume, pitch));
}

Sequence& TweenSequenceExtensions::AppendLayer(Sequence& sequence, Object* object, CanvasManager::Layer layer) {
    return sequence.call([object = Ref(object), layer] {
        if (object) TransformExtensions::SetCanvasLayer(*object, layer, Placement::KeepWorld);
    });
}
