#pragma once

#include <memory>

#include "bingo/caller/ball.hpp"
#include "common/audio/clip_field.hpp"
#include "engine/motion/sequence.hpp"
#include "framework/states/mono_state_machine.hpp"

class Label;
class Particles;
class ServerRequest;
class SharedBingoCardClub;
class SharedClubCallBall;
class SharedClubCardArea;
class SharedClubLeader;

// Shows in the club's hub what a call does. A single one drops in as a club ball, turns into its number, stamps the
// player's cell if he has it, and hops out to the others; many come as five balls at once. When a call is refused,
// automatic calling ends, and the callback comes at once.
class SharedClubViewAnimations : public MonoStateMachine {
    REGISTERED_CLASS
public:
    void callSingleBallAnimation(Action callback, bool autoCall);  // sends the call itself
    void callMaxAnimation(int32_t amountCurrency, const ServerRequest& req, Action callback);
    void updateScore(const ServerRequest& req);

private:
    using Reply = std::shared_ptr<const ServerRequest>;
    void onCreated() override;

    void afterCall(const ServerRequest& reply);
    void placeBall(SharedClubCallBall& holder, const CalledBall& ball);
    void resetCallBallTarget(SharedClubCallBall& holder);
    Sequence singleBallAnimation();
    void moveSingleBallToCard();
    void hitEffects(bool othersHit);
    Sequence moveToArea(SharedClubCallBall& holder);
    void swapFaces(SharedClubCallBall& holder);
    bool othersHit() const;

    void maxBallAnimation();
    Sequence maxCallSingleBallDrop(SharedClubCallBall& holder);
    Sequence maxCallSingleBallTurn(SharedClubCallBall& holder);
    Sequence maxBallTweenSequence(SharedClubCallBall& holder);

    // Authored.
    Ref<SharedClubCardArea> _clubCardArea;
    Ref<SharedClubLeader> _leaderArea;  // or none
    Ref<SharedBingoCardClub> _clubCard;
    Ref<SharedClubCallBall> _calledBallSingle;
    std::vector<Ref<SharedClubCallBall>> _maxCallCallBallTargets;  // B to O
    Ref<Object> _calledBallTargetPoint;
    float _calledBallStartPointOffset = 700;
    double _clubBallFadeWhiteDuration = 0.2, _calledBallFlashWhiteDuration = 0.2;
    double _toCenterDuration = 1, _toCenterFadeInDuration = 1;
    float _singleCallBallScaleUpSize = 1.4f;
    double _singleCallBallScaleUpDuration = 0.4, _transitionPoint = 0.4;
    float _onCellScaleUpSize = 1.5f, _onCellScaleDownSize = 0.5f;
    double _onCellScaleDuration = 0.15, _toCellDuration = 0.5, _toCellInterval = 0.15;
    double _popEffectInsertPoint = 0.5, _popEffectInsertPointNoDaub = 0.5;
    Ref<Label> _clubScorevalue;
    Ref<Object> _ballHopOutParent, _ballTweenOutTransform;
    double _singBallTweenOutDuration = 0.7;
    float _bezierHeight = -0.5f, _ballHopOffsetX = 75, _ballHopOffsetY = 75, _ballHopScaleDown = 0.2f;
    double _maxDropInterval = 0.1, _maxTweenInterval = 0.15, _transitionPointMaxCall = 0.25;
    float _maxCallBallScaleUpSize = 1.05f;
    Ref<Particles> _maxCallParticlePop;
    double _maxCallRecieveInsertPoint = 0.5, _setCardIntervalPoint = 1.5;
    Ref<Object> _maxCallScoreTransform;
    Ref<Label> _maxCallScoreUI;
    SoundClipPtr _callSingleSfx, _callBallHitSfx, _callMaxHitSfx;

    Reply _req;
    CalledBall _called{'N', 0};
    Action _singleDone, _maxDone;
};
