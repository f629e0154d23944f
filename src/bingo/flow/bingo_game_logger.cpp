#include "bingo/flow/bingo_game_logger.hpp"

#include "bingo/flow/bingo_ender.hpp"
#include "common/settings/settings.hpp"
#include "engine/run/app_events.hpp"
#include "engine/scene/object.hpp"

const ClassInfo BingoGameLogger::info("BingoGameLogger", &Component::info, makes<BingoGameLogger>());

void BingoGameLogger::onStarted() {
    if (auto* ender = object().get<BingoEnder>()) {
        ender->finishGame.add(this, &BingoGameLogger::stop);
        ender->onBallCalled.add(this, &BingoGameLogger::followBalls);
    }
    // The player may close the game, and the system may end one that lies in the background without a word. What is
    // told now is kept on the device.
    AppEvents::current().onPause.add(this, [this](bool paused) {
        if (paused) triggerLog();
    });
    resetTimer();
}

// What a kill gives back goes by the balls that were told. Near the end nobody shall gain by one.
void BingoGameLogger::followBalls(int32_t) {
    constexpr double nearTheEnd = 0.75;
    if (object().get<BingoEnder>()->played() >= nearTheEnd) triggerLog();
}

void BingoGameLogger::triggerLog() {
    if (!_stopped) logBingoGameData();
}

void BingoGameLogger::resetTimer() {
    _timer.dispose();
    float seconds = Helpers::settingFloat("game_autolog_freq", 0);
    if (seconds > 0 && !_stopped) _timer = TickingTimer(this, seconds, [this] { triggerLog(); });
}

void BingoGameLogger::stop() {
    _stopped = true;
    _timer.dispose();
}
