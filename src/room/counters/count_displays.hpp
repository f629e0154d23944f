#pragma once

#include "bingo/room/bingo_information.hpp"
#include "engine/motion/sequence.hpp"

class BingoEnder;
class Label;

// Base of the pills that tell what is left of a round: its bingos or its balls, whichever the room counts. One that
// comes after the round was announced catches up.
class RoundCountView : public Component {
    REGISTERED_CLASS
protected:
    void onStarted() override;

    virtual void allowanceKnown(int32_t allowed) { show(allowed); }
    virtual void popEnded() {}
    void show(int32_t number);

    // Authored.
    Ref<Label> _numberLeft, _countType;
    Text _defaultMat, _onCallMat;
    Colour _onCallColor, _flashColor{1, 0, 0, 1};
    Vec2 _scaleStart{1, 1}, _scaleLimit{1.3f, 1.3f};
    bool _animateAmount = false;  // a bingo makes the number pop, not flash

    int32_t _numLeft = 0;
    Text _whatIsLeft;

private:
    void setUp(BingoInformation::RuleSet rules);
    void flash();
    void pop();

    Colour _restColour;
    Sequence _motion;
    bool _animating = false;
};

// The room's usual pill. Its number grows over the last bingos.
class SharedDefaultInfoCountPill : public RoundCountView {
    REGISTERED_CLASS
    void allowanceKnown(int32_t allowed) override;
    void popEnded() override;

    float _fontSizeStart = 60, _fontSizeLimit = 80;  // authored
    float _fontIncrease = 0;
};

// A plainer one, which also takes balls that were bought.
class BingoOthersDisplay : public RoundCountView {
    REGISTERED_CLASS
public:
    static BingoOthersDisplay* Instance();  // or none
    void addMoreBalls(int32_t amount) { show(_numLeft + amount); }

private:
    void onCreated() override;
};

// How many are playing, the player included.
class SharedDefaultInfoPlayerPill : public Component {
    REGISTERED_CLASS
    void onStarted() override;
    void update();

    Ref<Label> _playerCountText;
};
