#pragma once

#include <algorithm>
#include <deque>
#include <memory>
#include <vector>

#include "base/value/value.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "engine/scene/component.hpp"

class ModalPostGame;
class PostGameStep;
class ServerRequest;
class TypeRow;

// What follows a round that the server has accepted: the steps of one row of "post_games", one after the other, within
// a frame that can hurry or skip them. Steps with nothing to show are left out, those that are told get a line of the
// summary unless they have a surprise, and the final ones run also after a skip: what he has skipped gets its line
// there as well. It only shows, and never changes the screen: that is up to its last step. The back key rests while it
// runs.
class PostGameQueue : public Tracked {
public:
    PostGameQueue(int32_t id, Value req);
    ~PostGameQueue() override;

    void start();
    void skip();  // once, and not from the first final step on; then it ends what `showTold` shows
    bool skipped() const { return _skipped; }
    bool ended() const { return _phase == Phase::Ended; }

    const std::deque<PostGameStep*>& steps() const { return _steps; }  // the regular ones that have not begun
    // The lines of the summary, also of those told there that have had a screen of their own before.
    const std::deque<PostGameStep*>& listed() const { return _listed; }
    bool hasMore(const PostGameStep& step) const { return std::ranges::count(_told, &step) > 0; }
    void showTold(PostGameStep& step, Action done);  // during the summary
    void leadAway(Action otherwise);                 // after it: runs the step that does so, if there is one

    const Value& bingoGameEndReq() const { return _bingoGameEndReq; }  // what the server has answered to the report
    ModalPostGame* modalPostGame() const { return _modalPostGame.get(); }
    // Now, or when it is there.
    void showFrame();  // with its buttons
    void coverRoom();  // with its veil
    void giveWay(bool toAButton);

    // Kept by the step that sends the round's points, for the leaderboard.
    std::shared_ptr<const ServerRequest> reqDailyTournamentScoring;
    TabulonMLPtr levelUpReward;  // kept by the summary, which tells all tokens; or none

    std::unique_ptr<PostGameStep> createStep(const TypeRow& row);

private:
    enum class Phase { Built, Regular, Final, Ended };

    std::deque<PostGameStep*> availableSteps(const TypeRow& postGame, std::string_view column);
    void frameCreated(ModalPostGame& frame);
    Action continuation();
    void doNext();
    void pass(PostGameStep& step);
    void doFinal();
    void cleanUp();

    Value _bingoGameEndReq;
    std::vector<std::unique_ptr<PostGameStep>> _allSteps;
    std::deque<PostGameStep*> _steps, _told, _listed, _stepsAfterSkip;
    PostGameStep* _currentStep = nullptr;
    PostGameStep* _shown = nullptr;  // of those that are told
    PostGameStep* _leadsAway = nullptr;
    Action _afterShown;
    Phase _phase = Phase::Built;
    int _turn = 0;  // counts the steps that have ended
    bool _skipped = false, _frameWanted = false, _veilWanted = false;
    Ref<ModalPostGame> _modalPostGame;
    Action _resumeBackKey;
};

// On the bingo screen: starts the queue when the round has ended, and keeps it for as long as the screen stays.
class PostGameStarter : public Component {
    REGISTERED_CLASS
public:
    PostGameQueue* queue() const { return _queue.get(); }  // none while the round goes on

private:
    void onStarted() override;
    void onDestroyed() override { _queue.reset(); }

    std::unique_ptr<PostGameQueue> _queue;
};
