/*
 * Slides the visible part of a raw image by changing the x or y edge of its rect. Each axis keeps
 * its own tween, so both can run side by side, while pausing and resuming go over the two
 * together.
 */
#include "fx/bars/polishing_uv_rect.hpp"

const ClassInfo PolishingUvRect::info("PolishingUvRect", &Component::info, makes<PolishingUvRect>(),
                                      {field("_image", &PolishingUvRect::_image),
                                       field("_scaleX", &PolishingUvRect::_scaleX),
                                       field("_scaleY", &PolishingUvRect::_scaleY)},
                                      {method("playActiveTweens", &PolishingUvRect::playActiveTweens),
                                       method("pauseActiveTweens", &PolishingUvRect::pauseActiveTweens)});

void PolishingUvRect::playX(float xOffset, double duration, Action callback) {
    _tweenX = play(&Rect::x, xOffset * _scaleX, duration, std::move(callback));
}
void PolishingUvRect::playY(float yOffset, double duration, Action callback) {
    _tweenY = play(&Rect::y, yOffset * _scaleY, duration, std::move(callback));
}

Tween PolishingUvRect::play(float Rect::* edge, float to, double duration, Action callback) {
    // The rect is read afresh at each step and only one edge is replaced; a rect kept from the
    // start would undo what the other axis has done meanwhile.
    auto move = [image = _image, edge](float now) {
        if (!image) return;
        Rect part = image->part();
        part.*edge = now;
        image->setPart(part);
    };
    // Here the callback runs before playX or playY has stored the empty tween that is returned.
    if (duration <= 0) {
        move(to);
        if (callback) callback();
        return {};
    }
    // Starts from where the edge is now, but the goal is absolute: offset 0.5 with scale 2 ends at
    // 1, wherever it began.
    float from = _image ? _image->part().*edge : 0;
    return tween::between(from, to, duration, move).ease(Ease::Linear).onComplete(std::move(callback));
}

void PolishingUvRect::playActiveTweens() {
    for (Tween* tween : {&_tweenX, &_tweenY})
        if (tween->active()) tween->play();
}
void PolishingUvRect::pauseActiveTweens() {
    for (Tween* tween : {&_tweenX, &_tweenY}) tween->pause();
}
