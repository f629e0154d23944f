#pragma once

#include "features/store/dialogs/modal_shop_item1.hpp"

class MLDisplay;

// Greets a new season of the Story Pass with its best prizes, tells the server that it was seen, and leads into the
// pass. Only its button closes it.
class ModalBingoPassLaunchV2 : public MonoModal {
    REGISTERED_CLASS
public:
    static void Make(Step<ModalBingoPassLaunchV2> initialization = {},
                     const Text& prefabKey = "modal_bingo_pass_education_launch_v2");
    void make() override;
    void processInput() override {}
    void buttonTapped();

private:
    // Authored.
    Ref<Object> _panel;
    Ref<Image> _dauber, _bingoBall;
    Ref<Label> _seasonText;
};

// Sells the way to the next step of the Story Pass, and shows what waits there for this player.
class ModalBingoPassAdvance : public ModalShopItem1 {
    REGISTERED_CLASS
public:
    void make() override;

private:
    Ref<MLDisplay> _step;  // authored
};

// Sells the paid row of the Story Pass.
class ModalBingoPassShopPremiumV2 : public ModalShopItem1 {
    REGISTERED_CLASS
public:
    void make() override;

private:
    // Authored.
    Ref<Image> _premiumCustomizationSlot, _freeCustomizationSlot;
    Ref<Label> _seasonText, _timeLeft;
    Ref<MLDisplay> _wholeRow;  // all that the paid row holds
};
