#pragma once

#include "engine/draw/image.hpp"
#include "framework/dialogs/mono_modal_animated.hpp"

class Label;

// Tells what a currency or another item is: its picture, its name and what it is good for.
class ModalCurrencyInfo : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    struct Item {
        int32_t rowId = 0;
        Text rowSet{"currencies"};  // a definition table
        int32_t amount = 0;         // 0: says none
    };
    static void Make(const Item& item, Step<ModalCurrencyInfo> initialization = {},
                     const Text& prefabKey = "modal_currency_info");
    void make() override;

private:
    // Authored.
    Ref<Label> title, description, earnAmount;
    Ref<Image> currencyImage;

    Item _item;
};
