#pragma once

#include "data/ml/tabulon_ml.hpp"
#include "framework/dialogs/modal_message.hpp"

// Comes up when the player lacks a currency, and tells him where more of it comes from: the "title" and the "text" of
// its row in "prefabs". It sells nothing.
class ModalShopStockup1 : public ModalMessage {
    REGISTERED_CLASS
public:
    static void Make(const TabulonMLPtr& cost, Step<ModalShopStockup1> initialization, const Text& prefabKey);

    const TabulonMLPtr& cost() const { return _cost; }  // that could not be paid; none when it was opened as the shop
    void make() override;

private:
    void setDefaultTab(int32_t tab) { _tab = tab; }

    TabulonMLPtr _cost;
    int32_t _tab = 0;  // its row may have other words for a tab, under that number
};
