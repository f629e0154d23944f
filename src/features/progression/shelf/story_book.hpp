#pragma once

#include "data/live/row.hpp"
#include "engine/motion/tween.hpp"
#include "framework/lists/mono_chicklet.hpp"

class Image;
class ModalLobbyProgressionBase;

// A book on the lobby's shelf, as the lobby sees it: a story, or the parcel that stands for those still to come.
class StoryBook : public MonoChicklet {
    REGISTERED_CLASS
public:
    // Of the table "crafting_recipes" and the player's rows of it; none where there is no such story.
    virtual TabulonRowPtr craftingPRow() const = 0;
    virtual TypeRowPtr craftingTRow() const = 0;
    virtual TypeRowPtr previousCraftingTRow() const = 0;
    virtual int32_t bookIndex() const = 0;  // among all books, from 0

    virtual bool isUnlocked() const = 0;
    virtual bool isBookComplete() const = 0;
    virtual bool isBookCleansed() const = 0;  // the player has seen it restored

    virtual void bookSelected() = 0;  // it has come to rest in the middle
    virtual void bookDeselected() = 0;
    virtual void tapLockedBook() = 0;  // a tap on the book, locked or not
    virtual void tapPlay() = 0;
    virtual void hurry() {}  // through its restoring or unlocking

    void setModal(ModalLobbyProgressionBase* lobby);
    void setScale(float scale);  // a smaller book stands further back, out of the light
    void show() { container->setActive(true); }
    void hide() { container->setActive(false); }

protected:
    void comeToTheMiddle();

    // Authored.
    Ref<Object> container, contentParent;

    Ref<ModalLobbyProgressionBase> modal;
};

// The wrapped book at the end of the last shelf. It never opens.
class SharedStoryBookComingSoon : public StoryBook {
    REGISTERED_CLASS
public:
    void initPrefabData(const Text& prefabKey) override;

    TabulonRowPtr craftingPRow() const override { return {}; }
    TypeRowPtr craftingTRow() const override { return {}; }
    TypeRowPtr previousCraftingTRow() const override { return {}; }
    int32_t bookIndex() const override { return INT32_MAX; }

    bool isUnlocked() const override { return false; }
    bool isBookComplete() const override { return false; }
    bool isBookCleansed() const override { return false; }

    void bookSelected() override;
    void bookDeselected() override { isSelected = false; }
    void tapLockedBook() override;
    void tapPlay() override {}

    void colorize(bool showColored);
    Tween showBlurb();  // a word from the parcel itself
    Tween hideBlurb();

private:
    // Authored.
    Ref<Image> cover;
    Ref<Object> blurbContainer;
    Text onTapSound;

    bool isSelected = false;
};
