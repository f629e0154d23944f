#include "framework/states/mono_anim_state_machine.hpp"

#include "base/text/compare.hpp"
#include "engine/puppet/puppet.hpp"

using StateAnims = MonoAnimStateMachine::StateAnims;

template <>
const std::vector<Field> ConvertStruct<StateAnims>::fields{field("_stateName", &StateAnims::_stateName),
                                                           field("_anims", &StateAnims::_anims)};
const ClassInfo MonoAnimStateMachine::info("MonoAnimStateMachine", &MonoStateMachine::info,
                                           makes<MonoAnimStateMachine>(),
                                           {field("_stateAnimClips", &MonoAnimStateMachine::_stateAnimClips)},
                                           {method("InvokeCallback", &MonoAnimStateMachine::InvokeCallback)});

bool MonoAnimStateMachine::runStateAnim(std::string_view animType, Action callback) {
    Puppet* puppet = activeStateObject() ? activeStateObject()->getBelow<Puppet>() : nullptr;
    Text clip = clipName(animType);
    if (!state() || !puppet || !puppet->running() || !puppet->has(clip)) {
        if (callback) callback();
        return false;
    }
    _animCallback = callback ? whileAlive(state(), std::move(callback)) : Action();
    bool loops = animType == "idle";
    puppet->play(clip, loops);
    _playing = {};
    if (!loops)
        _playing = puppet->onComplete.add(this, [this, clip](const Text& ended) {
            if (ended == clip) InvokeCallback();
        });
    return true;
}

void MonoAnimStateMachine::InvokeCallback() {
    _playing.disconnect();
    if (Action callback = std::exchange(_animCallback, {})) callback();
}

Text MonoAnimStateMachine::clipName(std::string_view animType) const {
    for (const StateAnims& anims : _stateAnimClips)
        if (activeStateObject() && Compare::sameWithoutCase(anims._stateName, activeStateObject()->name()))
            return Text(anims._anims[animType].text(animType));
    return Text(animType);
}
