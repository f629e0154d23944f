#include "features/store/shop/modal_progression_shop.hpp"

#include "base/value/convert.hpp"
#include "common/audio/sound_player.hpp"
#include "common/base/dictionary_extensions.hpp"
#include "common/game/session.hpp"
#include "common/settings/config.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/settings.hpp"
#include "data/user/user.hpp"
#include "engine/layout/layout_element.hpp"
#include "engine/motion/move.hpp"
#include "engine/ui/scroll_view.hpp"
#include "features/collections/inventory/shared_currency_display1.hpp"
#include "features/store/offers/shop_data.hpp"
#include "features/store/purchase/purchase_event_listener.hpp"
#include "features/store/shop/open_shop.hpp"
#include "features/store/shop/shop_tab_look.hpp"
#include "features/store/tiles/chicklet_progression_shop_item.hpp"
#include "features/store/web/chicklet_shop_webstore.hpp"
#include "features/store/web/webstore.hpp"
#include "framework/lists/mono_tray2.hpp"
#include "framework/screens/context.hpp"
#include "room/offers/modal_additional_daubs.hpp"

using MainShop = ModalProgressionShop;

const ClassInfo MainShop::info("ModalProgressionShop", &MonoModalAnimated::info, makes<MainShop>(),
                               {field("_salesIcon", &MainShop::_salesIcon),
                                field("_bingoTokenIcon", &MainShop::_bingoTokenIcon),
                                field("_powerUpsIcon", &MainShop::_powerUpsIcon),
                                field("_pinkTicketsIcon", &MainShop::_pinkTicketsIcon),
                                field("_daubHighlighterIcon", &MainShop::_daubHighlighterIcon),
                                field("_clubBallIcon", &MainShop::_clubBallIcon),
                                field("_shopItemTray", &MainShop::_shopItemTray),
                                field("_salesTray", &MainShop::_salesTray),
                                field("_salesScrollObject", &MainShop::_salesScrollObject),
                                field("_shopScrollObject", &MainShop::_shopScrollObject),
                                field("_nothingOnSale", &MainShop::_nothingOnSale),
                                field("_featuredChicklet", &MainShop::_featuredChicklet),
                                field("_bestValueChicklet", &MainShop::_bestValueChicklet),
                                field("_dailyChicklet", &MainShop::_dailyChicklet),
                                field("_pairedShopDisplay", &MainShop::_pairedShopDisplay),
                                field("_enchantedPassSaleChicklet", &MainShop::_enchantedPassSaleChicklet),
                                field("_webstoreChicklet", &MainShop::_webstoreChicklet),
                                field("_currencyDisplay", &MainShop::_currencyDisplay),
                                field("_purseDisplay", &MainShop::_purseDisplay),
                                field("_daubHighlighter", &MainShop::_daubHighlighter),
                                field("_powerUpInventory", &MainShop::_powerUpInventory),
                                field("_restoreButton", &MainShop::_restoreButton),
                                field("_webstoreButton", &MainShop::_webstoreButton),
                                field("_devWebstoreLabel", &MainShop::_devWebstoreLabel),
                                field("_webstoreButtonLabel", &MainShop::_webstoreButtonLabel),
                                field("_webStoreSound", &MainShop::_webStoreSound)},
                               {method("tapShopPage", &MainShop::tapShopPage),
                                method("tapRestore", &MainShop::tapRestore),
                                method("tapOpenWebstore", &MainShop::tapOpenWebstore)});

namespace {
// Also those that cannot be had just now.
std::vector<ShopItemPtr> itemsById(const Map& entry, std::string_view key) {
    std::vector<ShopItemPtr> items;
    for (int32_t id : DictionaryExtensions::GetInts(entry, key).value_or(std::vector<int32_t>()))
        items.push_back(std::make_shared<ShopItem>(id));
    return items;
}

// A round that waits for more daubs is not left for the web.
bool offersWebstore() {
    return Webstore::webstoreEnabled() && !*ModalAdditionalDaubs::AddtionalDaubsActive;
}

// Goods that fit stand in the middle.
void fillWidth(const Object& scrollObject) {
    scrollObject.get<ScrollView>()->content()->get<LayoutElement>()->setLeast({scrollObject.width(), -1});
}

void scrollToStart(const Object& scrollObject) {
    auto* view = scrollObject.get<ScrollView>();
    view->stop();
    fillWidth(scrollObject);
    Object& tray = *view->content();
    tray.setAnchoredPosition({0, tray.anchoredPosition().y});
}
}  // namespace

void Helpers::OpenShop(int32_t defaultTab, std::function<void(MonoModal&)> opened) {
    MonoModal::CloseModalsOfType<MainShop>();  // one that lies below would come up again after this one
    MonoModal::Make<MainShop>([defaultTab](MainShop& shop) { shop.initialize(defaultTab); }, "modal_progression_shop",
                              [opened = std::move(opened)](MainShop& shop) {
                                  if (opened && !shop.closing()) opened(shop);
                              });
}

