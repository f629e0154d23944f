#pragma once

#include "engine/puppet/puppet.hpp"
#include "framework/core/promise.hpp"
#include "framework/states/mono_state_machine.hpp"
#include "fx/skeleton/character_event.hpp"

// A results dialog whose player is in a hurry: puppets that are made on the bingo screen meanwhile hurry too.
class IFastForward {
public:
    virtual ~IFastForward() = default;
    virtual bool fastForward() const = 0;
};

// What both players of puppets have in common: a state for each thing that the character does, effects at moments
// within clips, and tinting.
//
// What is played with an action is played once, whether it was to loop or not. The action comes exactly once: at the
// end of whatever round ends next, and in the next frame when there is no such clip or the character goes.
class SkeletonPlayer : public MonoStateMachine {
    REGISTERED_CLASS
public:
    using CharacterEvent = ::CharacterEvent;

    void playCustom(const Text& clip, bool looping, Action complete = {});
    void playExcited(bool looping, Action complete = {});
    void playExciteOnStart();  // once, then idle; waits until this has been created
    void stop();               // softly back to the pose in which it was drawn
    void setfastForward(bool fast);

    // A material that dims it, say, and a colour; white changes nothing.
    void updateSkeletonGraphicMat(MaterialPtr material, const Colour& colour);
    void resetSkeletonGraphicMat();

    bool ready() const { return _ready; }
    Event<> animationReady;  // once, at the end of creation
    Puppet* skeleton() const { return _skeleton.get(); }

    class StateExcited;
    class StateCustom;

protected:
    class ParentState;

    void onCreated() override;
    virtual void begin() = 0;       // its first clip, if it has any
    virtual void playIdling() = 0;  // without end
    virtual Text excitedClip() const = 0;
    virtual void eventPlayed() {}

    void toPlaying(const StateClass& state, const Text& clip, bool looping, Action complete);
    void hurryOnBingoScreen();

    // Authored.
    Ref<Puppet> _skeleton;  // the one on this object when none is named
    bool _playOnAwake = true;
    std::vector<CharacterEvent> _events;

private:
    void run(const Text& clip, bool looping);
    void playEvent(const Text& event);
    void skeletonComplete(const Text& clip);
    void playClip(const Text& clip) {
        playCustom(clip, false, whileAlive(this, [this] { playIdling(); }));
    }

    Promise _complete;               // for the state that is about to be entered
    std::vector<Promise> _awaiting;  // the end of a round
    MaterialPtr _defaultMat;
    bool _ready = false;
};

// The state in which a player plays one clip.
class SkeletonPlayer::ParentState : public StateOf<SkeletonPlayer> {
public:
    void enter() override;
};
class SkeletonPlayer::StateExcited : public ParentState {};
class SkeletonPlayer::StateCustom : public ParentState {};
