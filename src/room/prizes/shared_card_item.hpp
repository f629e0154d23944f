#pragma once

#include "bingo/card/bingo_card_cell.hpp"
#include "common/audio/clip_field.hpp"
#include "common/templates/templates.hpp"
#include "engine/motion/sequence.hpp"
#include "framework/pools/mono_poolable.hpp"
#include "fx/tween/named_eases.hpp"

class AnimationSequenceSprites;
class CanvasGroup;
class Image;

// A prize as it lies on a cell: it arrives with a pop, waits beside the number, and rises with its name when the cell
// is daubed. The round makes it by the class name in the prize's row; the kinds differ in how they come and go.
class SharedCardItem : public MonoPoolable, public IPrizeView {
    REGISTERED_CLASS
public:
    static SharedCardItem* Make(CardItem* item) { return create("shared/sharedCardItem", item); }
    virtual SharedCardItem& make(CardItem& item);

    virtual Sequence animateReachedCell();
    virtual Sequence animateClaimed();  // empty from the second time on
    void animateSingleUseClaimed() override;

    void hideItem() { showPicture(false); }
    void showItem() { showPicture(true); }
    Tween fade();  // and goes
    void updateCurrencyCounter();

    Image* sprite() const { return _sprite.get(); }
    CanvasGroup* canvasGroup() const { return _canvasGroup.get(); }
    bool claimed() const { return _claimed; }

protected:
    static SharedCardItem* create(const char* path, CardItem* item);
    void onDestroyed() override;

    virtual void createPopUp();
    void popUp(const Text& text, Action onEnd = {});
    Text withMultiplier(const Text& name) const;
    Sequence cellPoints() const;

    // Authored.
    Ref<Image> _sprite;
    Ref<CanvasGroup> _canvasGroup, _halo;
    Ref<Object> _content;

    CardItemPtr _cardItem;
    Ref<BingoCardCell> _cell;
    Ref<ActiveBingoCardCell> _activeCell;
    int32_t _boostLevel = 1;
    Colour _boostColor;
    bool _claimed = false;

private:
    void showPicture(bool shown);
    Sequence pop();
    void riseAboveCell();

    // Authored. The lists have an entry for each light.
    std::vector<Ref<AnimationSequenceSprites>> _popCircles;
    std::vector<Colour> _boostColors;
    AnimationEase _easeInOut = AnimationEase::EaseInOut3;
    SoundClipPtr _claimSound;
    float _claimedScale = 1.5f;

    Ref<AnimationSequenceSprites> _currentPop;
};

class SharedCardItemDefault : public SharedCardItem {
    REGISTERED_CLASS
public:
    static SharedCardItem* Make(CardItem* item) { return create("shared/SharedCardItem", item); }
};
