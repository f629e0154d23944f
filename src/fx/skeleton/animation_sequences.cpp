#include "fx/skeleton/animation_sequences.hpp"

#include "base/life/callback.hpp"
#include "base/log/log.hpp"
#include "engine/scene/object.hpp"
#include "framework/core/promise.hpp"

using Sprites = AnimationSequenceSprites;
using Clips = AnimationSequenceClip;

template <>
const std::vector<Field> ConvertStruct<Sprites::SpriteAnimation>::fields{
    field("_key", &Sprites::SpriteAnimation::_key), field("_frames", &Sprites::SpriteAnimation::_frames),
    field("_duration", &Sprites::SpriteAnimation::_duration)};
template <>
const std::vector<Field> ConvertStruct<Clips::ClipAnimation>::fields{field("_key", &Clips::ClipAnimation::_key),
                                                                     field("_clip", &Clips::ClipAnimation::_clip)};
const ClassInfo AnimationSequenceSprites::info(
    "AnimationSequenceSprites", &Component::info, makes<Sprites>(),
    {field("_targetImage", &Sprites::_targetImage), field("_spriteAnimations", &Sprites::_spriteAnimations),
     field("_playLoopOnAwakeKey", &Sprites::_playLoopOnAwakeKey), field("_endDelay", &Sprites::_endDelay)},
    {method("play", &Sprites::playKey), method("playLoop", &Sprites::playLoop)});
const ClassInfo AnimationSequenceClip::info("AnimationSequenceClip", &Component::info, makes<Clips>(),
                                            {field("_animator", &Clips::_animator),
                                             field("_clipAnimations", &Clips::_clipAnimations)},
                                            {method("play", &Clips::playKey)});

namespace {
// Of two with the same key the first counts.
template <class Animation>
const Animation* find(const std::vector<Animation>& all, const Text& key) {
    for (const Animation& one : all)
        if (one._key == key) return &one;
    return nullptr;
}

void complain(const Component& player, const Text& key) {
    Log::error("Animation Key " + key.string() + " not found on " + player.object().path());
}

template <class Animation>
void complainOfDuplicates(const Component& player, const std::vector<Animation>& all) {
    for (const Animation& one : all)
        if (find(all, one._key) != &one)
            Log::error("Duplicate Animation Key " + one._key.string() + " found on " + player.object().path());
}
}  // namespace

// Pictures

void AnimationSequenceSprites::onCreated() {
    complainOfDuplicates(*this, _spriteAnimations);
    if (!_playLoopOnAwakeKey.empty()) playLoop();
}

Sequence AnimationSequenceSprites::play(const Text& key, Action action) {
    Sequence sequence(this);
    Promise done(std::move(action));
    const SpriteAnimation* found = find(_spriteAnimations, key);
    if (found) {
        double step = found->_duration / static_cast<double>(std::max<size_t>(1, found->_frames.size()));
        for (const SpritePtr& frame : found->_frames)
            sequence
                .call([this, frame] {
                    if (_targetImage) _targetImage->setSprite(frame);
                })
                .wait(step);
        sequence.wait(_endDelay);
    } else {
        complain(*this, key);
    }
    return done ? sequence.call(done) : sequence;
}

void AnimationSequenceSprites::playLoop() {
    if (getSpriteAnimatationDuration(_playLoopOnAwakeKey) <= 0) return complain(*this, _playLoopOnAwakeKey);
    play(_playLoopOnAwakeKey, whileAlive(this, [this] { playLoop(); }));
}

float AnimationSequenceSprites::getSpriteAnimatationDuration(const Text& key) const {
    const SpriteAnimation* found = find(_spriteAnimations, key);
    return found ? found->_duration : 0;
}

// Clips

void AnimationSequenceClip::onCreated() {
    complainOfDuplicates(*this, _clipAnimations);
}

Sequence AnimationSequenceClip::play(const Text& key) {
    Sequence sequence(this);
    const ClipAnimation* found = find(_clipAnimations, key);
    if (!found) {
        complain(*this, key);
        return sequence;
    }
    if (!_animator) _animator = object().get<Animator>();
    if (!_animator) _animator = &object().add<Animator>();
    AnimationClipPtr clip = found->_clip;
    sequence.call([animator = _animator, clip] {
        if (animator) animator->play(clip);
    });
    return sequence.wait(clip ? clip->length : 0);
}

std::vector<AnimationClipPtr> AnimationSequenceClip::GetAnimationClips() const {
    std::vector<AnimationClipPtr> clips;
    for (const ClipAnimation& one : _clipAnimations) clips.push_back(one._clip);
    return clips;
}
