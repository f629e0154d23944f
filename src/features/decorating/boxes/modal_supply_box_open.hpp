#pragma once

#include "common/audio/clip_field.hpp"
#include "engine/motion/sequence.hpp"
#include "features/decorating/shed/supply_cells.hpp"
#include "sync/conversion/modal_items_converted.hpp"

class ChickletMLToken2;
class CraftingNode;
class Image;
class Label;
class MLDisplay;
class ProgressCraftingLiveOperation;
class ScrollView;

// Opens boxes of supplies, which the server has paid already: the box comes, springs open and drops away, what was in
// it lines up, and on Collect flies into the shed. The back key does nothing.
class ModalSupplyBoxOpen : public ModalItemsConverted {
    REGISTERED_CLASS
public:
    static void Make(Step<ModalSupplyBoxOpen> initialization, const Text& key = "modal_supply_box_open_starter");

    // The callback comes once: for a conversion when the supplies show, for a starter box when they are put away.
    using ModalItemsConverted::init;
    void init(const TypeRowPtr& typeRow, int32_t itemsConvered, const TabulonMLPtr& itemsCharged,
              const TabulonMLPtr& itemsAcquired, Action callback) override;
    void payStarterSupplyBox(const TabulonMLPtr& payout, Action callback);
    void payStarterSupplyBox2(const TabulonMLPtr& payout, Action callback);  // in the second kind of box
    void callCallback();

    void playAnimation();
    void playAnimation2();
    void tapCollect();
    void hurry();  // a tap anywhere else
    void processInput() override {}
    void close() override;

    // How much the player wants the most wanted of these decorations; 0 when each is made, or in a locked room.
    int32_t getNodePriority(const std::vector<CraftingNode>& nodes) const;
    static int32_t factorial(int32_t num);

private:
    class StateClosed;
    class StateOpen;

    void begin(const TabulonMLPtr& payout, Action callback);
    void beginStarter(const TabulonMLPtr& payout, Action callback);
    void preparePayout();
    void anchorDisplay();
    Tween scaleBacking(float height);
    void flyBoxIn(Object& box);
    void openBox(const Text& key);
    const SoundClipPtr& openingSound(std::string_view key) const;
    void showRewards();
    void showSummary();
    void fillShed();

    // Authored.
    Ref<Object> _boxAnchor, _backingAreaTransform, _figure;
    Ref<ChickletMLToken2> _summary;
    std::vector<Ref<Image>> _summaryImages;
    Ref<MonoStateMachine> _inventoryStateControl;
    Ref<CanvasGroup> _button, _rewards, _canvasRoot, _heading;
    Ref<ScrollView> _scrolRect;
    Ref<MLDisplay> _display;
    Ref<Label> _count;
    Ref<Image> _logo;
    Text _logoPath;  // in place of the season's
    SoundClipPtr _classicBoxOpenSound, _superBoxOpenSound, _splendidBoxOpenSound, _stupendousBoxOpenSound;
    SoundClipPtr _suppliesAppearSound, _suppliesTweenSound;
    float _backingAreaTweenSpeed = 1, _canvasFadeOutDuration = 0.25f, _atoBDuration = 0.35f, _shedCloseInterval = 0.5f;
    Ease _scalingEase = Ease::InOutCubic;
    int32_t _maxDisplay = 5;

    Ref<ProgressCraftingLiveOperation> _op;
    TabulonMLPtr _itemsAquired, _payout;  // all, and what of it is shown
    std::vector<SupplyCell> _listRest;
    Value _displayContent;
    Action _callback;
    bool isStarter = false;
};
