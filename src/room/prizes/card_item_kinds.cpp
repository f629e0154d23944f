/*
 * Kinds of prize view for a bingo cell that differ from the plain one in how they arrive or how
 * they are claimed. The Make functions go through the base's create, which fills in the cell, its
 * view and the boost level before an animation is asked for. The animations are handed back as
 * sequences whose callbacks run later, so many of them look up the cell, the counter or the lesson
 * again at that moment. _claimed, kept by the base, is what stops an arrival that is still playing
 * from undoing a claim.
 */
#include "room/prizes/card_item_kinds.hpp"

#include "base/registry/convert_geometry.hpp"
#include "bingo/card/bingo_card.hpp"
#include "common/audio/sound_player.hpp"
#include "common/rules/feature_unlocks.hpp"
#include "common/settings/constants_bingo.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/scene/scene.hpp"
#include "features/tutorial/dialog/tutorial_dialog_layouts.hpp"
#include "framework/root/game.hpp"
#include "fx/skeleton/animation_sequence_skeleton.hpp"
#include "fx/trails/particle_trail.hpp"
#include "fx/tween/overlays.hpp"
#include "room/card/active_bingo_card_cell.hpp"
#include "room/card/in_round.hpp"
#include "room/counters/shared_currency_counter.hpp"

using Boosted = SharedCardItemBoosted;
using Collected = SharedCardItemPremiumMilestone;
using Hat = SharedCardItemWitchHat;
using HatDrop = SharedCardItemWitchHatDrop;

const ClassInfo Boosted::info("SharedCardItemBoosted", &SharedCardItem::info, makes<Boosted>(), {}, {},
                              {function("Make", &Boosted::Make)});
const ClassInfo Collected::info("SharedCardItemPremiumMilestone", &Boosted::info, makes<Collected>(),
                                {field("_collectionSound", &Collected::_collectionSound),
                                 field("_boostImages", &Collected::_boostImages)},
                                {}, {function("Make", &Collected::Make)});
const ClassInfo SharedCardItemTutorial::info("SharedCardItemTutorial", &SharedCardItem::info,
                                             makes<SharedCardItemTutorial>(), {}, {},
                                             {function("Make", &SharedCardItemTutorial::Make)});
// Registered without a maker: it has no Make either, and only lends its three fields and its
// helpers to the two hat kinds below.
const ClassInfo CardItemByMagic::info("CardItemByMagic", &SharedCardItem::info, nullptr,
                                      {field("_witchBurstEffect", &CardItemByMagic::_witchBurstEffect),
                                       field("_witchImageColor", &CardItemByMagic::_witchImageColor),
                                       field("_fadeOutDuration", &CardItemByMagic::_fadeOutDuration)});
const ClassInfo Hat::info("SharedCardItemWitchHat", &CardItemByMagic::info, makes<Hat>(),
                          {field("_daubInterval", &Hat::_daubInterval),
                           field("_collectSoundEffect", &Hat::_collectSoundEffect)},
                          {}, {function("Make", &Hat::Make)});
const ClassInfo HatDrop::info("SharedCardItemWitchHatDrop", &CardItemByMagic::info, makes<HatDrop>(), {}, {},
                              {function("Make", &HatDrop::Make)});

// In a brighter light

class Boosted::StateNoBoost : public MonoState {};
class Boosted::StateSuper : public MonoState {};
class Boosted::StateMega : public MonoState {};
class Boosted::StateEpic : public MonoState {};
class Boosted::StateLegendary : public MonoState {};

// The state changes at once, when the sequence is built, not when it plays. Level 3 gives
// StateMega; level 1, and whatever lies outside 2 to 5, falls through to StateNoBoost.
Sequence Boosted::animateReachedCell() {
    toState(_boostLevel == 2   ? StateClass::of<StateSuper>()
            : _boostLevel == 3 ? StateClass::of<StateMega>()
            : _boostLevel == 4 ? StateClass::of<StateEpic>()
            : _boostLevel == 5 ? StateClass::of<StateLegendary>()
                               : StateClass::of<StateNoBoost>());
    return SharedCardItem::animateReachedCell();
}

// The fade hangs on the end of the name, and whileAlive drops it if the view has been destroyed
// before that.
void Boosted::createPopUp() {
    popUp(withMultiplier(_cardItem->itemName()), whileAlive(this, [this] { fade(); }));
}

