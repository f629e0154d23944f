#include "server/definitions/mistakes.hpp"

#include <algorithm>
#include <unordered_set>

#include "base/log/log.hpp"
#include "base/text/strings.hpp"
#include "base/value/convert.hpp"

namespace {
// Rows that the game finds by this column in place of their id.
void expectUnique(const Text& table, const Map& rows, const std::string& column) {
    std::unordered_set<Text> seen;
    for (auto& [id, row] : rows)
        if (const Text* name = row[column].ifText(); name && !seen.insert(*name).second)
            Log::error(table.string() + ": the " + column + " " + name->string() + " is taken");
}

// Without these cells a round, a claim, a purchase or a screen would fail.
void expectCells(const Text& table, const Map& rows) {
    constexpr std::pair<std::string_view, std::string_view> needed[] = {
        {"_chest_prizes", "payout"},
        {"bingo_room_rules", "drop_rates"},
        {"bingo_room_rules", "overall_multiplier"},
        {"bingo_rooms", "cost_ml"},
        {"bingo_rooms", "payout_bingos_per_card"},
        {"crafting_recipes", "node_sequence"},
        {"customizations", "sprite"},
        {"daily_spins", "payout"},
        {"iaps", "payout"},
        {"iaps", "price_usd"},
        {"kettle_cups", "payout_ml"},
        {"levels", "cost_ml"},
        {"loading_messages", "message"},
        {"login_rewards", "payout"},
        {"missions", "key"},
        {"reward_milestone_targets", "payout"},
        {"reward_milestone_targets", "reward_milestone"},
        {"reward_milestone_targets", "target"},
        {"segmentations", "priority"},
        {"support_categories", "sort_order"},
        {"tiered_rewards", "category"},
        {"tiered_rewards", "rank"},
        {"tiered_rewards", "sort_order"},
        {"tutorials", "key_name"},
        {"vip_perks", "impact_func"},
    };
    for (auto& [where, column] : needed)
        for (auto& [id, row] : rows)
            if (table == where && !row.ifMap()->has(column))
                Log::error(table.string() + ", " + id.string() + ": has no " + std::string(column));
}

// Nothing could be drawn by such weights.
void expectWeights(const Text& table, const Map& rows) {
    int64_t sum = 0;
    bool weighed = false;
    for (auto& [id, row] : rows) {
        const Value& weight = row["weight"];
        weighed |= !weight.none();
        sum += weight.integer();
        if (weight.integer() < 0) Log::error(table.string() + ", " + id.string() + ": has a weight below 0");
    }
    if (weighed && sum <= 0) Log::error(table.string() + ": no row has a weight");
}

// What does not last, or begins again before it is over, is never on as its row says.
void expectTurns(const Text& table, const Map& rows) {
    for (auto& [id, row] : rows)
        if (row["days"].integer() <= 0)
            Log::error(table.string() + ", " + id.string() + ": has no days");
        else if (table == "_schedule" && row["every_days"].integer() < row["days"].integer())
            Log::error(table.string() + ", " + id.string() + ": has fewer every_days than days");
}

// The rows of players that the rules in this text ask for or change: "currencies" and "27".
std::vector<std::pair<std::string, std::string>> goodsIn(std::string_view text) {
    std::vector<std::pair<std::string, std::string>> goods;
    if (text.find("rowSet") == std::string_view::npos) return goods;
    const std::string rules = Strings::replace(text, "\\", "");  // those within a map are texts in a text
    std::vector<std::string_view> parts = Strings::split(rules, R"("rowSet":")");
    for (size_t i = 1; i < parts.size(); ++i) {
        std::vector<std::string_view> words = Strings::split(parts[i], "\"");  // SET","rowKey":"KEY"
        if (words.size() > 4 && words[2] == "rowKey") goods.emplace_back(words[0], words[4]);
    }
    return goods;
}

// Whoever pays gets something for it, and something that there is.
void expectGoods(const Text& table, const Map& rows, const std::map<std::string, Map>& tables, const Map& rowSets) {
    for (auto& [id, row] : rows) {
        const std::string place = table.string() + ", " + id.string();
        if (row["cost"].text().starts_with('[') && !row.ifMap()->has("payout"))
            Log::error(place + ": costs something, but has no payout");
        for (auto& [column, value] : *row.ifMap())
            for (auto& [set, key] : goodsIn(value.text())) {
                auto kinds = tables.find(set);
                bool known = std::ranges::any_of(rowSets, [&](auto& object) { return object.value.ifMap()->has(set); });
                if (!known || (kinds != tables.end() && Convert::parseInteger(key) && !kinds->second.has(key)))
                    Log::error(place + ", " + column.string() + ": there is no " + set + "/" + key);
            }
    }
}
}  // namespace

void findMistakes(const Text& table, const Map& rows, const std::map<std::string, Map>& tables, const Map& rowSets) {
    if (table == "prefabs") expectUnique(table, rows, "key");
    if (table == "settings") expectUnique(table, rows, "name");
    if (table == "_schedule" || table == "tournaments") expectTurns(table, rows);
    expectCells(table, rows);
    expectWeights(table, rows);
    expectGoods(table, rows, tables, rowSets);
}
