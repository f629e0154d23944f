/*
 * Plays the club's ball calls, one ball or a whole row, and tells the caller when the show is
 * over. A single call asks the server first; its ball then drops to the centre, turns from the
 * club's face to the called one, visits the card if it hits, and hops out. A bulk call is handed
 * its reply and takes its holders through drop, turn and hop. Both keep the reply in _req for
 * later steps, and both fill and reset a holder before animating it, since a show leaves it moved,
 * shrunk and inactive.
 */
#include "features/clubs/calling/shared_club_view_animations.hpp"

#include "base/text/format.hpp"
#include "base/value/convert.hpp"
#include "common/audio/sound_player.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/draw/image.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/particles/particles.hpp"
#include "engine/text/label.hpp"
#include "features/clubs/areas/shared_club_leader.hpp"
#include "features/clubs/balls/members_hit.hpp"
#include "features/clubs/calling/shared_club_call_ball.hpp"
#include "features/clubs/calling/shared_club_card_area.hpp"
#include "features/clubs/card/ball_calls.hpp"
#include "features/clubs/card/shared_bingo_card_club.hpp"
#include "framework/dialogs/refusal.hpp"
#include "fx/tween/flight_paths.hpp"
#include "fx/tween/overlays.hpp"
#include "net/commands/social/clubs.hpp"
#include "net/pipeline/keep_reply.hpp"
#include "room/balls/bingo_ball.hpp"

using ClubCalls = SharedClubViewAnimations;

// Each string pairs an authored name with the member it fills, so its exact spelling counts, as in
// _maxCallRecieveInsertPoint, and a member cannot be renamed here without regard to the authored
// side.
const ClassInfo ClubCalls::info("SharedClubViewAnimations", &MonoStateMachine::info, makes<ClubCalls>(),
                                {field("_clubCardArea", &ClubCalls::_clubCardArea),
                                 field("_leaderArea", &ClubCalls::_leaderArea),
                                 field("_clubCard", &ClubCalls::_clubCard),
                                 field("_calledBallSingle", &ClubCalls::_calledBallSingle),
                                 field("_maxCallCallBallTargets", &ClubCalls::_maxCallCallBallTargets),
                                 field("_calledBallTargetPoint", &ClubCalls::_calledBallTargetPoint),
                                 field("_calledBallStartPointOffset", &ClubCalls::_calledBallStartPointOffset),
                                 field("_clubBallFadeWhiteDuration", &ClubCalls::_clubBallFadeWhiteDuration),
                                 field("_calledBallFlashWhiteDuration", &ClubCalls::_calledBallFlashWhiteDuration),
                                 field("_toCenterDuration", &ClubCalls::_toCenterDuration),
                                 field("_toCenterFadeInDuration", &ClubCalls::_toCenterFadeInDuration),
                                 field("_singleCallBallScaleUpSize", &ClubCalls::_singleCallBallScaleUpSize),
                                 field("_singleCallBallScaleUpDuration", &ClubCalls::_singleCallBallScaleUpDuration),
                                 field("_transitionPoint", &ClubCalls::_transitionPoint),
                                 field("_onCellScaleUpSize", &ClubCalls::_onCellScaleUpSize),
                                 field("_onCellScaleDownSize", &ClubCalls::_onCellScaleDownSize),
                                 field("_onCellScaleDuration", &ClubCalls::_onCellScaleDuration),
                                 field("_toCellDuration", &ClubCalls::_toCellDuration),
                                 field("_toCellInterval", &ClubCalls::_toCellInterval),
                                 field("_popEffectInsertPoint", &ClubCalls::_popEffectInsertPoint),
                                 field("_popEffectInsertPointNoDaub", &ClubCalls::_popEffectInsertPointNoDaub),
                                 field("_clubScorevalue", &ClubCalls::_clubScorevalue),
                                 field("_ballHopOutParent", &ClubCalls::_ballHopOutParent),
                                 field("_ballTweenOutTransform", &ClubCalls::_ballTweenOutTransform),
                                 field("_singBallTweenOutDuration", &ClubCalls::_singBallTweenOutDuration),
                                 field("_bezierHeight", &ClubCalls::_bezierHeight),
                                 field("_ballHopOffsetX", &ClubCalls::_ballHopOffsetX),
                                 field("_ballHopOffsetY", &ClubCalls::_ballHopOffsetY),
                                 field("_ballHopScaleDown", &ClubCalls::_ballHopScaleDown),
                                 field("_maxDropInterval", &ClubCalls::_maxDropInterval),
                                 field("_maxTweenInterval", &ClubCalls::_maxTweenInterval),
                                 field("_transitionPointMaxCall", &ClubCalls::_transitionPointMaxCall),
                                 field("_maxCallBallScaleUpSize", &ClubCalls::_maxCallBallScaleUpSize),
                                 field("_maxCallParticlePop", &ClubCalls::_maxCallParticlePop),
                                 field("_maxCallRecieveInsertPoint", &ClubCalls::_maxCallRecieveInsertPoint),
                                 field("_setCardIntervalPoint", &ClubCalls::_setCardIntervalPoint),
                                 field("_maxCallScoreTransform", &ClubCalls::_maxCallScoreTransform),
                                 field("_maxCallScoreUI", &ClubCalls::_maxCallScoreUI),
                                 field("_callSingleSfx", &ClubCalls::_callSingleSfx),
                                 field("_callBallHitSfx", &ClubCalls::_callBallHitSfx),
                                 field("_callMaxHitSfx", &ClubCalls::_callMaxHitSfx)});

