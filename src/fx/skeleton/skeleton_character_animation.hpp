#pragma once

#include "fx/skeleton/skeleton_player.hpp"

// Plays a character of the stories: idle, excited, or one clip by name.
class SkeletonCharacterAnimation : public SkeletonPlayer {
    REGISTERED_CLASS
public:
    void playIdle(bool looping, Action complete = {});

    Event<> OnSkeletonEventPlayed;  // after each named moment within its clips

    class StateIdle;

protected:
    void begin() override;
    void playIdling() override { playIdle(true); }
    Text excitedClip() const override { return "excite"; }
    void eventPlayed() override { OnSkeletonEventPlayed(); }
    void onStarted() override;

private:
    // Authored.
    bool _idleLoop = true;                       // whether the first clip loops
    Text _startAnimation;                        // in place of "idle"
    bool _overrideSiblingButtonGraphic = false;  // the buttons around it move the character when they are pressed
};