void Helpers::ShowSale(int32_t shopItem) {
    OpenShop(ShopTab::Sales, [shopItem](MonoModal& shop) { static_cast<MainShop&>(shop).showSale(shopItem); });
}

// The tabs

class MainShop::ParentState : public StateOf<MainShop> {
public:
    explicit ParentState(int32_t tab) : _tab(tab) {}

protected:
    void enter() override {
        Map entry = _m->entry(_tab);
        _m->icon(_tab).setChosen(true);
        _m->showBalance(entry);
        if (Object* stock = inventory()) stock->setActive(true);
        fillItems(entry);
    }
    void exit() override {
        if (_m->ending()) return;
        _m->icon(_tab).setChosen(false);
        _m->_shopItemTray->clear();
        _m->_nothingOnSale->setActive(false);
        if (Object* stock = inventory()) stock->setActive(false);
    }

    virtual Object* inventory() const { return nullptr; }  // shown beside the balance
    virtual void fillItems(const Map& entry) {
        MonoTray2& tray = *_m->_shopItemTray;
        for (const ShopItemPtr& item : itemsById(entry, "daily_shop_items"))
            _m->addTile(tray, item, {}, _m->_dailyChicklet);
        for (const ShopItemPtr& item : Helpers::ParseShopData1(entry))
            _m->addTile(tray, item, entry, item->getInt("featured") == 2 ? _m->_bestValueChicklet : TemplateRef());
        _m->_nothingOnSale->setActive(tray.object().childCount() == 0);
        scrollToStart(*_m->_shopScrollObject);
    }

private:
    int32_t _tab;
};

class MainShop::BingoTokensState : public ParentState {
public:
    BingoTokensState() : ParentState(ShopTab::BingoTokens) {}
};
class MainShop::PinkTicketsState : public ParentState {
public:
    PinkTicketsState() : ParentState(ShopTab::PinkTickets) {}
};
class MainShop::ClubBallState : public ParentState {
public:
    ClubBallState() : ParentState(ShopTab::ClubBalls) {}
};
class MainShop::DaubHighlighterState : public ParentState {
public:
    DaubHighlighterState() : ParentState(ShopTab::DaubHighlighter) {}
    Object* inventory() const override { return _m->_daubHighlighter.get(); }
};

class MainShop::PowerUpsState : public ParentState {
public:
    PowerUpsState() : ParentState(ShopTab::PowerUps) {}

private:
    Object* inventory() const override { return _m->_powerUpInventory.get(); }
    void fillItems(const Map& entry) override {
        if (std::vector<ShopItemPtr> paired = itemsById(entry, "paired_shop_items"); !paired.empty()) {
            Object& pair = _m->_pairedShopDisplay.get()->copy(&_m->_shopItemTray->object());
            for (const ShopItemPtr& item : paired) _m->addTile(*pair.get<MonoTray2>(), item, {});
            tween::scaleTo(pair, 1, 0.1).from(Vec2{0.8f, 0.8f});
        }
        ParentState::fillItems(entry);
    }
};

// Its page is built once.
class MainShop::SalesState : public ParentState {
public:
    SalesState() : ParentState(ShopTab::Sales) {}

private:
    void exit() override {
        ParentState::exit();
        if (!_m->ending()) showPage(false);
    }
    void showPage(bool shown) {
        _m->_salesScrollObject->setActive(shown);
        _m->_shopScrollObject->setActive(!shown);
    }

    void fillItems(const Map& entry) override {
        showPage(true);
        if (std::exchange(_m->_isSalesReady, true)) return;
        std::erase_if(_m->_saleItems, [](auto& sale) { return !sale->available(); });
        if (_m->_saleItems.empty()) return _m->close();

        MonoTray2& tray = *_m->_salesTray;
        if (offersWebstore())
            _m->_webstoreChicklet.get()->copy(&tray.object()).get<ChickletShopWebstore>()->initialize();
        if (_m->_enchantedPassSaleChicklet && hasPassUnlocked())
            _m->_enchantedPassSaleChicklet.get()->copy(&tray.object());
        for (const ShopItemPtr& sale : _m->_saleItems)
            _m->addTile(tray, sale, entry, sale == _m->_saleItems.front() ? _m->_featuredChicklet : TemplateRef());
        scrollToStart(*_m->_salesScrollObject);
    }

    static bool hasPassUnlocked() {
        TabulonRowPtr unlock = (*Game::Me())["feature_unlocks"]->get(Constants::FeatureUnlocks::MegaCardBoostId);
        return unlock && unlock->getInt("unlocked") == 1;
    }
};

// The dialog

void MainShop::Make(int32_t defaultTab, Step<MainShop> initialization, const Text& prefabKey) {
    MonoModal::Make<MainShop>(
        [=](MainShop& shop) {
            shop.initialize(defaultTab);
            if (initialization) initialization(shop);
        },
        prefabKey);
}

