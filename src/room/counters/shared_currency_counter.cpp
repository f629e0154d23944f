/*
 * Counts what is collected in a round and shows it as an item that climbs through tiers. Two sums
 * are kept apart: _count is the amount for the text, while _collectedAmount counts arrivals and
 * decides the tier during play. The start loads the tier thresholds and may choose a picture;
 * arrivals then update the sums, and most of the visible effects hang on separate calls. The
 * closing sequence is built from one climb for each tier reached, and animateOut fades the whole
 * away.
 */
#include "room/counters/shared_currency_counter.hpp"

#include "base/value/convert.hpp"
#include "bingo/card/card_item.hpp"
#include "bingo/room/bingo_information.hpp"
#include "common/audio/sound_player.hpp"
#include "common/content/content_slot.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/settings.hpp"
#include "common/templates/templates.hpp"
#include "data/types/type_select.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/draw/image.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/text/label.hpp"
#include "features/passes/events/reward_milestones_operation.hpp"
#include "framework/canvas/transform_extensions.hpp"
#include "framework/screens/context.hpp"
#include "fx/skeleton/animation_sequence_skeleton.hpp"
#include "fx/skeleton/skeleton_animation_controller.hpp"
#include "fx/text/polishing_text_tween.hpp"
#include "fx/tween/overlays.hpp"
#include "fx/tween/sequence_extensions.hpp"

const ClassInfo SharedCurrencyCounter::info(
    "SharedCurrencyCounter", &Component::info, makes<SharedCurrencyCounter>(),
    {field("_itemPop1Clip", &SharedCurrencyCounter::_itemPop1Clip),
     field("_itemPop2Clip", &SharedCurrencyCounter::_itemPop2Clip),
     field("_itemPop3Clip", &SharedCurrencyCounter::_itemPop3Clip),
     field("_itemPop4Clip", &SharedCurrencyCounter::_itemPop4Clip),
     field("_itemPop5Clip", &SharedCurrencyCounter::_itemPop5Clip),
     field("_itemTween", &SharedCurrencyCounter::_itemTween),
     field("_collectSound", &SharedCurrencyCounter::_collectSound),
     field("_setUpOnStart", &SharedCurrencyCounter::_setUpOnStart),
     field("_setCollectionIcon", &SharedCurrencyCounter::_setCollectionIcon),
     field("_rootCanvas", &SharedCurrencyCounter::_rootCanvas),
     field("_burstSpinCanvas", &SharedCurrencyCounter::_burstSpinCanvas),
     field("_collectionItem", &SharedCurrencyCounter::_collectionItem),
     field("_itemBackground", &SharedCurrencyCounter::_itemBackground),
     field("_textBackground", &SharedCurrencyCounter::_textBackground),
     field("_collectionItemList", &SharedCurrencyCounter::_collectionItemList),
     field("_textCounter", &SharedCurrencyCounter::_textCounter),
     field("_currencyId", &SharedCurrencyCounter::_currencyId),
     field("_popCircle", &SharedCurrencyCounter::_popCircle),
     field("_tierCollectionSkeletonController", &SharedCurrencyCounter::_tierCollectionSkeletonController),
     field("_itemSkeleton", &SharedCurrencyCounter::_itemSkeleton),
     field("_onHitSkeletonEffect", &SharedCurrencyCounter::_onHitSkeletonEffect),
     field("_itemSkeletonParent", &SharedCurrencyCounter::_itemSkeletonParent),
     field("_itemSkeletonScaleSize", &SharedCurrencyCounter::_itemSkeletonScaleSize),
     field("_itemSkeletonPopUpDuration", &SharedCurrencyCounter::_itemSkeletonPopUpDuration),
     field("_itemSkeletonPopDownDuration", &SharedCurrencyCounter::_itemSkeletonPopDownDuration),
     field("_itemPostGameScale", &SharedCurrencyCounter::_itemPostGameScale),
     field("_popCurve", &SharedCurrencyCounter::_popCurve),
     field("_shakeStrength", &SharedCurrencyCounter::_shakeStrength),
     field("_shakeVibration", &SharedCurrencyCounter::_shakeVibration),
     field("_tierShake", &SharedCurrencyCounter::_tierShake),
     field("_shakeDuration", &SharedCurrencyCounter::_shakeDuration),
     field("_effectIntervalDuration", &SharedCurrencyCounter::_effectIntervalDuration),
     field("_endingInteral", &SharedCurrencyCounter::_endingInteral)},
    {method("incrementProgression", &SharedCurrencyCounter::incrementProgression),
     method("playOnHitSkeleton", &SharedCurrencyCounter::playOnHitSkeleton)});

