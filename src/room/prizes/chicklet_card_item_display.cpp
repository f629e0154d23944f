/*
 * Fills list entries that show a prize's picture with its amount. The first kind can be set up
 * from a card item or from a row in one of two type tables; both ways end in show(), which also
 * keeps the row's key for the details opened by a tap. The second kind only displays.
 */
#include "room/prizes/chicklet_card_item_display.hpp"

#include "base/log/log.hpp"
#include "base/text/format.hpp"
#include "common/content/content_slot.hpp"
#include "data/types/type_select.hpp"
#include "display/info/modal_currency_info.hpp"
#include "engine/text/label.hpp"

using ItemInList = ChickletCardItemDisplay;

const ClassInfo ItemInList::info("ChickletCardItemDisplay", &MonoChicklet::info, makes<ItemInList>(),
                                 {field("_icon", &ItemInList::_icon), field("_amount", &ItemInList::_amount)},
                                 {method("tapDescription", &ItemInList::tapDescription)});
const ClassInfo ChickletCardItemDisplay1::info("ChickletCardItemDisplay1", &MonoChicklet::info,
                                               makes<ChickletCardItemDisplay1>(),
                                               {field("_icon", &ChickletCardItemDisplay1::_icon),
                                                field("_amount", &ChickletCardItemDisplay1::_amount)});

void ItemInList::init(const CardItem& item, int32_t amount) {
    show(item.sprite(), item.rowSet(), item.rowKey(), amount);
}

// An id without a row is logged and the entry keeps what it showed before, including what a tap
// opens.
void ItemInList::init(int32_t typeId, int32_t target, bool isCellPrize) {
    Text table = isCellPrize ? "cell_prizes" : "currencies";
    TypeRowPtr row = TypeSelect::Select(table, typeId);
    if (!row) return Log::error("The table " + table.string() + " has no row " + std::to_string(typeId));
    show(row->getString("sprite"), table, typeId, target);
}

void ItemInList::show(const Text& sprite, const Text& rowSet, int32_t rowKey, int32_t amount) {
    _rowSet = rowSet;
    _rowKey = rowKey;
    _totalAmount = amount;
    Helpers::SetContent(_icon.get(), sprite);
    if (_amount) _amount->setText("x" + Format::grouped(amount));
}

void ItemInList::tapDescription() {
    // The row set is empty until show() has run, and a tap does nothing until then.
    if (!_rowSet.empty()) ModalCurrencyInfo::Make({.rowId = _rowKey, .rowSet = _rowSet, .amount = _totalAmount});
}

// Keeps no row, so there is nothing for a tap to open. The amount is written without grouping:
// 1200 reads x1200.
void ChickletCardItemDisplay1::init(const CardItemDisplayData& data) {
    Helpers::SetContent(_icon.get(), data.cardItem().sprite());
    if (_amount) _amount->setText("x" + std::to_string(data.amount()));
}
