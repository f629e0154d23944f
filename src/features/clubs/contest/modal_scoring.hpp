#pragma once

#include "data/types/type_row.hpp"
#include "framework/dialogs/mono_modal_animated.hpp"

class Label;

// Lights one of three values: that of the player's first, second or any further collection.
class SharedScoringTier : public MonoStateMachine {
    REGISTERED_CLASS
public:
    void setCurrentTierState(int32_t completions);
    void setEmptyState();

private:
    class TierParentState;
    class StateTier1Active;
    class StateTier2Active;
    class StateTier3Active;
    class StateNoTierActive;
};

// One day of the week, and what collections score on it.
class SharedScoringColumn : public MonoStateMachine {
    REGISTERED_CLASS
public:
    void init(int32_t day, int32_t currentDay, int32_t currentDayIndex);

private:
    class DayParentState;
    class StateDayActive;
    class StateDayInactive;
    void setScoreValues();

    // Authored.
    Ref<SharedScoringTier> _scoringTier;
    std::vector<Ref<Label>> _pointValuesActive, _pointValuesInActive;

    TypeRowPtr _typeRow;
};

// How many points a collection brings the club, by day and by how many the player has turned in before.
class ModalScoring : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static void Make(int32_t day, int32_t currentDayIndex, Step<ModalScoring> initialization = {},
                     const Text& prefabKey = "modal_scoring");
    void initialize(int32_t day, int32_t currentDayIndex);
    void make() override;

private:
    std::vector<Ref<SharedScoringColumn>> _scoringTiers;  // authored: the days of the week

    int32_t _day = 0;  // how many whole days are left
    int32_t _currentDayIndex = 0;
};
