/*
 * Stages what a card does when a bingo or a full card comes, and dresses it for play with or
 * without its header. A celebration is one sequence: a hop of the badge, a flash of the card, and
 * the word that _bingoAnimation shouts. celebrate() holds _currentAnimationComplete at false while
 * that sequence runs; its last step sets the flag again and starts what is queued. The story card
 * changes just the number shown: it swaps the points for ink before the celebration is queued, and
 * keeps a running total to do so.
 */
#include "room/card/shared_bingo_card_v2.hpp"

#include "base/registry/convert_geometry.hpp"
#include "bingo/flow/bingo_state.hpp"
#include "engine/draw/mask.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "framework/screens/context.hpp"
#include "fx/tween/sequence_extensions.hpp"
#include "room/card/in_round.hpp"
#include "room/celebration/shared_bingo_skeleton_sequence.hpp"

using CardV2 = SharedBingoCardV2;

const ClassInfo CardV2::info("SharedBingoCardV2", &SharedBingoCard::info, makes<CardV2>(),
                             {field("_bingoAnimation", &CardV2::_bingoAnimation),
                              field("_borderHeader", &CardV2::_borderHeader),
                              field("_borderNoHeader", &CardV2::_borderNoHeader),
                              field("_withHeaderMaskGraphic", &CardV2::_withHeaderMaskGraphic),
                              field("_withHeaderMask", &CardV2::_withHeaderMask),
                              field("_noHeaderMask", &CardV2::_noHeaderMask),
                              field("_headerHorizontal", &CardV2::_headerHorizontal),
                              field("_headerSparkle", &CardV2::_headerSparkle),
                              field("_boardSparkle", &CardV2::_boardSparkle),
                              field("_backgroundFlash", &CardV2::_backgroundFlash),
                              field("_bingoHeaderImage", &CardV2::_bingoHeaderImage),
                              field("_bingoCardMask", &CardV2::_bingoCardMask),
                              field("_bingoGridLines", &CardV2::_bingoGridLines),
                              field("_flashColor", &CardV2::_flashColor),
                              field("_additionalDaubScaleCurve", &CardV2::_additionalDaubScaleCurve),
                              field("_cardPopDuration", &CardV2::_cardPopDuration),
                              field("_cardFlashDuration", &CardV2::_cardFlashDuration),
                              field("_cardPopsizeIncrease", &CardV2::_cardPopsizeIncrease),
                              field("_additionalDaubPopScaleDecrease", &CardV2::_additionalDaubPopScaleDecrease),
                              field("_additionalDaubScaleDownDuration", &CardV2::_additionalDaubScaleDownDuration),
                              field("_additionalDaubScaleUpDuration", &CardV2::_additionalDaubScaleUpDuration)});
const ClassInfo SharedBingoCardProgression::info("SharedBingoCardProgression", &CardV2::info,
                                                 makes<SharedBingoCardProgression>());

void CardV2::setup() {
    SharedBingoCard::setup();
    for (const Ref<Object>& fire : {_fireLoop, _fireCardBacking, _fireCardBackingNoHeader}) show(fire, false);
    // Alpha 0 is the resting state the effects start from: preBingoFlash() jumps the flash to 1
    // and fades it out, swapBingoAssets() fades the mask in.
    for (const Ref<CanvasGroup>& group : {_backgroundFlash, _bingoHeaderImage, _bingoCardMask})
        if (group) group->setAlpha(0);
    for (const Ref<Image>& line : _bingoGridLines) line->setColour(_defaultCardColour);
    for (const Ref<Image>& flash : _headerFlashImages) flash->setColour(_flashColor.withAlpha(0));
    // Without a _bingoAnimation the card still sets up; the error comes with its first
    // celebration.
    if (_bingoAnimation) _bingoAnimation->initBingoSequence();
}

// Two sets of parts exclude each other. Those of the header follow enabled and those of the plain
// board follow its opposite, so a new part has to join one of the two.
void CardV2::enableHeader(bool enabled) {
    enableHeaderV2(enabled);
    show(_headerSparkle, enabled);
    show(_boardSparkle, !enabled);
    show(_headerHorizontal, enabled);
    if (_borderHeader) _borderHeader->object().setActive(enabled);
    if (_borderNoHeader) _borderNoHeader->object().setActive(!enabled);
    if (_withHeaderMaskGraphic) _withHeaderMaskGraphic->setEnabled(enabled);
    if (_withHeaderMask) _withHeaderMask->setEnabled(enabled);
    if (_noHeaderMask) _noHeaderMask->setEnabled(!enabled);
}

// A dip and a return, one after the other. The authored curve shapes the return alone.
void CardV2::popSequence() {
    Sequence(this)
        .append(swell(-_additionalDaubPopScaleDecrease, _additionalDaubScaleDownDuration))
        .append(swell(0, _additionalDaubScaleUpDuration).ease(_additionalDaubScaleCurve));
}

