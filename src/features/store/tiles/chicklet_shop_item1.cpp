#include "features/store/tiles/chicklet_shop_item1.hpp"

#include "engine/draw/canvas_group.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/tweens.hpp"
#include "engine/ui/button.hpp"
#include "features/store/cost/resolve_ml.hpp"
#include "features/store/info/modal_payout_info.hpp"
#include "features/store/offers/checkout.hpp"
#include "features/store/offers/offer_view.hpp"
#include "features/store/offers/shop_item_button_machine.hpp"
#include "features/store/sales/sale.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "fx/text/polishing_text_tween.hpp"

using Tile = ChickletShopItem1;

const ClassInfo Tile::info("ChickletShopItem1", &MonoChicklet::info, makes<Tile>(),
                           {field("_buttonBuy", &Tile::_buttonBuy), field("_limitText", &Tile::_limitText),
                            field("_limitTextLocalized", &Tile::_limitTextLocalized),
                            field("_hideOnUnavailable", &Tile::_hideOnUnavailable),
                            field("_disableMIR", &Tile::_disableMIR)},
                           {method("tapBuy", &Tile::tapBuy), method("tapDescription", &Tile::tapDescription)});

class Tile::StateIdle : public StateOf<Tile> {
    void enter() override {
        _m->handleItemReqProgress();
        _m->updateItemDisplay();
    }
};

class Tile::StateLocked : public StateOf<Tile> {
    void enter() override { _m->updateItemDisplay(); }
};

class Tile::StateLoading : public StateOf<Tile> {
    void enter() override {
        // A store may take minutes: by then he can leave.
        if (MonoModal* dialog = _m->dialog()) _resumeDialog = dialog->interactabilityPause();
        _m->onBuy();
        _m->_buttonBuy->object().get<ShopItemButtonMachine>()->setBuying(true);

        // What he has bought lies over the shop, which comes back as it will stay.
        Action answered = whileAlive(_m, [tile = _m] { tile->followAvailability(); });
        Action done = whileAlive(_m, [tile = _m] { tile->onBuyComplete(); });
        Checkout::buy(
            *_m->_item, _m->_templateTypeSource,
            [done, answered, silent = _m->_disableMIR, closesNext = _m->_closesNext](const TabulonMLPtr& reward,
                                                                                     const ServerRequest& reply) {
                answered();
                silent ? done() : Checkout::handOver(reward, reply, done, closesNext);
            },
            answered);
    }
    void exit() override {
        if (_resumeDialog) _resumeDialog();
        if (_m->_buttonBuy) _m->_buttonBuy->object().get<ShopItemButtonMachine>()->setBuying(false);
    }

    Action _resumeDialog;
};

// Showing

void Tile::initShopItem(ShopItemPtr item, TypeRowPtr templateTypeSource) {
    _item = std::move(item);
    _templateTypeSource = std::move(templateTypeSource);
    object().setName("ChickletShopItem-" + std::to_string(_item->id()));
    setupChicklet();
    determineState();
}

void Tile::setupChicklet() {
    _item->activateListeners();
    _item->onUpdateAvailablilty.add(this, &Tile::determineState);
    _item->onUpdateZML.add(this, [this](TabulonML&) { handleItemReqProgress(); });
    handleItemReqProgress();
    if (auto* view = object().get<OfferView>()) view->show(*_item);
}

// What comes back each day stays in its place meanwhile.
void Tile::handleItemReqProgress() {
    const TabulonMLPtr& limit = _item->reqMl();
    if (!_limitText || !limit || _item->getInt("login_reward_group") == 0) return;
    _hideOnUnavailable = false;
    _limitText->object().setActive(true);
    if (!_limitTextLocalized.localizationsKey().empty())
        _limitTextLocalized.apply({limit->progressHuman(), limit->targetHuman()});
}

void Tile::determineState() {
    if (!state<StateLoading>()) followAvailability();
}

void Tile::followAvailability() {
    if (_item->available() && !state<StateIdle>()) toState<StateIdle>();
    if (!_item->available() && !locked()) toState<StateLocked>();
}

bool Tile::locked() const {
    return state<StateLocked>();
}

void Tile::updateItemDisplay() {
    if (_hideOnUnavailable) object().setActive(_item->available());
    _buttonBuy->setInteractable(_item->available());
}

void Tile::tapDescription() {
    if (const auto& sale = _item->sale()) return ModalPayoutInfo::Make(_item->payout(), _item->type(), sale->product());
    _item->showDescription(
        [](auto& payout, auto& offer, auto& product) { ModalPayoutInfo::Make(payout, offer, product); });
}

void Tile::onDestroyed() {
    MonoChicklet::onDestroyed();
    if (_item) _item->dispose();
}

// Buying

void Tile::tapBuy() {
    if (!_item || _resolving || state<StateLoading>()) return;
    _item->available() ? tryBuy() : determineState();
}

void Tile::tryBuy() {
    if (!_item->cost() || _item->cost()->canAfford()) return void(toState<StateLoading>());
    setModalVisibility(false);
    Action showAgain = whileAlive(this, [this] { setModalVisibility(true); });
    ResolveML resolver(_item->cost(), whileAlive(this, [this] { handleResolveSuccess(); }), showAgain, {}, {},
                       _item->payout());
    if (!resolver.openedDialog()) showAgain();
}

void Tile::handleResolveSuccess() {
    setModalVisibility(true);
    if (_item->getInt("auto_buy_after_resolve") == 1 && _item->available()) toState<StateLoading>();
}

void Tile::setModalVisibility(bool visible) {
    _resolving = !visible;
    MonoModal* around = dialog();
    if (!around) return;
    Tweens::current().kill(&around->rootCanvasGroup());
    tween::fadeTo(around->rootCanvasGroup(), visible ? 1 : 0, 0.25);
}

MonoModal* Tile::dialog() const {
    return object().getAbove<MonoModal>();
}
