#include "features/decorating/shed/supply_cells.hpp"

#include "base/value/convert.hpp"
#include "common/base/conversions.hpp"
#include "data/ml/leaves/cell.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "framework/root/game.hpp"

namespace {
int32_t ownColumn(const TypeRow& supply, std::string_view column) {
    TabulonRowPtr own = Game::Me()->getRowSet("crafting_items")->get(supply.id());
    return own ? own->getInt(column) : 0;
}
}  // namespace

std::vector<SupplyCell> SupplyCell::allOf(TabulonML& expression) {
    std::vector<SupplyCell> cells;
    for (const TabulonMLPtr& token : expression.tokens()) {
        auto cell = std::dynamic_pointer_cast<TabulonMLLeafCell>(token);
        if (!cell || cell->rowSet() != "crafting_items") continue;
        if (TypeRowPtr supply = TypeSelect::Select("crafting_items", Convert::needInteger32(cell->rowKey())))
            cells.push_back({cell, supply});
    }
    return cells;
}

int32_t SupplyCell::amount() const {
    return Helpers::ToInt32(cell->target());
}

int32_t stockOf(const TypeRow& supply) {
    return ownColumn(supply, "amount");
}

bool hasSeen(const TypeRow& supply) {
    return ownColumn(supply, "seen") == 1;
}
