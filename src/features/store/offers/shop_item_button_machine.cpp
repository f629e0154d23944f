/*
 * Shows an offer's price in one of several views and follows its changes. setState chooses the
 * view from the offer's type, and setPrice then corrects that choice from the offer's cost and
 * fills the view that results, so setState has to come first. A new price runs both again in the
 * same order. The purchase state lies on top of this: it hides or shows the current view's object
 * without changing the state.
 */
#include "features/store/offers/shop_item_button_machine.hpp"

#include "display/rules/ml_display.hpp"
#include "engine/draw/image.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/button.hpp"
#include "features/store/sales/sale.hpp"
#include "framework/buttons/rest_while_asked.hpp"

const ClassInfo ShopItemButtonMachine::info(
    "ShopItemButtonMachine", &MonoStateMachine::info, makes<ShopItemButtonMachine>(),
    {field("mlPriceDisplay", &ShopItemButtonMachine::mlPriceDisplay), field("button", &ShopItemButtonMachine::button),
     field("priceText", &ShopItemButtonMachine::priceText), field("_face", &ShopItemButtonMachine::_face),
     field("_forMoney", &ShopItemButtonMachine::_forMoney), field("_otherwise", &ShopItemButtonMachine::_otherwise),
     field("_waiting", &ShopItemButtonMachine::_waiting)},
    {method("tapBuy", &ShopItemButtonMachine::tapBuy)});

void ShopItemButtonMachine::onCreated() {
    MonoStateMachine::onCreated();
    onStateChanged.add(this, [this](MonoState*, MonoState*) {
        if (_face) _face->setSprite(state<StatePrice>() ? _forMoney : _otherwise);
    });
}

void ShopItemButtonMachine::setState(ShopItem::ItemType type) {
    using Type = ShopItem::ItemType;
    if (type == Type::Sale || type == Type::IAP) toState<StatePrice>();
    if (type == Type::AdView) toState<StateAdView>();
    if (type == Type::ZML) toState<StateDisplayML>();
}

void ShopItemButtonMachine::setPrice(ShopItem& item) {
    _newPrice = item.onNewPrice.add(this, [this, &item] {
        setState(item.offeringType());
        setPrice(item);
    });
    if (item.sale())
        restWhileAsked(*button, "SalePackagesBuy", {{"salePackageId", item.sale()->id()}});
    else
        restWhileAsked(*button, "ShopBuy", {{"id", item.id()}});
    // The views are tried in this order because each step builds on the last. A sale enters as a
    // money price and moves to the rule view if it has a cost; a cost without tokens then moves it
    // on to the string view, where neither line below writes anything.
    if (state<StatePrice>() && item.cost() && item.offeringType() == ShopItem::ItemType::Sale)
        toState<StateDisplayML>();  // a sale for a currency has no price in money
    if (item.cost() && item.cost()->tokens().empty()) toState<StateString>();  // it costs nothing
    if (state<StatePrice>()) priceText->setText(item.price());
    if (state<StateDisplayML>() && item.cost()) setMLPriceDisplay(item.cost());
}

void ShopItemButtonMachine::setMLPriceDisplay(const TabulonMLPtr& cost) {
    mlPriceDisplay->show(cost);
}

void ShopItemButtonMachine::setButtonText(const Text& text) {
    toState<StatePrice>();
    priceText->setText(text);
}

void ShopItemButtonMachine::setInteractable(bool interactable) {
    button->setInteractable(interactable);
}

void ShopItemButtonMachine::setBuying(bool buying) {
    button->setResting(buying);
    // The pending timer goes first, so a purchase that ends after 0.3 seconds never shows the
    // waiting picture.
    _waitingDue.stop();
    if (buying)
        _waitingDue = afterSeconds(0.5, [this] { showWaiting(true); });
    else
        showWaiting(false);
}

void ShopItemButtonMachine::showWaiting(bool waiting) {
    if (_waiting) _waiting->setActive(waiting);
    if (Object* price = activeStateObject()) price->setActive(!waiting);
}
