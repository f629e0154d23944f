#pragma once

#include "data/types/type_select.hpp"
#include "engine/draw/image.hpp"
#include "framework/dialogs/mono_modal_animated.hpp"

class Label;
class ServerRequest;

// Tells what a currency or another item is: its picture, its name and what it is good for.
class ModalCurrencyInfo : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    struct Item {
        int32_t rowId = 0;
        Text rowSet{"currencies"};  // a definition table
        int32_t amount = 0;         // 0: says none
        Text picture = {};          // in place of the row's
    };
    // Its views. It opens in the first.
    class StateMe;
    class StateStore : public MonoState {};
    class StateGenericTest : public MonoState {};

    static void Make(const Item& item, Step<ModalCurrencyInfo> initialization = {},
                     const Text& prefabKey = "modal_currency_info");
    void initialize(const Item& item);
    void make() override;
    static Text describe(const TypeRow& thing);
    void handleTournamentData(const ServerRequest& reply);  // adds a line with the reply's "score"

private:
    // Authored.
    Ref<Label> title, description, earnAmount, inventoryHeader, inventoryAmount;
    Ref<Label> amountTxt;  // may be left out
    Ref<Image> currencyImage;

    TypeRowPtr tRow;  // or none
};
