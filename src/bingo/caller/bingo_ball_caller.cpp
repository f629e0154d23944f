#include "bingo/caller/bingo_ball_caller.hpp"

#include "base/time/clock.hpp"
#include "bingo/caller/ball_orders.hpp"
#include "bingo/flow/abandon.hpp"
#include "bingo/flow/bingo_ender.hpp"
#include "bingo/flow/bingo_state.hpp"
#include "bingo/flow/going_on.hpp"
#include "bingo/generator/bingo_game_generator.hpp"
#include "bingo/player/active_cards.hpp"
#include "bingo/player/power_up_manager.hpp"
#include "bingo/room/round_settings.hpp"
#include "common/audio/voice_player.hpp"
#include "common/base/chance.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/settings.hpp"
#include "common/templates/template_source.hpp"
#include "data/user/user.hpp"
#include "features/tutorial/run/tutorial.hpp"
#include "framework/root/game.hpp"
#include "net/commands/round/round.hpp"
#include "net/diagnostics/error_reporting.hpp"

const ClassInfo BingoBallCaller::info("BingoBallCaller", &MonoStateMachine::info, makes<BingoBallCaller>(), {},
                                      {method("callBall", &BingoBallCaller::callBall),
                                       method("pauseBallCalling", &BingoBallCaller::pauseBallCalling),
                                       method("resumeBallCalling", &BingoBallCaller::resumeBallCalling)});

namespace {
constexpr double duckingSeconds = 0.5;

bool playerHas(int32_t currency) {
    TabulonRowPtr row = (*Game::Me())["currencies"]->get(currency);
    return row && row->getInt("amount") > 0;
}

bool inFirstGames() {
    if (!bingo::switchedOn(bingo::setting::firstGamesEasy)) return false;
    TabulonMLPtr rule = Helpers::settingZML("fute_easy_mode_ml");
    return rule && rule->canAfford();
}
}  // namespace

class BingoBallCaller::StateDone : public StateOf<BingoBallCaller> {
    // The player had no time for the last ball, so it cannot count as missed.
    void enter() override {
        if (!_m->_history.empty()) _m->_indexedHistory.reset(static_cast<size_t>(_m->_history.back().number));
    }
};

class BingoBallCaller::StateReady : public StateOf<BingoBallCaller> {
public:
    void callBallInterval() {
        if (get<BingoEnder>()->gameOver()) return;
        if (_m->_easyMode && holdsOnce()) return _m->onEasyModeAlert();
        if (inFirstGames() && holdsOnce()) return _m->ftueGamesAlert();
        if (!_m->_tutorialMode || !shouldEasyModeDelay()) return callBall();
        _m->_waitsForPlayer = _m->_ballCallingPaused = true;
        _m->onEasyModeAlert();
    }

private:
    void enter() override {
        _frequence = _m->ballTimerFrequency();
        nextInASecond();
        get<BingoState>()->onStateChanged.add(this, [this](MonoState*, MonoState*) {
            if (get<BingoState>()->afterGame()) toState<StateDone>();
        });
        if (_m->_tutorialMode) followPlayer();
        VoicePlayer::DuckAudio(duckingSeconds);
    }
    // Also when the player leaves in the middle.
    void exit() override { VoicePlayer::UnDuckAudio(duckingSeconds); }

    void onFrame() override {
        if (!_m->callsBalls()) return;
        _elapsed += Clock::current().frameTime();
        if (_elapsed < _frequence) return;
        _elapsed = 0;
        callBallInterval();
    }

    void nextInASecond() { _elapsed = _frequence - 1; }
    BingoPlayer& player() const { return get<ActiveCards>()->player(); }
    // Not for one that he cannot use: the tutorial's balls would wait for ever.
    bool powerUpWaits() const { return player().powerUpManager()->canUse(); }
    bool daubsAreMissing() const { return get<BingoInformation>()->missedDaubs() > 0; }
    bool shouldEasyModeDelay() const { return powerUpWaits() || daubsAreMissing(); }

    // Every other ball, for as long as the player is behind.
    bool holdsOnce() {
        _easyDelay = !_easyDelay && shouldEasyModeDelay();
        return _easyDelay;
    }

    // What he does counts from the next frame on, when it has had its effect.
    void followPlayer() {
        auto goOnUnless = [this](bool (StateReady::*stillOpen)() const) {
            if (!_m->_waitsForPlayer) return;
            Game::WaitOneFrame(whileHere([this, stillOpen] {
                if (!_m->_waitsForPlayer || (this->*stillOpen)()) return;
                _m->_waitsForPlayer = _m->_ballCallingPaused = false;
                nextInASecond();
            }));
        };
        player().onDaubbed.add(this, [=](BingoCardCell&, auto) { goOnUnless(&StateReady::daubsAreMissing); });
        player().powerUpManager()->onPowerUpUse.add(this, [=](auto&) { goOnUnless(&StateReady::powerUpWaits); });
    }

