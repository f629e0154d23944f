#pragma once

#include <deque>

#include "bingo/card/bingo_card.hpp"
#include "engine/motion/sequence.hpp"
#include "framework/pools/mono_poolable.hpp"

class ActiveBingoCardCell;
class Image;
class Particles;

// One of the player's cards as he sees it: 25 cells under the letters, and the celebrations of its bingos, which it
// plays one after the other. It comes from a pool and is bound anew for each round. This kind only counts celebrations;
// those in shared_bingo_card_v2.hpp play them.
class SharedBingoCard : public MonoPoolable, public ICardView {
    REGISTERED_CLASS
public:
    using BingoReason = IBingoCard::BingoReason;

    void make(BingoCard& card, Header header, int index) override {
        make(static_cast<IBingoCard&>(card), header, index);
    }
    void make(IBingoCard& card, Header header, int cardId);
    void dispose() override;
    virtual void enableHeader(bool enabled);
    virtual void enableHeaderV2(bool enabled);

    BingoCard* bingoCard() const { return dynamic_cast<BingoCard*>(_card.get()); }  // none for a club's card
    const std::vector<Ref<ActiveBingoCardCell>>& cells() const { return _cells; }   // column by column
    Object* getCellAtCall(char letter, int32_t number) const;                       // or none
    Object* bingoParent() const { return _bingoParent.get(); }                      // above the dusk of a celebration
    void hidePrize(int32_t prizeTypeId);
    void freeDaub();

    // For the placer. A card that shares the screen with one above or below it is flatter, and takes the width that
    // there is, so that its numbers stay large.
    enum class Rows { One, Two };
    float getWidth() const { return object().width(); }
    float getHeight() const { return object().height(); }
    float heightFor(Rows rows) const;
    float widthFor(Rows rows, float room) const;
    void moveTo(Vec2 position, Vec2 size, float scale, double seconds);

    void flashHeader(char letter);
    Sequence animateBingo(BingoReason reason, int32_t bingoPoints, const BingoCard::Cells& line = {});
    bool celebrating() const { return !_currentAnimationComplete; }
    bool owesCheer() const;  // a bingo's last daub is still on its way
    void popSequence() override {}

    // The streak's rewards.
    Sequence applySuperChargerToCard();
    Sequence enableFireCard(bool hideHeader, int cardNum);

protected:
    struct cachedBingoAnimtion {
        int32_t BingoPoints = 0;
        int32_t BingoAmount = 0;  // the how-manieth bingo of this card
        bool IsBlackout = false, HasInstantBingo = false;
    };

    virtual void setup();
    virtual void queueBingoAnimation(cachedBingoAnimtion celebration);
    virtual void createBingoAnimation(const cachedBingoAnimtion&) {}
    virtual void createBlackoutBingoAnimation(int32_t /*bingoPoints*/) {}
    virtual void swapBingoAssets() {}
    void tryPlayBingoAnimation();
    void playQueuedAnimations();

    static void show(const Ref<Object>& object, bool shown);
    Tween swell(float by, double seconds);  // beyond the scale that the placer gave it
    int quietestRow() const;

    // Authored.
    std::vector<Ref<Image>> _headerFlashImages;
    Ref<Image> _superChargerImage;
    Ref<Object> _fireLoop, _fireCardBacking, _fireCardBackingNoHeader;
    Colour _defaultCardColour;
    float _superChargerPopsizeIncrease = 0.05f;

    Ref<IBingoCard> _card;
    bool _headerVisible = true, _currentAnimationComplete = true;
    int32_t _queuedBingo = 0;  // celebrations of bingos so far; a full card is none

private:
    void bindCells();
    void colourCellsByGrade();
    void handleBingoStateChange(MonoState* state, MonoState* before);
    void reshape(Vec2 size);
    void requestCelebration(BingoReason reason, int32_t bingoPoints);
    void lightUp(const std::vector<Ref<ActiveBingoCardCell>>& cells);

    // Authored.
    Ref<Object> _columns, _bgImage, _bingoParent;
    std::vector<Ref<Object>> _headerObj, _letters, _letterHolders;
    std::vector<Ref<Image>> _frames;
    Ref<ActiveBingoCardCell> _freeCell;
    Ref<Particles> _fireCardParticle;
    Text _defaultCellMat;
    Colour _superChargerColor;
    bool _setCellColors = false;
    float _fireCardOffset4CardDisplay = 8, _fireCardMoveOffset = 4, _fireCardMoveDuration = 0.115f;
    float _tallHeight = 920, _flatHeight = 778, _headerHeight = 80;
    float _leastWidth = 700, _mostTallWidth = 892, _mostFlatWidth = 1320;

    std::vector<Ref<ActiveBingoCardCell>> _cells, _line;  // all, and those of the bingos that are being celebrated
    std::deque<cachedBingoAnimtion> _animationQueue;
    int _cardId = 0;
    int32_t _lastBingo = 0;
    bool _firstBingoDone = false, _gridBelowHeader = true;
    int32_t _playedInstantWins = 0;
    float _restScale = 1, _swelling = 0;
    Sequence _move;
    ScopedConnection _stateChanges;
};
