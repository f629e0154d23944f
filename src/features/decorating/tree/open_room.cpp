#include "features/decorating/tree/open_room.hpp"

#include <functional>

#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "features/decorating/shed/supply_cells.hpp"
#include "features/decorating/tree/recipes.hpp"
#include "framework/root/game.hpp"

namespace {
void addWhatIsTakenBy(const TypeRow& room, std::map<int32_t, int32_t>& taken) {
    for (const TypeRowPtr& piece : Recipes::childrenOf(room.id()))
        if (Recipes::playerRow(piece->id())->getInt("crafts") == 0)
            for (const SupplyCell& cell : SupplyCell::allOf(*piece->getZML("cost")))
                taken[cell.supply->id()] += cell.amount();
}

// The rooms of his season, in their order, until one of them makes the visitor stop.
void visitRooms(const std::function<bool(const TypeRow&)>& goesOn) {
    for (const TabulonRowPtr& open :
         (*Game::Me())["scheduler_data"]->where("season", ">", 0)->where("has_ended", "=", 0)->toList())
        if (TypeRowPtr season = TypeSelect::Select("lo_crafting_progression", open->getInt("season")))
            for (int32_t area : Recipes::areasOf(*season))
                for (const TypeRowPtr& room : Recipes::childrenOf(area))
                    if (!goesOn(*room)) return;
}
}  // namespace

std::map<int32_t, int32_t> OpenRoom::takes() {
    std::map<int32_t, int32_t> taken;
    visitRooms([&](const TypeRow& room) {
        addWhatIsTakenBy(room, taken);
        return taken.empty();
    });
    return taken;
}

int32_t OpenRoom::leavesOver(TabulonML& cost) {
    std::map<int32_t, int32_t> putBy;
    visitRooms([&](const TypeRow& room) {
        addWhatIsTakenBy(room, putBy);
        return true;
    });
    std::optional<int32_t> times;
    for (const SupplyCell& cell : SupplyCell::allOf(cost)) {
        int32_t spare = std::max(0, stockOf(*cell.supply) - putBy[cell.supply->id()]);
        times = std::min(times.value_or(INT32_MAX), spare / std::max(1, cell.amount()));
    }
    return times.value_or(0);
}
