/*
 * Builds the timelines that the capsules' dialog plays, from the card with the count to the strike
 * of the charger. The data is stored first and read again inside callbacks while the timeline
 * runs, so init has to come before animateIntro. The count sets off the tokens' flight and the
 * burst sets off the stars; both run as sequences of their own, and the returned timeline does not
 * wait for them. The charger's sequences stand apart from this and use only authored objects, so
 * their caller decides when they play.
 */
#include "lobby/postgame/capsules/shared_post_game_capsule_intro.hpp"

#include <map>

#include "base/life/callback.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/draw/image.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/particles/particles.hpp"
#include "features/collections/inventory/shared_inventory_toast1.hpp"
#include "features/minigames/streak/bingo_streaks.hpp"
#include "fx/flight/bursts.hpp"
#include "fx/flight/reward_flight.hpp"
#include "fx/skeleton/skeleton_animation_controller.hpp"
#include "fx/text/polishing_text_tween.hpp"
#include "fx/tween/flight_paths.hpp"
#include "fx/tween/sequence_extensions.hpp"
#include "lobby/postgame/capsules/chicklet_post_game_capsule.hpp"

using CapsuleIntro = SharedPostGameCapsuleIntro;

const ClassInfo CapsuleIntro::info("SharedPostGameCapsuleIntro", &Component::info, makes<CapsuleIntro>(),
                                   {field("_bingoStartIcon", &CapsuleIntro::_bingoStartIcon),
                                    field("_numberHolder", &CapsuleIntro::_numberHolder),
                                    field("_starCenter", &CapsuleIntro::_starCenter),
                                    field("_backGlowGroup", &CapsuleIntro::_backGlowGroup),
                                    field("_numberOfBingosGroup", &CapsuleIntro::_numberOfBingosGroup),
                                    field("_numberOfBingos", &CapsuleIntro::_numberOfBingos),
                                    field("_sparkleBurstTier", &CapsuleIntro::_sparkleBurstTier),
                                    field("_sparkleBurstColors", &CapsuleIntro::_sparkleBurstColors),
                                    field("_sparkleBurst", &CapsuleIntro::_sparkleBurst),
                                    field("_pace", &CapsuleIntro::_pace),
                                    field("_popFx", &CapsuleIntro::_popFx),
                                    field("_starLevels", &CapsuleIntro::_starLevels),
                                    field("_bingoCountIntroSFX", &CapsuleIntro::_bingoCountIntroSFX),
                                    field("_starBurstSFX", &CapsuleIntro::_starBurstSFX),
                                    field("_starTweenSFX", &CapsuleIntro::_starTweenSFX),
                                    field("_fireCardsParentTransform", &CapsuleIntro::_fireCardsParentTransform),
                                    field("_fireCardsPointScore", &CapsuleIntro::_fireCardsPointScore),
                                    field("_toast", &CapsuleIntro::_toast),
                                    field("_tweenItem", &CapsuleIntro::_tweenItem),
                                    field("_fireCardScaleUpDuration", &CapsuleIntro::_fireCardScaleUpDuration),
                                    field("_fireCardTweenIntervals", &CapsuleIntro::_fireCardTweenIntervals),
                                    field("_tweenCurrencyDuration", &CapsuleIntro::_tweenCurrencyDuration),
                                    field("_superCharger", &CapsuleIntro::_superCharger),
                                    field("_superChargerTarget", &CapsuleIntro::_superChargerTarget),
                                    field("_superChargerTweenOnDuration", &CapsuleIntro::_superChargerTweenOnDuration),
                                    field("_superChargerApplyDuration", &CapsuleIntro::_superChargerApplyDuration),
                                    field("_shockAnimationPop", &CapsuleIntro::_shockAnimationPop),
                                    field("_postGameCapsules", &CapsuleIntro::_postGameCapsules),
                                    field("onImpactChargeSoundEffect", &CapsuleIntro::onImpactChargeSoundEffect)},
                                   {method("PlayParticlesSparkle", &CapsuleIntro::PlayParticlesSparkle),
                                    method("StopParticlesSparkle", &CapsuleIntro::StopParticlesSparkle)});

namespace {
// Counted from 1; what lies outside takes the nearest.
template <class T>
const T& nth(const std::vector<T>& list, int32_t number) {
    // The number must be clamped before the cast, because a 0 would otherwise become a huge index.
    // With three entries, 0 and 1 give the first and 7 gives the third. The list needs at least
    // one entry, since std::clamp demands an upper bound no smaller than the lower bound of 1.
    return list[static_cast<size_t>(std::clamp(number, 1, static_cast<int32_t>(list.size())) - 1)];
}
}  // namespace

