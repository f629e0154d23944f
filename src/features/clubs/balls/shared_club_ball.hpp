#pragma once

#include "bingo/caller/bingo_ball_caller.hpp"
#include "engine/draw/sprite.hpp"
#include "framework/pools/mono_poolable.hpp"

class Image;
class Label;

// A called ball in the colours of the club, which are the same for all its members.
class SharedClubBall : public MonoPoolable {
    REGISTERED_CLASS
public:
    static SharedClubBall* Make(const BingoBallCaller::Ball& ball);
    SharedClubBall* make(const BingoBallCaller::Ball& ball);

private:
    // Authored.
    Ref<Label> _letter, _number;
    Ref<Image> ballBackground;
    std::vector<SpritePtr> ballColours;  // one for each column
};
