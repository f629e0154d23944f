#pragma once

#include "engine/draw/image.hpp"
#include "engine/motion/tween.hpp"
#include "engine/puppet/animator.hpp"

// Sails slowly across the screen, and begins anew behind the other edge.
class CloudMover : public Component {
    REGISTERED_CLASS
public:
    enum class MovingDirection : uint8_t { Left, Right };

protected:
    void onStarted() override;
    void onDestroyed() override { _tween.kill(); }

private:
    void move();

    MovingDirection _direction = MovingDirection::Right;
    Ref<Image> _image;
    Tween _tween;
};

// A rocket that rises to where it stands in the template and bursts there.
class FireworkAnimation : public Component {
    REGISTERED_CLASS
public:
    enum class FireworkColour : uint8_t { Orange, Blue, Green };

    void fireFirework(double delay);
    void randomizeOffset();

protected:
    void onStarted() override;

private:
    void launch();
    void burst();

    // Authored.
    float _delay = -1;   // -1: waits until it is fired
    float _xOffset = 0;  // where it starts, beside its landing place
    Text _fireworkSfx;
    FireworkColour _colour = FireworkColour::Orange;

    Vec2 _landingPos;
    Ref<Animator> _animator;
};
