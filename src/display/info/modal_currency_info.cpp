#include "display/info/modal_currency_info.hpp"

#include "base/text/format.hpp"
#include "common/content/content_slot.hpp"
#include "data/types/type_select.hpp"
#include "engine/text/label.hpp"

const ClassInfo ModalCurrencyInfo::info("ModalCurrencyInfo", &MonoModalAnimated::info, makes<ModalCurrencyInfo>(),
                                        {field("title", &ModalCurrencyInfo::title),
                                         field("description", &ModalCurrencyInfo::description),
                                         field("earnAmount", &ModalCurrencyInfo::earnAmount),
                                         field("currencyImage", &ModalCurrencyInfo::currencyImage)});

void ModalCurrencyInfo::Make(const Item& item, Step<ModalCurrencyInfo> initialization, const Text& prefabKey) {
    MonoModal::Make<ModalCurrencyInfo>(
        [=](ModalCurrencyInfo& modal) {
            modal._item = item;
            if (initialization) initialization(modal);
        },
        prefabKey);
}

void ModalCurrencyInfo::make() {
    MonoModalAnimated::make();
    if (earnAmount) {
        earnAmount->object().setActive(_item.amount > 0);
        earnAmount->setText("x" + Format::grouped(_item.amount));
    }
    TypeRowPtr row = TypeSelect::Select(_item.rowSet, _item.rowId);
    if (!row) return;
    if (title) title->setText(row->getString("name"));
    if (description && row->hasColumn("description")) description->setText(row->getString("description"));
    if (row->hasColumn("sprite")) Helpers::SetContent(currencyImage.get(), row->getString("sprite"));
}