    void callBall() {
        if (_m->_balls.empty()) {
            ErrorReporting::ErrorOccured("BingoBallCaller.StateReady.callBall");
            toState<StateDone>();
            return bingo::abandonRound();
        }
        get<BingoEnder>()->calledBall();
        Ball ball = _m->_balls.front();
        _m->_balls.pop_front();
        _m->_history.push_back(ball);
        _m->_indexedHistory.set(static_cast<size_t>(ball.number));
        _m->onBallCalled(ball);

        if (_m->_tutorial && _m->_history.size() >= 3 && player().totalDaubCount() == 0) teachDaubing();
        if (_m->_balls.empty()) toState<StateDone>();
    }

    // The balls wait until the lesson has ended, however it does.
    void teachDaubing() {
        if (Helpers::settingString("main_tutorial", {}) != "mainTutorial_2") return;
        auto tutorial = Zolvane::Tutorial::Tutorial::load("tutorials/tapADaub");
        if (!tutorial) return;
        _m->_ballCallingPaused = true;
        Action goOn = whileAlive(_m, [caller = _m] { caller->resumeBallCalling(); });
        tutorial->onKilled.add(goOn);
        tutorial->play([goOn](bool) { goOn(); });
    }

    double _elapsed = 0, _frequence = 0;
    bool _easyDelay = false;
};

class BingoBallCaller::StateLoadingBalls : public StateOf<BingoBallCaller> {
    void enter() override {
        _m->_easyMode = playerHas(Constants::Currencies::EasyRoundId);
        if (_m->_easyMode) Server::BingoEasyMode();
        _m->_tutorialMode = playerHas(Constants::Currencies::TutorialRoundId);

        BallOrders::Balls order = chooseOrder();
        _m->_balls.assign(order.begin(), order.end());
        toState<StateReady>();
    }

    BallOrders::Balls chooseOrder() {
        BingoInformation& information = *get<BingoInformation>();
        if (information.riggedStoryChapterBingoGame() || information.isGraded()) return planned();
        if (information.isRigged()) return BallOrders::rigged(information.riggedRow()->getJson("balls_called"));
        if (!playerHas(Constants::Currencies::GuaranteedBingoId)) return BallOrders::random();

        Server::BingoGuarantee(whileAlive(_m, [caller = _m](const ServerRequest& reply) {
            bool hasLeft = caller->ballCallingPaused();
            if (reply.code() < 0 && !hasLeft) bingo::abandonRound();
        }));
        return guaranteed();
    }

    BallOrders::Balls planned() const {
        BallOrders::Balls balls;
        for (int32_t number : get<BingoGameGenerator>()->ballNumbers()) balls.push_back(Ball::of(number));
        return balls.empty() ? BallOrders::random() : balls;
    }

    BallOrders::Balls guaranteed() {
        ActiveCards& cards = *get<ActiveCards>();
        _m->_tutorial = cards.tutorial();
        _m->_guaranteedCardIndex = _m->_tutorial ? 0 : Helpers::RandomIndex(cards.bingoCards());
        const BingoCard& card = *cards.bingoCards()[static_cast<size_t>(_m->_guaranteedCardIndex)];

        BallOrders::Balls rigged;
        if (_m->_tutorial)
            rigged = {{'G', 50}, {'I', 24}, {'B', 5}};
        else
            card.rigThreeRandomStart(rigged);
        card.rigBingo(rigged);
        return BallOrders::guaranteed(rigged);
    }
};

class BingoBallCaller::StateWaiting : public StateOf<BingoBallCaller> {
    void enter() override {
        BingoState* round = get<BingoState>();
        if (!round) return;
        round->onStateChanged.add(this, [this, round](MonoState*, MonoState*) {
            if (round->playing()) toState<StateLoadingBalls>();
        });
    }
};

void BingoBallCaller::onCreated() {
    MonoStateMachine::onCreated();
    toState<StateWaiting>();
}

bool BingoBallCaller::wasCalled(char letter, int32_t number) const {
    return number >= 1 && number <= bingo::totalBalls && Ball::of(number).letter == letter &&
           _indexedHistory[static_cast<size_t>(number)];
}

std::optional<CalledBall> BingoBallCaller::lastCalledBall() const {
    return _history.empty() ? std::nullopt : std::optional(_history.back());
}

int32_t BingoBallCaller::ballTimerFrequency() const {
    return Game::Me() && Game::Me()->fastMode() ? 1 : std::max(_ballCallFrequency, 1);
}

bool BingoBallCaller::callsBalls() const {
    return state<StateReady>() && !_ballCallingPaused && !object().get<BingoEnder>()->gameOver() &&
           bingo::roundMayGoOn();
}

void BingoBallCaller::callBall() {
    if (auto* ready = state<StateReady>()) return ready->callBallInterval();
    ErrorReporting::ErrorOccured("CallBallNotReady");
}
