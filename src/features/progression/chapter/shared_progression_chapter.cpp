/*
 * Fills a chapter card from its node's table row and appends the card's movements to sequences
 * that a host passes in. initChapter sets the plain state and setLocked lays the lock over it, so
 * setLocked has to come second: initChapter hides the lock again. doUnlockAnimation leads from the
 * locked look to that of a current chapter. doAnimation clears the fog, changes the description to
 * the ending kept by initChapter, and finally calls flyTokens.
 */
#include "features/progression/chapter/shared_progression_chapter.hpp"

#include "common/audio/sound_player.hpp"
#include "common/content/content_slot.hpp"
#include "display/rules/ml_display.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/text/label.hpp"
#include "features/decorating/tree/crafting_node.hpp"
#include "features/progression/story/story.hpp"
#include "fx/flight/flying_art.hpp"
#include "fx/flight/receivers.hpp"
#include "fx/tween/flight_paths.hpp"
#include "fx/tween/overlays.hpp"
#include "fx/tween/sequence_extensions.hpp"

using Card = SharedProgressionChapter;

const ClassInfo Card::info(
    "SharedProgressionChapter", &MonoStateMachine::info, makes<Card>(),
    {field("image", &Card::image), field("maskLeft", &Card::maskLeft), field("maskRight", &Card::maskRight),
     field("rewards", &Card::rewards), field("rewardCanvas", &Card::rewardCanvas),
     field("rewardGlow", &Card::rewardGlow), field("stampCanvas", &Card::stampCanvas),
     field("curruptionCanvas", &Card::curruptionCanvas), field("lockAreaRight", &Card::lockAreaRight),
     field("descriptionArea", &Card::descriptionArea), field("stamp", &Card::stamp), field("lock", &Card::lock),
     field("lockAreaLeft", &Card::lockAreaLeft), field("descriptionText", &Card::descriptionText),
     field("sepiaColor", &Card::sepiaColor), field("starCollectionSFX", &Card::starCollectionSFX),
     field("tokenCollectionSFX", &Card::tokenCollectionSFX), field("stampSFX", &Card::stampSFX)});

void Card::initChapter(const CraftingNode& node, bool isCurrent) {
    // The node must have a row, since it is read without a check.
    const TypeRow& chapter = *node.nodeRow();
    object().setActive(true);
    // When no story is found for the row's id, the image keeps the picture it has.
    if (std::optional<Story> story = Story::find(chapter.id()))
        Helpers::SetContent(image.get(), story->chapterPicture(node.getSequenceNumber()));
    descriptionText->setText(chapter.getString("description"));
    clensedText = chapter.getString("ending");
    rewards->show(chapter.getZML("payout"));

    // From here on the values that setLocked and the animations change are put back, so that a
    // card can be filled again after it has played.
    for (const Ref<CanvasGroup>& hidden : {stampCanvas, lockAreaRight, rewardGlow}) hidden->setAlpha(0);
    for (const Ref<CanvasGroup>& shown : {descriptionArea, rewardCanvas}) shown->setAlpha(1);
    lockAreaLeft->setActive(false);
    curruptionCanvas->setAlpha(isCurrent ? 1 : 0);
    maskLeft->setFillAmount(1);
    // Only the current chapter starts with its right half filled; for another, doUnlockAnimation
    // fills it.
    maskRight->setFillAmount(isCurrent ? 1 : 0);
    image->setColour(Colour::white);
    image->setGrey(isCurrent ? 0 : 0.1f);
}

void Card::setLocked() {
    lockAreaLeft->setActive(true);
    // The unlock animation leaves the lock at scale 0, so a card locked again needs its size back.
    lock->setScale(1);
    lockAreaRight->setAlpha(1);
    descriptionArea->setAlpha(0);
    image->setColour(sepiaColor);
    curruptionCanvas->setAlpha(0);
}

void Card::doAnimation(Sequence& sequence, Image* bookImage, Action pageCleanse) {
    using namespace TweenSequenceExtensions;
    // The host's pageCleanse runs when the fog is gone, 2.3 seconds after this part begins, and
    // before the flash.
    sequence.append(tween::fadeTo(curruptionCanvas, 0, 2.3)).call(std::move(pageCleanse));
    AppendSound(sequence, starCollectionSFX).wait(0.5);

    // The text changes between the two fades, while the book is fully white, so the swap is not
    // seen. The sequence is the host's and may outlast the card, hence whileAlive.
    Sequence flash;
    flash.append(DOFadeToWhite(bookImage, 1, 0.25))
        .call(whileAlive(this, [this] { descriptionText->setText(clensedText); }))
        .append(DOFadeToWhite(bookImage, 0, 0.25));
    sequence.append(tween::punchScale(bookImage->object(), {-0.1f, -0.1f}, 0.5, 2, 0.5)).join(flash);

    sequence.append(tween::scaleTo(stamp, 0.8f, 0.25).ease(Ease::InCubic))
        .join(tween::fadeTo(stampCanvas, 1, 0.25))
        .join(tween::fadeTo(rewardGlow, 1, 0.25));
    AppendSound(sequence, stampSFX)
        .append(tween::scaleTo(stamp, 1, 0.25).ease(Ease::OutCubic))
        .join(tween::fadeTo(rewardGlow, 0, 0.25));
    // The wait covers the flight: of ten tokens the last starts after 0.9 seconds and flies for
    // 0.5, so it lands at 1.4.
    sequence.call(whileAlive(this, [this] { flyTokens(); })).wait(1.5);
}

void Card::flyTokens() {
    constexpr int mostTokens = 10;
    SoundPlayer::PlaySoundClip(tokenCollectionSFX);
    std::vector<TabulonMLPtr> won = rewards->totalML()->tokens();
    // Only the first token entry of the payout counts: a target of 3 sends 3 tokens, one of 250
    // sends 10, and an empty payout sends none.
    int tokens = won.empty() ? 0 : std::min(static_cast<int>(won.front()->target()), mostTokens);
    auto* wallet = AtoBReceiverAnimator::findReceiver("currency_27");
    ScreenPosition from(&rewards->object()), to(wallet ? wallet->receiverTransform() : nullptr);
    for (int k = 0; k < tokens; ++k) {
        Object& token = ABAnimation::SpriteMaker("icons/token", CanvasManager::Layer::TopMost);
        token.setWorldPosition(from.position());
        Sequence(&token).wait(k * 0.1).append(ABAnimation::calculateTween(token, 0.5, from, to)).call([&token] {
            token.destroy();
        });
    }
    tween::fadeTo(rewardCanvas, 0.3f, 1);
}

// The shake comes first; the joined tweens then start together, and the fog ends last, 1.5 seconds
// after the shake. Fog, colour, grey and right mask end at the values that initChapter gives a
// current chapter.
void Card::doUnlockAnimation(Sequence& sequence) {
    sequence.call(whileAlive(this, [this] { maskRight->setFillAmount(1); }))
        .append(tween::shakeRotation(lock, 0.5, {.strength = {14, 14}, .vibrato = 16}))
        .append(tween::fadeTo(descriptionArea, 1, 1))
        .join(tween::scaleTo(lock, 0, 0.3).ease(Ease::InBack))
        .join(tween::fadeTo(lockAreaRight, 0, 1))
        .join(tween::greyTo(image, 0, 1))
        .join(tween::colourTo(image, Colour::white, 1))
        .join(tween::fadeTo(curruptionCanvas, 1, 1.5));
}