namespace {
// Tied to the five pop sounds and to the idle animations that getTierAnimation names; raising it
// needs more of both.
constexpr size_t mostTiers = 5;

Sequence greet(Image* image, double duration) {
    return TweenSequenceExtensions::DOPulseAndFlash(image, duration, 0.1, 1, 1.2f);
}
}  // namespace

SharedCurrencyCounter* SharedCurrencyCounter::Make() {
    return Helpers::Create<SharedCurrencyCounter>("shared/sharedCurrencyCounter");
}

void SharedCurrencyCounter::onCreated() {
    // Hidden until climbTo reaches the last tier and fades it in.
    if (_burstSpinCanvas) _burstSpinCanvas->setAlpha(0);
}

void SharedCurrencyCounter::onStarted() {
    // Loaded even if nothing is set up on start, because the tier methods measure against this
    // list. It is cut to five so that climbTo can index its sounds by tier.
    _itemProgressTiers = Helpers::settingListInt("bingo_room_collection_fill_tiers");
    if (_itemProgressTiers.size() > mostTiers) _itemProgressTiers.resize(mostTiers);
    if (!_setUpOnStart) return;

    // Without a picture the authored images stay as they are.
    if (Value picture = _setCollectionIcon ? itemPicture() : Value(); !picture.none()) {
        if (_collectionItem) Helpers::SetContent(_collectionItem.get(), picture);
        for (const Ref<Image>& item : _collectionItemList) Helpers::SetContent(item.get(), picture);
    }
    setTierAnimation();
}

Value SharedCurrencyCounter::itemPicture() const {
    auto* information = Context::Get<BingoInformation>();
    BingoRoomSettingsPtr room = information ? information->bingoRoomSettings() : nullptr;
    auto spriteOf = [](std::string_view table, int32_t id) {
        // An id below 1 or a missing row gives an empty value, which the caller takes as no
        // picture.
        TypeRowPtr row = id >= 1 ? TypeSelect::Select(table, id) : nullptr;
        return row ? Value(row->getString("sprite")) : Value();
    };
    // The first source that applies decides, and the later ones are not tried even if its row is
    // missing. The order is: own currency without a room, the item generation of the room's group,
    // the currency named in its prefab data, and last the own or the event's currency.
    if (!room) return spriteOf("currencies", _currencyId);
    if (int32_t item = room->bingoRoomGroup() ? room->bingoRoomGroup()->getInt("item_generation") : 0; item >= 1) {
        // An event dresses the items that it deals.
        for (auto& [card, dealt] : information->cardItemSets())
            for (const CardItemPtr& prize : dealt)
                if (prize->rowSet() == "lo_item_generation" && prize->rowKey() == item) return prize->sprite();
        return spriteOf("lo_item_generation", item);
    }
    if (const Value* named = room->prefabData().find("currency_id"))
        return spriteOf("currencies", Convert::integer32(*named).value_or(0));
    auto* event = dynamic_cast<RewardMilestonesLiveOperation*>(room->liveOp.get());
    // An authored currency of 1 or more wins over the event's. The event counts only if it is of
    // the milestone kind, as the cast gives null for others.
    return spriteOf("currencies", _currencyId < 1 && event ? event->currencyId() : _currencyId);
}

// Amounts

int32_t SharedCurrencyCounter::worthOf(const CardItem& item) const {
    using namespace Constants::Currencies;
    // Magic ink is worth the item's multiplier and event items their found amount; for other
    // currencies an item is worth 0.
    return _currencyId == MagicInk ? item.multiplier() : _currencyId == EventItemId ? item.found() : 0;
}

