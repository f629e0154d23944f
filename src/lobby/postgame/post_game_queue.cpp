#include "lobby/postgame/post_game_queue.hpp"

#include "features/minigames/streak/bingo_streaks.hpp"
#include "framework/input/event_mediator.hpp"
#include "lobby/postgame/modal_round_results.hpp"
#include "net/pipeline/server_request.hpp"
#include "room/counters/shared_currency_counter.hpp"
#include "room/hall/modal_bingo_room.hpp"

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
    std::exchange(_resumeBackKey, {})();
    if (auto* room = ModalBingoRoom::current(); room && room->sicCurrencyCounterPostGame())
        room->sicCurrencyCounterPostGame()->animateOut();
    BingoStreaks::resetActiveBingoStreakFlag();
    ModalRoundResults::Make(_bingoGameEnd);
}
