#pragma once

#include "fx/skeleton/skeleton_player.hpp"

// Plays a puppet that may make an entrance and then idles, until somebody excites it: mascots on dialogs, counters, the
// ready banner.
class SkeletonAnimationController : public SkeletonPlayer {
    REGISTERED_CLASS
public:
    void playLooping(bool looping, Action complete = {});  // the idle clip
    float getCustomAnimationTime(const Text& clip) const;  // seconds; 0 when there is none

    Text exciteAnimationName = "exciteBasic";

    class StateLooping;

protected:
    void begin() override;
    void playIdling() override { playLooping(true); }
    Text excitedClip() const override { return exciteAnimationName; }

private:
    // Authored.
    Text _introAnimation;
    Text _idleAnimation = "idle";
    Text _exciteAnimationOverride;
};
