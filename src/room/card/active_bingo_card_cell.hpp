#pragma once

#include "bingo/card/bingo_card_cell.hpp"
#include "common/audio/clip_field.hpp"
#include "engine/motion/sequence.hpp"
#include "engine/ui/button.hpp"

class Image;
class Label;
class SharedBingoCard;
class SharedCardItem;
class SharedDaub;

// One cell of a card as the player sees it. It turns a tap into the request for a daub, and shows what others tell it:
// the daub, the prize that lies on it, the glow of the reading glasses, the rim of a cell that would be a bingo. It
// never decides whether a daub counts.
class ActiveBingoCardCell : public Component, public ICellView {
    REGISTERED_CLASS
public:
    // By its card.
    void initialize(SharedBingoCard& parentCard, BingoCardCell& cell);
    void clear();  // of all that a round has left on it
    void fit();    // number, daub and prize, to a new size
    void enable() { _tapEnabled = true; }
    void disable();
    void setCellColors(const Text& defaultMat, const Colour& defaultColor);
    void setCellGradeColor(const Colour& colour);

    void tapMe();
    bool checkCall(char letter, int32_t number) const;

    // Its number was called.
    void animateMatchingBallCalled();
    bool waitsForDaub() const { return _iWasCalled && _cell && !_cell->daubed(); }
    void wearGlasses();  // from now on it then glows
    void highlightCell();
    void setHighlight();
    void disableHighlight() override;
    void onEasyModeAlert();

    // Daubs.
    void createDaubArt();
    Sequence animateDaub();
    Sequence animateDaubFree();
    Sequence animateBadDaub();
    Sequence animateDaubScoringEvent(const ScoringEvent& daubScoringEvent, bool showPoints);
    void animateIncludedInBingo(BingoCard& card);
    bool daubAnimationCompleted() const { return _daubAnimationCompleted; }
    Event<> onDaubAnimationComplete;

    // Its prize. The number makes room for it.
    Sequence setPrizeParent(SharedCardItem* item);
    void showName(const Text& name, int32_t boostLevel, Action onEnd) const;  // no wider than the cell
    void prizeHasGone() { moveNumberAside(0); }
    void popitemReadyAnimation() override;

    // Its daub would be a bingo.
    void setCellAsBlocking() override;
    void setBingoReadyFrame();
    void startBingoReadyLoop() override;
    void pauseBingoReadyLoop() override;
    void startBingoReadyLoopSequence();
    void pauseBingoReadyLoopSequence();
    void killBlockingAnimation() override;

    // Each may be none.
    BingoCardCell* cell() const { return _cell.get(); }
    SharedBingoCard* parentCard() const { return _parentCard.get(); }
    SharedDaub* daubArt() const { return _daubArt.get(); }
    Button* daubButton() const { return _daubButton.get(); }
    Object* numberParent() const { return _numberParent.get(); }
    Object* prizeParent() const { return _prizeArt.get(); }
    Object* PrizeArt() const { return prizeParent(); }
    Object* prizeTarget() const { return _content.get(); }
    Object* layerAbove() const;  // for what rises from it: above all cells, and as large as they are

private:
    void toFront();
    void moveNumberAside(float share);
    void restNumber();
    void setUpDaubArt();
    void showDaub();
    void completeDaubAnimation();
    void showPopUp(const ScoringEvent& event) const;
    bool isBlocking() const;
    Sequence fadeFrameIn();

    // Authored.
    Ref<Label> _number;
    Ref<Object> _content, _numberParent, _prizeArt, _bingoReadyFrame;
    Ref<Button> _daubButton;
    Ref<Image> _cellBackground, _calledGlow, _bingoReadyFrameImage;
    Colour _default = Colour::hex(0x521405), _bingoReadyTextColor, _daubedColour, _badDaubColour;
    SoundClipPtr _bingoReadySound;
    float _highlightScaleSize = 1.25f, _bingoReadyFrameScale = 1.2f, _bingoReadyLoopDuration = 1;
    float _itemReadyScaleUpSize = 1.65f, _itemReadyScaleDownSize = 0.25f, _itemScaleInDuration = 0.3f;
    float _itemScaleInRotateValue = 15, _itemScaleInRotateDuration = 0.33f, _itemFadeOutValue = 0.35f;
    int32_t _itemScaleInRotateLoops = 3;

    Ref<SharedBingoCard> _parentCard;
    Ref<BingoCardCell> _cell;
    Ref<SharedDaub> _daubArt;
    Ref<SharedCardItem> _cardItemStored;
    Colour _highlight{1, 0, 0, 1};
    float _aside = 0;  // 1: the number has made room for a prize
    bool _tapEnabled = false, _isHighlight = false, _iWasCalled = false, _easyModeCalled = false;
    bool _daubAnimationCompleted = false, _rimmed = false;
    Sequence _highlighter, _reminder, _frameLoop;
    ScopedConnection _easyModeAlerts;
};

// Daubs as the finger comes down, as a stamp does. Only where a swipe may turn the page it waits until the finger
// lifts, since a swipe begins on some cell too. The cell on which it came down counts, even if it slips off that.
class DaubButton : public Button {
    REGISTERED_CLASS
public:
    void onPress(const PointerEvent& event) override;
    void onRelease(const PointerEvent& event) override;
    void onClick(const PointerEvent&) override {}

private:
    bool _waitsForRelease = false;
};
