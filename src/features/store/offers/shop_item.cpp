#include "features/store/offers/shop_item.hpp"

#include "base/text/format.hpp"
#include "common/analytics/analytics_manager.hpp"
#include "common/audio/sound_player.hpp"
#include "common/base/conversions.hpp"
#include "common/format/numbers.hpp"
#include "common/game/session.hpp"
#include "common/rules/item_conversions.hpp"
#include "common/rules/payouts.hpp"
#include "common/settings/settings.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "features/store/cost/changed_price.hpp"
#include "features/store/purchase/publishing_iap.hpp"
#include "features/store/sales/sale_packages.hpp"
#include "features/toasts/quiet_lobby.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/screens/context.hpp"
#include "net/commands/shop/purchases.hpp"
#include "services/ads/places/ad_placement.hpp"

namespace {
const EnumNames<ShopItem::ItemType> itemTypes("ShopItem.ItemType", {{"Sale", ShopItem::ItemType::Sale},
                                                                    {"AdView", ShopItem::ItemType::AdView},
                                                                    {"IAP", ShopItem::ItemType::IAP},
                                                                    {"ZML", ShopItem::ItemType::ZML},
                                                                    {"None", ShopItem::ItemType::None}});

Map mapIn(const TypeRowPtr& row, std::string_view column) {
    return row && row->hasColumn(column) ? row->getJsonDictionary(column).value_or(Map()).copy() : Map();
}

TypeRowPtr productOf(const SalePackages::SalePtr& sale) {
    return sale ? sale->product() : nullptr;
}

Text firstText(std::initializer_list<TypeRowPtr> rows, std::string_view column) {
    for (const TypeRowPtr& row : rows)
        if (row && row->hasColumn(column)) return row->getString(column);
    return {};
}
}  // namespace

// What all kinds of price have in common, and itself the kind without one.
class ShopItem::ParentState : public StateOf<ShopItem> {
public:
    void enter() override {
        if (_m->_type) reqML = RequirementOf(*_m->_type);
    }
    void exit() override {
        if (reqML) reqML->dispose();
    }

    virtual void activateListeners() {
        if (!reqML || std::exchange(listening, true)) return;
        reqML->onProgress.add(this, [this](TabulonML&) {
            Ref offer(_m);
            _m->checkAvailable();
            if (offer) offer->onUpdateZML(*reqML);
        });
        reqML->activateEvents();
    }

    virtual void setupDisplayContent() {
        _m->_displayContent = mapIn(_m->_type, "display_content");
        show("payout", Value::box(payout));
        show("shop_item", Value::box(Ref(_m)));
    }

    virtual bool isAvailable() { return !_m->_type || IsOnSale(*_m->_type, _m->_row->getInt("buys"), reqML.get()); }
    virtual void showDescription(const Description&) const {}
    virtual void buy(bool /*convertItems*/) {}

    bool available = false, listening = false;
    std::weak_ptr<void> underWay;  // a purchase, for as long as somebody may still answer it
    TabulonMLPtr payout = TabulonML::Make(List()), cost, reqML;
    Success whenBought;
    Action whenFailed;
    Text price, value;
    int32_t discount = 0;
    Value args;
    TypeRowPtr iap;
    SalePackages::SalePtr sale;

protected:
    // Gives what those who answer the purchase hold: this state, which keeps its offer.
    template <class Self>
    std::shared_ptr<Self> beginPurchase(Self* self) {
        auto purchase = std::make_shared<ShopItemPtr>(_m->shared_from_this());
        underWay = purchase;
        _askedFrom.emplace();
        return {purchase, self};
    }

