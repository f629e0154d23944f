#include "lobby/postgame/points/shared_points_animation.hpp"

#include "base/text/format.hpp"
#include "bingo/room/bingo_information.hpp"
#include "bingo/score/score_keeping.hpp"
#include "common/audio/sound_player.hpp"
#include "common/templates/templates.hpp"
#include "engine/draw/image.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/particles/particles.hpp"
#include "engine/text/label.hpp"
#include "framework/canvas/transform_extensions.hpp"
#include "framework/screens/context.hpp"
#include "fx/flight/bursts.hpp"
#include "fx/skeleton/animation_sequence_skeleton.hpp"
#include "fx/text/polishing_text_tween.hpp"
#include "fx/tween/named_eases.hpp"
#include "room/counters/shared_player_room_icon.hpp"
#include "room/hall/modal_bingo_room.hpp"

const ClassInfo SharedPointsAnimation::info(
    "SharedPointsAnimation", &Component::info, makes<SharedPointsAnimation>(),
    {field("_particles", &SharedPointsAnimation::_particles),
     field("_trophyCollectionSFX", &SharedPointsAnimation::_trophyCollectionSFX),
     field("_trophyBurstSFX", &SharedPointsAnimation::_trophyBurstSFX),
     field("_trophyCenterTweenSfx", &SharedPointsAnimation::_trophyCenterTweenSfx),
     field("_trophyParticlesSfx", &SharedPointsAnimation::_trophyParticlesSfx),
     field("_animBonusPointsSfx", &SharedPointsAnimation::_animBonusPointsSfx),
     field("_doublePointsSfx", &SharedPointsAnimation::_doublePointsSfx),
     field("_perfectDaub", &SharedPointsAnimation::_perfectDaub),
     field("_doubleXP", &SharedPointsAnimation::_doubleXP),
     field("_doublePayout", &SharedPointsAnimation::_doublePayout),
     field("_adWatchDoublePoints", &SharedPointsAnimation::_adWatchDoublePoints),
     field("_addedPoints", &SharedPointsAnimation::_addedPoints),
     field("_reasons", &SharedPointsAnimation::_reasons),
     field("_reasonHeight", &SharedPointsAnimation::_reasonHeight),
     field("_totalBeforeContainer", &SharedPointsAnimation::_totalBeforeContainer),
     field("_pointsArea", &SharedPointsAnimation::_pointsArea),
     field("_trophyImage", &SharedPointsAnimation::_trophyImage),
     field("_pace", &SharedPointsAnimation::_pace),
     field("_bonusPace", &SharedPointsAnimation::_bonusPace),
     field("_popCircle", &SharedPointsAnimation::_popCircle),
     field("_totalScore", &SharedPointsAnimation::_totalScore)});

SharedPointsAnimation* SharedPointsAnimation::Make(Action callback) {
    auto* made = Helpers::Create<SharedPointsAnimation>("shared/SharedPointsAnimation");
    if (made) made->make(std::move(callback));
    return made;
}

void SharedPointsAnimation::make(Action callback) {
    _callback = std::move(callback);
    TransformExtensions::SetCanvasLayer(object(), CanvasManager::Layer::Modal);
    _totalScore->setDuration(0.5 / _pace);
    emit(false);
    findBonuses();
    intro();
}

void SharedPointsAnimation::emit(bool on) {
    for (const Ref<Particles>& particles : _particles) particles->setEmits(on);
}

void SharedPointsAnimation::findBonuses() {
    auto* score = Context::Get<ScoreKeeping>();
    auto* round = Context::Get<BingoInformation>();
    int32_t total = score->totalBeforeMultipliers();
    _totalScore->setValue(total, PolishingTextTween::AnimationMode::Never);
    auto add = [&](const Ref<Object>& badge, int32_t shown, int32_t after) {
        _bonuses.push_back({badge, shown, after, badge != _perfectDaub});
        total = after;
    };
    if (round->missedDaubs() < 1) add(_perfectDaub, score->totalPerfectDaub() - total, score->totalPerfectDaub());
    if (round->daubDoubleXP()) add(_doubleXP, total, 2 * total);
    _hasDoublePayout = round->daubDoublePayout();
    if (_hasDoublePayout) add(_doublePayout, total, score->totalAfterMultipliers());
}