void SharedCurrencyCounter::incrementText(int32_t increment) {
    _count += increment;
    // The running roll is brought to its end first, so quick arrivals don't hold each other up:
    // from 10, two gains of 5 finish at 15 and then roll on to 20.
    _counterTween.complete();
    if (_textCounter)
        _counterTween = _textCounter->setValue(_count, PolishingTextTween::AnimationMode::Always, {}, 0.25);
    SoundPlayer::PlaySoundClip(_collectSound);
}

void SharedCurrencyCounter::incrementProgression(int32_t increment) {
    incrementText(increment);
    // An arrival counts once for the tiers, however much it brings: an increment of 50 adds 50 to
    // the text and 1 here.
    ++_collectedAmount;
    setTierAnimation();
}

void SharedCurrencyCounter::incrementProgressionAddiondlDaubs(int32_t increment) {
    // Adds to the sums silently. The text and the tier catch up with the next
    // incrementProgression, which works from the same sums.
    _count += increment;
    ++_collectedAmount;
}

void SharedCurrencyCounter::resetAmount() {
    if (_textCounter) _textCounter->setValue(0, PolishingTextTween::AnimationMode::Never);
}

// Arrivals

Sequence SharedCurrencyCounter::pulseAndFlashItems(double duration) {
    Sequence sequence(this);
    // Everything is inserted at 0, so the items pulse together and not in turn.
    sequence.insert(0, greet(_collectionItem.get(), duration));
    for (const Ref<Image>& item : _collectionItemList) sequence.insert(0, greet(item.get(), duration));
    return sequence;
}

void SharedCurrencyCounter::collectionPulse(float multiplier) {
    double duration = multiplier * 0.1;
    // The last pulse is completed rather than killed, so the images are not caught half scaled
    // when the next one begins. A multiplier of 3 makes a pulse of 0.3 seconds.
    _pulse.complete();
    _pulse = pulseAndFlashItems(duration)
                 .insert(0, greet(_itemBackground.get(), duration))
                 .insert(0, greet(_textBackground.get(), duration));
}

void SharedCurrencyCounter::playLinearBackgroundFlash(double duration) {
    if (_itemBackground) tween::flash(_itemBackground.get(), duration).ease(Ease::Linear);
}

void SharedCurrencyCounter::playOnHitSkeleton() {
    if (_onHitSkeletonEffect) _onHitSkeletonEffect->play("intro");
}

void SharedCurrencyCounter::circlePop() {
    if (_popCircle) _popCircle->playCustom("small", false);
}

// Tiers

int32_t SharedCurrencyCounter::getTiersReached(int32_t amount) const {
    // Counts the thresholds that the amount meets: with 1, 3 and 5, an amount of 4 reaches two
    // tiers. An empty list gives none.
    return static_cast<int32_t>(
        std::ranges::count_if(_itemProgressTiers, [&](int32_t least) { return amount >= least; }));
}

Text SharedCurrencyCounter::getTierAnimation(int32_t tiers) {
    // Numbers outside 2 to 5 fall back to "idle1", so the item has an animation before its first
    // tier too.
    return "idle" + std::to_string(tiers >= 2 && tiers <= static_cast<int32_t>(mostTiers) ? tiers : 1);
}

float SharedCurrencyCounter::getTierScale(int32_t index) const {
    // A tier without an authored scale stays at 1. A negative index turns into a huge size_t and
    // ends there as well.
    return static_cast<size_t>(index) < _itemPostGameScale.size() ? _itemPostGameScale[static_cast<size_t>(index)] : 1;
}

double SharedCurrencyCounter::getEffectSkeletonDuration(int32_t bingosCollected) const {
    // Uses the same interval as animateToFinalTier, so both must change together. The closing wait
    // is not included: three tiers at 0.5 give 1.5 seconds.
    return _effectIntervalDuration * getTiersReached(bingosCollected);
}

