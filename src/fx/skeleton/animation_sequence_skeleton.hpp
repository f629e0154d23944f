#pragma once

#include "engine/motion/sequence.hpp"
#include "engine/puppet/puppet.hpp"
#include "engine/template/binding.hpp"
#include "fx/skeleton/character_event.hpp"

// Makes a puppet's clip into a step of a sequence, exactly as long as the clip, so that screens can build their
// choreography around it.
class AnimationSequenceSkeleton : public Component {
    REGISTERED_CLASS
public:
    enum class PlayType : uint8_t { PlayOnce, PlayLoop, PlayOnceAndReturnToCurrentLoop };
    struct AnimationEvent : CharacterEvent {
        Bindings eventActions;
    };

    // PlayLoop takes no time: the sequence goes on while the clip loops. When nothing played before, it is played once.
    Sequence play(const Text& clip, PlayType type = PlayType::PlayOnce) { return playAtPoint(clip, 0, type); }
    Sequence playAtPoint(const Text& clip, double lead, PlayType type = PlayType::PlayOnce);  // so far into the clip
    void setTimeScale(float speed);
    void stopAllAnimations();  // it stays as it is

    bool hasEvent(const Text& name) const;
    // More to happen at a named moment that the template knows.
    Connection addEvent(const Text& name, Action action);

protected:
    void onEnabled() override;
    void onDisabled() override;

private:
    Puppet* skeleton();
    void handleSkeletonEvent(const Text& name);
    void returnTo(const Text& loop, float speed);
    void playOnce(const Text& clip) { play(clip); }
    void playAndReturn(const Text& clip) { play(clip, PlayType::PlayOnceAndReturnToCurrentLoop); }

    // Authored.
    Ref<Puppet> _skeleton;  // the one on this object when none is named
    std::vector<AnimationEvent> _events;

    std::unordered_map<Text, Event<>> _onEvent;
    ScopedConnection _listening;
    ScopedConnection _returning;  // to the loop before
};
template <>
struct ConvertType<AnimationSequenceSkeleton::AnimationEvent>
    : ConvertStruct<AnimationSequenceSkeleton::AnimationEvent> {};
