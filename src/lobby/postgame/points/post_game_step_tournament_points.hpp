#pragma once

#include "lobby/postgame/queue/post_game_step.hpp"

class ModalDoublePointsRewardedOffer;
class ModalPostGameLeaderboard;
class ServerRequest;
class SharedPointsAnimation;

// Counts the round's points up, may offer to double them, takes them to the day's contest, and shows the climb. A skip
// ends the show at once, and the points go unseen. Those whose step was skipped before it began stay in the player's
// hand, until the lobby or the next round sends them.
class PostGameStepTournamentPoints : public PostGameStep {
public:
    PostGameStepTournamentPoints(PostGameQueue& queue, Value req, Map data);

    bool isAvailable() override { return _scoreDelta != 0 && !firstRiggedGame(); }
    void run(Action callback) override;
    void skipStep(Action completeCallback) override;
    void animateIn() override;
    void animateOut() override;

    bool isMoment() override { return false; }
    void settle() override { sendPoints(); }
    std::vector<PostGameNews> news() override;  // with his place in the contest, and the offer

    void addRewarded(int32_t total);  // by the offer

private:
    bool mayDouble() const;
    Text bonuses() const;
    void checkRewardOffer();
    void handleDoublePointsComplete();
    void sendPoints();
    void handleScoring(const ServerRequest& reply);
    void openLeaderboard();
    void showLeaderboard(ModalPostGameLeaderboard& leaderboard);
    void animateTrophyBurst();
    void continueAnimateLeaderboard();
    static void tournamentPointsIssue();

    int32_t _scoreDelta;  // with what the film has won
    int32_t _wonByFilm = 0;
    bool _sent = false;
    bool _climbs = false;  // he waits to see it
    int32_t _unanswered = 0;
    Action _callback, _stopWaiting;
    Ref<SharedPointsAnimation> _spa;
    Ref<ModalDoublePointsRewardedOffer> _offer;
    Ref<ModalPostGameLeaderboard> _leaderboard;
};
