#pragma once

#include "common/audio/clip_field.hpp"
#include "engine/motion/sequence.hpp"
#include "framework/states/mono_state_machine.hpp"

class CanvasGroup;
class CraftingNode;
class Image;
class Label;
class MLDisplay;

// One chapter on a card of its own, outside the book: its picture under a fog, its words and its rewards, or a lock.
// Its host puts the card's two movements into a sequence of the host's.
class SharedProgressionChapter : public MonoStateMachine {
    REGISTERED_CLASS
public:
    void initChapter(const CraftingNode& node, bool isCurrent);
    void setLocked();

    // The fog lifts, the host's book flashes, the stamp lands, and the first reward flies as tokens.
    void doAnimation(Sequence& sequence, Image* bookImage, Action pageCleanse);
    void doUnlockAnimation(Sequence& sequence);

private:
    void flyTokens();

    // Authored.
    Ref<Image> image, maskLeft, maskRight;  // the masks are the mount of each half, drawn by their fill
    Ref<MLDisplay> rewards;
    Ref<CanvasGroup> rewardCanvas, rewardGlow, stampCanvas, curruptionCanvas, lockAreaRight, descriptionArea;
    Ref<Object> stamp, lock, lockAreaLeft;
    Ref<Label> descriptionText;
    Colour sepiaColor;
    SoundClipPtr starCollectionSFX, tokenCollectionSFX, stampSFX;

    Text clensedText;
};