// Turns the card to its bingo look. Lines and mask change back in setup(), which gives them
// _defaultCardColour and alpha 0.
void CardV2::swapBingoAssets() {
    if (_bingoCardMask) Sequence(this).append(tween::fadeTo(_bingoCardMask, 1, _cardFlashDuration));
    for (const Ref<Image>& line : _bingoGridLines) line->setColour(Colour::white);
    for (const Ref<Image>& border : {_borderHeader, _borderNoHeader})
        if (border) border->setColour(Colour::white);
}

// Celebrations

void CardV2::createBingoAnimation(const cachedBingoAnimtion& celebration) {
    if (!_bingoAnimation) throw GameError(object().path() + " has nothing to celebrate with");
    Sequence opening = playSuperChargerHop();
    // There is a sound for 1 to 5 bingos. For other amounts the clip is null and the celebration
    // goes on without it.
    if (SoundClipPtr fanfare = _bingoAnimation->getBingoTierAnimationSound(celebration.BingoAmount))
        TweenSequenceExtensions::AppendSound(opening, fanfare, {.force = true});
    celebrate(opening,
              _bingoAnimation->playBingoAnim(celebration.BingoAmount, celebration.BingoPoints, _headerVisible));
}

void CardV2::createBlackoutBingoAnimation(int32_t bingoPoints) {
    if (!_bingoAnimation) throw GameError(object().path() + " has nothing to celebrate with");
    celebrate(playSuperChargerHop(), _bingoAnimation->playBlackoutBingoAnimation(bingoPoints, _headerVisible));
}

// The word is inserted at _cardPopDuration, counted from the start of the whole sequence and not
// from the end of the flash. With a hop, which lasts just as long, the word begins together with
// the flash: at 0.35 s by default. Without one, the flash begins at 0 and the word follows its two
// swells.
void CardV2::celebrate(Sequence opening, const Sequence& show) {
    _currentAnimationComplete = false;
    object().toFront();
    // The row is asked for inside the call, so it is the quietest one when the word appears, not
    // when the sequence is built.
    opening.target(this)
        .append(preBingoFlash())
        .insertCall(_cardPopDuration, [this] { _bingoAnimation->placeAboveRow(quietestRow()); })
        .insert(_cardPopDuration, show)
        .call([this] {
            // The flag must be set before the queue is played. The other way round, a celebration
            // begun by that call would have its own false overwritten.
            _currentAnimationComplete = true;
            playQueuedAnimations();
        });
}

Sequence CardV2::preBingoFlash() {
    Sequence flash;
    flash.append(swell(_cardPopsizeIncrease, _cardPopDuration / 2).ease(Ease::InOutSine))
        .append(swell(0, _cardPopDuration / 2).ease(Ease::InOutSine));
    if (!_backgroundFlash) return flash;
    // The call raises alpha to 1 just as the fade begins. Without it the fade would run from 0 to
    // 0, since setup() leaves the flash unseen.
    return flash.insertCall(0, [group = _backgroundFlash] { group->setAlpha(1); })
        .insert(0, tween::fadeTo(_backgroundFlash, 0, _cardFlashDuration).ease(Ease::InOutSine));
}

// Gives an empty sequence if there is no visible badge or the round is out of balls, so callers
// can append to the result in either case. Having no BingoState at all does not prevent the hop.
Sequence CardV2::playSuperChargerHop() {
    auto* round = Context::Get<BingoState>();
    if (!_superChargerImage || !_superChargerImage->object().active() || (round && round->outOfBalls())) return {};
    Object& badge = _superChargerImage->object();
    return Sequence()
        .append(tween::scaleTo(badge, 1 + _superChargerPopsizeIncrease, _cardPopDuration / 2).ease(Ease::InOutSine))
        .append(tween::scaleTo(badge, 1, _cardPopDuration / 2).ease(Ease::InOutSine));
}

// In a story

void SharedBingoCardProgression::setup() {
    // A card that is set up anew counts its ink from nothing; a total left over would be taken off
    // its first bingo.
    _inkCollectedFromCard = 0;
    CardV2::setup();
}

void SharedBingoCardProgression::queueBingoAnimation(cachedBingoAnimtion celebration) {
    // The celebration is a copy, so the caller's own keeps its points.
    celebration.BingoPoints = getIncrementAmountProgression(celebration.IsBlackout);
    CardV2::queueBingoAnimation(celebration);
}

// Of the celebration that is about to be queued. The room's row names the ink of all of a card's bingos together.
int32_t SharedBingoCardProgression::getIncrementAmountProgression(bool isBlackout) {
    auto ink = [](std::string_view column, int32_t level) {
        return static_cast<int32_t>(std::ceil(inRound::payout(column, level)));
    };
    if (isBlackout) return ink("payout_blackout_per_card", 1);
    // The payout is a total, so a bingo is worth what it adds. With totals of 2.5 and 5, rounded
    // up to 3 and 5, the first bingo gives 3 - 0 = 3 and the second 5 - 3 = 2. Rounding the
    // totals, not the differences, keeps the sum exact.
    int32_t total = ink("payout_bingos_per_card", _queuedBingo + 1);
    // Stores the new total while taking off the old one. Call this once for a bingo: a second call
    // at the same _queuedBingo would give 0. A blackout returns earlier and leaves the total
    // alone.
    return total - std::exchange(_inkCollectedFromCard, total);
}
