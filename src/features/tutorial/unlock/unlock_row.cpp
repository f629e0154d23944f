#include "features/tutorial/unlock/unlock_row.hpp"

#include "base/value/convert.hpp"
#include "data/types/type_select.hpp"

UnlockRow::UnlockRow(int32_t tutorialId)
    : _row(tutorialId > 0 ? TypeSelect::Select("tutorials", tutorialId) : TypeRowPtr()) {}

Text UnlockRow::display(std::string_view key) const {
    if (!_row || !_row->hasColumn("display_content")) return {};
    return Convert::text(_row->getJson("display_content")[key]);
}

TabulonMLPtr UnlockRow::payout() const {
    return _row && _row->hasColumn("payout") ? _row->getZML("payout", 1) : nullptr;
}
