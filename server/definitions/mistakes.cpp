#include "server/definitions/mistakes.hpp"

#include <algorithm>
#include <map>
#include <numeric>
#include <optional>
#include <unordered_set>

#include "base/log/log.hpp"
#include "base/text/strings.hpp"
#include "base/value/contents.hpp"
#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "common/settings/constants.hpp"
#include "server/definitions/schedule.hpp"

namespace {
// One table under examination.
class Examined {
public:
    Examined(const WrittenTables& all, const std::string& name) : tables(all), table(name), rows(all.rows.at(name)) {}

    void complain(const Text& id, const std::string& what) const {
        auto there = tables.places.find(table);
        bool known = there != tables.places.end() && there->second.contains(id);
        Log::error((known ? there->second.at(id) : table + ", " + id.string()) + ": " + what);
    }

    const WrittenTables& tables;
    const std::string& table;
    const Map& rows;
};

// Rows that the game finds by this column in place of their id.
void expectUnique(const Examined& at, const std::string& column) {
    std::unordered_set<Text> seen;
    for (auto& [id, row] : at.rows)
        if (const Text* name = row[column].ifText(); name && !seen.insert(*name).second)
            at.complain(id, "the " + column + " " + name->string() + " is taken");
}

// Without these cells a round, a claim, a purchase or a screen would fail, or something would cost nothing. So a slip
// in a heading is found, too. Each column stands before the tables of which every row has it.
void expectCells(const Examined& at) {
    constexpr std::pair<std::string_view, std::string_view> needed[] = {
        {"behavior", "roll_call_locations"},
        {"category", "tiered_rewards"},
        {"cost", "chance_drop_groups crafting_recipes item_conversions"},
        {"cost_buy_in_game_ml", "power_ups"},
        {"cost_ml", "bingo_room_additional_daub_costs bingo_rooms desk_drawers desk_keys levels"},
        {"daily_reward_multiplier", "economy"},
        {"drop_rates", "bingo_room_rules"},
        {"impact_func", "vip_perks"},
        {"items", "_streak_hats"},
        {"key", "missions prefabs"},
        {"key_name", "tutorials"},
        {"lock_ml", "bingo_pass event_seasons"},
        {"message", "loading_messages"},
        {"node_sequence", "crafting_recipes"},
        {"overall_multiplier", "bingo_room_rules"},
        {"payout",
         "_bonus_codes _chest_prizes _educations _sale_packages achievements ad_placements chance_drop_groups"
         " club_collections club_rewards crafting_recipes daily_spins facebook_gifts iaps item_conversions levels"
         " login_rewards mini_game_casino mini_game_memory mini_game_potions missions puzzle_groups puzzles"
         " referral_rewards reward_milestone_targets scratch_rewards tournament_ribbons vips"},
        {"payout_bingos_per_card", "bingo_rooms"},
        {"payout_blackout_per_card", "bingo_rooms"},
        {"payout_ml", "desk_drawers desk_keys kettle_cups ladder_rungs lost_property"},
        {"player_xp_multiplier", "bingo_room_rules"},
        {"player_xp_multiplier_base", "bingo_room_rules"},
        {"price_usd", "iaps"},
        {"priority", "segmentations"},
        {"rank", "tiered_rewards"},
        {"reset_ml", "bingo_pass event_seasons lo_crafting_progression lo_reward_milestones"},
        {"reward_milestone", "reward_milestone_targets"},
        {"rewards", "_scratch_wins"},
        {"send_cost", "gifting"},
        {"sort_order", "support_categories tiered_rewards"},
        {"sprite", "club_collection_items club_rewards customizations lo_item_generation puzzles tiered_rewards"},
        {"target", "reward_milestone_targets"},
        {"weight", "_bonus_games _chest_prizes _scratch_wins _streak_hats daily_spins facebook_gifts lost_property"},
    };
    for (auto& [column, tables] : needed) {
        if (std::ranges::count(Strings::split(tables, " "), at.table) == 0) continue;
        for (auto& [id, row] : at.rows)
            if (!row.ifMap()->has(column)) at.complain(id, "has no " + std::string(column));
    }
}

// "4,99" would read as 499 dollars.
void expectPrices(const Examined& at) {
    for (const char* column : {"price_usd", "value_usd"})
        for (auto& [id, row] : at.rows)
            if (const Value& price = row[column]; !price.none() && (price.text().find(',') != price.text().npos ||
                                                                    Convert::number(price).value_or(0) <= 0))
                at.complain(id,
                            std::string(column) + ": " + Convert::text(price).string() + " is no price, as 4.99 is");
}

// In a column of numbers "4o" would read as 0, and "1,000" as anything.
void expectNumbers(const Examined& at) {
    constexpr size_t enough = 3;
    std::map<Text, size_t> numbers;
    std::vector<std::pair<Text, Text>> odd;  // a row's id, and the column
    for (auto& [id, row] : at.rows)
        for (auto& [column, cell] : *row.ifMap()) {
            std::string_view text = cell.text();
            bool begun = !text.empty() && text[0] >= '0' && text[0] <= '9';
            if (Convert::number(cell) && text.find(',') == text.npos)
                ++numbers[column];
            else if (begun && column != "first_day" && column != "until")
                odd.emplace_back(id, column);
        }
    for (auto& [id, column] : odd)
        if (numbers[column] >= enough)
            at.complain(id, column.string() + ": " + std::string(at.rows[id][column].text()) + " is no number");
}

// Nothing could be drawn by such weights.
void expectWeights(const Examined& at) {
    int64_t sum = 0;
    bool weighed = false;
    for (auto& [id, row] : at.rows) {
        const Value& weight = row["weight"];
        weighed |= !weight.none();
        sum += weight.integer();
        if (weight.integer() < 0) at.complain(id, "has a weight below 0");
    }
    if (weighed && sum <= 0) Log::error(at.table + ": no row has a weight");
}

// A round counts what it costs and pays, and gives back a share of it. With anything else it could not begin or end.
void expectCurrencies(const Examined& at) {
    constexpr std::pair<std::string_view, std::string_view> counted[] = {
        {"_chest_prizes", "payout"},
        {"bingo_room_additional_daub_costs", "cost_ml"},
        {"bingo_rooms", "cost_ml"},
        {"bingo_rooms", "payout_bingos_per_card"},
        {"bingo_rooms", "payout_blackout_per_card"},
        {"settings", "value"},
    };
    const Text emberCards = std::to_string(Constants::Settings::BingoStreakFireCardPayout);
    for (auto& [table, column] : counted) {
        if (at.table != table) continue;
        for (auto& [id, row] : at.rows) {
            if (table == "settings" && id != emberCards) continue;
            std::string_view rule = row[column].text();
            List goods = rule.starts_with('[') ? listIn(Json::read(rule)) : List();
            if (std::ranges::any_of(goods, [](const Value& each) { return each["rowSet"].text() != "currencies"; }))
                at.complain(id, std::string(column) + ": a round deals in currencies only");
        }
    }
}

// The disc of each wheel has this many fields.
void expectFullWheels(const Examined& at) {
    constexpr size_t fields = 12;
    std::map<int64_t, std::vector<Text>> prizes;
    for (auto& [id, row] : at.rows) prizes[row["wheel"].integer()].push_back(id);
    for (auto& [wheel, all] : prizes)
        if (all.size() != fields)
            at.complain(all.back(), "wheel " + std::to_string(wheel) + " has " + std::to_string(all.size()) +
                                        " prizes for " + std::to_string(fields) + " fields");
}

// Whatever else stood there would be over at once, or never.
void expectLastDays(const Examined& at) {
    for (auto& [id, row] : at.rows)
        if (const Value& until = row["until"]; !until.none() && (!until.ifText() || Timetable::dayOf(until) <= 0))
            at.complain(id, "until: " + Convert::text(until).string() + " is no day, as 2027-03-04 is");
}

// What does not last, or begins again before it is over, is never on as its row says.
void expectTurns(const Examined& at) {
    bool dated = at.table == "_schedule";
    for (auto& [id, row] : at.rows) {
        const Value& day = row["first_day"];
        if ((dated ? Timetable::dayOf(day) : day.integer()) <= 0 && day != Value(0))
            at.complain(id, "first_day: " + Convert::text(day).string() + " is no day, as " +
                                (dated ? "2027-03-04" : "20881") + " is");
        if (row["days"].integer() <= 0)
            at.complain(id, "has no days");
        else if (!row["every_days"].none() && row["every_days"].integer() < row["days"].integer())
            at.complain(id, "has fewer every_days than days");
    }
}

// A mission is fulfilled by its own count. What is counted there are the deeds of the mission that it names, or its
// own.
void expectDeeds(const Examined& at) {
    std::unordered_set<Text> deeds;
    for (auto& [id, row] : at.rows)
        if (row["deed"].none()) deeds.insert(Convert::text(row["key"]));
    for (auto& [id, row] : at.rows) {
        const std::string count = "mission_" + Convert::text(row["key"]).string();
        if (row["requires"].text().find('"' + count + '"') == std::string_view::npos)
            at.complain(id, "requires: does not ask for stats/" + count + ".c");
        if (const Value& deed = row["deed"]; !deed.none() && !deeds.contains(Convert::text(deed)))
            at.complain(id, "deed: there is no mission " + Convert::text(deed).string());
    }
}

// How something is paid for says where its price or its goods are named.
void expectPricing(const Examined& at) {
    constexpr std::string_view ways[] = {"AdView", "IAP", "Sale", "ZML"};
    constexpr struct {
        const char *table, *pricing, *column, *goods;
    } sold[] = {{"_sale_packages", "IAP", "cost", "iaps"},
                {"shop_items", "AdView", "ad_placement", "ad_placements"},
                {"shop_items", "IAP", "iap", "iaps"},
                {"shop_items", "Sale", "cost", "_sale_packages"}};
    for (auto& [id, row] : at.rows) {
        const Value& pricing = row["pricing"];
        if (!pricing.none() && std::ranges::count(ways, pricing.text()) == 0)
            at.complain(id, "pricing: there is no " + Convert::text(pricing).string());
        for (auto& [table, way, column, goods] : sold) {
            auto there = at.tables.rows.find(goods);
            const Text named = Convert::text(row[column]);
            if (at.table == table && pricing.text() == way && there != at.tables.rows.end() &&
                !there->second.has(named))
                at.complain(id, std::string(column) + ": there is no " + goods + " " + named.string());
        }
    }
}

// Whether two are ever on at once. Those that return meet one day, unless their rhythms keep them apart.
bool meet(const Value& one, const Value& other) {
    int64_t rhythm = std::gcd(one["every_days"].integer(), other["every_days"].integer());
    int64_t later = Timetable::dayOf(other["first_day"]) - Timetable::dayOf(one["first_day"]);
    if (rhythm == 0) return later < one["days"].integer() && -later < other["days"].integer();
    later = (later % rhythm + rhythm) % rhythm;
    return later < one["days"].integer() || rhythm - later < other["days"].integer();
}

// Where only one is on at a time, as with events, two would count into one another's purse.
void expectOneAtATime(const Examined& at) {
    auto threads = at.tables.rows.find("scheduler_threads");
    if (threads == at.tables.rows.end()) return;
    for (size_t i = 0; i < at.rows.size(); ++i) {
        auto& [id, row] = at.rows.at(i);
        if (threads->second[Convert::text(row["thread"]).view()]["_one_at_a_time"].integer() != 1) continue;
        for (size_t before = 0; before < i; ++before) {
            const Value& other = at.rows.at(before).value;
            bool alike = row["every_days"].none() == other["every_days"].none();  // else one replaces the other
            if (alike && row["thread"] == other["thread"] && meet(other, row))
                at.complain(id, "is on while " + at.rows.at(before).key.string() + " is");
        }
    }
}

// What columns name, and the entries of maps and lists, wherever they stand: a row of that table, by its id, or a
// prefab's key.
std::optional<std::string_view> tableNamedBy(std::string_view entry) {
    constexpr std::pair<std::string_view, std::string_view> known[] = {
        {"_shop_items", "shop_items"},
        {"bingo_rooms", "bingo_rooms"},
        {"chapter_bingo_rooms", "prefabs"},
        {"chapter_node", "crafting_recipes"},
        {"chapter_view_prefab", "prefabs"},
        {"coming_soon_book_prefabs", "prefabs"},
        {"crafting_node", "crafting_recipes"},
        {"currency_id", "currencies"},
        {"customization_id_1", "customizations"},
        {"customization_id_2", "customizations"},
        {"daily_shop_items", "shop_items"},
        {"event_tray", "prefabs"},
        {"feature", "feature_unlocks"},
        {"featured_events", "prefabs"},
        {"featured_vovudi_vevov", "prefabs"},
        {"inventory_currency", "currencies"},
        {"item_generation_row", "lo_item_generation"},
        {"layout_type", "prefabs"},
        {"leads_to", "prefabs"},
        {"main_queue_pop", "prefabs"},
        {"milestones_free", "reward_milestones"},
        {"milestones_paid", "reward_milestones"},
        {"mission_groups", "mission_groups"},
        {"modal", "prefabs"},
        {"modal_bingo_room", "prefabs"},
        {"modal_education_key", "prefabs"},
        {"modal_post_game", "prefabs"},
        {"modal_prefab", "prefabs"},
        {"modal_stockup", "prefabs"},
        {"paired_shop_items", "shop_items"},
        {"payout_info", "prefabs"},
        {"play_again_prefab", "prefabs"},
        {"post_game_book", "prefabs"},
        {"pre_game_prefab", "prefabs"},
        {"prefab_key", "prefabs"},
        {"pregame_prefab", "prefabs"},
        {"premium_milestone_id", "premium_milestone"},
        {"premium_milestone_prefab_keys", "prefabs"},
        {"reward_milestone_id", "reward_milestones"},
        {"reward_milestone_ids", "reward_milestones"},
        {"reward_modal", "prefabs"},
        {"room_leaderboard_prefab_keys", "prefabs"},
        {"root_nodes", "crafting_recipes"},
        {"sale_ids", "_sale_packages"},
        {"sale_themes", "sale_package_themes"},
        {"scheduler_id", "_schedule"},
        {"scheduler_thread", "scheduler_threads"},
        {"shop_item", "shop_items"},
        {"shop_item_bundle", "shop_items"},
        {"shop_items", "shop_items"},
        {"steps", "post_game_steps"},
        {"steps_after_skip", "post_game_steps"},
        {"story_recipe_node", "crafting_recipes"},
        {"story_unlock_key", "prefabs"},
        {"told", "post_game_steps"},
        {"tutorial_modal", "prefabs"},
    };
    auto found = std::ranges::lower_bound(known, entry, {}, &std::pair<std::string_view, std::string_view>::first);
    return found != std::end(known) && found->first == entry ? std::optional(found->second) : std::nullopt;
}

// Follows whatever the cells name, however deep it stands in them.
class Leads {
public:
    Leads(const WrittenTables& tables, const Map& rowSets) : _tables(tables), _rowSets(rowSets) {
        auto prefabs = tables.rows.find("prefabs");
        if (prefabs == tables.rows.end()) return;
        for (auto& [id, row] : prefabs->second) _prefabs.insert(row["key"].text());
    }

