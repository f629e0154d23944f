/*
 * Shows a table of points with a column for each day, and lights today's column and the value that
 * the player's next collection earns. ModalScoring::Make stores the days left and the number
 * turned in, and make() hands both to the columns. Each column reads its own row of
 * "club_collection_points", fills its labels, and has its tier object light a value or none.
 */
#include "features/clubs/contest/modal_scoring.hpp"

#include "base/text/format.hpp"
#include "base/value/json.hpp"
#include "data/types/type_select.hpp"
#include "engine/text/label.hpp"
#include "framework/dev/menu/dialog_samples.hpp"

const ClassInfo SharedScoringTier::info("SharedScoringTier", &MonoStateMachine::info, makes<SharedScoringTier>());
const ClassInfo SharedScoringColumn::info("SharedScoringColumn", &MonoStateMachine::info, makes<SharedScoringColumn>(),
                                          {field("_scoringTier", &SharedScoringColumn::_scoringTier),
                                           field("_pointValuesActive", &SharedScoringColumn::_pointValuesActive),
                                           field("_pointValuesInActive", &SharedScoringColumn::_pointValuesInActive)});
const ClassInfo ModalScoring::info("ModalScoring", &MonoModalAnimated::info, makes<ModalScoring>(),
                                   {field("_scoringTiers", &ModalScoring::_scoringTiers)});

namespace {
const DialogSample scoresOfTheWeek("modal_scoring", [] { ModalScoring::Make(3, 1); });
}  // namespace

class SharedScoringTier::TierParentState : public StateOf<SharedScoringTier> {};
class SharedScoringTier::StateTier1Active : public TierParentState {};
class SharedScoringTier::StateTier2Active : public TierParentState {};
class SharedScoringTier::StateTier3Active : public TierParentState {};
class SharedScoringTier::StateNoTierActive : public TierParentState {};

// The argument is the number already turned in, so 0 lights the first value, 1 the second, and 2
// or more the third.
void SharedScoringTier::setCurrentTierState(int32_t completions) {
    if (completions == 0) return (void)toState<StateTier1Active>();
    completions == 1 ? (void)toState<StateTier2Active>() : (void)toState<StateTier3Active>();
}
void SharedScoringTier::setEmptyState() {
    toState<StateNoTierActive>();
}

class SharedScoringColumn::DayParentState : public StateOf<SharedScoringColumn> {};
class SharedScoringColumn::StateDayActive : public DayParentState {};
class SharedScoringColumn::StateDayInactive : public DayParentState {};

void SharedScoringColumn::init(int32_t day, int32_t currentDay, int32_t currentDayIndex) {
    _typeRow = TypeSelect::Select("club_collection_points", day);
    if (day == currentDay) {
        toState<StateDayActive>();
        _scoringTier->setCurrentTierState(currentDayIndex);
    } else {
        toState<StateDayInactive>();
        _scoringTier->setEmptyState();
    }
    setScoreValues();
}

void SharedScoringColumn::setScoreValues() {
    Value points = _typeRow ? Json::read(_typeRow->getString("points")) : Value();
    // Both sets of labels get the same numbers whichever state the column is in. A label beyond
    // the end of the day's list shows "-", as do the labels of a day without a row.
    for (const auto* labels : {&_pointValuesActive, &_pointValuesInActive})
        for (size_t i = 0; i < labels->size(); ++i) {
            const Value& worth = points[i];
            (*labels)[i]->setText(worth.none() ? Text("-") : Text(Format::grouped(worth.integer())));
        }
}

void ModalScoring::Make(int32_t day, int32_t currentDayIndex, Step<ModalScoring> initialization,
                        const Text& prefabKey) {
    MonoModal::Make<ModalScoring>(
        [=](ModalScoring& dialog) {
            // Comes before the caller's own step, so that the step finds the numbers set and may
            // change them.
            dialog.initialize(day, currentDayIndex);
            if (initialization) initialization(dialog);
        },
        prefabKey);
}
void ModalScoring::initialize(int32_t day, int32_t currentDayIndex) {
    _day = day;
    _currentDayIndex = currentDayIndex;
}

// Reads _day and _currentDayIndex, so initialize has to have run before.
void ModalScoring::make() {
    constexpr int32_t daysInAWeek = 7;
    MonoModalAnimated::make();
    int32_t day = 0;
    // Columns are numbered from 1 in their authored order, and the days left are turned into
    // today's number: 3 left light column 4, and 0 left light column 7. A full 7 left gives 0,
    // which matches no column.
    for (const Ref<SharedScoringColumn>& column : _scoringTiers)
        column->init(++day, daysInAWeek - _day, _currentDayIndex);
}
