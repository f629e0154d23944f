#include "features/store/cost/changed_price.hpp"

#include "base/text/format.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "data/types/type_select.hpp"
#include "framework/dialogs/modal_message.hpp"

bool tellChangedPrice(TabulonML& shown, TabulonML& now) {
    return tellChangedGoods(shown, now, Format::grouped(now.target()));
}

bool tellChangedGoods(TabulonML& shown, TabulonML& now, const Text& price) {
    if (shown.asArray() == now.asArray()) return false;
    ModalMessage::Make(StringLocalized("price_changed", {price}));
    return true;
}

TypeRowPtr tellChangedPrice(const TypeRow& shown, std::string_view column, int32_t level) {
    TypeRowPtr now = TypeSelect::Select(shown.table()->name(), shown.id());
    auto at = [&](const TypeRow& row) { return row.getZML(column, static_cast<float>(level)); };
    return now && tellChangedPrice(*at(shown), *at(*now)) ? now : nullptr;
}
