#pragma once

#include "engine/motion/sequence.hpp"
#include "features/progression/shelf/story_book.hpp"
#include "features/progression/story/story.hpp"

class Image;
class Label;
class MonoModal;
class Particles;
class QuipController;

// The book of one story. In the middle of the shelf it opens: it tells how far it is restored, and Mr. Ombry looks out
// from behind it, or the story's hero once it is whole. There it also breaks its chains when its turn has come, and
// shows its restoring, and tells the server of both. The pure version is a book that was restored before.
//
// Its row in "prefabs" names the story ("crafting_node") and its dialogs ("pregame_prefab" by chapter,
// "chapter_view_prefab"). The cover comes with the game, so it is ready at once; the figures come when their pack does.
class SharedStoryBookBase : public StoryBook {
    REGISTERED_CLASS
public:
    class StateLocked;
    class StateActive;  // closed
    class StateUnlock;
    class StateOpen;
    class StateClose;

    void initPrefabData(const Text& prefabKey) override;

    TabulonRowPtr craftingPRow() const override;
    TypeRowPtr craftingTRow() const override { return _story->row(); }
    TypeRowPtr previousCraftingTRow() const override;
    int32_t bookIndex() const override { return _story->number() - 1; }

    bool isUnlocked() const override;
    bool isBookComplete() const override { return _story->isRestored(); }
    bool isBookCleansed() const override;
    float getChapterProgress(int32_t chapterNumber) const { return _story->share(chapterNumber); }
    int32_t getCurrentChapter() const;  // the first that ink has not filled, or the last

    void bookSelected() override;
    void bookDeselected() override;
    void tapLockedBook() override;
    void tapPlay() override;
    void hurry() override;

private:
    bool checkCleanse() const { return isBookComplete() && !isBookCleansed(); }
    void read();
    void openDialog(const Text& prefabKey);
    void lockTray(bool lock);
    void updateCraftingRowAnimationFlag();

    // How it looks and moves: story_book_animations.cpp.
    void setLocked(bool locked);
    void enableBookInfo(bool enable);
    void checkStars();
    void setMascot(const Text& figure, const Text& clip);
    void killBookAnimations();
    void animateOpenBook();
    void animateBookClosed();
    Sequence showOffFeathers();
    void playVillainQuip();
    void killActiveQuip();
    Sequence doUnlockAnimation();  // up to the moment when the chains would break
    void endStraining();
    Sequence animateChains();
    Sequence doCleanseAnimation();
    Sequence animateFeathers();
    Sequence writeAcrossTheCover();
    void stampRestored();

    // Authored, of both versions.
    Ref<Object> bookParent, dioramaParent, readStoryButton, stamp;
    Ref<Image> cover;
    Ref<Label> title;
    bool pureVersion = false;
    // Of a story that is still to be restored.
    Ref<Object> bookInfo, featherParent, lock, lightBeams, cleanseQuill;
    Ref<Label> infoTitle, infoChapter, villainQuipText;
    std::vector<Ref<Image>> featherImages;  // a drop for each chapter; those beyond the last are hidden
    std::vector<Ref<Object>> chains;
    Ref<Particles> corruptionOpen, chargeUpEffect;
    Ref<QuipController> villainQuipController;
    float featherScaleUpSize = 1.3f;

    std::optional<Story> _story;
    bool selected = false;
    Ref<Object> diorama;
    Ref<MonoModal> _dialog;
    Routine _awaitingDialog;
    Sequence activeSequenceOpen, activeSequenceClose, activeSequenceUnlock, activeQuipSequence;
};
