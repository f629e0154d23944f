#pragma once

#include "engine/draw/image.hpp"
#include "engine/motion/sequence.hpp"
#include "engine/particles/particles.hpp"

// A light that drifts about its place, now here, now there.
class AnimatedSparkle : public Component {
    REGISTERED_CLASS
protected:
    void onStarted() override;

private:
    void AnimateSparkle();
    void show();

    // Authored: ends between which it draws its own times, in seconds, and its rise, in units.
    float startDelayMin = 3, startDelayMax = 10;
    float delayMin = 3, delayMax = 10;
    float floatHeightMin = 3, floatHeightMax = 10;
    float fadeTimeMin = 3, fadeTimeMax = 10;
    float showTimeMin = 3, showTimeMax = 10;

    float _showTime = 0, _fadeTime = 0, _floatHeight = 0;
    Ref<Image> _image;
    Vec2 _origin;
    int _counter = 0;
};

// A glint runs over something precious, and a star flashes where it ends.
class GlintSparkleAnimation : public Component {
    REGISTERED_CLASS
public:
    void animateSparkle();
    void setCallback(Action callback) { _callback = std::move(callback); }

protected:
    void onCreated() override;
    void onStarted() override;

private:
    double delay() const;

    // Authored.
    bool _randomizeDelay = false;
    float _delayRandomOffset = 0;
    bool _playAtStart = false, _looping = false;
    float _delay = 1, _delayLooping = 5;
    float _duration = 1;  // of the glint's way, from where it stands through the middle to the other side
    Ref<Particles> _sparkleSystem;
    Ref<Object> _glint, _sparkle;

    float _glintPosX = 0, _glintPosY = 0;
    Action _callback;
};
