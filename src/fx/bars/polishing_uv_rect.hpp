#pragma once

#include "engine/draw/raw_image.hpp"
#include "engine/motion/tween.hpp"

// Moves a repeating picture along within its frame: clouds, a ribbon's pattern, the stripes of a bar.
class PolishingUvRect : public Component {
    REGISTERED_CLASS
public:
    // To that offset, times the scale of its axis. Without a duration at once.
    void playX(float xOffset, double duration, Action callback = {});
    void playY(float yOffset, double duration, Action callback = {});
    void playActiveTweens();
    void pauseActiveTweens();

private:
    Tween play(float Rect::* edge, float to, double duration, Action callback);

    // Authored.
    Ref<RawImage> _image;
    float _scaleX = 1, _scaleY = 1;

    Tween _tweenX, _tweenY;
};
