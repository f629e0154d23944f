#pragma once

#include "bingo/room/bingo_room_settings.hpp"
#include "common/localization/text_localized.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "engine/motion/sequence.hpp"
#include "features/liveops/previews/event_booster.hpp"
#include "framework/lists/mono_chicklet.hpp"

class Button;
class CanvasGroup;
class Image;
class Label;
class MLDisplay;
class SharedCardCountSelectorV3;
class SharedPopupText;
class SharedToggle;

// One bingo room, that is one light, in a dialog before a round: what it costs and brings on the chosen cards, or from
// when on it is open. Its Play leads past the price and the roll calls to BingoPrepare. The dialog that holds it hands
// it the room, the room's template and the number of cards.
class ChickletPreGame : public MonoChicklet {
    REGISTERED_CLASS
public:
    static constexpr int32_t FtueRiggedStockupML = 597, FtueRiggedStockupKey = 598;  // settings
    static constexpr int32_t FirstAutoPlayLight = 4;

    class ParentState;
    class StateLocked;
    class StateUnlocked;

    Event<> OnPlay;  // the round is about to be ordered; not raised by a tile with a switch of its own

    // The room.
    using MonoChicklet::initData;
    void initData(const TypeRowPtr& room) override;
    void setRoomInfo(const TypeRowPtr& room);  // anew: forgets what the three below have said
    void setRoomData(TypeRowPtr prefab) { _room->setPrefabsTypeRow(std::move(prefab)); }
    void updateRoomItemGeneration(int32_t row) { _room->itemGenerationRow = row; }
    void updateRoomLiveop(int32_t contentId);
    const BingoRoomSettingsPtr& roomSettings() const { return _room; }
    bool eventPregame = false;

    // The cards.
    void setCardCountSelector(SharedCardCountSelectorV3* selector);
    void setCardCount(int32_t cards);  // where there is no selector
    void updateCostDisplay();
    void setStockUpShop(const Text& prefabKey) { _shopStockup = prefabKey; }

    // What else it shows.
    void setUpAutoToggle(SharedToggle* toggle);
    void enableAutoPlayArea(bool on);
    void updateRewardArt(const Value& picture);
    void setCollectionIemId(int32_t row) { _collectionItemId = row; }
    void setCollectionItemArea(bool shown);
    int32_t supplyCount() const;  // of its row of supplies, if it has one
    // Each tile below shows others of what a round may bring for the rooms, first what the player lacks.
    static void showSupplies(Object& tiles);
    static bool autoPlayOffered();

    // Play. Switched off it keeps its colours, unless it is given others.
    Button* button() const { return _buttonPlay.get(); }
    void togglePlayButton(bool on);
    void restPlayButton(double seconds);  // off, and on again by itself
    void setButtonDisabledColor();
    void setButtonDisabledDefault();
    void tapPlay();

    void tapProgressionItem();
    void tapCurrencyItem(int32_t id) { getItemInfo(id, "currencies"); }
    void tapRewardItem(int32_t currency);  // which is shown as the reward art
    void tapCollectionItem();
    void tapCapsulePreEvent();
    void tapStreak();
    void tapAutoPlay();
    static void getItemInfo(int32_t id, const Text& table);

private:
    void showBoosts();
    void showFeatures();
    void showLock();
    void showLastPlayed();
    void handleCardCount();
    void updatePayout();
    void updateDesignerPoints();
    void jiggle();

    void play();
    void startGame();
    void orderRound(Action resumeDialog);
    Action pauseDialog(double seconds);
    SharedToggle* unsavedToggle() const;

    // Authored.
    Ref<MLDisplay> _displayCost, _displayPayout;
    Ref<Label> _textBoost, _payoutNote, _experienceBoost, _suppliesBoost;
    Ref<Object> _clubRewardsArea, _suppliesArea, _collectionItemArea, _lockedEventArea;
    Ref<Image> _imageRewardIcon;
    std::vector<Ref<Image>> _imageRewardIcons;
    int32_t _featureKey = 0;    // the feature that opens it; 0: the room's own requirement
    Ref<Object> _autoPlayArea;  // holds a switch of its own
    Ref<Object> _autoPlayNotiff, _autoPlayNotifParent;
    Ref<Button> _buttonPlay;
    Ref<CanvasGroup> _buttonPlayImage;
    TextLocalized _levelText, _lockedEventText;
    Ref<CanvasGroup> _levelSpriteCanvas;
    std::vector<Ref<Object>> _scaleObjects, _whenLastPlayed, _unlessLastPlayed;
    bool _grayScaleItems = false;
    std::vector<Ref<Object>> _greyscaleItemParents, _greyscaleEventItemParents;
    Ref<SharedPopupText> _sharedPopupText;
    Colour _tutorialButtonDisabledColor, _tutorialDefaultDisabledColor;
    Ref<Label> _designerPointMultText;
    Ref<Object> _designerPointsArea, _bingoStreaksArea;
    Ref<CanvasGroup> _bingoStreaksAreaCanvas;
    float _bingoStreaksAreaAlphaOff = 0.45f;

    BingoRoomSettingsPtr _room;
    TabulonMLPtr _cost;
    Text _shopStockup, _rewardArt;
    BoosterClock _booster;
    bool _boosterRuns = false;  // then each find counts twice
    int32_t _collectionItemId = 0, _cardCount = 0;
    Ref<SharedCardCountSelectorV3> _cardCountSelector;
    Ref<SharedToggle> _toggle;
    ScopedConnection _followingCards, _followingToggle;
    Sequence _s;
    bool _started = false;
};
