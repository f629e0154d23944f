#include "lobby/postgame/points/post_game_step_tournament_points.hpp"

#include "base/text/format.hpp"
#include "bingo/score/score_keeping.hpp"
#include "common/base/conversions.hpp"
#include "common/settings/logging.hpp"
#include "data/user/user.hpp"
#include "features/liveops/boards/dialogs/board_dialogs.hpp"
#include "features/liveops/boards/model/room_leaderboard_operation.hpp"
#include "framework/dialogs/refusal.hpp"
#include "framework/root/game.hpp"
#include "framework/screens/context.hpp"
#include "framework/screens/waiting_veil.hpp"
#include "lobby/postgame/points/modal_double_points_rewarded_offer.hpp"
#include "lobby/postgame/points/modal_post_game_leaderboard.hpp"
#include "lobby/postgame/points/shared_points_animation.hpp"
#include "lobby/postgame/queue/post_game_queue.hpp"
#include "net/commands/live/contests.hpp"
#include "net/pipeline/keep_reply.hpp"
#include "room/hall/modal_bingo_room.hpp"

PostGameStepTournamentPoints::PostGameStepTournamentPoints(PostGameQueue& queue, Value req, Map data)
    : PostGameStep(queue, std::move(req), std::move(data)),
      _scoreDelta(Helpers::ToInt32(_bingoGameEndResult["scoreDelta"])) {}

void PostGameStepTournamentPoints::run(Action callback) {
    _callback = std::move(callback);
    _running = true;
    _climbs = false;
    animateIn();
}

void PostGameStepTournamentPoints::skipStep(Action completeCallback) {
    if (!_running) return completeCallback();
    _callback = std::move(completeCallback);
    _skipped = true;
    // A film that he has watched must count before the points are sent.
    if (_offer && _offer->awaitsDoubling()) return;
    animateOut();
}

std::vector<PostGameNews> PostGameStepTournamentPoints::news() {
    auto& scoring = _postGameQueue.reqDailyTournamentScoring;
    StringLocalized words =
        scoring ? StringLocalized("postgame_contest", {(*scoring)["myRankAfter"]}) : StringLocalized("contest_daily");
    PostGameNews news{"icons/trophy", _scoreDelta, words.value(), bonuses()};
    news.film = mayDouble();
    if (news.film) news.sash = StringLocalized("postgame_double").value();
    return {news};
}

// What he has won since the room's badge last showed his points.
Text PostGameStepTournamentPoints::bonuses() const {
    auto* score = Context::Get<ScoreKeeping>();
    int32_t sum = score->totalPerfectDaub(), perfect = sum - score->totalBeforeMultipliers();
    int32_t times = _scoreDelta / std::max(sum, 1);
    std::string bonuses;
    if (perfect > 0) bonuses = StringLocalized("contest_perfect").value().string() + "\n+" + Format::grouped(perfect);
    if (times > 1) {
        if (!bonuses.empty()) bonuses += ", ";
        bonuses += StringLocalized("currency_points").value().string() + " " +
                   StringLocalized("postgame_times", {times}).value().string();
    }
    return bonuses;
}

void PostGameStepTournamentPoints::animateIn() {
    if (ModalBingoRoom* hall = ModalBingoRoom::current()) hall->convertCardToInk();
    _spa = SharedPointsAnimation::Make(whileAlive(this, [this] { checkRewardOffer(); }));
    if (!_spa) animateOut();
}

void PostGameStepTournamentPoints::animateOut() {
    if (!std::exchange(_running, false)) return;
    sendPoints();
    if (_offer) _offer->close();
    if (_spa) _spa->object().destroy();
    if (_leaderboard) _leaderboard->close();
    _callback();
}

bool PostGameStepTournamentPoints::mayDouble() const {
    using Offer = ModalDoublePointsRewardedOffer;
    if (_scoreDelta <= 0 || _wonByFilm > 0) return false;
    return Offer::filmWaits() || (AdPlayer::IsReady() && AdPlayer::IsAdPlacementAvaliable(Offer::placement));
}

