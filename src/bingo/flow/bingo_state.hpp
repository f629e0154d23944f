#pragma once

#include "framework/states/mono_state_machine.hpp"

class ServerRequest;

// The course of one round, on the bingo screen: it waits for the round's data, cards and room, then for the room's
// opening, plays until BingoEnder says that it is over, and reports to the server. Views follow onStateChanged.
class BingoState : public MonoStateMachine {
    REGISTERED_CLASS
public:
    class StateSettingUp;
    class StatePreGame;
    class StatePlaying;
    class StateAfterGame;

    Event<> onOutOfBalls;
    Event<> onContinue;                        // for views among themselves
    Event<const ServerRequest&> onRoundEnded;  // the server has taken the report, and paid

    bool outOfBalls() const { return _outOfBalls; }
    bool playing() const;
    bool afterGame() const;
    int32_t postGameId() const;  // what shall follow: a row of "post_games"

private:
    void onCreated() override;

    // Read by tutorials.
    bool _tutorialSetUp = false, _tutorialStarting = false, _gameEnd = false;
    bool _outOfBalls = false;
};

class BingoState::StateSettingUp : public StateOf<BingoState> {
    void enter() override;
    int _threads = 3;
};

class BingoState::StatePreGame : public StateOf<BingoState> {
    void enter() override;
};

class BingoState::StatePlaying : public StateOf<BingoState> {
public:
    void finishGame();
    void finishTheGame() { finishGame(); }

private:
    void enter() override;
    void outOfBalls();
    bool mayBuyDaubs() const;
};

class BingoState::StateAfterGame : public StateOf<BingoState> {
    void enter() override;
    void serverBegin();
    void afterEnd(const ServerRequest& reply);

    bool _answered = false;
    Action _stopWaiting;
};
