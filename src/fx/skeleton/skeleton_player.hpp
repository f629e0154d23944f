#pragma once

#include "engine/particles/particles.hpp"
#include "engine/puppet/puppet.hpp"
#include "framework/core/mono_state_machine.hpp"
#include "fx/sequence/promise.hpp"

// What happens at a named moment within a puppet's clips, such as "land".
struct CharacterEvent {
    Text name;
    Ref<Particles> particle;
    Text soundEffect;

    void play() const;
};
template <>
struct ConvertType<CharacterEvent> : ConvertStruct<CharacterEvent> {};

// A results dialog whose player is in a hurry: puppets that are made on the bingo screen while it runs fast do so too.
class IFastForward {
public:
    virtual ~IFastForward() = default;
    virtual bool fastForward() const = 0;
};

// What both players of puppets have in common: a state for each thing that the character does, effects at moments
// within clips, and tinting.
//
// Whoever plays something with an action gets it played once, whether it was to loop or not. The action comes exactly
// once: at the end of whatever round ends next, at once when there is no such clip, and also when the character goes.
class SkeletonPlayer : public MonoStateMachine {
    REGISTERED_CLASS
public:
    using CharacterEvent = ::CharacterEvent;

    void playCustom(const Text& clip, bool looping, Action complete = {});
    void playExcited(bool looping, Action complete = {});
    void playExciteOnStart();  // once, then idle; waits until this has been created
    void stop();               // softly back to the pose in which it was drawn
    void setfastForward(bool fast);

    // A material for dimming it, and a colour; white changes nothing.
    void updateSkeletonGraphicMat(MaterialPtr material, const Colour& colour);
    void resetSkeletonGraphicMat();

    bool ready() const { return _ready; }
    Event<> animationReady;  // once, at the end of creation
    Puppet* skeleton() const { return _skeleton.get(); }

protected:
    class ParentState;
    void onCreated() override;

    virtual void begin() = 0;       // its first clip, if it has any
    virtual void playIdling() = 0;  // without end
    virtual Text excitedClip() const = 0;
    virtual void eventPlayed() {}

    template <class State>
    void show(const Text& clip, bool looping, Action complete);
    void takeSkeleton();
    void hurryOnBingoScreen();

    // Authored.
    Ref<Puppet> _skeleton;  // the one on this object when none is named
    bool _playOnAwake = true;
    std::vector<CharacterEvent> _events;

private:
    void run(const Text& clip, bool looping, Promise complete);
    void playEvent(const Text& event);
    void skeletonComplete(const Text& clip);

    std::vector<Promise> _complete;
    MaterialPtr _defaultMat;
    bool _ready = false;
};