void PostGameStepTournamentPoints::checkRewardOffer() {
    Action goOn = whileAlive(this, [this] { handleDoublePointsComplete(); });
    if (_wonByFilm > 0) return _spa->animateDoubledPoints(_scoreDelta, _wonByFilm, goOn);  // he looks again
    if (!mayDouble()) return goOn();
    _offer = ModalDoublePointsRewardedOffer::Make(_scoreDelta, *_spa, *this, [goOn](bool) { goOn(); });
}

void PostGameStepTournamentPoints::addRewarded(int32_t total) {
    Helpers::BigDataLog(Helpers::Log_type::QA, "double_points_event", "1.5", {{"points", _scoreDelta}});
    _wonByFilm = total - std::exchange(_scoreDelta, total);
    _sent = false;  // also when the round's own points were
    if (_skipped) animateOut();
}

void PostGameStepTournamentPoints::handleDoublePointsComplete() {
    if (_skipped) return animateOut();
    _spa->animatePointsLeft();
    _climbs = true;
    if (_sent && _unanswered == 0) {
        if (_postGameQueue.reqDailyTournamentScoring) return openLeaderboard();
        _sent = false;
    }
    _stopWaiting = WaitingVeil::cover(&_spa->object());
    sendPoints();
}

void PostGameStepTournamentPoints::sendPoints() {
    if (std::exchange(_sent, true)) return;
    ++_unanswered;
    Server::DailyTournamentScoring(_scoreDelta,
                                   whileAlive(this, [this](const ServerRequest& reply) { handleScoring(reply); }));
}

void PostGameStepTournamentPoints::handleScoring(const ServerRequest& reply) {
    --_unanswered;
    if (RoomLeaderboardLiveOperation* league = ModalLeague::joined()) league->tournament()->forgetInfo();
    if (reply.wasSuccessful()) _postGameQueue.reqDailyTournamentScoring = keepReply(reply);
    if (!_running || !_climbs || _unanswered > 0) return;  // what was refused, the lobby sends again
    reply.wasSuccessful() ? openLeaderboard() : tournamentPointsIssue();
}

void PostGameStepTournamentPoints::openLeaderboard() {
    ModalPostGameLeaderboard::Make(
        *_postGameQueue.reqDailyTournamentScoring,
        whileAlive(this, [this](ModalPostGameLeaderboard& leaderboard) { showLeaderboard(leaderboard); }));
}

void PostGameStepTournamentPoints::showLeaderboard(ModalPostGameLeaderboard& leaderboard) {
    if (!_running) return leaderboard.object().destroy();
    if (_stopWaiting) _stopWaiting();
    _leaderboard = &leaderboard;
    leaderboard.onAnimationComplete.add(this, [this] { animateOut(); });
    auto whileRunning = [this](Action step) {
        return whileAlive(this, [this, step] {
            if (_running) step();
        });
    };
    Sequence(&leaderboard)
        .wait(leaderboard.introDelay())
        .append(leaderboard.animateIn())
        .call(whileRunning([this] { animateTrophyBurst(); }))
        .wait(leaderboard.mascotDelay())
        .append(leaderboard.mascotIntro());
}

void PostGameStepTournamentPoints::animateTrophyBurst() {
    _spa->trophyBurstAnimation(_leaderboard->tournamentPointTweenTarget()).onComplete(whileAlive(this, [this] {
        continueAnimateLeaderboard();
    }));
}

void PostGameStepTournamentPoints::continueAnimateLeaderboard() {
    if (!_running || !_leaderboard) return;
    _leaderboard->setUpDone = true;
    if (!*ModalPostGameLeaderboard::pauseTourneyAnimation) _leaderboard->animateLeaderboard();
}

void PostGameStepTournamentPoints::tournamentPointsIssue() {
    Game::loadContext(User::getLobbyContext(), apologize);
}
