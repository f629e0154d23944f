#pragma once

#include "lobby/postgame/queue/post_game_step.hpp"

class ModalPostGameProgressionBookBase;
class Story;
class StoryClaim;

// The round's ink flows into its story's book. The dialog is named by "post_game_book" in the data of the room, or
// else by "modal_key" in the step's. Who skips it gets all that the ink has earned just the same, and is still shown a
// story's ending, which comes only once.
class PostGameStepProgression : public PostGameStep {
public:
    using PostGameStep::PostGameStep;

    bool isAvailable() override;
    void run(Action callback) override { progressionPostGameBook(callback, Shown::All); }
    void skipStep(Action completeCallback) override;
    bool isMoment() override;   // it has filled a chapter
    bool leadsAway() override;  // by the story's ending
    void settle() override;
    void whenSettled(Action call) override;
    std::vector<PostGameNews> news() override;
    int32_t ownTokens() const override;

private:
    enum class Shown { All, Ending };
    Text bookKey() const;
    std::optional<Story> story() const;
    void progressionPostGameBook(const Action& callback, Shown shown);

    Ref<ModalPostGameProgressionBookBase> _book;
    std::shared_ptr<StoryClaim> _claim;  // once it has been asked for
    bool _ending = false;
};
