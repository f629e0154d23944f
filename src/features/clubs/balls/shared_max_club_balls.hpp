#pragma once

#include <memory>

#include "common/audio/clip_field.hpp"
#include "common/localization/text_localized.hpp"
#include "framework/core/promise.hpp"
#include "framework/states/mono_state_machine.hpp"

class CanvasGroup;
class Image;
class ServerRequest;

// Shows what a call of many balls has done: how many they were, and how they fly to the members.
class SharedMaxClubBalls : public MonoStateMachine {
    REGISTERED_CLASS
public:
    // `req` is the reply to the call. The callback comes once, however it ends.
    static SharedMaxClubBalls* Make(const ServerRequest& req, Object& parent, Action callback = {});

    class ParentState;
    class StatePrepare;
    class StateAnimate;
    class StateDone;

private:
    // Authored.
    Ref<Object> _ballHolder;
    Ref<CanvasGroup> _textDisplay;
    TextLocalized _ballsCalled;
    double _fadeOutTimer = 0.5, _durationModifier = 0.8, _betweenBallsDelay = 0.25;
    Ref<Image> _blueBall, _redBall, _yellowBall, _greenBall, _purpleBall;
    SoundClipPtr _animateBallsSfx, _starsExplodeSfx;

    std::shared_ptr<const ServerRequest> _req;
    Promise _callback;
    Ref<Object> _parent;
};
