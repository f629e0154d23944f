#include "base/value/json.hpp"
#include "common/base/conversions.hpp"
#include "data/ml/leaves/cell.hpp"
#include "data/types/type_select.hpp"
#include "features/decorating/tree/crafting_node.hpp"
#include "features/decorating/tree/recipes.hpp"
#include "features/progression/story/story.hpp"
#include "server/commands/command.hpp"
#include "server/commands/inventory/conversions.hpp"
#include "server/commands/liveops/calendar.hpp"
#include "server/commands/missions/deeds.hpp"
#include "server/commands/passes/unclaimed.hpp"

// Recipes, and the seasons of decorating. A player's season is open from its reset to its end; its row of
// "scheduler_data" says in "season" which row of "lo_crafting_progression" it plays.
namespace {
std::vector<TabulonRowPtr> openSeasons(CommandCall& call) {
    return call.me()["scheduler_data"]->where("season", ">", 0)->where("has_ended", "=", 0)->toList();
}

// Rooms are only furnished in their season; the chapters of stories know none.
bool inSeason(CommandCall& call, const TypeRowPtr& recipe) {
    int32_t root = Recipes::rootOf(recipe)->id();
    bool seasonal = false;
    for (TypeRow& season : TypeSelect::Select("lo_crafting_progression")) {
        std::vector<int32_t> areas = Recipes::areasOf(season);
        if (std::find(areas.begin(), areas.end(), root) == areas.end()) continue;
        seasonal = true;
        for (const TabulonRowPtr& open : openSeasons(call))
            if (open->getInt("season") == season.id()) return true;
    }
    return !seasonal;
}

void countUp(TabulonRow& row, const Text& column) {
    row.set(column, row.getInt(column) + 1);
}

void countCrafts(CommandCall& call, const TypeRow& recipe, int32_t crafted) {
    constexpr std::pair<const char*, const char*> deeds[] = {{"decoration", "craft_decorations"},
                                                             {"room", "finish_rooms"},
                                                             {"chapter", "finish_chapters"},
                                                             {"story", "restore_stories"}};
    for (auto [kind, deed] : deeds)
        if (recipe.getString("kind") == kind) countDeed(call, deed, crafted);

    constexpr int32_t fine = 3;  // stars
    TabulonMLPtr cost = recipe.getZML("cost");
    for (const TabulonMLPtr& token : cost->tokens()) {
        auto* cell = dynamic_cast<TabulonMLLeafCell*>(token.get());
        if (!cell || cell->rowSet() != "crafting_items") continue;
        if (TypeSelect::Select("crafting_items", Helpers::ToInt32(cell->rowKey()))->getInt("rarity") >= fine)
            countDeed(call, "use_fine_supplies", static_cast<int64_t>(cell->target()) * crafted);
    }
}

void countCrafted(CraftingNode& node) {
    if (node.crafts() == 0 && !node.isRoot())
        countUp(*Recipes::playerRow(node.nodeRow()->getInt("parent_node")), "children_crafted");
    countUp(*node.craftingPRow(), "crafts");
}

void craftRecipe(CommandCall& call) {
    constexpr int32_t mostAtOnce = 999;
    TypeRowPtr recipe = call.needRow("crafting_recipes", "craftingRecipeId");
    CraftingNode node(recipe->id());
    call.need(inSeason(call, recipe) && node.isUnlocked() && node.canCraft());
    call.needHimHere();

    bool all = call.number("craftAll") == 1 && !node.cost()->tokens().empty();
    TabulonMLPtr payout = TabulonML::Make(List());
    int32_t crafted = all ? std::clamp(node.worthMaking(), 1, mostAtOnce) : 1;
    for (int32_t time = 0; time < crafted; ++time) {
        node.cost()->charge();
        countCrafted(node);
        payout->merge(recipe->getZML("payout"));
    }
    call.reward(payout->asArray());
    call.reply.set("numCrafted", crafted);
    countCrafts(call, *recipe, crafted);
}

// Opens a story, or a room, which gives its gift once in a season.
void unlockRecipe(CommandCall& call) {
    TypeRowPtr recipe = call.needRow("crafting_recipes", "craftingRecipeId");
    TabulonRowPtr mine = Recipes::playerRow(recipe->id());
    bool room = recipe->getString("kind") == "room";
    call.need(room ? inSeason(call, recipe) && !mine->getBool("unlocked") : Story::find(recipe->id()).has_value());
    call.need(recipe->getZML("unlock_ml")->canAfford());
    mine->set("unlocked", 1);
    if (room && recipe->hasColumn("unlock_payout")) call.reward(recipe->getRaw("unlock_payout"));
}

// A room whose pieces all stand pays also him who has not looked at it since, and so does its area. The one after it
// gives the gift that he would have found there.
void finishRooms(CommandCall& call, const TypeRow& season) {
    TabulonMLPtr due = TabulonML::Make(List());
    auto finish = [&](CraftingNode node) {
        if (!node.canCraft()) return;
        countCrafted(node);
        countCrafts(call, *node.nodeRow(), 1);
        due->merge(node.nodeRow()->getZML("payout"));
    };
    bool nextIsOpen = false;
    for (int32_t area : Recipes::areasOf(season)) {
        for (const TypeRowPtr& room : Recipes::childrenOf(area)) {
            TabulonRowPtr mine = Recipes::playerRow(room->id());
            if (nextIsOpen && !mine->getBool("unlocked")) due->merge(room->getZML("unlock_payout"));
            finish(CraftingNode(room->id()));
            nextIsOpen = mine->getInt("crafts") > 0;
        }
        finish(CraftingNode(area));
    }
    Unclaimed::layBy(call, *due);
}

// His lobby tells him what his supplies have become, if need be after the next start, and then of several seasons.
void sellLeftovers(CommandCall& call, int32_t group) {
    if (!convertItems(call, group)) return;
    const Value sold = call.reply["item_conversions"][std::to_string(group)];
    const Value untold = Json::read(call.me().personal()->getString("leftovers_sold").view());
    TabulonMLPtr paid = TabulonML::Make(untold.ifMap() ? untold["paid"] : Value(List()));
    paid->merge(TabulonML::Make(sold["items_acquired"]));
    Map sale{{"group", group},
             {"count", untold["count"].integer() + sold["items_converted"].integer()},
             {"paid", paid->asArray()}};
    call.me().personal()->set("leftovers_sold", Json::write(sale));
}

void closeSeason(CommandCall& call, TabulonRow& season) {
    if (TypeRowPtr rooms = TypeSelect::Select("lo_crafting_progression", season.getInt("season"))) {
        finishRooms(call, *rooms);
        if (rooms->hasColumn("levels")) Unclaimed::layByRewardsOf(call, {rooms->getInt("levels")});
    }
    sellLeftovers(call, season.getInt("leftovers"));
    season.set("has_ended", 1);
}

void makeBare(CommandCall& call, int32_t recipe) {
    if (TabulonRowPtr mine = call.me()["crafting_recipes"]->get(recipe))
        for (const char* column : {"crafts", "children_crafted", "unlocked"})
            if (mine->getInt(column) != 0) mine->set(column, 0);
    for (const TypeRowPtr& child : Recipes::childrenOf(recipe)) makeBare(call, child->id());
}

void resetSeason(CommandCall& call) {
    CalendarEntry entry = CalendarEntry::needRunning(call);
    TypeRowPtr season = entry.typeRow("lo_crafting_progression");
    call.need(season && season->id() == call.number("loProgCraftingId"));
    TabulonRowPtr mine = entry.mine(call);
    if (mine->getBool("has_reset")) return;

    // Who was away when the last season ended loses nothing by it.
    for (const TabulonRowPtr& earlier : openSeasons(call)) closeSeason(call, *earlier);
    for (int32_t area : Recipes::areasOf(*season)) makeBare(call, area);
    call.pay(season->getRaw("reset_ml"));
    mine->set("season", season->id());
    mine->set("leftovers", entry.data()["end_item_conversion_goup"].integer());
    mine->set("has_reset", 1);
}

void endSeason(CommandCall& call) {
    CalendarEntry entry = CalendarEntry::need(call);
    TabulonRowPtr mine = entry.mine(call);
    call.need(call.now >= entry.endTime() && mine->getInt("season") > 0);
    if (!mine->getBool("has_ended")) closeSeason(call, *mine);
}

// Type 1 is the toast of a mission; 2 and 3 are those of a new and of a known decoration.
void toastsSeen(CommandCall& call) {
    int64_t type = call.number("toastType");
    call.need(type >= 1 && type <= 3);
    const char* table = type == 1 ? "missions" : "crafting_recipes";
    TabulonRowSet& mine = *call.me()[table];
    int32_t id = call.needRow(table, "toastId")->id();
    if (type == 1 && !mine.get(id)) return;  // a new row would be a mission to claim, by what the table says of each
    mine.getOrCreate(id)->set("toast_seen", 1);
}

void toggleCraftAll(CommandCall& call) {
    call.me().personal()->set("craft_all_enabled_VV", call.number("craftAllToggleVV") != 0 ? 1 : 0);
}

const Command craftingCommands[] = {
    {"LiveOpsVovudiVevovCraftAllToggle", toggleCraftAll},
    {"CraftingRecipe", craftRecipe},
    {"CraftingUnlock", unlockRecipe},
    {"LiveOpsResetProgressCrafting", resetSeason},
    {"LiveOpsProgressCraftingEnd", endSeason},
    {"ToastsSeen", toastsSeen},
};
}  // namespace