    // The callbacks are taken out first: they may begin the next purchase.
    void succeeded(const TabulonMLPtr& paid, const ServerRequest& reply) {
        bool isFree = price.empty() && (!cost || cost->tokens().empty());
        if (!isFree) SoundPlayer::PlaySound("effects/purchase");
        underWay.reset();
        whenFailed = {};
        if (Success callback = std::exchange(whenBought, {})) guard("a purchase", [&] { callback(paid, reply); });
    }
    void failed(const Text& key = {}) {
        underWay.reset();
        whenBought = {};
        auto askedFrom = std::exchange(_askedFrom, {});
        if (Action callback = std::exchange(whenFailed, {})) guard("a failed purchase", callback);
        if (key.empty() || Helpers::settingBool("disable_shop_item_failure_message", false)) return;
        auto explain = [key] { ModalMessage::Make(StringLocalized(key)); };
        askedFrom ? askedFrom->whenFree(explain) : explain();  // a store may take minutes
    }

    // It has changed since he saw it. He pays with the next tap.
    void showNewOffer() {
        setupDisplayContent();
        _m->onNewPrice();
        failed();
    }

    void show(const Text& key, Value shown) { _m->_displayContent.set(key, std::move(shown)); }
    void showDiscount(double percent) {
        discount = Helpers::ToInt32(percent);
        show("discount", percent > 0);
        show("discountAmount", Helpers::Percent(Format::grouped(percent)));
    }
    void showPrice() {
        show("price", price);
        showDiscount(discount);
        show("value", value);
    }

    void logTransaction(Map data, const Map& more, const TabulonMLPtr& paid) {
        data.set("shopItemID", _m->id());
        data.set("salePackageID", 0);
        for (auto& [key, entry] : more) data.set(key, entry);
        data.remove("prefab_type");
        AnalyticsManager::LogTransactionEvent("transaction", data, paid);
    }

private:
    std::optional<AskedFrom> _askedFrom;
};

class ShopItem::StateSale : public ParentState, public IBuySalePackageDelegate {
public:
    explicit StateSale(SalePackages::SalePtr given = {}) { sale = std::move(given); }

private:
    void enter() override {
        ParentState::enter();
        if (_m->_type && Context::Get<SalePackages>()) sale = SalePackages::getSpecificSale(_m->_type->getInt("cost"));
        if (!sale) return;
        readSale();
        if (Game::Me()->isDev() && Game::Me()->getInt("sale_id_visible") > 0)
            price = price.string() + "\n(id: " + std::to_string(sale->id()) + ")";
        sale->onUpdateAvailablilty.add(this, [this](SalePackage&) { _m->checkAvailable(); });
    }
    void readSale() {
        payout = sale->payout();
        if (sale->soldForMoney()) {
            price = sale->iapPrice();
            value = sale->localizedValue();
            discount = static_cast<int32_t>(sale->discount());
        } else {
            cost = TabulonML::Make(sale->definition()["cost"]);
        }
    }
    void exit() override {
        ParentState::exit();
        if (listening) sale->cleanListeners();
    }
    void activateListeners() override {
        if (sale && !std::exchange(listening, true)) sale->activateListeners();
    }
    bool isAvailable() override { return ParentState::isAvailable() && sale && sale->isAvailable(); }

    void setupDisplayContent() override {
        ParentState::setupDisplayContent();
        if (!sale) return;
        for (auto& [key, sprite] : mapIn(sale->themeType(), "sprite_overrides")) show(key, sprite);
        show("payout", Value::box(sale->payout()));
        showPrice();
        show("end_time", sale->endTime());
        show("time_left", sale->timeLeft());
    }

    void buy(bool) override {
        if (!sale) return onFail();
        if (sale->expired()) return onSaleExpired();  // the list of sales may have forgotten it
        if ((cost && tellChangedPrice(*cost, *TabulonML::Make(sale->definition()["cost"]))) ||
            tellChangedGoods(*payout, *sale->payout(), cost ? Format::grouped(cost->target()) : price)) {
            readSale();
            return showNewOffer();
        }
        _m->_extraPurchaseData.set("shopItemId", _m->id());
        SalePackages::buy(sale->id(), beginPurchase(this), _m->_extraPurchaseData,
                          Helpers::ServerAdditionalParameters(true));
    }
    void onSaleExpired() override { failed("sale_expired"); }
    void onMaxBuys() override { failed("sale_maximum_purchased"); }
    void onFail() override { failed("purchase_failed"); }
    void onAlreadyBuying() override { failed("purchase_on_its_way"); }
    void onCancelled() override { failed(); }
    void onCannotAffordZML(const TabulonMLPtr&) override { onFail(); }
    void onSuccess(const ServerRequest& reply, const Value& sold) override {
        args = sold;
        succeeded(Helpers::ServerRequestPayout(reply), reply);
    }
};

