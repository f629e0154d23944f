#pragma once

#include "engine/scene/object.hpp"

class BingoBall;
class CanvasGroup;
class Image;
class Particles;

// What makes up one called ball: the club's ball, and behind its back the numbered one into which it turns.
class SharedClubCallBall : public Component {
    REGISTERED_CLASS
public:
    SharedClubCallBall() : Component(Steps::None) {}

    Vec2 startPosition() const { return _startPosition; }
    Object* calledBallParent() const { return _calledBallParent.get(); }
    CanvasGroup* calledBallParentCanvas() const { return _calledBallParentCanvas.get(); }
    CanvasGroup* clubBallParentCanvas() const { return _clubBallParentCanvas.get(); }
    BingoBall* ball() const { return _ball.get(); }
    void setBall(BingoBall* ball) { _ball = ball; }
    Object* target() const { return _target.get(); }
    Image* clubBallImage() const { return _clubBallImage.get(); }
    Particles* haloParticle() const { return _haloParticle.get(); }  // or none

private:
    // Authored.
    Vec2 _startPosition;
    Ref<Object> _calledBallParent, _target;  // the target moves
    Ref<CanvasGroup> _calledBallParentCanvas, _clubBallParentCanvas;
    Ref<Image> _clubBallImage;
    Ref<Particles> _haloParticle;

    Ref<BingoBall> _ball;
};
