#include "features/store/stockup/modal_shop_stockup1.hpp"

#include "data/ml/leaves/cell.hpp"
#include "features/liveops/events/event_art.hpp"
#include "features/store/offers/shop_data.hpp"
#include "features/store/tiles/chicklet_shop_item1.hpp"
#include "framework/lists/mono_tray2.hpp"

using StockUp = ModalShopStockup1;

const ClassInfo StockUp::info("ModalShopStockup1", &MonoModalAnimated::info, makes<StockUp>(),
                              {field("_shopTrayTop2", &StockUp::_shopTrayTop2),
                               field("_shopTrayBottom2", &StockUp::_shopTrayBottom2), field("_title", &StockUp::_title),
                               field("_text", &StockUp::_text), field("_mascotAnchor", &StockUp::_mascotAnchor),
                               field("_mascotPath", &StockUp::_mascotPath),
                               field("_closeAfterBuy", &StockUp::_closeAfterBuy)});

namespace {
using Cell = TabulonMLLeafCell;

bool isSameCell(Cell& one, Cell& other) {
    return one.rowSet() == other.rowSet() && one.rowKey() == other.rowKey();
}

bool asksFor(const ShopItem& item, TabulonML& wanted) {
    if (!item.cost()) return false;
    return std::ranges::any_of(item.cost()->tokens(), [&](const TabulonMLPtr& token) {
        auto* price = dynamic_cast<Cell*>(token.get());
        return price && std::ranges::any_of(wanted.tokens(), [&](const TabulonMLPtr& each) {
                   auto* paid = dynamic_cast<Cell*>(each.get());
                   return paid && isSameCell(*price, *paid);
               });
    });
}

bool makesUpFor(TabulonML& payout, TabulonML& need) {
    auto* wanted = dynamic_cast<Cell*>(&need);
    return wanted && std::ranges::any_of(payout.tokens(), [&](const TabulonMLPtr& token) {
               auto* paid = dynamic_cast<Cell*>(token.get());
               return paid && isSameCell(*paid, *wanted) && paid->target() + wanted->progress() > wanted->target();
           });
}

bool coversTarget(const ShopItem& item, TabulonML& target) {
    return std::ranges::all_of(target.tokens(), [&](auto& need) { return makesUpFor(*item.payout(), *need); });
}
}  // namespace

void StockUp::Make(const TabulonMLPtr& target, Step<StockUp> initialization, const Text& prefabKey) {
    MonoModal::Make<StockUp>(
        [=](StockUp& dialog) {
            dialog.initialize(target);
            if (initialization) initialization(dialog);
        },
        prefabKey);
}

void StockUp::make() {
    MonoModalAnimated::make();
    Map settings = data().value_or(Map());
    showWords(settings);
    if (_mascotPath.empty() && settings.has("acronym"))
        _mascotPath = EventArt::address(EventArt::GenericMascotPath, settings);
    EventArt::showMascot(_mascotPath, _mascotAnchor.get());
    createChicklets();
    // What he bought here before he left and came back may have arrived.
    MonoModal::OnModalClose->add(this, [this](MonoModal& closed) {
        if (&closed != this) nextFrame([this] { closeWhenCovered(); });
    });
}

// Not while he buys something here: that leads him on to what he wanted, which a refill does not.
void StockUp::closeWhenCovered() {
    bool buys = (_top && _top->buying()) || (_bottom && _bottom->buying());
    if (!_target || buys || closing() || !isOnTop()) return;
    if (_target->canAfford()) close();
}

void StockUp::showWords(const Map& words) {
    if (_title && words.has("title")) _title->setText(StringLocalized(words["title"].text()).value());
    if (_text && words.has("text")) _text->setText(StringLocalized(words["text"].text()).value());
}

// Choosing

StockUp::Candidates StockUp::candidates(Slot slot) const {
    Map settings = data().value_or(Map());
    const Map* named = settings[settings.has("shop") ? "shop" : slot == Slot::Top ? "shop_top" : "shop_bottom"].ifMap();
    return named ? Helpers::ParseShopData1(*named) : Candidates();
}

ShopItemPtr StockUp::findClosestItem(const Candidates& items) const {
    return FindClosestItem(items, _target.get());
}

ShopItemPtr StockUp::FindClosestItem(const std::vector<ShopItemPtr>& items, TabulonML* target) {
    ShopItemPtr first;
    for (const ShopItemPtr& item : items) {
        if (!item->available()) continue;
        if (!target || coversTarget(*item, *target)) return item;
        if (!first) first = item;
    }
    return first;
}

StockUp::Candidates StockUp::sensible(Slot slot) const {
    Candidates items = candidates(slot);
    if (_wanted) std::erase_if(items, [this](const ShopItemPtr& item) { return asksFor(*item, *_wanted); });
    return items;
}

void StockUp::createChicklets() {
    _top = findClosestItem(sensible(Slot::Top));
    Candidates others = sensible(Slot::Bottom);
    if (_top) std::erase_if(others, [&](auto& item) { return item->id() == _top->id(); });
    _bottom = findClosestItem(others);
    if (!_top && !_bottom) return closeNoAnimation();
    offer(*_shopTrayTop2, _top);
    offer(*_shopTrayBottom2, _bottom);
}

void StockUp::offer(MonoTray2& tray, const ShopItemPtr& item) {
    tray.clear();
    tray.object().setActive(item != nullptr);
    if (!item) return;
    tray.addDefaultChicklet<ChickletShopItem1>([&](ChickletShopItem1& tile) {
        tile.initShopItem(item, type());
        tile.onBuyComplete.add(this, &StockUp::afterBuy);
        if (_closeAfterBuy) tile.setClosesNext(this);
    });
}

void StockUp::afterBuy() {
    onSuccessfulBuy();
    if (_closeAfterBuy) return close();
    if ((_top && !_top->available()) || (_bottom && !_bottom->available())) createChicklets();
}
