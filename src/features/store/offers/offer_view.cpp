#include "features/store/offers/offer_view.hpp"

#include "common/content/content_slot.hpp"
#include "common/format/numbers.hpp"
#include "common/localization/string_localized.hpp"
#include "display/rules/ml_display.hpp"
#include "features/store/offers/shop_item_button_machine.hpp"
#include "features/store/sales/sale.hpp"
#include "fx/text/polishing_text_tween.hpp"

const ClassInfo OfferView::info("OfferView", &Component::info, makes<OfferView>(),
                                {field("_name", &OfferView::_name), field("_namesTheme", &OfferView::_namesTheme),
                                 field("_instalments", &OfferView::_instalments),
                                 field("_payoutFlat", &OfferView::_payoutFlat), field("_payout", &OfferView::_payout),
                                 field("_discount", &OfferView::_discount),
                                 field("_discountArea", &OfferView::_discountArea),
                                 field("_buyButtonMachine", &OfferView::_buyButtonMachine)});

void OfferView::show(ShopItem& item) {
    TypeRowPtr theme = _namesTheme && item.sale() ? item.sale()->themeType() : nullptr;
    if (_name) _name->setText(theme ? theme->getString("name") : item.name());
    if (Text picture = item.picture(); _payoutFlat && !picture.empty()) Helpers::SetContent(_payoutFlat.get(), picture);
    if (_payout) {
        _payout->show(item.payout());
        _newPayout = item.onNewPrice.add(this, [this, &item] { _payout->show(item.payout()); });
    }
    showDiscount(item.discount());
    showInstalments(item);
    if (!_buyButtonMachine) return;
    _buyButtonMachine->setState(item.offeringType());
    _buyButtonMachine->setPrice(item);
}

void OfferView::showDiscount(int32_t percent) {
    if (_discountArea) _discountArea->setActive(percent > 0);
    if (!_discount) return;
    _discount->setText({}, Helpers::Percent());
    _discount->setValue(percent, 0.25, {});
}

// The payout of such a sale is that of one day.
void OfferView::showInstalments(const ShopItem& item) {
    if (!_instalments) return;
    int32_t days = item.sale() ? item.sale()->claimCount() : 0;
    _instalments->object().setActive(days > 1);
    _instalments->setText(StringLocalized("shop_instalments", {days}).value());
}