Object* PostGameCapsuleIntro::getCapsuleTransform(int32_t rarity) const {
    // The tier itself is the index, so this order has to match the order of the tiers that tierOf
    // returns.
    const Ref<Object> byTier[] = {commonCapsule, rareCapsule, epicCapsule};
    return byTier[static_cast<int>(ChickletPostGameCapsule::tierOf(rarity))].get();
}

void CapsuleIntro::init(PostGameCapsuleIntro data, const Value& req) {
    _capsuleData = std::move(data);
    _req = req;
    // The level picks the colour through nth, so a level above the number of authored colours
    // keeps the last one.
    _sparkleBurstTier->setColour(nth(_sparkleBurstColors, _capsuleData.boostLevel));
    // The intro switches this group off at its end, so it is switched on again here for the next
    // run.
    _numberOfBingosGroup->object().setActive(true);
    // Set without animation, so that the later count starts from a plain 0.
    _numberOfBingos->setValue(0, PolishingTextTween::AnimationMode::Never);
    _numberHolder->setScale(0);
    _backGlowGroup->setAlpha(0);
    _sparkleBurst->setAlpha(0);
    // The icon waits one height of this object below its place and tilted by 30 degrees;
    // animateIntro brings both the y position and the rotation back to 0.
    _bingoStartIcon->setAnchoredPosition({0, -object().height()});
    _bingoStartIcon->setRotation(-30);
}

Sequence CapsuleIntro::animateIntro() {
    using TweenSequenceExtensions::AppendSound;
    // The pace applies to this sequence as a whole, so the durations below are written for a pace
    // of 1.
    Sequence sequence(this);
    AppendSound(sequence.speed(_pace), _bingoCountIntroSFX)
        .append(tween::moveYTo(_bingoStartIcon, 0, 0.45).ease(Ease::OutBack, 1))
        .join(tween::turnTo(_bingoStartIcon, 0, 0.45))
        .call([this] {
            _sparkleBurstTier->play();
            PlayParticlesSparkle(0.1f);
            // The count is not joined to the sequence and so does not follow its speed. Dividing
            // by the pace keeps the two together: at a pace of 2 the count takes 0.3 seconds
            // instead of 0.6.
            _numberOfBingos->setValue(_capsuleData.bingos, PolishingTextTween::AnimationMode::Always, {}, 0.6 / _pace);
            animateFireCards();
        });
    sequence.append(tween::fadeTo(*_backGlowGroup, 1, 0.4))
        .join(tween::scaleTo(_numberHolder, 1, 0.2).ease(Ease::OutBack))
        .join(tween::punchRotation(_numberHolder, 15, 1, 4));
    // The stars are started from a callback and not appended, so that they fly while the number
    // goes away. Appended, they would hold up the intro until the last of them had landed.
    AppendSound(sequence, _starBurstSFX).call([this] {
        _popFx->playCustom("large", false);
        StopParticlesSparkle(0.3f);
        sendStars();
    });
    // These 0.4 seconds and the wait of 0.2 make 0.6 after the burst, just over the 0.55 that a
    // star is in the air. Whoever changes one of these times must look at the other, or the
    // capsules appear too early or too late.
    return sequence.append(tween::scaleTo(_numberHolder, 1.5f, 0.4))
        .join(tween::scaleTo(_bingoStartIcon, 0, 0.4).ease(Ease::InBack))
        .join(tween::fadeTo(*_numberOfBingosGroup, 0, 0.4))
        .call([this] { _numberOfBingosGroup->object().setActive(false); })
        .wait(0.2);
}

// Changes only the opacity of the group. The particles themselves are started separately, which
// animateIntro does just before it calls this.
void CapsuleIntro::PlayParticlesSparkle(float duration) {
    tween::fadeTo(*_sparkleBurst, 1, static_cast<double>(duration));
}

// Works by opacity too, from whatever value the group has at the moment.
void CapsuleIntro::StopParticlesSparkle(float duration) {
    tween::fadeTo(*_sparkleBurst, 0, static_cast<double>(duration));
}