// Nothing of a bulk call shows at first. resetCallBallTarget brings the club faces back to scale
// 1, and maxCallSingleBallTurn lets the score grow.
void ClubCalls::onCreated() {
    if (_maxCallScoreTransform) _maxCallScoreTransform->setScale(0);
    for (const Ref<SharedClubCallBall>& holder : _maxCallCallBallTargets)
        if (holder) holder->clubBallImage()->object().setScale(0);
    MonoStateMachine::onCreated();
}

// Anything but a filled list counts as no hit. It reads _req, so afterCall or callMaxAnimation
// must have stored a reply before.
bool ClubCalls::othersHit() const {
    const List* hits = (*_req)["hits"].ifList();
    return hits && !hits->empty();
}

// A failed reply, a missing score or an unbound label leaves the shown score as it was, rather
// than putting up a zero.
void ClubCalls::updateScore(const ServerRequest& req) {
    const Value& score = req["rankInfo"]["score"];
    if (req.wasSuccessful() && !score.none() && _clubScorevalue)
        _clubScorevalue->setText(Format::grouped(score.integer()));
}

// The holders

void ClubCalls::placeBall(SharedClubCallBall& holder, const CalledBall& called) {
    // The old ball goes back to the pool before another is drawn, so repeated calls do not pile
    // balls up in the holder.
    if (BingoBall* before = holder.ball()) before->returnToPool();
    BingoBall* ball = BingoBall::fromPool(BingoBall::equippedTemplate());
    holder.setBall(ball);
    // The holder has been given the null by now, so it does not hang on to the ball just returned.
    if (!ball) return;
    // With number 0 the letter stands alone, which is how callMaxAnimation asks for its balls; a
    // single call brings its number from the reply.
    called.number > 0 ? ball->setup(called) : ball->showLetter(called.letter);
    ball->object().setParent(holder.calledBallParent());
    ball->object().setLocalPosition({});
    ball->object().setScale(1);
}

// Undoes what the last show did: moveToArea may have given the target another parent, the tweens
// shrank it and their end made it inactive. Both faces start transparent, so the ball stays unseen
// until the drop fades the club's face in.
void ClubCalls::resetCallBallTarget(SharedClubCallBall& holder) {
    Object& target = *holder.target();
    // Parent first, then position: an anchored position counts from the parent, so the other order
    // would measure it from _ballHopOutParent after a hop.
    target.setParent(&holder.object());
    target.setAnchoredPosition(holder.startPosition() + Vec2{0, _calledBallStartPointOffset});
    target.setScale(1);
    target.setActive(true);
    holder.calledBallParentCanvas()->setAlpha(0);
    holder.clubBallParentCanvas()->setAlpha(0);
    holder.clubBallImage()->object().setScale(1);
    // swapFaces leaves the image fully white; amount 0 over duration 0 clears that at once.
    TweenSequenceExtensions::DOFadeToWhite(holder.clubBallImage(), 0, 0);
}

