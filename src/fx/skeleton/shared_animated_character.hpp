#pragma once

#include "engine/puppet/animator.hpp"
#include "framework/states/mono_anim_state_machine.hpp"

// A character that cheers once, or is excited, and then idles.
class sharedAnimatedCharacter : public MonoAnimStateMachine {
    REGISTERED_CLASS
public:
    void setExcited();
    void setCheer();
    void setidle();
    void flipCharacter();  // looks the other way

    // For kinds of characters that can do more.
    virtual void setOpen() {}
    virtual void setReady() {}
    virtual void setReadyLooping() {}
    virtual void setIntro() {}
    virtual void setCollected() {}

    class StateDefault;

protected:
    void onCreated() override;
    void onStarted() override;

private:
    // Authored. With an animator only its parameter is set, and nothing else happens.
    Ref<Animator> _anim;
    Text _customAnim;
    bool _playExciteOnStart = false, _playCheerOnStart = false, _playIdleOnStart = false;  // the last one wins
};
