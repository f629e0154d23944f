#pragma once

#include "bingo/room/bingo_information.hpp"

// Decides when a round is over: when the room's bingos are used up, or its balls. Every claim of a bingo passes here,
// the player's and the opponents' alike. Views may hold the end back while they finish something.
class BingoEnder : public Component {
    REGISTERED_CLASS
public:
    Event<int32_t> onInitialized;  // with the bingos or the balls that the room allows; again when there are more
    Event<int32_t> onBallCalled;   // with the balls that are left
    Event<int32_t> onBingoCalled;  // with the bingos that are left
    Event<> outOfBallsInitial;     // with the last ball
    Event<> outOfBalls;            // when the player has had time for his last daubs
    Event<> onContinue;
    Event<> finishGame;  // may come more than once

    int32_t bingosAllowed() const { return _bingosAllowed; }  // 0: any number
    int32_t bingosClaimed() const { return _bingosClaimed; }
    int32_t ballsAllowed() const { return _ballsAllowed; }  // 0 where the bingos are counted
    int32_t ballsCalled() const { return _ballsCalled; }
    int32_t getBallAmountLeft() const { return _ballsAllowed - _ballsCalled; }
    bool gameOver() const { return _gameOver; }  // the last ball was called
    float getPercentLeft() const;                // the latest bingo or ball counts as left
    float getPercentProgress() const;
    bool nearlyOver() const;  // some three balls are left
    double played() const;    // from 0 to 1, of the balls that a round usually takes, in any room

    void calledBall();
    bool requestBingo(BingoCard& card);  // true when it was granted

    // Until the answer is called, gameEnd does nothing. Whoever lets go asks for the end again, if it is due; where
    // the round has nobody else to end it, that happens by itself.
    Action pauseGameEnd();
    void gameEnd();
    // After the player's bingo was celebrated: ends the round, held or not, if that was the room's last one or, when
    // asked, if all of his cards are full.
    void endGameFromBingos(bool checkBlackOut);
    void gameContinue();            // five more balls
    void leave() { _left = true; }  // the player has: no end follows

private:
    void onCreated() override;
    void handleSettingsAvailable(const BingoRoomSettingsPtr& settings);
    void allowBingos();
    bool countsBingos() const;
    bool bingosUsedUp() const { return _bingosAllowed > 0 && _bingosClaimed >= _bingosAllowed; }
    void endForGood();
    void finish();
    void giveTimeForLastDaubs(double waited, double withoutAnyLeft);

    Ref<BingoInformation> _information;
    int32_t _bingosAllowed = 0, _bingosClaimed = 0;
    int32_t _ballsAllowed = 0, _ballsCalled = 0;
    bool _gameOver = false;
    int32_t _gameEndPause = 0;
    bool _endIsDue = false, _left = false;
    SoundClipPtr _bingoCalled;
};
