#include "bingo/flow/bingo_game_logger.hpp"

#include "bingo/flow/bingo_ender.hpp"
#include "common/settings/settings.hpp"
#include "engine/scene/object.hpp"

const ClassInfo BingoGameLogger::info("BingoGameLogger", &Component::info, makes<BingoGameLogger>());

void BingoGameLogger::onStarted() {
    if (auto* ender = object().get<BingoEnder>()) ender->finishGame.add(this, &BingoGameLogger::stop);
    resetTimer();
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
