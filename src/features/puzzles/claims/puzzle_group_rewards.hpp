#pragma once

#include "base/life/world.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "data/types/type_row.hpp"
#include "framework/states/mono_state_machine.hpp"

class Button;

// On each side of the puzzle book: the reward for a whole group of puzzles, to be claimed once when all are finished.
class PuzzleGroupRewards : public MonoStateMachine {
    REGISTERED_CLASS
public:
    class StateNone;  // something is still missing
    class StateClaim;
    class StateClaimed;
    class StateEmpty;  // a side without a reward, or with a group that is yet to come

    static inline const PerWorld<Event<>> OnPuzzleGroupClaim;

    void determineState(const TypeRowPtr& groupType, const TabulonMLPtr& reward);
    void tapClaim();

private:
    void onStarted() override;

    Ref<Button> _claimButton;  // authored

    TypeRowPtr _groupType;
    TabulonMLPtr _reward;
};
