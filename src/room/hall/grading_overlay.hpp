#pragma once

#include "engine/scene/component.hpp"

class Label;

// For developers who tune graded rounds: what was planned for this one, and where the player stands in his sequence of
// grades or in his streak. Only those whose personal row has "dev_game_info" see it.
class GradingOverlay : public Component {
    REGISTERED_CLASS
public:
    void setUp(bool countsForStreak);  // shows or hides it

private:
    Ref<Label> _devBingosText, _devGradeText, _devSequenceInfoText, _devBingoStreakInfoText;
};