void SharedCurrencyCounter::setTierAnimation() {
    if (!_itemSkeleton) return;
    int32_t tiers = getTiersReached(_collectedAmount);
    // The loop is started only when the tier rises, so arrivals within a tier do not throw it back
    // to its beginning. The exchange remembers the new tier in either case.
    if (tiers > std::exchange(_lastTierReached, tiers))
        _itemSkeleton->play(getTierAnimation(tiers), AnimationSequenceSkeleton::PlayType::PlayLoop);
    // Each call pops the item, with or without a new tier. A pop under way is killed first, as
    // both would scale the same parent.
    _pop.kill();
    _pop = Sequence(this)
               .append(tween::scaleTo(_itemSkeletonParent, _itemSkeletonScaleSize, _itemSkeletonPopUpDuration))
               .append(tween::scaleTo(_itemSkeletonParent, 1, _itemSkeletonPopDownDuration))
               .ease(_popCurve);
}

Sequence SharedCurrencyCounter::animateToFinalTier(int32_t bingosCollected, Action onStateChange, Action onFinal) {
    // The counter moves to the top layer but keeps its place in the world, so it does not jump on
    // the screen.
    TransformExtensions::SetCanvasLayer(object(), CanvasManager::Layer::TopMost, Placement::KeepWorld);
    int32_t tiers = getTiersReached(bingosCollected);
    Sequence sequence(this);
    TweenSequenceExtensions::AppendSound(sequence, _itemTween);
    sequence.insert(0, tween::fadeTo(_rootCanvas.get(), 1, 0.15));
    if (_tierCollectionSkeletonController)
        sequence.insertCall(
            0, [this, tiers] { _tierCollectionSkeletonController->play("intro" + std::to_string(tiers)); });
    // The climbs start one interval apart, at 0, 0.5 and 1 for an interval of 0.5, and overlap if
    // they last longer than that. onStateChange is called once per tier, so with no tier reached
    // neither callback runs.
    for (int32_t index = 0; index < tiers; ++index)
        sequence.insert(index * _effectIntervalDuration, climbTo(index, onStateChange, onFinal));
    return sequence.wait(_endingInteral);
}

Sequence SharedCurrencyCounter::climbTo(int32_t index, const Action& onStateChange, const Action& onFinal) {
    Sequence step(this);
    // True only for the last threshold in the list: with five of them, reaching four never calls
    // onFinal. The step is still empty here, so the call falls on its very start.
    if (static_cast<size_t>(index) + 1 >= _itemProgressTiers.size())
        step.call(onFinal).insert(0, tween::fadeTo(_burstSpinCanvas.get(), 1, 0.25));
    // The index stays within these five because onStarted cuts the list of thresholds.
    const SoundClipPtr pops[mostTiers] = {_itemPop1Clip, _itemPop2Clip, _itemPop3Clip, _itemPop4Clip, _itemPop5Clip};
    TweenSequenceExtensions::InsertSound(step, 0, pops[index]).insertCall(0, onStateChange);
    if (_itemSkeleton)
        step.insert(0, _itemSkeleton->play(getTierAnimation(index + 1), AnimationSequenceSkeleton::PlayType::PlayLoop));
    // The item overshoots its resting scale by 0.25 and then settles, for example from 1.25 to 1.
    step.insert(0, tween::scaleTo(_itemSkeletonParent, getTierScale(index) + 0.25f, _itemSkeletonPopUpDuration))
        .insert(_itemSkeletonPopUpDuration,
                tween::scaleTo(_itemSkeletonParent, getTierScale(index), _itemSkeletonPopDownDuration));
    // Tiers are indexed from 0, so a _tierShake of 3 shakes the fourth and fifth. The shake is
    // appended and thus waits for all that was inserted above.
    if (index < _tierShake) return step;
    return step.append(
        tween::shakePosition(_itemSkeletonParent, _shakeDuration,
                             {.strength = {_shakeStrength, _shakeStrength}, .vibrato = _shakeVibration}));
}

void SharedCurrencyCounter::animateOut() {
    // The item and the text vanish at once, while the rest fades over half a second.
    if (_collectionItem) _collectionItem->setEnabled(false);
    if (_textCounter && _textCounter->textMesh()) _textCounter->textMesh()->setEnabled(false);
    tween::fadeTo(_rootCanvas.get(), 0, 0.5).ease(AnimationCurveLibrary::GetCurve(AnimationEase::EaseIn1));
}
