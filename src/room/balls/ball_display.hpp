#pragma once

#include "bingo/caller/bingo_ball_caller.hpp"
#include "common/audio/clip_field.hpp"
#include "engine/motion/sequence.hpp"

class BingoBall;
class BingoEnder;

// Where a room shows the balls that were called.
class BingoBallDisplay : public Component {
    REGISTERED_CLASS
public:
    virtual Sequence animateBallCalled(const BingoBallCaller::Ball& ball) = 0;
    virtual void animateGameEnd() = 0;
};

// A column of balls: the newest rolls in from above and rests on top, larger than the others, which slide down. When
// the column is full the oldest drops out. It holds as many as its height allows.
class SharedDefaultBallCall : public BingoBallDisplay {
    REGISTERED_CLASS
public:
    Sequence animateBallCalled(const BingoBallCaller::Ball& ball) override;
    void animateGameEnd() override;
    Sequence pulseBallScale(BingoBall& ball);

    const std::vector<Ref<BingoBall>>& balls() const { return _ballsList; }  // the oldest first

private:
    void onStarted() override;
    BingoBall* takeBall();
    void measure(const BingoBall& ball);
    float placeOf(size_t age) const;
    Sequence rollIn(Object& ball);

    // Authored. Heights count from the origin of `_logRect`.
    Ref<Object> _logRect;
    float _startY = 130, _firstPlacement = -110;
    float _olderScale = 1;  // of all but the newest
    double _dropOffDelay = 0.25, _newBallDelay = 0.5, _slideBallDelay = 0.2;
    Ref<Object> _newestGlow;
    SoundClipPtr _ballInSound;

    std::vector<Ref<BingoBall>> _ballsList;
    size_t _ballLimit = 5;
    float _ballSpace = 184, _ballSizeY = 0;
    bool _firstSetUpDone = false;
    Text _bingoBall;
    Ref<BingoEnder> _ender;
    Sequence _moving;
};
