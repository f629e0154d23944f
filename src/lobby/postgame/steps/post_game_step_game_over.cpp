#include "lobby/postgame/steps/post_game_step_game_over.hpp"

#include "base/life/callback.hpp"
#include "bingo/player/active_cards.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/settings.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "engine/motion/move.hpp"
#include "framework/screens/context.hpp"
#include "lobby/postgame/queue/post_game_queue.hpp"
#include "room/card/bingo_hall_animator.hpp"
#include "room/counters/shared_currency_counter.hpp"
#include "room/hall/modal_bingo_room.hpp"

// The cards and the round's inkwell make way.
void PostGameStepGameOver::clearRoom() {
    if (std::exchange(_cleared, true)) return;
    _postGameQueue.showFrame();
    _postGameQueue.coverRoom();
    ModalBingoRoom* room = ModalBingoRoom::current();
    if (!room) return;
    room->convertCardToInk();
    SharedCurrencyCounter* inkwell = room->sicCurrencyCounterPostGame();
    if (!inkwell) return;
    inkwell->animateOut();
    tween::scaleTo(inkwell->object(), 0, 0.25).ease(Ease::InQuad);
}

void PostGameStepGameOver::run(Action callback) {
    Action over = whileAlive(this, [this, callback] {
        clearRoom();
        callback();
    });
    auto* animator = Context::Get<BingoHallAnimator>();
    if (!animator) return over();
    bool daubsForSale =
        !_activeCards->allBingoed() && Helpers::settingZML(Constants::Settings::AdditionalDaubUnlockML, 1)->canAfford();
    Action sayIt = whileAlive(this, [=, this] {
        if (_cleared) return;
        _postGameQueue.showFrame();
        daubsForSale ? animator->setPostAnimationCallback(over) : void(animator->animatePostGame(over));
    });
    ModalBingoRoom* room = ModalBingoRoom::current();
    room ? room->afterCheers(sayIt) : sayIt();
}

void PostGameStepGameOver::skipStep(Action completeCallback) {
    if (ModalBingoRoom* room = ModalBingoRoom::current()) room->clearAtOnce();
    clearRoom();
    completeCallback();
}
