#pragma once

#include "bingo/caller/bingo_ball_caller.hpp"
#include "engine/draw/sprite.hpp"
#include "engine/motion/tween.hpp"
#include "framework/pools/mono_poolable.hpp"

class Image;
class Label;

// One called ball, in the look that the player has chosen. Balls are pooled; the display of the room moves them.
class BingoBall : public MonoPoolable {
    REGISTERED_CLASS
public:
    // The template of the player's own balls, or of the house's when those cannot be had.
    static Text equippedTemplate();
    static BingoBall* fromPool(const Text& path);  // or none

    virtual void setup(const BingoBallCaller::Ball& ball) { (void)ball; }
    void showLetter(char letter);  // in its column's colour, without a number
    virtual void animateIn() {}
    virtual Tween animateOut(bool right);  // hops to that side, and falls

    const std::vector<SpritePtr>& getBallSprites() const { return ballColours; }
    void setBallImage(size_t index);                                 // of a column
    void dress(Image& background, Image* face, size_t index) const;  // gives that look to other pictures
    Tween flashBackGround(double duration);

protected:
    void didExitPool() override;

    // Authored. A look has a picture or a tint for each column, or both; the same goes for what lies on it.
    Ref<Label> _letter, _number;
    Ref<Image> ballBackground, _face;
    std::vector<SpritePtr> ballColours, _faces;
    std::vector<Colour> _tints;
};

// The ball of the bingo room, with its letter and number.
class SharedBall : public BingoBall {
    REGISTERED_CLASS
public:
    void setup(const BingoBallCaller::Ball& ball) override;
};
