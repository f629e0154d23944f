#pragma once

#include "bingo/card/card_item.hpp"
#include "common/audio/clip_field.hpp"
#include "common/localization/text_localized.hpp"
#include "framework/dialogs/mono_modal_animated.hpp"

class Button;
class Image;
class MLDisplay;
class MonoTray2;
class ShopItem;
class ShopItemButtonMachine;
class TabulonML;

// Another offer for a round whose balls have run out: it shows what still lies on the cards, and sells a few more
// balls, which fly into the room's counter. Whoever opens it holds the round's end, and goes on or ends it afterwards.
// The back key does nothing.
class ModalAddMoreBalls : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static constexpr std::string_view GenericMascotPath = R"(["{0}","{1}_Character"])";

    static void Make(Action afterBuy, Action giveUp, std::vector<CardItemPtr> remainingItems,
                     Step<ModalAddMoreBalls> initialize = {}, const Text& key = "modal_add_more_balls");
    void initialize(Action afterBuy, Action giveUp, std::vector<CardItemPtr> remainingItems);
    ModalAddMoreBalls& initMaxItemDisplay(int32_t limit);  // of prizes; below 0: all

    void make() override;
    void processInput() override {}
    void tapGiveUp();
    void tapBuyMoreBalls();

private:
    void dressBalls();
    void showRemainingPrizes();
    int32_t pointsToWin(int32_t bonusCells) const;
    void borrowBallCounter();
    void returnBallCounter();
    void setButtonsInteractable(bool interactable);
    void slideIn();
    void slideOut(Action then);
    void sendBalls(int32_t pricePaid);
    void afterBallsLanded();

    // Authored.
    Ref<Object> _counterAnchor, _content, _mascotAnchor, _currencyDisplay;
    Ref<ShopItemButtonMachine> _buyButtonMachine;
    Ref<Button> _giveUpButton;
    Ref<MLDisplay> _prizeDisplay;
    Ref<MonoTray2> _itemTray;
    std::vector<Ref<Image>> _ballImages;
    Ref<CanvasGroup> _fadeGroup;
    TextLocalized _offerText;
    SoundClipPtr _flySound;
    float _mascotOffPosition = 300;
    int32_t _maxItemDisplay = -1;
    Text _mascotPath;

    Action _buyAction, _giveUpAction;
    std::vector<CardItemPtr> _remainingItems;
    std::shared_ptr<ShopItem> _shopItem;
    Ref<Object> _ballCounter, _counterParent;
    size_t _counterIndex = 0;
    bool _purchaseInProgress = false;
};
