/*
 * Fills the shelf with one batch of books and follows it as it moves. The page view drives this:
 * onMoved scales and fades the books, onCentred highlights the one nearest to the middle,
 * onSettled selects the one that rests there, and onBeyond turns to the next batch.
 * _currentBookHighlightIndex is the nearest book and _currentBookIndex the selected one, -1 while
 * there is none; Play follows the first, tapHurry the second. setUpCarousel must run before a
 * shelf is turned, as it creates _batches.
 */
#include "common/audio/sound_player.hpp"
#include "common/settings/settings.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/input/input.hpp"
#include "engine/motion/move.hpp"
#include "engine/ui/button.hpp"
#include "engine/ui/scroll_view.hpp"
#include "features/progression/shelf/story_book.hpp"
#include "features/progression/story/story.hpp"
#include "framework/lists/mono_tray2.hpp"
#include "framework/screens/context.hpp"
#include "lobby/hub/modal_lobby_progression_base.hpp"
#include "lobby/hub/shared_progression_lobby_book_shelf.hpp"
#include "lobby/observers/main_observers.hpp"

using Hub = ModalLobbyProgressionBase;

namespace {
// When all are restored there is still one to play.
bool isLast(const StoryBook& book) {
    return !Story::find(book.craftingTRow()->id())->next();
}

void popUp(Object& object, bool shown) {
    // Only what was hidden pops up. This runs at every highlight, and a button that stays would
    // otherwise bounce each time.
    if (shown && !object.activeSelf()) tween::scaleTo(object, 1, 0.26).from(Vec2{0.85f, 0.85f}).ease(Ease::OutBack);
    object.setActive(shown);
}
}  // namespace

// Filling the shelf

void Hub::setUpCarousel() {
    _horizontalScrollSnap->onMoved.add(this, [this] {
        adjustChickletScales();
        _sharedBookshelf->setBirdFlying(true);
    });
    _horizontalScrollSnap->onCentred.add(this, [this](int bookIndex) {
        // On a newly filled shelf nothing is highlighted yet, and no snap is heard.
        if (bookIndex != _currentBookHighlightIndex && _currentBookHighlightIndex >= 0)
            SoundPlayer::PlaySound("effects/scroll-snap");
        handleBookHighlighted(bookIndex);
    });
    _horizontalScrollSnap->onSettled.add(this, &Hub::handleBookSelected);
    _horizontalScrollSnap->onBeyond.add(this, &Hub::turnShelf);

    _batches.emplace(data().value_or(Map()), Helpers::settingInt("story_batch_amount", 0));
    createStoryBooks(_batches->activeBatchId, _batches->activeBookId);
}

void Hub::createStoryBooks(int batchIndex, int storyIndexInBatch) {
    _currentBatchIndex = batchIndex;
    // The old numbers would point at books of the new shelf, and handleBookHighlighted would
    // deselect one that was never selected.
    _currentBookIndex = _currentBookHighlightIndex = -1;
    _bookChicklets.clear();
    _middleTray->clear();
    for (StoryBook* book : _middleTray->fillWithPrefabs<StoryBook>(_batches->keysOf(batchIndex))) {
        book->setModal(this);
        // books() does not count this one yet, so the places are 0, 482, 964 and so on.
        book->object().setAnchoredPosition({_sharedBookshelf->chickletWidth() * static_cast<float>(books()), 0});
        _bookChicklets.push_back(book);
    }
    // Set before handleBookHighlighted, which reads both buttons to decide about the arrows.
    _prevButton->setActive(batchIndex > 0);
    _nextButton->setActive(batchIndex < _batches->count() - 1);
    _bookend->setActive(batchIndex == 0);

    // turnShelf passes INT_MAX when going back, which becomes the last book: 2 on a shelf of
    // three. An empty shelf gives -1, for which bookAt finds none.
    int first = std::min(storyIndexInBatch, books() - 1);
    _horizontalScrollSnap->setStartPage(first);
    // Done ahead of the jump, so that onCentred, if it reports the same book, makes no sound.
    handleBookHighlighted(first);
    _horizontalScrollSnap->goTo(first, PageView::Motion::Jump);
    adjustChickletScales();
}

StoryBook* Hub::bookAt(int index) const {
    return index >= 0 && index < books() ? _bookChicklets[static_cast<size_t>(index)].get() : nullptr;
}

// While it moves

void Hub::adjustChickletScales() {
    float offset = _middleTray->object().anchoredPosition().x, width = _sharedBookshelf->chickletWidth();
    for (const Ref<StoryBook>& book : _bookChicklets) {
        // The tray moves and the books keep their places in it: with the tray at -482 the second
        // book, at 482, is in the middle.
        float distance = std::abs(offset + book->object().anchoredPosition().x);
        float seen = _sharedBookshelf->visibilityAt(distance);
        // 200 away gives 1 - 200 / 1256 = 0.84. From 314 on the smallest scale, 0.75, holds, so
        // direct neighbours at 482 have it.
        book->setScale(std::max(_chickletMaxScale - distance / _chickletScaleDistance, _chickletMinScale));
        book->object().get<CanvasGroup>()->setAlpha(seen);
        seen > 0 ? book->show() : book->hide();
    }
    // One width outside the first and last book: with three books and the first in the middle, at
    // -482 and 1446.
    _sharedBookshelf->placeEnds(offset - width, offset + width * static_cast<float>(books()));
}