// For the room's counter

void Collected::onCreated() {
    Boosted::onCreated();
    TabulonRowPtr personal = Game::Me() ? Game::Me()->personal() : nullptr;
    if (!personal || personal->getInt(Helpers::PersonalDevGradeFlag) != 1) return;
    for (const Ref<Image>& glow : _boostImages) glow->setEnabled(false);  // it would hide the cell's grade
}

// Takes the place of the fade in Boosted: here the end of the name starts the flight, and the
// flight does the fading.
void Collected::createPopUp() {
    popUp(withMultiplier(_cardItem->itemName()), whileAlive(this, [this] { flyToCounter(); }));
}

// Sends one trail for each time the prize counts, starting them 0.1 s apart. With a multiplier of
// 3 they leave at 0, 0.1 and 0.2 s; the first to arrive pulses the counter with 3, the third makes
// it pop. With a multiplier of 1 the same arrival does both.
void Collected::flyToCounter() {
    // Set on the first call, so a second one can neither fly again nor add to the counter twice.
    if (std::exchange(_isPlayed, true)) return;
    if (_collectionSound) SoundPlayer::PlaySoundClip(_collectionSound);
    int32_t count = _cardItem->multiplier();
    auto greet = [count](int32_t arrival) {
        // Looked up on each arrival, not once before the flight, since the trails land later.
        SharedCurrencyCounter* counter = inRound::counter();
        if (counter && arrival == 0) counter->collectionPulse(static_cast<float>(count));
        if (counter && arrival == count - 1) counter->circlePop();
    };

    Sequence flight(this);
    // Without a target there is nothing to fly to, and the greetings below run in the flight
    // without trails.
    Object* target = inRound::additionalDaubs() ? nullptr : inRound::counterTarget();
    for (int32_t i = 0; i < count; ++i) {
        Action arrived = [greet, i] { greet(i); };
        AbstractParticleTrail::Start start(_content->worldPosition(), inRound::cardHolder());
        if (!target)
            flight.call(arrived);
        else if (auto* trail = SharedParticleTrailBingoRoom::Make(start, target, _boostColor, true, arrived))
            flight.insert(0.1 * i, trail->animateTrail(0.5));
    }
    // Once for the whole flight, not for each trail: the worth is added in one step, and the view
    // may go only after that.
    flight.call([this] {
        updateCurrencyCounter();
        fade();
    });
}

// In a lesson

Sequence SharedCardItemTutorial::animateClaimed() {
    // The order of the tests matters: _claimed is set only when the cell holds the lesson's item,
    // so a call for another prize leaves the view unclaimed.
    constexpr int32_t kind = Constants::CellPrizes::RiggedItemId;
    if (!_cell || _cell->prize() != kind || std::exchange(_claimed, true)) return {};
    return Sequence(this).call([this] {
        TypeRowPtr row = TypeSelect::Select("cell_prizes", kind);
        popUp(withMultiplier(row ? row->getString("name") : Text()));
        auto* lesson = Scene::current().findComponent<SharedTutorialDialogTop>();
        Object* target = lesson ? lesson->target() : nullptr;
        if (!target) return;
        showItem();
        // Out of the cell and into the card holder, keeping its place on the screen, so that the
        // flight starts where the item lay.
        _content->setParent(inRound::cardHolder(), Placement::KeepWorld);
        // The two eases bend the path. Halfway through the 2 s, InSine has covered about 29% of
        // the way across and OutSine about 71% of the way up or down. This is a sequence of its
        // own, so the one that was returned does not wait for the landing.
        Sequence(this)
            .append(tween::moveWorldXTo(_content, target->worldPosition().x, 2).ease(Ease::InSine))
            .join(tween::moveWorldYTo(_content, target->worldPosition().y, 2).ease(Ease::OutSine))
            .call([this] { fade(); });
    });
}

// The hat

