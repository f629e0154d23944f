#include "room/balls/ball_display.hpp"

#include "bingo/flow/bingo_ender.hpp"
#include "common/audio/sound_player.hpp"
#include "common/settings/settings.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "framework/pools/mono_pooler.hpp"
#include "framework/screens/context.hpp"
#include "fx/tween/named_eases.hpp"
#include "room/balls/bingo_ball.hpp"

const ClassInfo BingoBallDisplay::info("BingoBallDisplay", &Component::info, nullptr);
const ClassInfo SharedDefaultBallCall::info("SharedDefaultBallCall", &BingoBallDisplay::info,
                                            makes<SharedDefaultBallCall>(),
                                            {field("_logRect", &SharedDefaultBallCall::_logRect),
                                             field("_startY", &SharedDefaultBallCall::_startY),
                                             field("_firstPlacement", &SharedDefaultBallCall::_firstPlacement),
                                             field("_olderScale", &SharedDefaultBallCall::_olderScale),
                                             field("_dropOffDelay", &SharedDefaultBallCall::_dropOffDelay),
                                             field("_newBallDelay", &SharedDefaultBallCall::_newBallDelay),
                                             field("_slideBallDelay", &SharedDefaultBallCall::_slideBallDelay),
                                             field("_newestGlow", &SharedDefaultBallCall::_newestGlow),
                                             field("_ballInSound", &SharedDefaultBallCall::_ballInSound)});

void SharedDefaultBallCall::onStarted() {
    _ender = Context::Get<BingoEnder>();
    _bingoBall = BingoBall::equippedTemplate();
    if (MonoPooler::PoolSize(_bingoBall) == 0) MonoPooler::Create(_bingoBall);
}

BingoBall* SharedDefaultBallCall::takeBall() {
    if (BingoBall* ball = BingoBall::fromPool(_bingoBall)) return ball;
    _bingoBall = Helpers::settingString("default_bingo_ball_path", {});
    return BingoBall::fromPool(_bingoBall);
}

// The newest ball takes its full height; the older ones share what is left.
void SharedDefaultBallCall::measure(const BingoBall& ball) {
    _firstSetUpDone = true;
    _ballSizeY = ball.object().height();
    float rest = std::max(0.f, object().height() - _ballSizeY);
    float older = std::floor(rest / std::max(1.f, _ballSizeY * _olderScale));
    _ballLimit = 1 + static_cast<size_t>(older);
    _ballSpace = older > 0 ? std::floor(rest / older) : _ballSizeY;
}

float SharedDefaultBallCall::placeOf(size_t age) const {
    if (age == 0) return _firstPlacement;
    return _firstPlacement - _ballSizeY / 2 - (static_cast<float>(age) - 0.5f) * _ballSpace;
}

Sequence SharedDefaultBallCall::animateBallCalled(const BingoBallCaller::Ball& ball) {
    _moving.complete();  // in fast play the next ball may come before the last has settled
    _moving = Sequence(this);
    BingoBall* view = takeBall();
    if (!view) return _moving;
    if (!_firstSetUpDone) measure(*view);
    view->setup(ball);
    view->object().setParent(_logRect.get());
    view->object().setLocalPosition({0, _startY});
    _ballsList.push_back(view);

    double slideAt = 0;
    if (_ballsList.size() > _ballLimit) {
        Ref<BingoBall> oldest = _ballsList.front();
        _ballsList.erase(_ballsList.begin());
        _moving.insert(0, tween::moveBy(oldest->object(), {0, -_ballSpace}, _dropOffDelay).ease(Ease::InSine))
            .insert(0, tween::scaleTo(oldest->object(), _olderScale / 2, _dropOffDelay).ease(Ease::InSine))
            .insertCall(_dropOffDelay, [oldest] {
                if (oldest) oldest->returnToPool();
            });
        slideAt = _dropOffDelay / 4;
    }
    for (size_t i = 0, newest = _ballsList.size() - 1; i < newest; ++i) {
        Object& older = _ballsList[i]->object();
        _moving.insert(slideAt, tween::moveLocalYTo(older, placeOf(newest - i), _slideBallDelay).ease(Ease::InOutSine))
            .insert(slideAt, tween::scaleTo(older, _olderScale, _slideBallDelay).ease(Ease::InOutSine));
    }
    _moving.insert(0, rollIn(view->object()));

    constexpr int32_t fewBalls = 8;
    if (_ender && _ender->ballsAllowed() > 0 && _ender->getBallAmountLeft() <= fewBalls)
        for (const Ref<BingoBall>& shown : _ballsList) _moving.insert(_newBallDelay, pulseBallScale(*shown));
    return _moving;
}

// It has nearly made its turn when it first lands, so that its number can be read while it still hops.
Sequence SharedDefaultBallCall::rollIn(Object& ball) {
    SoundPlayer::PlaySoundClip(_ballInSound);
    ball.setRotation(360);
    double landing = _newBallDelay * 0.52;
    Sequence roll(this);
    roll.append(tween::moveLocalYTo(ball, _firstPlacement, _newBallDelay)
                    .ease(AnimationCurveLibrary::GetCurve(AnimationEase::BounceDiminish2)))
        .join(tween::turnTo(ball, 0, _newBallDelay * 0.7, tween::Turn::Full).ease(Ease::OutSine));
    if (!_newestGlow) return roll;
    return roll.insert(0, tween::fadeTo(_newestGlow.get(), 0, landing / 2))
        .insert(landing, tween::fadeTo(_newestGlow.get(), 1, 0.08))
        .insert(landing, tween::scaleTo(_newestGlow, 1.35f, 0.08))
        .insert(landing + 0.08, tween::scaleTo(_newestGlow, 1, 0.4));
}

Sequence SharedDefaultBallCall::pulseBallScale(BingoBall& ball) {
    float rest = !_ballsList.empty() && _ballsList.back() == &ball ? 1 : _olderScale;
    return Sequence(&ball.object())
        .append(tween::scaleTo(ball.object(), rest * 1.15f, 0.2))
        .append(tween::scaleTo(ball.object(), rest, 0.2));
}

void SharedDefaultBallCall::animateGameEnd() {
    _moving.complete();
    if (_newestGlow) tween::fadeTo(_newestGlow.get(), 0, 0.2);
    Sequence leaving(this);
    int index = 0;
    for (const Ref<BingoBall>& ball : std::exchange(_ballsList, {})) {
        leaving.insert(0.1 + 0.05 * index, ball->animateOut(index % 2 == 0).onComplete([ball] {
            if (ball) ball->returnToPool();
        }));
        ++index;
    }
}
