#include "bingo/flow/bingo_ender.hpp"

#include "base/log/log.hpp"
#include "bingo/flow/going_on.hpp"
#include "bingo/player/active_cards.hpp"
#include "bingo/player/bingo_others.hpp"
#include "bingo/room/round_settings.hpp"
#include "common/audio/sound_player.hpp"
#include "common/settings/settings.hpp"
#include "framework/root/game.hpp"

const ClassInfo BingoEnder::info("BingoEnder", &Component::info, makes<BingoEnder>(),
                                 {field("_bingoCalled", &BingoEnder::_bingoCalled)},
                                 {method("gameEnd", &BingoEnder::gameEnd), method("gameOver", &BingoEnder::gameOver),
                                  method("ballsCalled", &BingoEnder::ballsCalled)});

namespace {
float shareOf(int32_t part, int32_t whole) {
    return whole > 0 ? static_cast<float>(part) / static_cast<float>(whole) : 0;
}

int32_t bingosFor(int32_t cards) {
    int32_t cardsPerBingo = Helpers::settingInt(bingo::setting::cardsPerBingo);
    if (cardsPerBingo > 0) return std::max(cards / cardsPerBingo, 1);
    Log::error("The setting 42 must be above 0: the room's bingos have no limit.");
    return 0;
}

int32_t ballsFor(const BingoRoomSettings& room, const TypeRowPtr& riggedGame) {
    constexpr int32_t usual = 40;
    int32_t balls = riggedGame ? riggedGame->getInt("game_balls_called") : room.rule("bingo_ball_amount");
    if (balls >= 1 && balls <= bingo::totalBalls) return balls;
    Log::error("A round cannot have " + std::to_string(balls) + " balls.");
    return usual;
}
}  // namespace

void BingoEnder::onCreated() {
    _information = object().get<BingoInformation>();
    if (_information) _information->onSettingsAvailable.add(this, &BingoEnder::handleSettingsAvailable);
}

bool BingoEnder::countsBingos() const {
    return _information && _information->ruleSet() == BingoInformation::RuleSet::BingosLeft;
}

void BingoEnder::handleSettingsAvailable(const BingoRoomSettingsPtr& settings) {
    if (countsBingos()) {
        if (auto* others = object().get<BingoOthers>()) others->onOtherJoin.add(this, &BingoEnder::allowBingos);
        return allowBingos();
    }
    _ballsAllowed = ballsFor(*settings, _information->riggedStoryChapterBingoGame());
    onInitialized(_ballsAllowed);
}

// Whoever still comes in before the first ball brings cards, and with them bingos.
void BingoEnder::allowBingos() {
    auto* others = object().get<BingoOthers>();
    int32_t allowed = bingosFor(_information->cardAmount() + (others ? others->otherPlayerCardCount() : 0));
    if (std::exchange(_bingosAllowed, allowed) != allowed) onInitialized(allowed);
}

void BingoEnder::calledBall() {
    ++_ballsCalled;
    onBallCalled(getBallAmountLeft());
    if (countsBingos()) {
        if (_ballsCalled == bingo::totalBalls) endForGood();
    } else if (_ballsCalled == _ballsAllowed) {
        _gameOver = true;
        outOfBallsInitial();
        giveTimeForLastDaubs(0, 0);
    }
}

// Five seconds for what he has missed, and for a power-up. They begin anew with each number that he still finds: slow
// fingers lose none. Who has used everything is not kept waiting.
void BingoEnder::giveTimeForLastDaubs(double waited, double withoutAnyLeft) {
    constexpr double longest = 5, enoughWithoutAny = 2, step = 0.25;
    auto missed = [this] { return _information ? _information->missedCells().size() : 0; };
    if (waited >= longest || withoutAnyLeft >= enoughWithoutAny) return outOfBalls();
    size_t before = missed();
    Action lookAgain = whileAlive(this, [=, this] {
        bool any = !_information || missed() > 0 || _information->powerupCharged();
        giveTimeForLastDaubs(missed() < before ? 0 : waited + step, any ? 0 : withoutAnyLeft + step);
    });
    Action beginAnew = whileAlive(this, [this] { giveTimeForLastDaubs(0, 0); });  // he may have bought what he lacked
    Game::DelayedCallback(
        [=] {
            bool runs = bingo::roundMayGoOn() && !bingo::awaitsPurchase();
            runs ? lookAgain() : bingo::whenRoundMayGoOn(beginAnew);
        },
        step);
}

bool BingoEnder::requestBingo(BingoCard& card) {
    if (bingosUsedUp()) return false;
    ++_bingosClaimed;
    onBingoCalled(_bingosAllowed - _bingosClaimed);
    if (_bingoCalled) SoundPlayer::PlaySoundClip(_bingoCalled, {.volume = 0.25f});
    if (bingosUsedUp() && !card.playerActive()) endForGood();  // the player's own is celebrated first
    return true;
}

float BingoEnder::getPercentLeft() const {
    if (!countsBingos()) return shareOf(getBallAmountLeft() + 1, _ballsAllowed);
    return _bingosAllowed > 0 ? shareOf(_bingosAllowed - _bingosClaimed + 1, _bingosAllowed) : 1;
}
float BingoEnder::getPercentProgress() const {
    return shareOf(_ballsCalled, _ballsAllowed);
}

// That is how long the last bingos of a room take.
bool BingoEnder::nearlyOver() const {
    constexpr int32_t lastBalls = 3;
    constexpr float lastBingos = 0.3f;
    return countsBingos() ? getPercentLeft() <= lastBingos : getBallAmountLeft() <= lastBalls;
}

double BingoEnder::played() const {
    int32_t usual = _information ? _information->bingoRoomSettings()->rule("bingo_ball_amount") : 0;
    return std::min(1.f, shareOf(_ballsCalled, usual));
}

Action BingoEnder::pauseGameEnd() {
    ++_gameEndPause;
    return once(whileAlive(this, [this] {
        if (--_gameEndPause == 0 && _endIsDue) endForGood();
    }));
}

void BingoEnder::gameEnd() {
    if (_gameEndPause == 0) finish();
}

void BingoEnder::finish() {
    bingo::whenRoundMayGoOn(whileAlive(this, [this] {
        if (!_left) finishGame();
    }));
}

// Nothing is left to play for, and no view knows of it.
void BingoEnder::endForGood() {
    _endIsDue = true;
    Game::WaitOneFrame(whileAlive(this, [this] { gameEnd(); }));
}

void BingoEnder::endGameFromBingos(bool checkBlackOut) {
    auto* cards = object().get<ActiveCards>();
    if (bingosUsedUp() || (checkBlackOut && cards && cards->allBingoed())) finish();
}

void BingoEnder::gameContinue() {
    _gameOver = false;
    _ballsAllowed = std::min(_ballsAllowed + 5, bingo::totalBalls);
    onContinue();
}
