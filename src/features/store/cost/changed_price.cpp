#include "features/store/cost/changed_price.hpp"

#include "base/text/format.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "data/types/type_select.hpp"
#include "framework/dialogs/modal_message.hpp"

TypeRowPtr tellChangedPrice(const TypeRow& shown, std::string_view column, int32_t level) {
    TypeRowPtr now = TypeSelect::Select(shown.table()->name(), shown.id());
    if (!now || now->getRaw(column) == shown.getRaw(column)) return nullptr;
    TabulonMLPtr price = now->getZML(column, static_cast<float>(level));
    ModalMessage::Make(StringLocalized("price_changed", {Format::grouped(price->target())}));
    return now;
}
