#pragma once

#include "common/audio/clip_field.hpp"
#include "engine/motion/sequence.hpp"
#include "engine/scene/component.hpp"

class Button;
class Image;
class Label;
class RoomTopBar;
class SharedBingoCard;

// Lays out the round's one to four cards, which are its children, as large as its area allows. Three or four stand on
// one page unless the player has chosen pages; then two are shown, and a button or a swipe turns to the others.
class BingoCardPlacer : public Component {
    REGISTERED_CLASS
public:
    void addCard(SharedBingoCard& view) { _cards.push_back(&view); }
    const std::vector<Ref<SharedBingoCard>>& cards() const { return _cards; }
    int numRows() const { return static_cast<int>(_cards.size()) / _cardsPerRow + 1; }

    void reposition();
    void layoutSingle(double duration, bool centerCards);  // all on one page; they set out from the middle, if asked
    void layoutPaged();
    // After the last ball: all on one page, in no more room than this.
    void setAllCards(double duration, Vec2 most = {1e6f, 1e6f});

    void tapPage();
    void tapPageAnimation();  // shows for a moment that there is a second page
    void doChangePage();
    void animateToTopCards();
    int curPage() const { return _curPage; }
    bool isInvisible(const SharedBingoCard& view) const;
    Object* pageButtonArea() const { return _pageButtonArea.get(); }

    bool readsSwipes() const;
    bool turnsPage(Vec2 way) const;  // a swipe of so many pixels

private:
    void onStarted() override;
    void onFrame() override;
    bool hasPages() const { return _pageLayout && _cards.size() > 2; }
    void takeArea();
    void tellGap(float heightOfCards);
    void fillFreePlace(Vec2 position, float height, double seconds);
    void showPage(int page, bool shown);
    void showPageButton(bool shown);
    void countCalls();
    void allowPaging(bool allowed);
    void readSwipe();

    // Authored.
    int32_t _cardsPerRow = 2;
    float _bottomPadding = 112, _topPadding = 65;
    Ref<Object> _pageButtonArea, _pageButtonArrow, _freePlace;
    Ref<RoomTopBar> _topBar;
    float _wideFrom = 1620;                   // from this width on, two rows of cards push the top bar aside
    float _wideAbove = 112, _wideBelow = 12;  // and reach so far beyond their area
    Ref<Button> _pageButton;
    Ref<Image> _pageButtonGlow;
    Ref<Label> _pageCalls;
    SoundClipPtr _pageButtonUpSfx, _pageButtonDownSfx;

    std::vector<Ref<SharedBingoCard>> _cards;
    int _curPage = 0;
    bool _pageLayout = false, _canPage = true, _swipeListening = false, _swipeEnabled = false;
    float _originY = 0;
    std::optional<Vec2> _laidOutIn;   // the size of its parent then
    std::optional<Vec2> _gatheredIn;  // the most room that they may take since the last ball
    struct Swipe {
        int finger;
        Vec2 start;
    };
    std::optional<Swipe> _swipe;
    Sequence _turn;
};