class ShopItem::StateIAP : public ParentState, public IIAPDelegate {
    void enter() override {
        ParentState::enter();
        iap = _m->_type->getRelationalTypeRow("iap", "iaps");
        if (iap) readProduct();
    }
    void readProduct() {
        payout = iap->getZML("payout");
        price = PublishingIAP::FormattedPrice(iap->id(), PublishingIAP::PriceType::Charged);
        value = PublishingIAP::LocalizedValue(iap->id(), iap->getFloat("value_usd"));
        discount = PublishingIAP::DiscountPercent(iap->id());
    }
    bool isAvailable() override { return ParentState::isAvailable() && iap && iap->getInt("active") == 1; }
    void showDescription(const Description& callback) const override { callback(payout, _m->_type, iap); }

    void setupDisplayContent() override {
        ParentState::setupDisplayContent();
        if (!iap) return;
        showPrice();
        if (!_m->_displayContent.has("name")) show("name", iap->getString("name"));
        show("description", iap->hasColumn("description") ? iap->getString("description") : Text());
    }

    void buy(bool convertItems) override {
        if (!iap) return fail();
        TypeRowPtr now = TypeSelect::Select("iaps", iap->id());
        if (now && tellChangedGoods(*payout, *now->getZML("payout"), price)) {
            iap = now;
            readProduct();
            return showNewOffer();
        }
        Map purchaseData = _m->_extraPurchaseData, processData;
        purchaseData.set("shopItemId", _m->id());
        if (convertItems) {
            processData = PublishingIAP::WithTexts(Helpers::ServerAdditionalParameters(true), purchaseData);
            purchaseData.remove("prefab_type");
        }
        PublishingIAP::Purchase(iap->id(), beginPurchase(this), purchaseData, processData);
    }

    void fail() { failed("purchase_failed"); }
    void onRefused() override { fail(); }
    void onTranscationAlreadyInProgress() override { failed("purchase_on_its_way"); }
    void onTransactionFailed(const Text& reason) override { failed(ExplanationOf(reason)); }
    void onServerFailed(const ServerRequest&) override { fail(); }
    void onServerSuccess(const ServerRequest& reply, const Value& sold) override {
        TabulonMLPtr paid = Helpers::ServerRequestPayout(reply);
        Map data = _m->_extraPurchaseData;
        succeeded(paid, reply);
        logTransaction(
            data, {{"iapTypeID", iap->id()}, {"productInfo", sold}, {"usd_cost", iap->getString("price_usd")}}, paid);
    }
};

class ShopItem::StateAdView : public ParentState {
    void enter() override {
        ParentState::enter();
        TypeRowPtr adRow = _m->_type->getRelationalTypeRow("ad_placement", "ad_placements");
        if (!adRow) return;
        payout = adRow->getZML("payout");
        if (AdPlayer::IsReady()) placement = AdPlayer::GetPlacement(adRow->id());
        if (placement) placement->onUpdateAvailable.add(this, [this] { _m->checkAvailable(); });
    }
    bool isAvailable() override { return placement && ParentState::isAvailable() && placement->isAvailable(); }
    void showDescription(const Description& callback) const override { callback(payout, _m->_type, nullptr); }

    void buy(bool) override {
        if (!placement || AdPlayer::IsPlayingAd()) return failed();  // the last one's reward may still be on its way
        auto self = beginPurchase(this);
        // A refused report is told to both; by the second time the buyer may have begun anew.
        auto watched = std::make_shared<bool>(false);
        placement->play(
            [self, watched](AdPlayer::ViewResult result) {
                *watched = result == AdPlayer::ViewResult::Watched;
                if (!*watched) self->failed();
            },
            [self, watched](const ServerRequest& reply) {
                if (*watched) self->succeeded(Helpers::ServerRequestPayout(reply), reply);
            },
            {{"shopItemId", std::to_string(_m->id())}});
    }

