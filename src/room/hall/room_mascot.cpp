/*
 * Answers events of the round with clips on the puppet: a called ball, a used power-up and a score
 * each start one through act(), which queues the idle loop behind it.
 */
#include "room/hall/room_mascot.hpp"

#include "bingo/caller/bingo_ball_caller.hpp"
#include "bingo/player/active_cards.hpp"
#include "bingo/player/bingo_player.hpp"
#include "bingo/player/power_up_manager.hpp"
#include "bingo/score/score_keeping.hpp"
#include "engine/puppet/puppet.hpp"
#include "framework/screens/context.hpp"

const ClassInfo RoomMascot::info("RoomMascot", &Component::info, makes<RoomMascot>(),
                                 {field("_puppet", &RoomMascot::_puppet), field("_call", &RoomMascot::_call),
                                  field("_powerUp", &RoomMascot::_powerUp), field("_bingo", &RoomMascot::_bingo)});

void RoomMascot::onStarted() {
    auto* cards = Context::Get<ActiveCards>();
    if (!cards) return;
    Context::Get<BingoBallCaller>()->onBallCalled.add(this, [this](const BingoBallCaller::Ball&) {
        if (_puppet->loops()) act(_call);  // a cheer goes on
    });
    cards->player().powerUpManager()->onPowerUpUse.add(this, [this](const TypeRowPtr&) { act(_powerUp); });
    Context::Get<ScoreKeeping>()->onScoreUpdate.add(this, [this](const ScoringEvent& event) {
        // Single daubs, good or bad, are passed over; a score with another descriptor gets the
        // cheer.
        if (event.descriptor != "Daub" && event.descriptor != "BadDaub") act(_bingo);
    });
}

void RoomMascot::act(const Text& clip) {
    _puppet->play(clip);
    // The loop behind each clip reopens the way for the next called ball, whose handler acts only
    // while the puppet loops.
    _puppet->queue("idle", true);
}
