#include "lobby/postgame/points/modal_post_game_leaderboard.hpp"

#include "base/text/format.hpp"
#include "bingo/room/bingo_information.hpp"
#include "bingo/room/bingo_room_settings.hpp"
#include "common/audio/sound_player.hpp"
#include "common/templates/templates.hpp"
#include "engine/motion/move.hpp"
#include "features/liveops/boards/widgets/shared_post_game_leaderboard.hpp"
#include "features/progression/mascot/mascot_entrence.hpp"
#include "features/progression/story/story.hpp"
#include "features/tutorial/run/tutorial_triggers.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/screens/context.hpp"
#include "net/commands/live/contests.hpp"
#include "net/pipeline/keep_reply.hpp"

const ClassInfo ModalPostGameLeaderboard::info(
    "ModalPostGameLeaderboard", &MonoModalAnimated::info, makes<ModalPostGameLeaderboard>(),
    {field("_tournamentPointTweenTarget", &ModalPostGameLeaderboard::_tournamentPointTweenTarget),
     field("_mascotParent", &ModalPostGameLeaderboard::_mascotParent),
     field("_mascotPlace", &ModalPostGameLeaderboard::_mascotPlace),
     field("_dialogParent", &ModalPostGameLeaderboard::_dialogParent),
     field("_sharedLeaderboard", &ModalPostGameLeaderboard::_sharedLeaderboard),
     field("_progressionMascotEntrence", &ModalPostGameLeaderboard::_progressionMascotEntrence),
     field("_nextTierText", &ModalPostGameLeaderboard::_nextTierText),
     field("_maxTierText", &ModalPostGameLeaderboard::_maxTierText),
     field("_introDelay", &ModalPostGameLeaderboard::_introDelay),
     field("_mascotDelay", &ModalPostGameLeaderboard::_mascotDelay),
     field("_introSound", &ModalPostGameLeaderboard::_introSound)},
    {method("slideInAnimationStep", &ModalPostGameLeaderboard::slideInAnimationStep),
     method("positionAnimationStep", &ModalPostGameLeaderboard::positionAnimationStep)},
    {function("setPauseAnimation", &ModalPostGameLeaderboard::setPauseAnimation)});

namespace {
const DialogSample climbSample(IScoringDialog::key, [] { Server::DailyTournamentScoring(0, IScoringDialog::open); });
}  // namespace

void ModalPostGameLeaderboard::Make(const ServerRequest& req, Step<ModalPostGameLeaderboard> initialization,
                                    const Text& key) {
    MonoModal::Make<ModalPostGameLeaderboard>(
        [reply = keepReply(req), initialization = std::move(initialization)](ModalPostGameLeaderboard& dialog) {
            dialog.initServerRequest(*reply);
            if (initialization) initialization(dialog);
        },
        key);
}

void ModalPostGameLeaderboard::initServerRequest(const ServerRequest& req) {
    _dailyTournamentScoringRequest = req.parsed();
    _startPosition = _sharedLeaderboard->object().anchoredPosition();
    _sharedLeaderboard->setUp(_dailyTournamentScoringRequest);
}

void ModalPostGameLeaderboard::make() {
    MonoModalAnimated::make();
    _sharedLeaderboard->object().setAnchoredPosition(_startPosition - Vec2{0, 1.25f * object().height() + 100});
    _mascotParent->setActive(false);
    _dialogParent->setScale(0);
    inviteHero();
    Helpers::TriggerTutorials(Helpers::TutorialsOf(*this));
}

// Outside a story the witch of the template stays.
void ModalPostGameLeaderboard::inviteHero() {
    auto* round = Context::Get<BingoInformation>();
    if (!round || !round->bingoRoomSettings()) return;
    for (const Story& story : Story::all())
        if (story.key().view() == round->bingoRoomSettings()->prefabData()["story"].text()) {
            _mascotPlace->destroyChildren();
            Helpers::CreateSceneObject(story.hero(), [](Object&) {}, _mascotPlace.get());
        }
}

void ModalPostGameLeaderboard::playAlone(const ServerRequest& req) {
    initServerRequest(req);
    Sequence(this).append(animateIn([this] { close(); })).append(mascotIntro()).call([this] { animateLeaderboard(); });
}

Sequence ModalPostGameLeaderboard::animateIn(Action afterLeaderboardCallback) {
    if (_sharedLeaderboard->maxTier())
        _maxTierText.apply({});
    else
        _nextTierText.apply({Format::grouped(_sharedLeaderboard->scoreToNextTier())});
    if (afterLeaderboardCallback) onAnimationComplete.add(std::move(afterLeaderboardCallback));
    return Sequence(this)
        .call([this] { SoundPlayer::PlaySoundClip(_introSound); })
        .append(tween::moveTo(_sharedLeaderboard->object(), _startPosition, 0.45).ease(Ease::OutBack, 0.8));
}

Sequence ModalPostGameLeaderboard::mascotIntro() {
    Sequence entrance(this);
    if (*pauseTourneyAnimation) return entrance;
    return entrance
        .call([this] {
            _mascotParent->setActive(true);
            _progressionMascotEntrence->animateEntrence();
        })
        .wait(0.25)
        .append(tween::scaleTo(_dialogParent, 1, 0.25));
}

void ModalPostGameLeaderboard::animateLeaderboard() {
    *pauseTourneyAnimation = false;
    _sharedLeaderboard->animateScoreDiff([this] { onAnimationComplete(); });
}

void ModalPostGameLeaderboard::slideInAnimationStep() {
    _sharedLeaderboard->setUp(_dailyTournamentScoringRequest, [this] { animateIn(); });
}