    Ref<AdPlacement> placement;
};

class ShopItem::StateZML : public ParentState {
    void enter() override {
        ParentState::enter();
        readPrice();
    }
    void readPrice() {
        payout = _m->_type->getZML("payout");
        cost = _m->_type->getZML("cost");
    }
    void showDescription(const Description& callback) const override { callback(payout, _m->_type, nullptr); }

    void setupDisplayContent() override {
        ParentState::setupDisplayContent();
        const Map& content = _m->_displayContent;
        show("cost", Value::box(_m->_type->getZML("cost")));
        if (Text flat = _m->_type->hasColumn("flat") ? _m->_type->getString("flat") : Text(); !flat.empty())
            show("sprite", flat);
        if (content.has("discount")) showDiscount(Convert::number(content["discount"]).value_or(0));
        if (!content.has("value")) return;
        TabulonMLPtr worth = TabulonML::Make(content["value"]);
        show("value", Value::box(worth));
        if (!content.has("discount"))
            showDiscount(worth->target() == 0 ? 0 : (1 - cost->target() / worth->target()) * 100);
    }

    void buy(bool convertItems) override {
        TypeRowPtr now = TypeSelect::Select("shop_items", _m->_type->id());
        if (now && (tellChangedPrice(*cost, *now->getZML("cost")) ||
                    tellChangedGoods(*payout, *now->getZML("payout"), Format::grouped(cost->target())))) {
            _m->_type = now;
            readPrice();
            return showNewOffer();
        }
        // By a tap before he left and came back.
        if (ServerRequest::IsAsked("ShopBuy", {{"id", _m->id()}})) return failed("purchase_on_its_way");
        auto self = beginPurchase(this);
        ServerBase::ShopBuy(
            _m->id(), [self](const ServerRequest& reply) { self->answered(reply); }, true, [self] { self->failed(); },
            PublishingIAP::WithTexts(Helpers::ServerAdditionalParameters(convertItems), _m->_extraPurchaseData));
    }

    void answered(const ServerRequest& reply) {
        constexpr int32_t cannotAfford = -3;
        if (!reply.wasSuccessful())
            return failed(reply.code() == cannotAfford ? "resolver_cannot_afford" : "purchase_failed");
        TabulonMLPtr paid = Helpers::ServerRequestPayout(reply);
        logTransaction(_m->_extraPurchaseData, {{"iapTypeID", 0}, {"costML", Value::box(cost)}}, paid);
        succeeded(paid, reply);
    }
};

// Making

ShopItem::ShopItem() : ShopItem(TypeRowPtr()) {}

ShopItem::ShopItem(int32_t id) : ShopItem(id == 0 ? nullptr : TypeSelect::Select("shop_items", id)) {
    if (id != 0 && !_type) Log::error("the shop has no item " + std::to_string(id));
}

ShopItem::ShopItem(TypeRowPtr type) : _type(std::move(type)), _kind(std::make_shared<ParentState>()) {
    if (!_type) return;
    _row = (*Game::Me())["shop_items"]->getOrCreate(_type->id());
    _row->onUpdate.add(this, [this](TabulonRow*) { checkAvailable(); });
    switch (_offeringType = PricingOf(*_type)) {
        case ItemType::Sale:
            setUp(std::make_shared<StateSale>());
            break;
        case ItemType::AdView:
            setUp(std::make_shared<StateAdView>());
            break;
        case ItemType::IAP:
            setUp(std::make_shared<StateIAP>());
            break;
        case ItemType::ZML:
            setUp(std::make_shared<StateZML>());
            break;
        case ItemType::None:
            setUp(_kind);
    }
}

ShopItem::ShopItem(std::shared_ptr<SalePackage> sale) : _offeringType(ItemType::Sale) {
    setUp(std::make_shared<StateSale>(std::move(sale)));
}

void ShopItem::setUp(std::shared_ptr<ParentState> kind) {
    _kind = std::move(kind);
    toState(_kind);
    _kind->setupDisplayContent();
    checkAvailable();
}