void Hub::handleBookHighlighted(int bookIndex) {
    // A shelf that is nudged and falls back to the same book leaves it selected. Otherwise the
    // index is cleared before the book hears of it.
    if (bookIndex != _currentBookIndex)
        if (StoryBook* leaving = bookAt(std::exchange(_currentBookIndex, -1))) leaving->bookDeselected();
    _currentBookHighlightIndex = bookIndex;
    // At the shelf's edge an arrow stays as long as another shelf lies that way.
    _leftArrow->setActive(bookIndex > 0 || _prevButton->activeSelf());
    _rightArrow->setActive(bookIndex < books() - 1 || _nextButton->activeSelf());
    checkStorybookInteractionState();
}

void Hub::checkStorybookInteractionState() {
    StoryBook* book = bookAt(_currentBookHighlightIndex);
    bool locked = book && !book->isUnlocked();
    TypeRowPtr previous = locked ? book->previousCraftingTRow() : nullptr;
    // The price of unlocking can be paid already, so the note names this book as about to open. If
    // not, it names the one before, which must be done first; without one before, it says coming
    // soon.
    bool due = previous && book->craftingTRow()->getZML("unlock_ml")->canAfford();
    if (due)
        _txtBlurbUnlockingStory.apply({book->craftingTRow()->getString("name")});
    else if (previous)
        _txtBlurbLockedStory.apply({previous->getString("name")});
    else
        _textBlurbLockedStoryComingSoon.apply({});
    popUp(*_blurbLockedStoryContainer, locked);
    popUp(*_playBookButton, book && !locked && (!book->isBookComplete() || isLast(*book)));
}

void Hub::handleBookSelected(int bookIndex) {
    _sharedBookshelf->setBirdFlying(false);
    StoryBook* book = bookAt(bookIndex);
    // The bird has settled by now even if no book may open. A book already selected is not told
    // twice.
    if (!_booksMayOpen || !book || bookIndex == _currentBookIndex) return;
    *BookInteractedIndex = _currentBookIndex = bookIndex;
    book->bookSelected();
    // Asked after bookSelected, as the book may have raised the blocker to show something; the
    // observers then stay paused.
    if (!_animBlocker->activeSelf()) releaseObservers();
}

void Hub::releaseObservers() {
    auto* observers = Context::Get<MainObservers>();
    // The flag is cleared first, whether or not there are observers, so a second call unpauses
    // nothing.
    if (std::exchange(*MainObservers::PauseOnAwake, false) && observers) observers->unpause();
}

// Finding one's way

int Hub::getBookSelectionIndex() {
    int furthest = 0;
    for (int index = 0; StoryBook* book = bookAt(index); ++index) {
        // A restoration still to be seen wins over everything, even over the book last selected.
        if (book->isBookComplete() && !book->isBookCleansed()) {
            _animBlocker->setActive(true);
            return index;
        }
        StoryBook* before = bookAt(index - 1);
        // The first book has none before it and so never counts as next. With books 0 and 1
        // cleansed and 2 locked, 2 becomes the furthest.
        bool comesNext = !book->isUnlocked() && before && before->isBookCleansed();
        if (comesNext) _animBlocker->setActive(true);
        if (comesNext || book->isUnlocked()) furthest = index;
    }
    return BookInteractedIndex->value_or(furthest);
}

void Hub::goToBook(int bookIndex) {
    _horizontalScrollSnap->goTo(bookIndex);
}

bool Hub::restsAt(const StoryBook& book) const {
    return _horizontalScrollSnap->resting() && bookAt(_currentBookHighlightIndex) == &book;
}

void Hub::tapNextBook(bool left) {
    int step = left ? -1 : 1, wanted = _horizontalScrollSnap->page() + step;
    // Past either end there is no book, and the step becomes a turn of the shelf.
    bookAt(wanted) ? goToBook(wanted) : turnShelf(step);
}

void Hub::turnShelf(int direction) {
    int batch = _currentBatchIndex + direction;
    // Left before the sound, so the first and last shelf stay silent and still.
    if (batch < 0 || batch >= _batches->count()) return;
    SoundPlayer::PlaySound("effects/page-turn");
    createStoryBooks(batch, direction > 0 ? 0 : INT_MAX);
    _sharedBookshelf->slideIn(direction);
}

// A finger that is still down from before must not move the shelf either.
void Hub::enableInputBlocker() {
    _animBlocker->setActive(true);
    _horizontalScrollSnap->setEnabled(false);
    _sharedBookshelf->setBirdFlying(true);
}

void Hub::disableInputBlocker() {
    _animBlocker->setActive(false);
    _horizontalScrollSnap->setEnabled(true);
    _sharedBookshelf->setBirdFlying(false);
}

void Hub::tapHurry() {
    // The selected book, not merely the nearest: while the shelf moves on there may be none, and
    // nothing happens.
    if (StoryBook* book = bookAt(_currentBookIndex)) book->hurry();
}

void Hub::tapPlayStory() {
    StoryBook* book = bookAt(_currentBookHighlightIndex);
    if (_mayPlay && book && _playBookButton->activeSelf()) book->tapPlay();
}

void Hub::followKeys() {
    const Input& input = Input::current();
    bool left = input.pressed(Key::Left), right = input.pressed(Key::Right);
    bool enter = input.pressed(Key::Enter) || input.pressed(Key::Space);
    // Comes before the question of reach, which a blocker lying over the shelf could answer with
    // no.
    if (enter && _animBlocker->activeSelf()) return tapHurry();
    // Keys rest while a finger is down or something covers the shelf.
    if (!(left || right || enter) || !input.touches().empty() || !_sharedBookshelf->withinReach()) return;
    // Left wins if both arrows are pressed.
    if (!enter) return tapNextBook(left);
    if (_playBookButton->activeSelf()) return tapPlayStory();
    // Without a Play button the key goes to the selected book, if there is one, as a tap on a
    // locked one.
    if (StoryBook* book = bookAt(_currentBookIndex)) book->tapLockedBook();
}