    // What leads nowhere, or nothing.
    std::string nowhere(const Text& column, const Value& cell) {
        const Text* rule = cell.text().starts_with("[{\"type\"") ? cell.ifText() : nullptr;
        if (rule && _sound.contains(*rule)) return {};  // most prices and prizes stand in many rows
        std::string lost = within(cell, column.view(), {});
        if (rule && lost.empty()) _sound.insert(*rule);
        return lost;
    }

private:
    std::string within(const Value& value, std::string_view name, std::optional<std::string_view> table) const {
        if (value.text().starts_with('{') ||
            value.text().starts_with("[")) {  // a rule within a map is a text in a text
            Value inner = Json::read(value.text());
            return inner.none() ? "" : within(inner, name, table);
        }
        if (!table) table = tableNamedBy(name);
        if (const List* list = value.ifList()) {
            for (const Value& entry : *list)
                if (std::string lost = within(entry, name, table); !lost.empty()) return lost;
            return {};
        }
        const Map* map = value.ifMap();
        if (!map)
            return !table || isThere(*table, value) ? "" : std::string(name) + " " + Convert::text(value).string();
        if (map->has("rowSet") && map->has("rowKey")) return unknownGoods(*map);
        for (auto& [key, entry] : *map) {
            bool numbered = Convert::parseInteger(key.view()).has_value();  // "1": …, one for each chapter
            std::optional<std::string_view> named = numbered ? table : std::nullopt;
            if (name == "typeTables") named = key.view();
            if (std::string lost = within(entry, numbered ? name : key.view(), named); !lost.empty()) return lost;
        }
        return {};
    }