void MainShop::initialize(int32_t defaultTab) {
    (*OnProgressionShopOpen)();
    _defaultTab = defaultTab;
}

void MainShop::make() {
    MonoModalAnimated::make();
    setUpWebstoreButton();
    _restoreButton->setActive(Config::DistributionPlatform() == DistributionPlatform::AppleAppStore &&
                              Context::Get<PurchaseEventListener>());
    _saleItems = Helpers::ParseShopData1(entry(ShopTab::Sales));
    hideEmptyTabs();
    tapShopPage(_defaultTab);
}

// His window may become narrower or wider.
void MainShop::onFrame() {
    MonoModalAnimated::onFrame();
    fillWidth(*_shopScrollObject);
    fillWidth(*_salesScrollObject);
}

void MainShop::close() {
    if (!closing()) (*OnProgressionShopClose)();
    MonoModalAnimated::close();
}

void MainShop::tapShopPage(int32_t tab) {
    switch (tab) {
        case ShopTab::BingoTokens:
            return void(toState<BingoTokensState>());
        case ShopTab::PowerUps:
            return void(toState<PowerUpsState>());
        case ShopTab::PinkTickets:
            return void(toState<PinkTicketsState>());
        case ShopTab::DaubHighlighter:
            return void(toState<DaubHighlighterState>());
        case ShopTab::ClubBalls:
            return void(toState<ClubBallState>());
        default:
            toState<SalesState>();
    }
}

void MainShop::showSale(int32_t shopItem) {
    for (auto* tile : _salesTray->object().getAllBelow<ChickletShopItem1>())
        if (tile->item()->id() == shopItem)
            nextFrame([this, sale = Ref(&tile->object())] {
                if (sale) _salesScrollObject->get<ScrollView>()->scrollTo(*sale);
            });
}

void MainShop::handleItemsLoaded(std::vector<ShopItemPtr> items) {
    _salesTray->clear();
    _isSalesReady = false;
    _saleItems = std::move(items);
    hideEmptyTabs();
    tapShopPage(_defaultTab);
}

Map MainShop::entry(int32_t tab) const {
    const Map* found = data() ? (*data())[std::to_string(tab)].ifMap() : nullptr;
    return found ? *found : Map();
}

ShopTabLook& MainShop::icon(int32_t tab) const {
    const std::array icons{_salesIcon,       _bingoTokenIcon,      _powerUpsIcon,
                           _pinkTicketsIcon, _daubHighlighterIcon, _clubBallIcon};
    return *icons[static_cast<size_t>(tab)];
}

void MainShop::hideEmptyTabs() {
    for (int32_t tab = ShopTab::Sales; tab <= ShopTab::ClubBalls; ++tab) {
        std::vector<ShopItemPtr> items = tab == ShopTab::Sales ? _saleItems : Helpers::ParseShopData1(entry(tab));
        icon(tab).object().setActive(tab == _defaultTab ||
                                     std::ranges::any_of(items, [](auto& item) { return item->available(); }));
    }
}

void MainShop::addTile(MonoTray2& tray, const ShopItemPtr& item, const Map& entry, const TemplateRef& look) {
    Object* made = look ? &look.get()->copy(&tray.object()) : tray.addDefaultChicklet();
    made->get<ChickletShopItem1>()->initShopItem(item, type());
    if (auto* tile = made->get<ChickletProgressionShopItem>(); tile && !look && entry.has("tint"))
        tile->setTint(ConvertType<Colour>::read(entry["tint"], nullptr));
}

void MainShop::showBalance(const Map& entry) {
    for (auto [counter, currency] :
         {std::pair{_currencyDisplay.get(), "inventory_currency"}, {_purseDisplay.get(), "purse_currency"}}) {
        counter->object().setActive(entry.has(currency));
        if (!entry.has(currency)) continue;
        counter->setTabulonRow(*(*Game::Me())["currencies"]->getOrCreate(entry[currency]));
        counter->hardSetValue(counter->getCurrentValue(), PolishingTextTween::AnimationMode::Never);
    }
}

// The foot

void MainShop::setUpWebstoreButton() {
    _webstoreButton->setActive(offersWebstore());
    if (!offersWebstore()) return _salesIcon->object().child("filmDot")->destroy();  // it tells of the gift there
    _webstoreButtonLabel->setText(StringLocalized(Helpers::settingString("webstore_regional_name", "")).value());
    _devWebstoreLabel->setActive(Webstore::usesDevStore());
}

void MainShop::tapOpenWebstore() {
    if (!Webstore::webstoreEnabled()) return;
    if (_webStoreSound) SoundPlayer::PlaySoundClip(_webStoreSound);
    Webstore::openStore(Helpers::settingString("webstore_shop_link", ""));
}

void MainShop::tapRestore() {
    PurchaseEventListener::RestorePurchases(interactabilityPause());
}
