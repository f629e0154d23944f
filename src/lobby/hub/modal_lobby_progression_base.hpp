#pragma once

#include "common/game/per_player.hpp"
#include "common/localization/text_localized.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "lobby/hub/book_batches.hpp"

class MonoTray2;
class PageView;
class SharedProgressionLobbyBookShelf;
class SharedProgressionVovudiVevovEvents;
class SharedProgressionLobbyLTO;
class SharedProgressionLobbyEvents;
class StoryBook;

// The lobby itself: the shelf of stories in the middle, and around it the player's level and wallet and the doors to
// everything else. It is part of its screen and no open dialog; it hides while a full-screen dialog covers it, and the
// back key asks whether to quit. No book opens and none is played until the screen's `MainQueue` has completed.
class ModalLobbyProgressionBase : public MonoModal {
    REGISTERED_CLASS
public:
    void make() override;
    bool takesBackKey() const override;
    void processInput() override;

    void tapDailyRank() { openModal("modal_daily_tournament_rank"); }
    void tapDailyRewardButton() { openModal("modal_daily_reward_progression_main_queue"); }
    void openModal(const Text& prefabKey) { MonoModal::Make(prefabKey); }
    void tapOpenSales() { openModal("modal_progression_sales_carousel"); }

    // The shelf, by buttons, keys and books: story_carousel.cpp. Beyond its last book the next shelf begins.
    void tapPlayStory();
    void tapNextBook(bool left);
    void tapNextStories() { turnShelf(1); }
    void tapPreviousStories() { turnShelf(-1); }
    void goToBook(int bookIndex);
    bool restsAt(const StoryBook& book) const;  // in the middle, whether it has opened or not
    void forceNextBook() { tapNextBook(false); }
    void tapHurry();  // while a book keeps the lobby from the player

    // Where on this shelf a tutorial should point: at a book that waits to be seen restored, else at the last that was
    // selected, else at the furthest that is open or about to be. Taps are blocked when a book has something to show.
    int getBookSelectionIndex();
    static inline const PerPlayer<std::optional<int>> BookInteractedIndex;

    // For a book that has something to show.
    void enableInputBlocker();
    void disableInputBlocker();
    static void releaseObservers();         // which wait after a story's ending until the books have had their turn
    void checkStorybookInteractionState();  // Play, a note why not, or neither
    const Text& storyUnlockSound() const { return _storyUnlockSound; }
    const Text& openSFX() const { return _openSFX; }
    const Text& tapLockedSfx() const { return _tapLockedSfx; }
    const Text& cleanseSfx() const { return _cleanseSfx; }

    // For tutorials; 1 switches on.
    void setHamburgerButtonTutorialHighlight(int32_t enable);
    void setBingoPassButtonTutorialHighlight(int32_t enable);
    static void bringForward(Object& object, int32_t enable);
    static void tapDailyRewardTutorialButton();

private:
    void onFrame() override;
    void onDestroyed() override;
    void queueCompleted();
    void letPlay(bool may);
    void letBooksOpen();  // soon, once the lobby is seen
    void dressForSeason();
    void showPlayer();
    void showUnlessCovered();

    void setUpCarousel();
    void createStoryBooks(int batchIndex, int storyIndexInBatch);
    void turnShelf(int direction);
    int books() const { return static_cast<int>(_bookChicklets.size()); }
    StoryBook* bookAt(int index) const;  // or none
    void adjustChickletScales();
    void handleBookHighlighted(int bookIndex);  // it is the nearest to the middle
    void handleBookSelected(int bookIndex);     // … and rests there
    void followKeys();

    // Authored.
    Ref<SharedProgressionLobbyBookShelf> _sharedBookshelf;
    Ref<SharedProgressionLobbyEvents> _sharedEvents;
    Ref<PageView> _horizontalScrollSnap;
    Ref<MonoTray2> _middleTray;
    Ref<Object> _animBlocker, _storyInteractionParent, _playBookButton, _blurbLockedStoryContainer;
    Ref<Object> _leftArrow, _rightArrow;
    Ref<Object> _prevButton, _nextButton, _bookend;  // what stands at the shelf's ends
    Ref<Object> _hamburgerMenuButton, _hamburgerTutorialHighlight, _missionsButton, _missionsTutorialHighlight;
    Ref<SharedProgressionLobbyLTO> _sharedLTOIcon;
    Ref<SharedProgressionVovudiVevovEvents> _sharedVovudiVevovEvents;
    Ref<Label> _starLevel;
    TextLocalized _txtBlurbLockedStory, _txtBlurbUnlockingStory, _textBlurbLockedStoryComingSoon, _exitMarigale;
    Text _storyUnlockSound, _openSFX, _tapLockedSfx, _cleanseSfx;
    float _chickletScaleDistance = 1256, _chickletMaxScale = 1, _chickletMinScale = 0.75f;

    std::optional<BookBatches> _batches;
    std::vector<Ref<StoryBook>> _bookChicklets;
    int _currentBatchIndex = 0, _currentBookIndex = -1, _currentBookHighlightIndex = -1;
    bool _queueCompleted = false, _booksMayOpen = false, _mayPlay = false;
};
