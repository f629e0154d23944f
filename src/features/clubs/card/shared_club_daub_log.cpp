#include "features/clubs/card/shared_club_daub_log.hpp"

#include "common/audio/sound_player.hpp"
#include "common/templates/templates.hpp"
#include "data/user/user.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/motion/tweens.hpp"
#include "engine/scene/scene.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/button.hpp"
#include "features/clubs/card/ball_calls.hpp"
#include "features/clubs/card/shared_bingo_card_club.hpp"
#include "features/social/avatar/shared_avatar.hpp"
#include "framework/canvas/transform_extensions.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "framework/root/game.hpp"
#include "fx/tween/anchors.hpp"
#include "net/commands/social/clubs.hpp"
#include "room/balls/bingo_ball.hpp"

using DaubLog = SharedClubDaubLog;

const ClassInfo DaubLog::info("SharedClubDaubLog", &Component::info, makes<DaubLog>(),
                              {field("_background", &DaubLog::_background),
                               field("_callerInfoArea", &DaubLog::_callerInfoArea),
                               field("_ballPlace", &DaubLog::_ballPlace), field("_name", &DaubLog::_name),
                               field("_image", &DaubLog::_image), field("_skipButton", &DaubLog::_skipButton),
                               field("_animateDaubSfx", &DaubLog::_animateDaubSfx),
                               field("_animateDaubTinkSfx", &DaubLog::_animateDaubTinkSfx)},
                              {method("tapSkip", &DaubLog::tapSkip)});

namespace {
char letterOf(TabulonRow& cell) {
    std::string letter = cell.getString("c").string();
    return letter.empty() ? 'N' : letter[0];
}

// Whoever leaves before his ball has landed finds it waiting, too.
bool isHisOwn(const TabulonRowPtr& cell) {
    return cell->getString("daubed_by") == Game::Me()->id();
}
}  // namespace

DaubLog* DaubLog::Make(Card card, bool daubInstant, Action callback) {
    return open("shared/sharedClubDaubLog", std::move(card), daubInstant, std::move(callback));
}
DaubLog* DaubLog::MakeHiddenVersion(Card card, bool daubInstant, Action callback) {
    return open("shared/SharedMemberDaub", std::move(card), daubInstant, std::move(callback));
}
DaubLog* DaubLog::open(const Text& path, Card card, bool daubInstant, Action callback) {
    auto* log = Helpers::Create<DaubLog>(path);
    if (log)
        log->make(std::move(card), daubInstant, std::move(callback));
    else if (callback)
        callback();
    return log;
}

void DaubLog::make(Card card, bool daubInstant, Action callback) {
    _card = std::move(card);
    _callback = std::move(callback);
    std::vector<TabulonRowPtr> waiting = ClubCardRows::daubed();
    _calls.assign(waiting.begin(), waiting.end());
    _sharedBingoCard = Scene::current().findComponent<SharedBingoCardClub>();
    _background->setScale(0);
    _callerInfoArea->get<CanvasGroup>()->setAlpha(0);
    Server::ClubCardConfirm();
    if (daubInstant || std::ranges::all_of(_calls, isHisOwn)) return daubAll();
    Game::DelayedCallback(whileAlive(this, [this] { appear(); }), 0.1);
}

void DaubLog::onDestroyed() {
    if (_curBall) _curBall->returnToPool();
}

// All at once

void DaubLog::daubAll() {
    for (const TabulonRowPtr& cell : _calls) {
        if (ActiveClubCardCell* view = viewOf(*cell)) ClubBalls::starsExplode(view->object(), 11);
        daub(*cell);
    }
    if (!_calls.empty()) {
        SoundPlayer::PlaySoundClip(_animateDaubSfx);
        SoundPlayer::PlaySoundClip(_animateDaubTinkSfx);
        if (_sharedBingoCard) _sharedBingoCard->shakeCard();
    }
    cleanUp();
}

void DaubLog::daub(TabulonRow& cell) {
    _card->cellAt(letterOf(cell), cell.getInt("r")).requestDaub(BingoCardCell::Reason::Club);
}

// One by one

void DaubLog::appear() {
    TransformExtensions::SetCanvasLayer(object(), CanvasManager::Layer::Modal);
    auto* hub = _sharedBingoCard ? _sharedBingoCard->object().getAbove<MonoModal>() : nullptr;
    if (hub) object().setSiblingIndex(hub->object().siblingIndex() + 1);  // below whatever lies over the hub
    tween::scaleTo(_background, 1, 0.5).ease(Ease::OutBack).onComplete(whileAlive(this, [this] { gather(); }));
}

// Balls that wait somewhere on the screen are taken in first.
void DaubLog::gather() {
    for (int i = 0; i < 5; ++i) {
        Text name = "clubDaub" + std::to_string(i);
        Object* waiting = ABAnimation::PGet(name);
        if (!waiting) continue;
        ++_suckThreads;
        Sequence(this)
            .wait(i * 0.25)
            .append(tween::moveWorldTo(waiting, _ballPlace->worldPosition(), 0.25))
            .append(tween::fadeTo(waiting, 0, 0.1))
            .call([this, name] {
                ABAnimation::PDestroy(name);
                if (--_suckThreads == 0) doNext();
            });
    }
    if (_suckThreads == 0) doNext();
}