// The club's ball goes white, and is the numbered one.
void ClubCalls::swapFaces(SharedClubCallBall& holder) {
    // The faces change only at full white, which hides the jump between them. The fade may outlast
    // this object or the holder, hence whileAlive for the one and the Ref for the other.
    TweenSequenceExtensions::DOFadeToWhite(holder.clubBallImage(), 1, _clubBallFadeWhiteDuration)
        .onComplete(whileAlive(this, [this, ball = Ref(&holder)] {
            if (!ball) return;
            ball->clubBallParentCanvas()->setAlpha(0);
            ball->calledBallParentCanvas()->setAlpha(1);
            if (ball->ball()) ball->ball()->flashBackGround(_calledBallFlashWhiteDuration);
        }));
}

// To a point beside the way out, in a bow, and then behind it.
Sequence ClubCalls::moveToArea(SharedClubCallBall& holder) {
    // Takes twice _singBallTweenOutDuration, the bow in the first half and the way out in the
    // second. Callers time their shrinking and waiting by that sum, so a change of length here
    // must be made there too.
    Object& ball = *holder.target();
    // Turns the authored offsets into world distances: with a unit of 0.01, an offset of 50
    // becomes 0.5. The hop takes its x from the way out but its y from the ball, whose position is
    // read now, so call this when the ball is about to leave.
    float unit = ABAnimation::worldUnit(ball);
    Vec2 out = _ballTweenOutTransform->worldPosition();
    Vec2 hop{out.x + _ballHopOffsetX * unit, ball.worldPosition().y + _ballHopOffsetY * unit};
    return Sequence(this)
        .insert(0, ABAnimation::bezierTweenTransformParabola(ball, _singBallTweenOutDuration, hop, _bezierHeight,
                                                             ABAnimation::Mirroring::Allowed))
        .insert(_singBallTweenOutDuration, tween::moveWorldTo(ball, out, _singBallTweenOutDuration))
        .insertCall(_singBallTweenOutDuration,
                    [this, target = Ref(&ball)] {
                        // Changing parents between the two moves puts the ball behind the way out,
                        // and KeepWorld stops it from jumping as that happens.
                        if (target && _ballHopOutParent)
                            target->setParent(_ballHopOutParent.get(), Placement::KeepWorld);
                    })
        .ease(Ease::InOutSine);
}

// One ball

void ClubCalls::callSingleBallAnimation(Action callback, bool autoCall) {
    // Held until the ball has left or the call is refused. A second call must not begin before
    // then, as it would overwrite _singleDone, _req and _called under the running show.
    _singleDone = std::move(callback);
    Server::ClubBallCall(autoCall, whileAlive(this, [this](const ServerRequest& reply) { afterCall(reply); }));
}

void ClubCalls::afterCall(const ServerRequest& reply) {
    // The flight and its effects read the reply after this handler has returned, so it has to be
    // kept.
    _req = keepReply(reply);
    std::string letter(reply["letter"].text());
    // An empty letter counts as a refusal even when the request succeeded, which also keeps
    // letter[0] below valid. When the card's rows are full, no explanation is given. The callback
    // runs here too, or the caller would wait for an end that never comes.
    if (!reply.wasSuccessful() || letter.empty()) {
        if (!ClubCardRows::full()) explainRefusal(reply);
        SharedClubCardArea::StopAutoCall();
        return _singleDone();
    }
    _called = CalledBall(letter[0], static_cast<int32_t>(reply["number"].integer()));
    placeBall(*_calledBallSingle, _called);
    resetCallBallTarget(*_calledBallSingle);
    ClubBalls::say(_called);
    // The flight is built only after the ball has dropped and grown, so the cell's position is
    // read at that moment.
    singleBallAnimation().call([this] { moveSingleBallToCard(); });
}