Sequence CardItemByMagic::appear(double tintFadesAt, double fadeIn, Action atPeak) {
    // Shows the picture over the whole cell, swells it, fades it out, then puts it back in its
    // place and fades it in with its halo. tintFadesAt counts from the start of the swell, fadeIn
    // is the length of the last step, and atPeak runs between growing and shrinking.
    Object& picture = _sprite->object();
    auto fill = [this](Object* parent) {
        _sprite->object().setParent(parent);
        _sprite->object().stretch();
    };
    // Grows for 0.15 s and shrinks for 0.15 s, so atPeak comes at 0.15 s. The hat passes 0.25 for
    // the tint, which thus starts to fade 0.05 s before the shrinking ends; the drop passes 0 and
    // loses it while growing.
    Sequence swell;
    swell.append(tween::scaleTo(picture, 1.75f, 0.15))
        .call(std::move(atPeak))
        .append(tween::scaleTo(picture, 1, 0.15))
        .insert(tintFadesAt, TweenSequenceExtensions::DOFadeToWhite(_sprite.get(), 0, 0.15))
        .ease(Ease::OutCubic);
    return Sequence(this)
        .call([this, fill] {
            if (_activeCell) fill(_activeCell->numberParent());
            _sprite->setAlpha(1);
            _sprite->setOverlay(_witchImageColor);
        })
        .append(swell)
        .append(tween::fadeTo(_sprite, 0, _fadeOutDuration))
        .call([this, fill, fadeIn] {
            // Back under _content, because that is what a claim moves and reparents.
            fill(_content.get());
            // Decided only now, since the cell may have been claimed during the swell; fading in
            // then would bring back a picture that the claim is taking away. The fade is a
            // separate sequence, and the wait below makes the returned one last as long.
            if (!_claimed)
                Sequence(this).append(tween::fadeTo(_sprite, 1, fadeIn)).join(tween::fadeTo(_halo, 1, fadeIn));
        })
        .wait(fadeIn);
}

void CardItemByMagic::burst(const Text& clip) {
    if (!_witchBurstEffect) return;
    Object& stars = _witchBurstEffect->object();
    if (_activeCell) stars.setWorldPosition(_activeCell->object().worldPosition());
    Sequence(this).append(_witchBurstEffect->play(clip)).append(_witchBurstEffect->play("empty"));
}

// Replaces the base's claim completely, so no name rises. _claimed is set while building, before
// anything plays, so that an appear() still under way skips its fade-in.
Sequence Hat::animateClaimed() {
    _claimed = true;
    return Sequence(this)
        .call([this] {
            // The claim can come while appear() has the picture faded out.
            _sprite->setAlpha(1);
            // First over the cell, then into the holder with KeepWorld, which preserves the place
            // just set.
            if (_activeCell) _content->setWorldPosition(_activeCell->object().worldPosition());
            if (Object* holder = inRound::cardHolder()) _content->setParent(holder, Placement::KeepWorld);
            burst("burst_lrg");
            if (_collectSoundEffect) SoundPlayer::PlaySoundClip(_collectSoundEffect);
        })
        .append(tween::scaleTo(_sprite->object(), 2, 0.75).ease(Ease::OutSine))
        .insert(0.25, tween::fadeTo(_sprite, 0, 0.5).ease(Ease::Linear))
        .insertCall(_daubInterval, [this] { createWitchHatItems(); })
        .append(cellPoints());
}

// Goes through the card's hat data entry by entry. The collection id is handled directly; other
// ids need a row in the table for their cell prize, and one without a row is passed over.
void Hat::createWitchHatItems() {
    BingoCard* card = _cell ? _cell->card() : nullptr;
    if (!card) return;
    for (const Value& entry : card->witchHatData()) {
        if (entry["id"].integer() == Constants::WitchHatItems::CollectionItemId)
            card->createCollectionItem();
        else if (TypeRowPtr row = TypeSelect::Select("bingo_streak_witch_items", entry["id"]))
            card->hideGarenteedPrize(row->getInt("cell_prize"), entry["green_cell"].integer() > 0);
    }
    card->hideWitchHatCollectionItems();
}

// The stars burst at the peak of the swell, 0.15 s in.
Sequence HatDrop::animateReachedCell() {
    return appear(0, 0.1, [this] { burst("burst_sml"); });
}

// What the room collects counts there, also when it came from the hat.
Sequence HatDrop::animateClaimed() {
    // Must be read before the base's claim is built, since that sets _claimed. On a second claim
    // it is false, and the counter is not raised again.
    bool collected = !_claimed && _cell && _cell->prize() == Constants::CellPrizes::CollectionItemWitchHat;
    Sequence claim = SharedCardItem::animateClaimed();
    return collected ? claim.call([this] { updateCurrencyCounter(); }) : claim;
}