    bool isThere(std::string_view table, const Value& id) const {
        if (table == "prefabs" && !Convert::integer(id)) return _prefabs.contains(id.text());
        auto there = _tables.rows.find(std::string(table));
        return there != _tables.rows.end() && there->second.has(Convert::text(id));
    }

    // Whoever pays gets something that there is.
    std::string unknownGoods(const Map& rule) const {
        const Text set = Convert::text(rule["rowSet"]), key = Convert::text(rule["rowKey"]);
        auto kinds = _tables.rows.find(set.string());
        bool known = std::ranges::any_of(_rowSets, [&](auto& object) { return object.value.ifMap()->has(set); });
        bool there = kinds == _tables.rows.end() || !Convert::parseInteger(key.view()) || kinds->second.has(key);
        return known && there ? "" : set.string() + "/" + key.string();
    }

    const WrittenTables& _tables;
    const Map& _rowSets;
    std::unordered_set<std::string_view> _prefabs;
    std::unordered_set<Text> _sound;
};

void expectWays(const Examined& at, Leads& leads) {
    for (auto& [id, row] : at.rows) {
        if (row["cost"].text().starts_with('[') && !row.ifMap()->has("payout"))
            at.complain(id, "costs something, but has no payout");
        for (auto& [column, value] : *row.ifMap())
            if (std::string lost = leads.nowhere(column, value); !lost.empty())
                at.complain(id, column.string() + ": there is no " + lost);
    }
}

void expectReferences(const WrittenTables& tables) {
    for (auto& [file, table, column, target] : tables.references) {
        Examined at(tables, table);
        auto there = tables.rows.find(target);
        auto places = tables.places.find(table);
        if (places == tables.places.end()) continue;  // a file without rows
        for (auto& [id, place] : places->second) {
            const Value& named = at.rows[id][column.view()];
            if (named.none() || !place.starts_with(file + ":")) continue;
            if (there == tables.rows.end() || !there->second.has(Convert::text(named)))
                at.complain(id, column.string() + ": there is no " + target + " " + Convert::text(named).string());
        }
    }
}
}  // namespace

void findMistakes(const WrittenTables& tables, const Map& rowSets) {
    Leads leads(tables, rowSets);
    for (auto& [name, rows] : tables.rows) {
        Examined at(tables, name);
        if (name == "prefabs" || name == "missions") expectUnique(at, "key");
        if (name == "settings") expectUnique(at, "name");
        if (name == "_schedule" || name == "tournaments") expectTurns(at);
        if (name == "_schedule") expectOneAtATime(at);
        if (name == "iaps") expectPrices(at);
        if (name == "missions") expectDeeds(at);
        if (name == "daily_spins") expectFullWheels(at);
        expectCurrencies(at);
        expectPricing(at);
        expectCells(at);
        if (name != "settings") expectNumbers(at);  // of which each has a kind of its own
        expectLastDays(at);
        expectWeights(at);
        expectWays(at, leads);
    }
    expectReferences(tables);
}