// What the player has called himself need not be thrown, nor what the card shows by now.
void DaubLog::doNext() {
    if (_leaving) return;
    auto isShown = [this](TabulonRow& cell) {
        ActiveClubCardCell* view = viewOf(cell);
        return view && view->cell()->daubed();
    };
    while (!_calls.empty() && (_skipped || isHisOwn(_calls.front()) || isShown(*_calls.front()))) {
        daub(*_calls.front());
        _calls.pop_front();
    }
    if (_calls.empty()) {
        tween::scaleTo(_background, 0, 0.5).ease(Ease::InBack).onComplete(whileAlive(this, [this] { cleanUp(); }));
        return;
    }
    TabulonRowPtr cell = _calls.front();
    _calls.pop_front();
    showCaller(*cell);
    throwBall(*cell, viewOf(*cell));
}

ActiveClubCardCell* DaubLog::viewOf(TabulonRow& cell) const {
    return _sharedBingoCard ? _sharedBingoCard->getCellTransform(letterOf(cell), cell.getInt("value")) : nullptr;
}

void DaubLog::showCaller(TabulonRow& cell) {
    _image->process(cell.getString("daubed_by"));
    User* caller = _image->who();
    _name->setTypedText(caller && caller->defaultRow() ? caller->defaultRow()->getString("name") : Text());

    _curAnimation.complete();
    Vec2 place = _callerInfoArea->localPosition();
    _callerInfoArea->setLocalPosition(place + Vec2{100, 0});
    _curAnimation = Sequence(this);
    _curAnimation.append(tween::moveLocalXTo(_callerInfoArea, place.x, 0.3).ease(Ease::OutCubic))
        .join(tween::fadeTo(_callerInfoArea, 1, 0.3))
        .wait(1.25)
        .append(tween::moveLocalXTo(_callerInfoArea, place.x + 200, 0.3).ease(Ease::OutCubic))
        .join(tween::fadeTo(_callerInfoArea, 0, 0.3))
        .call([this, place] { _callerInfoArea->setLocalPosition(place); });
}

void DaubLog::throwBall(TabulonRow& cell, ActiveClubCardCell* view) {
    CalledBall called(letterOf(cell), cell.getInt("value"));
    ClubBalls::say(called);
    _curBall = BingoBall::fromPool(BingoBall::equippedTemplate());
    Object* ball = _curBall ? &_curBall->object() : nullptr;
    Vec2 to = view ? view->object().worldPosition() : _ballPlace->worldPosition();
    if (ball) {
        _curBall->setup(called);
        TransformExtensions::SetCanvasLayer(*ball, CanvasManager::Layer::Modal);
        ball->setSiblingIndex(object().siblingIndex() + 1);
        ball->setWorldPosition(_ballPlace->worldPosition());
        ball->setScale(0);
    }
    Sequence(this)
        .append(tween::scaleTo(ball, 1, 0.75).ease(Ease::OutElastic))
        .append(tween::moveWorldTo(ball, to, 0.5).ease(Ease::InOutCubic))
        .append(tween::scaleTo(ball, 1.5f, 0.25).ease(Ease::OutCubic))
        .append(tween::scaleTo(ball, 0.5f, 0.25).ease(Ease::InCubic))
        .call([this, row = cell.shared_from_this(), where = Ref(view)] {
            land(*row, where.get());
            doNext();
        });
}

void DaubLog::land(TabulonRow& cell, ActiveClubCardCell* view) {
    SoundPlayer::PlaySoundClip(_animateDaubSfx);
    SoundPlayer::PlaySoundClip(_animateDaubTinkSfx);
    if (view) ClubBalls::starsExplode(view->object(), 11);
    if (_sharedBingoCard) _sharedBingoCard->shakeCard();
    daub(cell);
    if (_curBall) _curBall->returnToPool();
    _curBall = nullptr;
}

// What is in flight arrives at once, and so do all others.
void DaubLog::tapSkip() {
    if (std::exchange(_skipped, true)) return;
    constexpr double hurry = 100, forSeconds = 0.1;
    if (_skipButton) _skipButton->setInteractable(false);
    _curAnimation.complete();
    Tweens::current().setSpeed(hurry);
    Game::DelayedCallback([] { Tweens::current().setSpeed(1); }, forSeconds);
}

void DaubLog::leave() {
    if (std::exchange(_leaving, true)) return;
    auto& group = object().add<CanvasGroup>();
    group.setTakesTaps(false);
    if (_curBall) _curBall->object().setParent(&object(), Placement::KeepWorld);  // it fades, too
    tween::fadeTo(group, 0, 0.2).onComplete(whileAlive(this, [this] { cleanUp(); }));
}

void DaubLog::cleanUp() {
    Action callback = std::exchange(_callback, {});
    if (_curBall) _curBall->returnToPool();
    object().destroy();
    if (callback) callback();
}