Sequence CapsuleIntro::sendStars() {
    // Supplies of the same rarity share one burst. Rarities 1, 1 and 3 give two bursts, one with
    // two stars and one with a single star; without supplies there are none.
    std::map<int32_t, int> counts;
    for (int32_t rarity : _capsuleData.capsuleRarities) ++counts[rarity];
    Sequence all(this);
    for (auto [rarity, count] : counts) {
        Sequence burst(this);
        // The interval shrinks with the number of stars, so that a large burst does not drag on:
        // up to four stars leave 0.1 seconds apart, eight leave 0.05 apart. The count cannot be 0
        // here, because an entry exists only once it has been raised. The target's position is
        // read now, so the capsules must already be in their places.
        ABAnimation::BurstArc(burst, nth(_starLevels, rarity).get(),
                              {.from = _starCenter.get(),
                               .to = _capsuleData.getCapsuleTransform(rarity)->worldPosition(),
                               .amount = count,
                               .duration = 0.55,
                               .interval = std::min(0.1, 0.4 / count),
                               .radius = 150,
                               .parent = &object()});
        // Inserted at 0, so the bursts for all rarities start together.
        all.insert(0, burst);
    }
    // The sound comes at 0.5, shortly before the first stars arrive at 0.55.
    return TweenSequenceExtensions::InsertSound(all.speed(_pace), 0.5, _starTweenSFX);
}

// On a time of its own: the capsules do not wait for the purse.
void CapsuleIntro::animateFireCards() {
    constexpr int mostCopies = 15;
    const List* tokens = _req[FireCardPayoutKey].ifList();
    // Nothing is shown or prepared unless the streak had enough lamps, the round had a bingo and
    // the reply carries a payout list.
    if (_capsuleData.lamps < BingoStreaks::FireCardsStreak || _capsuleData.bingos < 1 || !tokens) return;
    TabulonMLPtr payout = TabulonML::Make(*tokens);
    // Rounded and not cut off, so that a target of 9.9999 counts as 10.
    auto total = static_cast<int>(std::nearbyint(payout->target()));
    _toast->init(payout);
    _toast->holdBackPayout();
    _fireCardsParentTransform->setActive(true);
    _fireCardsParentTransform->setScale(0);
    _fireCardsPointScore->setValue(0, PolishingTextTween::AnimationMode::Never);

    // The flight is given no owner and may end after this component has gone, so its callback is
    // bound to the component's life. Only on landing does the toast update the inventory, to match
    // what the player sees.
    Action landed = whileAlive(this, [this] {
        _toast->updateInventory();
        _toast->animateUp(0.4f).delay(2 * _fireCardTweenIntervals);
    });
    Sequence(this)
        .append(tween::scaleTo(_fireCardsParentTransform, 1, _fireCardScaleUpDuration).ease(Ease::OutBack))
        .join(_fireCardsPointScore->setValue(total, PolishingTextTween::AnimationMode::Always, {}, 0.6))
        .append(_toast->animateDown(static_cast<float>(_fireCardTweenIntervals)))
        .call([=, this] {
            // The copies are capped while the number on show is not: a total of 40 sends 15, a
            // total of 6 sends 6. Sprite and position are read only now, when the parent has grown
            // to full size. The flight does not hold up the sequence, so the parent shrinks while
            // the copies are still under way.
            RewardFlight{.art = _tweenItem->sprite(),
                         .from = _tweenItem->object().worldPosition(),
                         .receiver = "currency_27",
                         .copies = std::min(total, mostCopies),
                         .duration = _tweenCurrencyDuration,
                         .interval = 0.05,
                         .onComplete = landed}
                .start();
        })
        .append(tween::scaleTo(_fireCardsParentTransform, 0, 0.3).ease(Ease::InBack))
        .call([this] { _fireCardsParentTransform->setActive(false); });
}

// The super charger

Sequence CapsuleIntro::tweenSuperChargeOn() {
    // The charger is switched on in a callback, so it appears when the sequence plays and not when
    // it is built. It then moves from wherever it stands to the zero position.
    return Sequence(this)
        .call([this] { _superCharger->setActive(true); })
        .append(tween::moveTo(_superCharger, {}, _superChargerTweenOnDuration).ease(Ease::OutSine));
}

Sequence CapsuleIntro::tweenSuperChargerApply() {
    Sequence sequence(this);
    ABAnimation::Anim_ArcUp(sequence, *_superCharger, _superChargerTarget.get(), _superChargerApplyDuration);
    // The charger vanishes in the same step in which the pop begins, so that the one seems to turn
    // into the other.
    sequence.call([this] {
        _superCharger->setActive(false);
        _shockAnimationPop->playCustom("large", false);
    });
    // applyAllCapsuleCharges is called while the sequence is being built, not at the impact. Each
    // applySuperCharger therefore runs at once, and only the sequence it returns waits for its
    // turn.
    return TweenSequenceExtensions::AppendSound(sequence, onImpactChargeSoundEffect).append(applyAllCapsuleCharges());
}

Sequence CapsuleIntro::applyAllCapsuleCharges() {
    Sequence all(this);
    // All start at 0, so the whole lasts as long as the slowest capsule. An empty list gives an
    // empty sequence.
    for (const Ref<ChickletPostGameCapsule>& capsule : _postGameCapsules) all.insert(0, capsule->applySuperCharger());
    return all;
}
