#pragma once

#include "lobby/postgame/queue/post_game_step.hpp"

class ModalPostGameProgressionBookBase;

// The round's ink flows into its story's book. The dialog is named by "post_game_book" in the data of the room, or
// else by "modal_key" in the step's. Who skips it gets all that the ink has earned just the same, and is still shown a
// story's ending, which comes only once.
class PostGameStepProgression : public PostGameStep {
public:
    using PostGameStep::PostGameStep;

    bool isAvailable() override;
    void run(Action callback) override { progressionPostGameBook(callback, Shown::All); }
    void skipStep(Action completeCallback) override;

private:
    enum class Shown { All, Ending };
    Text bookKey() const;
    void progressionPostGameBook(const Action& callback, Shown shown);

    Ref<ModalPostGameProgressionBookBase> _book;
    bool _ending = false;
};