void ShopItem::dispose() {
    if (std::exchange(_disposed, true)) return;
    if (_row) _row->onUpdate.removeAll(this);
    StateMachine::dispose();
}

// The rules of a row

ShopItem::ItemType ShopItem::PricingOf(const TypeRow& type) {
    const Value* pricing = type.find("pricing");
    ItemType kind = pricing ? ReadAs<ItemType>::read(*pricing).value_or(ItemType::None) : ItemType::None;
    return kind >= ItemType::Sale && kind < ItemType::None ? kind : ItemType::None;
}

TabulonMLPtr ShopItem::RequirementOf(const TypeRow& type) {
    const Value* rule = type.find("req_ml");
    return !rule || rule->none() || *rule == Value("") ? nullptr : type.getZML("req_ml");
}

bool ShopItem::IsOnSale(const TypeRow& type, int32_t buys, TabulonML* requirement) {
    int32_t most = type.getInt("max_buys");
    return type.getInt("active") == 1 && (!requirement || requirement->canAfford()) && (most == -1 || buys < most);
}

// What its kind knows

int32_t ShopItem::id() const {
    return _type ? _type->id() : _kind->sale ? _kind->sale->id() : 0;
}
TypeRowPtr ShopItem::iap() const {
    return _kind->iap;
}
const std::shared_ptr<SalePackage>& ShopItem::sale() const {
    return _kind->sale;
}
Text ShopItem::name() const {
    TypeRowPtr theme = sale() ? sale()->themeType() : nullptr;
    Text own = firstText({_type, productOf(sale())}, "name");
    return own.empty() ? firstText({theme}, "goods") : own;  // of a sale for tickets, which has no product
}
Text ShopItem::picture() const {
    if (Text own = firstText({_type}, "flat"); !own.empty()) return own;
    return _displayContent.has("sprite") ? Text(_displayContent["sprite"].text())
                                         : firstText({productOf(sale())}, "sprite");
}
int32_t ShopItem::startTime() const {
    return _kind->sale ? _kind->sale->startTime() : -1;
}
int32_t ShopItem::endTime() const {
    return _kind->sale ? _kind->sale->endTime() : -1;
}
const Text& ShopItem::price() const {
    return _kind->price;
}
const Text& ShopItem::value() const {
    return _kind->value;
}
int32_t ShopItem::discount() const {
    return _kind->discount;
}
const TabulonMLPtr& ShopItem::payout() const {
    return _kind->payout;
}
const TabulonMLPtr& ShopItem::cost() const {
    return _kind->cost;
}
const TabulonMLPtr& ShopItem::reqMl() const {
    return _kind->reqML;
}
const Value& ShopItem::args() const {
    return _kind->args;
}
void ShopItem::showDescription(const Description& callback) const {
    _kind->showDescription(callback);
}

int32_t ShopItem::rank(std::string_view key, std::string_view column) const {
    if (_displayContent.has(key)) return Convert::integer32(_displayContent[key]).value_or(0);
    return _type ? _type->getInt(column) : _kind->sale ? _kind->sale->priority() : 0;
}

bool ShopItem::available() const {
    return state() && _kind->available;
}

bool ShopItem::bought() const {
    return sale() ? sale()->soldOut() : !available();
}

void ShopItem::checkAvailable() {
    if (!state()) return;
    bool now = _kind->isAvailable();
    if (std::exchange(_kind->available, now) != now) onUpdateAvailablilty();
}

void ShopItem::activateListeners() {
    if (state()) _kind->activateListeners();
}

bool ShopItem::buying() const {
    return !_kind->underWay.expired();
}

void ShopItem::buy(Success onSuccess, Action onFailure, bool convertItems, const Map& purchaseData) {
    if (!state() || buying()) return onFailure ? onFailure() : void();
    _extraPurchaseData = purchaseData.copy();
    _kind->whenBought = std::move(onSuccess);
    _kind->whenFailed = std::move(onFailure);
    _kind->buy(convertItems);
}
