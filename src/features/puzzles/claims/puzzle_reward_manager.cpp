#include "features/puzzles/claims/puzzle_reward_manager.hpp"

#include "common/analytics/analytics_manager.hpp"
#include "common/audio/sound_player.hpp"
#include "common/game/screens.hpp"
#include "common/settings/logging.hpp"
#include "data/user/user.hpp"
#include "display/rules/ml_display.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/scene/scene.hpp"
#include "engine/ui/button.hpp"
#include "features/collections/inventory/shared_inventory_toast1.hpp"
#include "features/collections/payout/left_behind.hpp"
#include "features/puzzles/area/modal_puzzle_area.hpp"
#include "features/puzzles/panel/shared_puzzle.hpp"
#include "features/puzzles/panel/shared_puzzle_only.hpp"
#include "framework/buttons/rest_while_asked.hpp"
#include "framework/root/game.hpp"
#include "framework/screens/lobby_pause.hpp"
#include "framework/screens/waiting_veil.hpp"
#include "net/commands/round/games.hpp"

using Claimer = PuzzleRewardManager;

const ClassInfo Claimer::info("PuzzleRewardManager", &MonoStateMachine::info, makes<Claimer>(),
                              {field("_sharedPuzzle", &Claimer::_sharedPuzzle),
                               field("_claimButton", &Claimer::_claimButton),
                               field("_completedObjects", &Claimer::_completedObjects),
                               field("_progressObjects", &Claimer::_progressObjects),
                               field("_claimSound", &Claimer::_claimSound)},
                              {method("tapClaim", &Claimer::tapClaim)});

class Claimer::StateCollecting : public MonoState {};
class Claimer::StateReady : public MonoState {};
class Claimer::StatePostGame : public MonoState {};
class Claimer::StateCollected : public StateOf<Claimer> {
    void enter() override { _m->setCompletedState(true); }
    void exit() override { _m->setCompletedState(false); }
};

namespace {
void logCompletion(std::string_view step, int32_t puzzle) {
    Helpers::BigDataLog(Helpers::Log_type::QA, "puzzle_completion", step, {{"puzzle_id", puzzle}});
}
}  // namespace

void Claimer::onStarted() {
    MonoStateMachine::onStarted();
    setCompletedState(false);
    restWhileAsked(*_claimButton, "PuzzlesClaimReward");
    determineState();
}

void Claimer::determineState() {
    if (_animating) return;
    const TabulonRow& puzzle = *_sharedPuzzle->puzzleRow();
    if (Game::inRound())
        toState<StatePostGame>();
    else if (!puzzle.getBool("completed"))
        toState<StateCollecting>();
    else if (puzzle.getBool("claimed"))
        toState<StateCollected>();
    else
        toState<StateReady>();
}

// That the picture hangs in the book is not said before it has arrived there.
void Claimer::setCompletedState(bool completed) {
    for (const Ref<Object>& shown : _completedObjects)
        if (shown) shown->setActive(completed && !_animating);
    for (const Ref<Object>& shown : _progressObjects)
        if (shown) shown->setActive(!completed);
}

void Claimer::tapClaim() {
    int32_t puzzle = _sharedPuzzle->puzzleRow()->getInt("type");
    _animating = true;
    _lobby = std::make_shared<LobbyPause>();
    logCompletion("1", puzzle);
    AnalyticsManager::LogEvent("attribution_puzzle_complete_token");
    // Nobody may leave meanwhile, so he sees why.
    ModalPuzzleArea* dialog = _sharedPuzzle->dialog();
    if (dialog) dialog->updateWayOut();
    Action stopWaiting = dialog ? WaitingVeil::cover(&dialog->object()) : [] {};
    Server::PuzzlesClaimReward(puzzle, whileAlive(this, [this, puzzle, stopWaiting](const ServerRequest& reply) {
                                   stopWaiting();
                                   if (!reply.wasSuccessful()) {
                                       _animating = false;
                                       determineState();
                                       LeftBehind::handOverOrApologize(state<StateCollected>() != nullptr);
                                       return ended();
                                   }
                                   logCompletion("2", puzzle);
                                   SharedInventoryToast1::CountIn(_sharedPuzzle->payout()->totalML());
                                   _sharedPuzzle->payout()->aToB({});
                                   flyIntoBook();
                                   toState<StateCollected>();
                               }));
}

void Claimer::flyIntoBook() {
    Object& picture = _sharedPuzzle->sharedPuzzleOnly().claimPuzzleAnimReady();
    Sequence way(&picture);
    way.wait(0.1).append(tween::scaleTo(picture, picture.scale() * 1.1f, 1)).call([sound = _claimSound] {
        if (sound) SoundPlayer::PlaySoundClip(sound);
    });
    if (Object* book = Scene::current().find("puzzleBook"))
        way.append(tween::moveWorldTo(picture, book->worldRect().centre(), 1).ease(Ease::InOutCubic))
            .join(tween::scaleTo(picture, picture.scale() * 0.08f, 1).ease(Ease::InOutCubic));
    way.append(tween::scaleTo(picture, 0, 0.2)).call([self = Ref(this), picture = Ref(&picture)] {
        picture->destroy();
        if (self) self->ended();
    });
}

void Claimer::ended() {
    _animating = false;
    _lobby = nullptr;
    if (state<StateCollected>()) {
        setCompletedState(true);
        for (const Ref<Object>& shown : _completedObjects) tween::fadeTo(shown, 1, 0.3).from(0.f);
    }
    if (ModalPuzzleArea* dialog = _sharedPuzzle ? _sharedPuzzle->dialog() : nullptr) dialog->puzzleClaimed();
}
