#include "features/decorating/shed/modal_supply_info.hpp"

#include "base/value/convert.hpp"
#include "common/content/content_slot.hpp"
#include "common/templates/templates.hpp"
#include "data/types/type_select.hpp"
#include "engine/draw/image.hpp"
#include "engine/motion/move.hpp"
#include "engine/text/label.hpp"
#include "features/decorating/event/progress_crafting_operation.hpp"
#include "features/decorating/shed/chicklet_supply_item.hpp"
#include "features/social/giving/shared_gifting_supply.hpp"
#include "features/store/offers/shop_item.hpp"
#include "features/store/shop/open_shop.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/dialogs/modal_help_popup.hpp"
#include "framework/lists/mono_tray2.hpp"

using SupplyInfo = ModalSupplyInfo;
using DecorationLine = ChickletProgressCraftingDecoration;

const ClassInfo DecorationLine::info("ChickletProgressCraftingDecoration", &MonoChicklet::info, makes<DecorationLine>(),
                                     {field("_imageLayoutGroup", &DecorationLine::_imageLayoutGroup),
                                      field("_decorationName", &DecorationLine::_decorationName),
                                      field("_sprite", &DecorationLine::_sprite),
                                      field("_craftingCheckMark", &DecorationLine::_craftingCheckMark)});
const ClassInfo SupplyInfo::info("ModalSupplyInfo", &MonoModalAnimated::info, makes<SupplyInfo>(),
                                 {field("_decoTrayScroll2", &SupplyInfo::_decoTrayScroll2),
                                  field("_craftingItemDisplay2", &SupplyInfo::_craftingItemDisplay2),
                                  field("_supplyInfoDescription", &SupplyInfo::_supplyInfoDescription),
                                  field("_itemName", &SupplyInfo::_itemName),
                                  field("_giftingHelp", &SupplyInfo::_giftingHelp), field("_shop", &SupplyInfo::_shop),
                                  field("_sharedGiftingSupply", &SupplyInfo::_sharedGiftingSupply)},
                                 {method("tapPrev", &SupplyInfo::tapPrev), method("tapNext", &SupplyInfo::tapNext),
                                  method("tapHelp", &SupplyInfo::tapHelp), method("tapShop", &SupplyInfo::tapShop)});

namespace {
constexpr int32_t boxesOfSupplies = 11;  // in the shop

const DialogSample supplyInfoSample("A supply", [] {
    if (auto* season = ProgressCraftingLiveOperation::GetActiveLiveOp())
        SupplyInfo::Make(*season, TypeSelect::Select("crafting_items", 1));
});
}  // namespace

void DecorationLine::initChicklet(const DecorationRecord& record) {
    auto top = static_cast<float>(record.customTopPadding), bottom = static_cast<float>(record.customBottomPadding);
    _sprite->object().setSize(_imageLayoutGroup->size() - Vec2{0, top + bottom});
    _sprite->object().setAnchoredPosition({0, (bottom - top) / 2});
    _decorationName->setText(record.decorationName);
    Helpers::SetContent(_sprite.get(), record.decorationSprite);
    if (_craftingCheckMark) _craftingCheckMark->setActive(record.craftCount > 0);
}

SupplyInfo* SupplyInfo::Make(ProgressCraftingLiveOperation& op, const TypeRowPtr& craftingItem) {
    SupplyInfo* made = Helpers::Create<SupplyInfo>("modal/modalSupplyInfo");
    return made ? made->make(op, craftingItem) : nullptr;
}

SupplyInfo* SupplyInfo::make(ProgressCraftingLiveOperation& op, const TypeRowPtr& craftingItem) {
    make();
    _op = &op;
    _craftingItem = craftingItem;
    _allUnlockedCraftingIds = op.findAllUnlockedCraftingItemIds();
    if (const Value* group = op.data().find("gifting_group"))
        _giftingGroup = TypeSelect::Select("gifting_groups", Convert::needInteger32(*group));
    _giftingHelp->setActive(_giftingGroup != nullptr);
    _shop->setActive(std::make_shared<ShopItem>(boxesOfSupplies)->available());
    for (size_t i = 0; i < _allUnlockedCraftingIds.size(); ++i)
        if (_allUnlockedCraftingIds[i] == craftingItem->id()) _craftingIndex = static_cast<int32_t>(i);
    op.onEnded.add(this, [this] { close(); });
    setup();
    return this;
}

void SupplyInfo::setup() {
    _itemName->setText(_craftingItem->getString("name"));
    _supplyInfoDescription.apply({_craftingItem->getString("plural")});
    _craftingItemDisplay2->clear();
    _craftingItemDisplay2->addDefaultChicklet<ChickletSupplyItem>(
        [this](ChickletSupplyItem& item) { item.init(_craftingItem, _op.get(), true); });
    _sharedGiftingSupply->init(_giftingGroup ? _giftingGroup->id() : 0, _craftingItem->id());
    fillDecorationTray();
}

// A decoration's small picture is at hand; its large one would fetch a whole room.
void SupplyInfo::fillDecorationTray() {
    auto padding = [this](std::string_view key) { return Convert::integer32(_op->displayContent()[key]).value_or(0); };
    std::vector<DecorationRecord> records;
    for (const CraftingNode* decoration : _op->findDecorationsForItem(_craftingItem->id())) {
        Value small = decoration->data().value_or(Map())["small"];
        records.push_back({decoration->nodeRow()->getString("name"), small.none() ? decoration->getSprite() : small,
                           decoration->crafts(), padding("custom_top_padding"), padding("custom_bottom_padding")});
    }
    _decoTrayScroll2->clear();
    _decoTrayScroll2->object().setAnchoredPosition({});
    _decoTrayScroll2->fillWith<DecorationLine>(records, &DecorationLine::initChicklet);
}

void SupplyInfo::turnBy(int32_t step) {
    auto count = static_cast<int32_t>(_allUnlockedCraftingIds.size());
    if (count == 0 || !_op) return;
    _craftingIndex = (_craftingIndex + step + count) % count;
    _craftingItem = TypeSelect::Select("crafting_items", _allUnlockedCraftingIds[static_cast<size_t>(_craftingIndex)]);
    setup();
    tween::scaleTo(_craftingItemDisplay2->object().childAt(0), 0.7f, 0.25).from().ease(Ease::OutBack);
}

void SupplyInfo::tapHelp() {
    constexpr int32_t anHour = 3600;
    if (!_giftingGroup) return;
    StringLocalized help("supply_gift_help",
                         {_giftingGroup->getInt("max"), _giftingGroup->getInt("cooldown") / anHour});
    ModalHelpPopup::Make(StringLocalized("supply_gift_title").value(), _craftingItem->getString("sprite"),
                         help.value());
}

void SupplyInfo::tapShop() {
    Helpers::ShowSale(boxesOfSupplies);
}
