#pragma once

#include "features/tutorial/unlock/unlock_tutorials.hpp"
#include "lobby/postgame/queue/post_game_step.hpp"

// The last step: the round's XP and perhaps a new level with what that opens, perhaps a film, and then the dialog that
// offers the next round. It belongs among the steps that run after a skip too, or the player is left in an empty room.
class PostGameStepSummary : public PostGameStep {
public:
    using PostGameStep::PostGameStep;

    void run(Action callback) override;

protected:
    virtual Text nextRoundKey() const;  // in "prefabs"

private:
    void openPregame(const Action& callback);
    void goToPregame(const Action& callback);

    UnlockTutorials _unlocks;
};

// In a story the room's media name that dialog: a plain "play again", until the player meets "play_again_req".
class PostGameStepSummaryProgression : public PostGameStepSummary {
public:
    using PostGameStepSummary::PostGameStepSummary;

private:
    Text nextRoundKey() const override;
};
