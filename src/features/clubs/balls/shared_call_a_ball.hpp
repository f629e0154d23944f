#pragma once

#include <memory>

#include "bingo/caller/ball.hpp"
#include "common/audio/clip_field.hpp"
#include "engine/motion/sequence.hpp"
#include "framework/core/promise.hpp"
#include "framework/pools/mono_poolable.hpp"

class ServerRequest;

// Calls one ball for the club and shows it by itself, wherever the club's card stands: it comes out of the middle,
// drops on the player's cell if he has the number, and goes on to the members. The callback comes once, however it
// ends.
class SharedCallABall : public MonoPoolable {
    REGISTERED_CLASS
public:
    static SharedCallABall* Make(Object& parent, Action callback, bool autoCall);

    class ParentState;
    class StateStart;
    class StateEmerge;
    class StateMyCard;
    class StateMemberCards;
    class StateDone;

private:
    Sequence timeline() const;
    Object* ball() const;

    // Authored.
    double _durationModifier = 1, _autoCallTimeModifier = 0.3;
    SoundClipPtr _collideSfx, _tinkSfx, _starsExplodeSfx, _memberCardsSfx;

    Promise _callback;
    bool _autoEnabled = false;
    Ref<Object> _content;
    std::shared_ptr<const ServerRequest> _r;
    CalledBall _called{'N', 0};
};
