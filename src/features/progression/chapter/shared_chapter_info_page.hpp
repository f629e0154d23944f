#pragma once

#include "common/audio/clip_field.hpp"
#include "data/types/type_row.hpp"
#include "engine/motion/sequence.hpp"
#include "framework/states/mono_state_machine.hpp"

class CanvasGroup;
class Image;
class Label;
class MLDisplay;
class Story;

// Two facing pages of a story's book: one chapter's picture, words and rewards, faded or restored, or under a lock. It
// has the movements that the book puts together when a chapter is restored or opened. The closing pages are such, too.
class SharedChapterInfoPage : public MonoStateMachine {
    REGISTERED_CLASS
public:
    class ParentState;
    class StateLocked;
    class StateUnlocked;
    // Of its two inner machines.
    class StateCorrupted;
    class StateCleansed;
    class StateClaimed;
    class StateUnclaimed;
    class StateEmpty;

    // When the colours begin to return, and when they are all back.
    static constexpr double WipeBegins = 0.4, WipeEnds = 1.75;

    void init(const TypeRowPtr& chapterRow);  // none: the closing pages
    void showEnding(const Story& story);      // on those
    void undo(bool locked);                   // as before it was restored
    void select();
    void deselect() { object().setActive(false); }
    Object& picture() const;

    Sequence cleanseAnimation();
    void cleanse();
    void doPayout();
    void startFlipPage();
    void endFlipPage(bool storyComplete);
    Sequence unlockAnimation();

    void tapShowCorruption();
    void tapShowPurified();

private:
    void showChapter(const Story& story, const TypeRow& chapter);
    void showPicture(const Text& source);
    enum class Look { Faded, Restored };
    void showLook(Look look);
    void showSwitch(bool shown);  // between the two

    // Authored.
    Ref<MLDisplay> rewardDisplay, claimedRewardDisplay;
    Ref<MonoStateMachine> chapterCorruptedState, rewardsClaimStateMachine;
    Ref<Image> corruptedImage, cleansedImage;
    Ref<Image> returningImage;  // lies on the faded one, and is wiped in
    Ref<Object> wetEdge;        // shines where the colours have come to
    Ref<Label> numberText, titleText, storyText;
    Ref<CanvasGroup> rightPageGroup, wordsGroup;
    Ref<Object> lock, lockedText, stamp, leftPage, corruptionToggleContainer, toggleKnob;
    SoundClipPtr unlockSfx, pageTurnSfx, toggleButtonSfx;

    Text _opening, _ending;
    bool isChapterCompleted = false;
};
