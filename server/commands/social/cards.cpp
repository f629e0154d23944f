#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "common/settings/settings.hpp"
#include "data/types/type_select.hpp"
#include "server/commands/clubs/club.hpp"
#include "server/commands/command.hpp"
#include "server/commands/others.hpp"
#include "server/regulars/regulars.hpp"

// What a profile shows of somebody: who he is, what he wears, his records and trophies, and how his club stands.
namespace {
using StoredRow = StoredObjects::Row;

// The server's own notes are nobody's business.
bool isRecord(const StoredRow& row) {
    return row.rowSet == "stats" &&
           (row.key.starts_with("total_") || row.key == "games_completed" || row.key == "best_streak");
}

void tellRow(CommandCall& call, const StoredObjects::Name& user, const StoredRow& row) {
    if (row.rowSet == "customization_slots") tellColumns(call, user, row, {"equipped"});
    if (row.rowSet == "tiered_rewards" || row.rowSet == "tournament_ribbons") tellColumns(call, user, row, {"count"});
    if (isRecord(row)) tellColumns(call, user, row, {"c"});
}

// Nobody has counted what the regulars did. It fits their level, and who plays better has won more.
void tellCareer(CommandCall& call, const Regular& regular) {
    const StoredObjects::Name user{"user", std::to_string(regular.id())};
    int64_t skill = regular.skill(), level = regular.level(), odd = regular.id() % 7;
    int64_t rounds = level * level / 6 + odd, days = 2 + rounds / (1 + skill / 25);
    auto tell = [&](const char* rowSet, const char* key, const char* column, int64_t number) {
        tellColumns(call, user, {rowSet, key, Json::write(Map{{column, number}})}, {column});
    };
    const std::pair<const char*, int64_t> records[] = {
        {"total_visit_days", days},
        {"games_completed", rounds},
        {"total_call_bingos", rounds * (100 + 3 * skill) / 60},
        {"total_daub_numbers", rounds * (25 + skill / 2)},
        {"total_full_cards", rounds * skill / 2000},
        {"total_open_boxes", rounds * (9 - odd) / 13},
        {"total_complete_missions", days + odd},
        {"best_streak", 1 + odd % 4},
    };
    for (auto [key, number] : records) tell("stats", key, "c", number);
    int64_t gold = days * skill / 200, silver = days * skill / 250, bronze = (days - gold - silver) * (4 + odd) / 13;
    const std::pair<const char*, int64_t> seals[] = {
        {"1", gold}, {"2", silver}, {"3", bronze}, {"4", days - gold - silver - bronze}};
    for (auto [key, number] : seals) tell("tiered_rewards", key, "count", number);
}

void getPlayerCard(CommandCall& call) {
    std::string id(call.text("userId"));
    if (call.number("isFacebook") == 1 && !call.definitions.rows("practice_friends").has(id))
        id = std::to_string(call.store.accounts.find("Facebook", id).value_or(0));
    const StoredObjects::Name user{"user", id};
    std::vector<StoredRow> rows = call.store.objects.load(user);
    auto main = std::ranges::find_if(rows, [](auto& row) { return row.rowSet == "users" && !row.data.empty(); });
    call.need(main != rows.end());
    call.reply.set("userid", user.id);

    Value columns = Json::read(main->data);
    if (std::optional<Club> club = Club::find(call, columns["alliance"].integer())) {
        call.reply.set("rankInfo", club->standing());
        tellAboutClub(call, {"alliance", std::to_string(club->id())});
    }
    Value personal = call.store.objects.columns(user, "personal");
    call.reply.set("enabled_club_invites", personal["enabled_club_invites"].integer());
    if (user.id == call.me().id().view()) return;

    std::optional<Regular> regular = Regular::find(Convert::parseInteger(id).value_or(0));
    Map known = *columns.ifMap();
    known.set("last_request", lastSeen(call, user));
    main->data = Json::write(known);
    tellColumns(call, user, *main,
                {"name", "image", "level", "alliance", "regular", "account_deleted", "last_request"});
    tellBan(call, user);
    for (const StoredRow& row : rows)
        if (!row.data.empty()) tellRow(call, user, row);
    if (regular) tellCareer(call, *regular);
}
const Command playerCard("GetPlayerCard", getPlayerCard);
}  // namespace