// Insert times count from the start of the sequence, so the steps overlap. Drop and fade begin
// together, and the fade takes a quarter of its authored duration: 0.1 for a value of 0.4.
Sequence ClubCalls::singleBallAnimation() {
    SharedClubCallBall& holder = *_calledBallSingle;
    SoundPlayer::PlaySoundClip(_callSingleSfx);
    return Sequence(this)
        .insert(0, tween::moveWorldTo(holder.target(), _calledBallTargetPoint->worldPosition(), _toCenterDuration)
                       .ease(Ease::OutBounce))
        .insert(0, tween::fadeTo(holder.clubBallParentCanvas(), 1, _toCenterFadeInDuration / 4))
        .insertCall(_transitionPoint,
                    [this] {
                        if (Particles* halo = _calledBallSingle->haloParticle()) halo->play();
                        swapFaces(*_calledBallSingle);
                    })
        .insertCall(_toCenterDuration,
                    [this] {
                        if (BingoBall* ball = _calledBallSingle->ball())
                            ball->flashBackGround(_clubBallFadeWhiteDuration);
                    })
        .insert(_toCenterDuration,
                tween::scaleTo(holder.target(), _singleCallBallScaleUpSize, _singleCallBallScaleUpDuration)
                    .ease(Ease::InOutElastic));
}

void ClubCalls::moveSingleBallToCard() {
    Object* ball = _calledBallSingle->target();
    bool hitMe = (*_req)["hitMe"].integer() == 1;
    // Stays null on a miss. The trip to the card depends on the cell, while the timing of the
    // effects below depends on hitMe.
    ActiveClubCardCell* cell = hitMe ? _clubCard->getCellTransform(_called.letter, _called.number) : nullptr;

    Sequence flight(this);
    if (cell) {
        flight.append(tween::moveWorldTo(ball, cell->object().worldPosition(), _toCellDuration))
            .wait(_toCellInterval)
            .append(tween::scaleTo(ball, _onCellScaleUpSize, _onCellScaleDuration).ease(Ease::OutCubic))
            .append(tween::scaleTo(ball, _onCellScaleDownSize, _onCellScaleDuration).ease(Ease::OutCubic))
            .call([this, hit = Ref(cell)] {
                // The daub comes at the smallest scale of the bounce, as if the ball were pressed
                // onto the cell. The card shakes in any case, but the stars and the daub need a
                // cell that still exists after the flight.
                _clubCard->shakeCard();
                if (!hit || !hit->cell()) return;
                ClubBalls::starsExplode(hit->object(), 7);
                hit->cell()->requestDaub(BingoCardCell::Reason::Club);
            })
            .append(tween::scaleTo(ball, _singleCallBallScaleUpSize, _onCellScaleDuration).ease(Ease::OutCubic));
    }
    // Without a cell this is the first step, and the ball hops out straight from the centre.
    flight.call([this, ball] {
        moveToArea(*_calledBallSingle);
        // Shrinks for as long as both halves of moveToArea last, 0.6 for a duration of 0.3, so the
        // ball is hidden and the callback runs as it arrives.
        tween::scaleTo(ball, _ballHopScaleDown, 2 * _singBallTweenOutDuration).onComplete(whileAlive(this, [this] {
            _calledBallSingle->target()->setActive(false);
            _singleDone();
        }));
    });
    // Counted from the start of the flight, not from the hop before it. A miss has its own point
    // because it makes no trip to the card.
    flight.insertCall(hitMe ? _popEffectInsertPoint : _popEffectInsertPointNoDaub, [this, hitMe] {
        hitEffects(othersHit());
        if (hitMe || othersHit()) updateScore(*_req);
    });
}

void ClubCalls::hitEffects(bool othersHit) {
    SoundPlayer::PlaySoundClip(_callBallHitSfx);
    if (othersHit) MembersHit::flash();
    // The leader area is optional; the sound and the members' flash have already been given
    // without it.
    if (!_leaderArea) return;
    _leaderArea->hitEffect();
    _leaderArea->popAll(othersHit);
}

// Many balls

