#pragma once

#include "data/ml/tabulon_ml.hpp"
#include "framework/dialogs/mono_modal_animated.hpp"

class Label;
class MLDisplay;

// Tells what an offer pays: all of its things, also those that its tile leaves out, and a line about them.
class ModalPayoutInfo : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    // The rows are of "shop_items" and "iaps"; either may be none.
    static void Make(const TabulonMLPtr& payout, const TypeRowPtr& offer, const TypeRowPtr& product,
                     Step<ModalPayoutInfo> initialization = {}, const Text& prefabKey = "modal_payout_info");
    void initialize(const TabulonMLPtr& payout, const TypeRowPtr& offer, const TypeRowPtr& product);
    void make() override;

private:
    Text describe() const;

    Ref<Label> itemDescription;
    Ref<MLDisplay> itemDisplay;
    TabulonMLPtr zml;
    TypeRowPtr shopItem, iap;
};
