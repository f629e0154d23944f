/*
 * Opens a message dialog that remembers the unpaid cost and takes its title and text from its
 * settings, chosen by tab.
 */
#include "features/store/dialogs/modal_shop_stockup1.hpp"

const ClassInfo ModalShopStockup1::info("ModalShopStockup1", &ModalMessage::info, makes<ModalShopStockup1>(), {},
                                        {method("setDefaultTab", &ModalShopStockup1::setDefaultTab)});

void ModalShopStockup1::Make(const TabulonMLPtr& cost, Step<ModalShopStockup1> initialization, const Text& prefabKey) {
    MonoModal::Make<ModalShopStockup1>(
        [=](ModalShopStockup1& dialog) {
            dialog._cost = cost;
            if (initialization) initialization(dialog);
        },
        prefabKey);
}

void ModalShopStockup1::make() {
    Map words = data().value_or(Map());
    // An entry for the tab replaces the whole map: with tab 2 and an entry "2", title and text
    // both come from there, even if it names only one.
    if (const Map* ofTab = words[std::to_string(_tab)].ifMap()) words = *ofTab;
    initTitle(StringLocalized(words["title"].text()));
    initialize(StringLocalized(words["text"].text()));
    ModalMessage::make();
}
