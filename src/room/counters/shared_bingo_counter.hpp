#pragma once

#include "framework/states/mono_state_machine.hpp"

class AnimationSequenceSkeleton;
class BingoInformation;
class Label;

// How many of the bingos that keep the streak alive the player has made in this round: "1 / 2", and a tick once he has
// them all. Whoever sees a bingo refreshes it.
class SharedBingoCounter : public MonoStateMachine {
    REGISTERED_CLASS
public:
    class ParentState;
    class StateProgress;
    class StateComplete;

    void updateBingoSteakCount();

private:
    void onStarted() override;
    int32_t target() const;
    void show(int32_t bingos);
    void playCompleteAnimation();

    // Authored.
    Ref<Label> _bingoStreakBingoCount;
    Ref<Object> _bingoStreakCompleteTransform;
    double _popCompleteDuration = 0.5;
    Ref<AnimationSequenceSkeleton> _popEffect;
    bool _resetOnStart = false;

    bool _completeAnimationStarted = false;
};
