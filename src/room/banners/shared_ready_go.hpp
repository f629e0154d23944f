#pragma once

#include "engine/motion/sequence.hpp"
#include "engine/scene/component.hpp"
#include "engine/template/template.hpp"
#include "fx/tween/named_eases.hpp"

class CanvasGroup;
class ChickletAnimatedLetter;
class Graphic;
class Label;
class ModalBingoRoom;
class MonoTray2;
class SkeletonAnimationController;

// "Ready? Go!": opens the play, in the player's language and with the caller's voice. It calls back and goes.
class SharedReadyGo : public Component {
    REGISTERED_CLASS
public:
    static SharedReadyGo* Make(ModalBingoRoom* room, Action doneCallback);
    SharedReadyGo* make(ModalBingoRoom* room, Action doneCallback);

    // For tutorials: "go" waits until it is let go.
    void pauseGo() { _pauseGo = true; }
    void unpauseGo();

private:
    void onStarted() override;
    void setUp();
    void popInReady();
    void playGo();
    void say(const Text& word, const Text& ownVoices, const Text& sound) const;

    // Authored.
    float _readyStartSize = 1.5f;
    AnimationEase _easeOnScreen = AnimationEase::EaseInOutElastic1, _easeOffScreen = AnimationEase::EaseIn1;
    double _glintMoveSpeed = 0.75, _intervalEnd = 0.75;
    Ref<MonoTray2> _trayReady2;
    Ref<Label> _goText;
    Ref<CanvasGroup> _goCanvas, _readyCanvas, _burstCanvas, _rootCanvas;
    Ref<Graphic> _goWhiteImage;
    Ref<SkeletonAnimationController> _circlePop;
    Ref<Object> glint, _glintTravelStart, _glintTravelTarget;
    Text _readySound, _goSound;

    Ref<ModalBingoRoom> _room;
    Action _doneCallback;
    std::vector<Ref<ChickletAnimatedLetter>> _readyLetters;
    bool _pauseGo = false, _readyDone = false;
};