void SharedPointsAnimation::intro() {
    constexpr float inTheBadge = 0.25f;
    auto leaveBadge = [this] {
        ModalBingoRoom* room = ModalBingoRoom::current();
        if (auto* badge = room ? room->object().getBelow<SharedPlayerRoomIcon>() : nullptr)
            _pointsArea->setWorldPosition(badge->object().worldPosition());
        _pointsArea->setScale(inTheBadge);
        SoundPlayer::PlaySoundClip(_trophyCenterTweenSfx);
    };
    auto arrive = [this] {
        _popCircle->play("large");
        SoundPlayer::PlaySoundClip(_trophyParticlesSfx, {.volume = 0.5f});
        emit(true);
        tween::turnTo(_trophyImage->object(), -10, 0.2).ease(Ease::InOutCubic).loops(-1, Loop::Yoyo).realTime();
    };
    _pointsArea->setScale(0);
    _totalBeforeContainer->setScale(0);
    Sequence(this)
        .speed(_pace)
        .wait(0.5)
        .call(leaveBadge)
        .append(tween::moveTo(_pointsArea, {}, 0.5))
        .join(tween::scaleTo(_pointsArea, 1, 0.5))
        .call(arrive)
        .append(tween::scaleTo(_pointsArea, 1.2f, 1))
        .append(tween::scaleTo(_pointsArea, 1, 1))
        .join(tween::scaleTo(_totalBeforeContainer, 1, 0.7)
                  .ease(AnimationCurveLibrary::GetCurve(AnimationEase::EaseInOutElastic1)))
        .onComplete([this] { nextBonus(); });
}

void SharedPointsAnimation::nextBonus() {
    if (_bonuses.empty()) return finish();
    Bonus bonus = _bonuses.front();
    _bonuses.pop_front();
    addBonus(bonus, [this] { nextBonus(); });
}

// The badge and its points appear where the template has them, above the total. The points fall into it, and the badge
// joins those beside it, which say how they came about.
void SharedPointsAnimation::addBonus(const Bonus& bonus, Action then) {
    constexpr float rise = 32;
    Ref<Object> badge = bonus.badge, text = &_addedPoints->object();
    Vec2 textPlace = text->anchoredPosition(), total = _totalScore->object().worldPosition();
    Vec2 reason = _reasons->anchoredPosition() - Vec2{0, _reasonHeight * static_cast<float>(_shown.size())};
    _shown.push_back(badge);
    _addedPoints->setText("+" + Format::grouped(bonus.shown));
    for (Object* each : {badge.get(), text.get()}) {
        each->setActive(true);
        each->setScale(0);
    }
    auto count = [=, this] {
        text->setAnchoredPosition(textPlace);
        badge->child("worth")->get<Label>()->setText(bonus.doubles ? "x2" : _addedPoints->text());
        SoundPlayer::PlaySoundClip(_animBonusPointsSfx, {.volume = 0.6f});
        _totalScore->setValue(bonus.total, PolishingTextTween::AnimationMode::Always, whileAlive(this, [=, this] {
                                  _popCircle->play("large");
                                  then();
                              }));
    };
    SoundPlayer::PlaySoundClip(_doublePointsSfx);
    Sequence(this)
        .speed(_bonusPace)
        .append(tween::scaleTo(badge, 1, 0.3))
        .join(tween::scaleTo(text, 1, 0.3))
        .join(tween::fadeTo(text, 1, 0.1))
        .join(tween::moveBy(badge, {0, rise}, 0.3))
        .wait(0.4)
        .append(tween::moveTo(badge, reason, 0.3))
        .join(tween::scaleTo(badge, _reasons->scale().x, 0.3))
        .join(tween::moveWorldTo(text, total, 0.3))
        .join(tween::fadeTo(text, 0, 0.3))
        .onComplete(count);
}

void SharedPointsAnimation::finish() {
    Sequence bounce(this);
    bounce.speed(_pace).wait(_hasDoublePayout ? 0 : 1);
    for (auto [scale, seconds] : {std::pair{1.25f, 0.2}, {1.f, 0.15}, {1.1f, 0.15}, {1.f, 0.15}})
        bounce.append(tween::scaleTo(_totalScore->object(), scale, seconds).ease(Ease::Linear));
    bounce.call(_callback).wait(0.5).call([this] { emit(false); });
}

void SharedPointsAnimation::animateDoubledPoints(int32_t total, int32_t earned, Action endCallback) {
    addBonus({_adWatchDoublePoints, earned, total}, std::move(endCallback));
}

Sequence SharedPointsAnimation::animatePointsLeft() {
    constexpr Vec2 besideTheBoard{-660, 0};
    emit(false);
    for (const Ref<Object>& badge : _shown) tween::fadeTo(badge, 0, 0.15);
    return Sequence(this).append(tween::moveTo(_pointsArea, besideTheBoard, 0.3));
}

Sequence SharedPointsAnimation::trophyBurstAnimation(Object& destination) {
    SoundPlayer::PlaySoundClip(_trophyBurstSFX);
    Sequence burst(this);
    ABAnimation::BurstArc(burst, _trophyImage->sprite(),
                          {.from = _trophyImage->object().worldPosition(),
                           .to = &destination,
                           .amount = 20,
                           .duration = 0.5,
                           .interval = 0.05});
    return burst.speed(_pace)
        .insertCall(0.5, [this] { SoundPlayer::PlaySoundClip(_trophyCollectionSFX); })
        .insert(0, tween::scaleTo(_pointsArea, 0, 0.25).ease(AnimationCurveLibrary::GetCurve(AnimationEase::EaseOut)));
}
