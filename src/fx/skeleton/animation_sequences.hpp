#pragma once

#include "engine/draw/image.hpp"
#include "engine/motion/sequence.hpp"
#include "engine/puppet/animator.hpp"

// Make pictures shown one after the other, or an animator's clip, into a step of a sequence, as long as the animation.

class AnimationSequenceSprites : public Component {
    REGISTERED_CLASS
public:
    struct SpriteAnimation {
        Text _key;
        std::vector<SpritePtr> _frames;
        float _duration = 1;  // of all frames
    };

    // An unknown key gives an empty sequence, which still runs the action.
    Sequence play(const Text& key, Action action = {});
    void playLoop();
    float getSpriteAnimatationDuration(const Text& key) const;  // 0 when there is none
    Image* targetImage() const { return _targetImage.get(); }

protected:
    void onCreated() override;

private:
    void playKey(const Text& key) { play(key); }

    // Authored.
    Ref<Image> _targetImage;
    std::vector<SpriteAnimation> _spriteAnimations;
    Text _playLoopOnAwakeKey;
    float _endDelay = 0;
};

class AnimationSequenceClip : public Component {
    REGISTERED_CLASS
public:
    struct ClipAnimation {
        Text _key;
        AnimationClipPtr _clip;
    };

    Sequence play(const Text& key);  // empty when the key is unknown
    std::vector<AnimationClipPtr> GetAnimationClips() const;

protected:
    void onCreated() override;

private:
    void playKey(const Text& key) { play(key); }

    // Authored.
    Ref<Animator> _animator;  // this object's own when none is named
    std::vector<ClipAnimation> _clipAnimations;
};

template <>
struct ConvertType<AnimationSequenceSprites::SpriteAnimation>
    : ConvertStruct<AnimationSequenceSprites::SpriteAnimation> {};
template <>
struct ConvertType<AnimationSequenceClip::ClipAnimation> : ConvertStruct<AnimationSequenceClip::ClipAnimation> {};
