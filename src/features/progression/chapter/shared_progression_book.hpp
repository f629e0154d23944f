#pragma once

#include "common/audio/clip_field.hpp"
#include "data/types/type_row.hpp"
#include "engine/motion/sequence.hpp"
#include "framework/states/mono_state_machine.hpp"

class SharedChapterInfoPage;

// A story's open book, with a tab and two pages for each chapter, and closing pages. The player leafs through it in the
// chapter view; after a round it restores a chapter, turns to the next and opens that. Chapters count from 1.
class SharedProgressionBook : public Component {
    REGISTERED_CLASS
public:
    // Of each tab's machine.
    class ParentStateTab;
    class StateOn;
    class StateOff;

    void initialize(const std::vector<TypeRowPtr>& chapterRows);  // as many as it has pages for
    void setTab(int32_t chapterNum);                              // one that it does not have closes all pages
    void setChapter(int32_t chapterNum);
    void undoFrom(int32_t chapterNum);  // shows the story as it was before that one was restored
    void tapTab(int32_t chapterNum);
    void toggleTabButtons(bool interactable);
    SharedChapterInfoPage* activePage() const { return activeChapter.get(); }
    using ChapterTabSelected = Event<int32_t>;
    ChapterTabSelected afterChapterTabSelected;

    // The quill wipes the colours into the open chapter, the stamp lands, the rewards fly: about six seconds. The host
    // moves along by these, which come in this order.
    void doCleanseBookAnimation();
    Event<> beforeQuillSliceAnimation, afterQuillSliceAnimation, onCleanseBook, onUpdateInventories,
        afterCleanseAnimationComplete;
    void cleansePage();

    Sequence doPageTurn();  // to the next chapter
    Sequence unlockActiveChapter();
    Sequence doStoryCompletePageTurn();

private:
    Sequence turnPage(Action halfWay);
    Sequence sweepQuill();

    // Authored.
    std::vector<Ref<MonoStateMachine>> tabs;
    std::vector<Ref<SharedChapterInfoPage>> pages;
    Ref<SharedChapterInfoPage> storyCompleteChapter;
    int32_t startingChapter = 1;
    SoundClipPtr tabTappedSound, inkCollectionSFX, stampSFX, tokenCollectionSFX, curruptionSfx, cleanseSFX;
    Ref<Object> quill;        // its pivot is its tip
    Ref<Object> turningPage;  // its pivot is its hinge
    Ref<Object> imageBook;

    size_t _chapters = 0;
    Ref<SharedChapterInfoPage> activeChapter;
};
