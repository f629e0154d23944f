#pragma once

#include "framework/states/mono_state_machine.hpp"

class Puppet;

// A state machine whose states play clips: on the puppet that stands on the current state's child object, or below it.
// Clips are asked for by what they mean: "intro", "idle", "cheer", "excite", "exit", "blackout".
class MonoAnimStateMachine : public MonoStateMachine {
    REGISTERED_CLASS
public:
    // Under which names a state's puppet knows its clips, where they are not the same.
    struct StateAnims {
        Text _stateName;  // capitals don't matter
        Map _anims;
    };

    // Says whether there is such a clip; if not, or if nobody can see it, calls back at once, so that nothing ever
    // waits for a drawing. "idle" goes round and round; every other clip ends and calls back then, if the state is
    // still the same and no other clip has taken its place.
    bool runStateAnim(std::string_view animType, Action callback = {});
    // The clip counts as ended now.
    void InvokeCallback();

private:
    Text clipName(std::string_view animType) const;

    std::vector<StateAnims> _stateAnimClips;

    ScopedConnection _playing;
    Action _animCallback;
};

template <>
struct ConvertType<MonoAnimStateMachine::StateAnims> : ConvertStruct<MonoAnimStateMachine::StateAnims> {};