void ClubCalls::callMaxAnimation(int32_t amountCurrency, const ServerRequest& req, Action callback) {
    _req = keepReply(req);
    _maxDone = std::move(callback);
    _maxCallScoreUI->setText(std::to_string(amountCurrency));
    for (size_t i = 0; i < _maxCallCallBallTargets.size(); ++i) {
        // Number 0 makes placeBall show a letter only; the holder's index goes in as the first
        // argument.
        placeBall(*_maxCallCallBallTargets[i], CalledBall(static_cast<int32_t>(i), 0));
        resetCallBallTarget(*_maxCallCallBallTargets[i]);
    }
    maxBallAnimation();
}

void ClubCalls::maxBallAnimation() {
    SoundPlayer::PlaySoundClip(_callMaxHitSfx);
    // Three stages, run one after another by the sequence at the end: drops are staggered, turns
    // start together, hops are staggered again.
    Sequence drops(this), turns(this), hops(this);
    turns.insertCall(_setCardIntervalPoint, [this] {
        // Deal first, then daub: the hits belong on the card that has just been dealt afresh.
        _clubCardArea->setupCard();
        _clubCardArea->showHits();
    });
    for (size_t i = 0; i < _maxCallCallBallTargets.size(); ++i) {
        SharedClubCallBall& holder = *_maxCallCallBallTargets[i];
        auto nth = static_cast<double>(i);
        drops.insert(nth * _maxDropInterval, maxCallSingleBallDrop(holder));
        turns.insert(0, maxCallSingleBallTurn(holder));
        // A call rather than an inserted sequence, because moveToArea works out its path from
        // where the ball is when it is built, and at this point the balls have not yet dropped.
        hops.insertCall(nth * _maxTweenInterval, [this, ball = Ref(&holder)] {
            if (ball) maxBallTweenSequence(*ball);
        });
    }
    drops.insertCall(_maxCallRecieveInsertPoint, [this] { hitEffects(othersHit()); });
    // The hops are mere calls and take no time themselves, so this wait lets the last ball finish
    // before the score shrinks. With five balls, an interval of 0.1 and a duration of 0.3, the
    // last leaves at 0.4 and arrives at 1.0.
    hops.wait(2 * _singBallTweenOutDuration);
    // The callback is taken out of _maxDone before it runs, so it may itself begin another bulk
    // call and store a new one.
    Sequence(this)
        .append(drops)
        .append(turns)
        .append(hops)
        .append(tween::scaleTo(_maxCallScoreTransform, 0, 0.15))
        .call([this] { std::exchange(_maxDone, {})(); });
}

// resetCallBallTarget has set the target off from startPosition by _calledBallStartPointOffset,
// and that offset is the distance it falls.
Sequence ClubCalls::maxCallSingleBallDrop(SharedClubCallBall& holder) {
    return Sequence(this)
        .insert(0, tween::moveTo(holder.target(), holder.startPosition(), _toCenterDuration).ease(Ease::OutBounce))
        .insert(0, tween::fadeTo(holder.clubBallParentCanvas(), 1, _toCenterFadeInDuration / 4));
}

Sequence ClubCalls::maxCallSingleBallTurn(SharedClubCallBall& holder) {
    // Every holder gets a turn of its own, but the shake, the particles and the score must come
    // once, so the front holder alone sets them off.
    bool first = _maxCallCallBallTargets.front().get() == &holder;
    return Sequence(this)
        .insert(0, tween::scaleTo(holder.target(), _maxCallBallScaleUpSize, _singleCallBallScaleUpDuration)
                       .ease(Ease::InOutElastic))
        .insertCall(_transitionPointMaxCall, [this, first, ball = Ref(&holder)] {
            if (ball) swapFaces(*ball);
            if (!first) return;  // what all five do together
            _clubCard->shakeCard();
            if (_maxCallParticlePop) _maxCallParticlePop->play();
            tween::scaleTo(_maxCallScoreTransform, 1, 0.15).ease(Ease::OutCubic);
        });
}

Sequence ClubCalls::maxBallTweenSequence(SharedClubCallBall& holder) {
    // Runs beside the returned move and lasts just as long, so the ball vanishes on arrival. The
    // callback uses nothing but the target, so guarding that one Ref is enough.
    tween::scaleTo(holder.target(), _ballHopScaleDown, 2 * _singBallTweenOutDuration)
        .onComplete([target = Ref(holder.target())] {
            if (target) target->setActive(false);
        });
    return moveToArea(holder);
}
