#include "lobby/postgame/post_game_queue.hpp"

#include "bingo/flow/bingo_state.hpp"
#include "engine/draw/canvas_group.hpp"
#include "features/minigames/streak/bingo_streaks.hpp"
#include "framework/input/event_mediator.hpp"
#include "lobby/postgame/modal_round_results.hpp"
#include "net/pipeline/server_request.hpp"
#include "room/counters/shared_currency_counter.hpp"
#include "room/hall/modal_bingo_room.hpp"

const ClassInfo PostGameStarter::info("PostGameStarter", &Component::info, makes<PostGameStarter>());

void PostGameStarter::onStarted() {
    auto* round = object().get<BingoState>();
    round->onRoundEnded.add(this, [round](const ServerRequest& reply) {
        std::make_shared<PostGameQueue>(round->postGameId(), reply)->start();
    });
}

PostGameQueue::PostGameQueue(int32_t, const ServerRequest& req) : _bingoGameEnd(req.parsed()) {}

PostGameQueue::~PostGameQueue() {
    if (_resumeBackKey) _resumeBackKey();
}

void PostGameQueue::start() {
    _resumeBackKey = EventMediator::EscapeEventPause();
    ModalBingoRoom* room = ModalBingoRoom::current();
    if (!room) return showResults();
    room->setPostGameCallBack([self = shared_from_this()] { self->showResults(); });
}

void PostGameQueue::showResults() {
    BingoStreaks::resetActiveBingoStreakFlag();
    Action show = [self = shared_from_this()] {
        std::exchange(self->_resumeBackKey, {})();
        ModalRoundResults::Make(self->_bingoGameEnd);
    };
    ModalBingoRoom* room = ModalBingoRoom::current();
    SharedCurrencyCounter* inkwell = room ? room->sicCurrencyCounterPostGame() : nullptr;
    if (!inkwell || inkwell->rootCanvas()->alpha() == 0) return show();
    inkwell->animateOut();
    room->afterSeconds(0.5, show);
}
