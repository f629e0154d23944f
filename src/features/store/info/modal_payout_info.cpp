/*
 * Shows what a payout contains, with a description picked from the product, the offer or the
 * payout itself. `Make` passes the three through `initialize` before `make` draws them, and
 * `describe` decides whose words are used.
 */
#include "features/store/info/modal_payout_info.hpp"

#include "data/ml/leaf.hpp"
#include "data/types/type_select.hpp"
#include "display/info/modal_currency_info.hpp"
#include "display/rules/ml_display.hpp"
#include "engine/text/label.hpp"
#include "framework/dev/menu/dialog_samples.hpp"

namespace {
Text descriptionOf(const TypeRowPtr& row) {
    return row ? ModalCurrencyInfo::describe(*row) : Text();
}

// Uses shop item 1 without a product, so the sample takes the path of `describe` that weighs the
// payout against the offer's name.
const DialogSample payoutInfoSample("modal_payout_info", [] {
    TypeRowPtr offer = TypeSelect::Select("shop_items", 1);
    ModalPayoutInfo::Make(offer->getZML("payout"), offer, nullptr);
});
}  // namespace

const ClassInfo ModalPayoutInfo::info("ModalPayoutInfo", &MonoModalAnimated::info, makes<ModalPayoutInfo>(),
                                      {field("itemDescription", &ModalPayoutInfo::itemDescription),
                                       field("itemDisplay", &ModalPayoutInfo::itemDisplay)});

void ModalPayoutInfo::Make(const TabulonMLPtr& payout, const TypeRowPtr& offer, const TypeRowPtr& product,
                           Step<ModalPayoutInfo> initialization, const Text& prefabKey) {
    MonoModal::Make<ModalPayoutInfo>(
        [=](ModalPayoutInfo& modal) {
            modal.initialize(payout, offer, product);
            if (initialization) initialization(modal);
        },
        prefabKey);
}

void ModalPayoutInfo::initialize(const TabulonMLPtr& payout, const TypeRowPtr& offer, const TypeRowPtr& product) {
    zml = payout->getClone();  // what is hidden on the offer's tile stays so there
    shopItem = offer;
    iap = product;
}

void ModalPayoutInfo::make() {
    MonoModalAnimated::make();
    // Set on the clone, and before `show`, which is given the same object.
    zml->setDisplayFlags(1);
    itemDisplay->show(zml);
    itemDescription->setText(describe());
}

Text ModalPayoutInfo::describe() const {
    // A product outranks the rest: its description if the table has that column, else its name.
    if (iap) return iap->hasColumn("description") ? iap->getString("description") : iap->getString("name");
    std::vector<TabulonMLPtr> tokens = zml->tokens();
    // Only the first token is looked at. With no token, or one that is not a leaf, `token` stays
    // an empty map.
    auto* first = tokens.empty() ? nullptr : dynamic_cast<TabulonMLLeaf*>(tokens[0].get());
    Map token = first ? first->data() : Map();
    std::string_view table = token["rowSet"].text();
    TypeRowPtr thing = TypeSelect::Exists(table) ? TypeSelect::Select(table, token["rowKey"]) : nullptr;
    // Without an offer there is no name to fall back on, so the first token's row speaks, or
    // nothing does.
    if (!shopItem) return descriptionOf(thing);

    // An offer of one "currencies" cell gets that currency's description. With two tokens, or a
    // cell of another table, the offer's name is used, as it is when the description turns out
    // empty.
    bool speaksForItself =
        tokens.size() == 1 && token["type"].text() == "cell" && (table == "currencies" || table == "power_ups");
    Text description = speaksForItself ? descriptionOf(thing) : Text();
    return description.empty() ? shopItem->getString("name") : description;
}
