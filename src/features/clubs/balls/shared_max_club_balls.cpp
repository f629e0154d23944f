#include "features/clubs/balls/shared_max_club_balls.hpp"

#include "common/audio/sound_player.hpp"
#include "common/templates/templates.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/draw/image.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/scene/scene.hpp"
#include "features/clubs/balls/members_hit.hpp"
#include "net/pipeline/keep_reply.hpp"
#include "room/balls/bingo_ball.hpp"

using ManyCalls = SharedMaxClubBalls;

const ClassInfo ManyCalls::info(
    "SharedMaxClubBalls", &MonoStateMachine::info, makes<ManyCalls>(),
    {field("_ballHolder", &ManyCalls::_ballHolder), field("_textDisplay", &ManyCalls::_textDisplay),
     field("_ballsCalled", &ManyCalls::_ballsCalled), field("_fadeOutTimer", &ManyCalls::_fadeOutTimer),
     field("_durationModifier", &ManyCalls::_durationModifier),
     field("_betweenBallsDelay", &ManyCalls::_betweenBallsDelay), field("_blueBall", &ManyCalls::_blueBall),
     field("_redBall", &ManyCalls::_redBall), field("_yellowBall", &ManyCalls::_yellowBall),
     field("_greenBall", &ManyCalls::_greenBall), field("_purpleBall", &ManyCalls::_purpleBall),
     field("_animateBallsSfx", &ManyCalls::_animateBallsSfx), field("_starsExplodeSfx", &ManyCalls::_starsExplodeSfx)});

class ManyCalls::ParentState : public StateOf<ManyCalls> {};

class ManyCalls::StatePrepare : public ParentState {
public:
    void enter() override {
        dress();
        _m->_ballsCalled.apply({(*_m->_req)["called"]});
        Object& all = _m->object();
        all.setScale(0);
        Sequence(_m)
            .append(tween::scaleTo(all, 1, _m->_durationModifier).ease(Ease::OutElastic, 1, 0.3))
            .call(whileHere([this] { toState<StateAnimate>(); }));
    }

private:
    void dress() {
        BingoBall* look = BingoBall::fromPool(BingoBall::equippedTemplate());
        if (!look) return;
        const Ref<Image>* balls[] = {&_m->_blueBall, &_m->_redBall, &_m->_yellowBall, &_m->_greenBall,
                                     &_m->_purpleBall};
        for (size_t column = 0; column < std::size(balls); ++column)
            if (*balls[column]) look->dress(**balls[column], nullptr, column);
        look->returnToPool();
    }
};

class ManyCalls::StateAnimate : public ParentState {
public:
    void enter() override {
        Sequence flights(_m);
        flights.append(tween::fadeTo(_m->_textDisplay, 0, _m->_fadeOutTimer)).call([this] {
            SoundPlayer::PlaySoundClip(_m->_animateBallsSfx);
        });
        Object* members = Scene::current().find("SharedMembersArea");
        Vec2 to = members ? members->worldPosition() : _m->object().worldPosition();
        std::vector<Object*> balls = _m->_ballHolder->children();
        double at = _m->_fadeOutTimer;
        for (size_t i = balls.size(); i-- > 0; at += _m->_betweenBallsDelay) {
            double way = _m->_durationModifier * 0.5;
            flights.insert(at, tween::moveWorldTo(balls[i], to, way).ease(Ease::InOutCubic));
            flights.insert(at + way, tween::scaleTo(balls[i], 0, _m->_durationModifier * 0.25).ease(Ease::InCubic));
        }
        flights.call(whileHere([this] {
            MembersHit::show((*_m->_req)["hits"], _m->_parent.get(), _m->_starsExplodeSfx);
            toState<StateDone>();
        }));
    }
};

class ManyCalls::StateDone : public ParentState {
public:
    void enter() override {
        Promise callback = std::exchange(_m->_callback, {});
        _m->object().destroy();
        callback();
    }
};

ManyCalls* ManyCalls::Make(const ServerRequest& req, Object& parent, Action callback) {
    auto* shown = Helpers::Create<ManyCalls>("shared/sharedMaxClubBalls");
    if (!shown) return nullptr;
    shown->object().setParent(&parent);
    shown->_req = keepReply(req);
    shown->_callback = Promise(std::move(callback));
    shown->_parent = &parent;
    shown->toState<StatePrepare>();
    return shown;
}
