// Finding a club, and coming and going.
#include "base/text/elements.hpp"
#include "base/text/strings.hpp"
#include "base/value/json.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/settings.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "server/commands/clubs/club.hpp"
#include "server/commands/clubs/people/club_words.hpp"
#include "server/commands/command.hpp"
#include "server/commands/others.hpp"

namespace {
bool knows(CommandCall& call, const Club& club, std::string_view parameter) {
    return club.rows().joinRules() == Club::ByInvitation && !call.text(parameter).empty() &&
           searchable(club.rows().passcode().view()) == searchable(call.text(parameter));
}

// Without a query those that take the player in as he is, and where somebody is. A name finds open clubs, a passcode
// the one that it opens.
bool isFound(CommandCall& call, const Club& club) {
    std::string query = searchable(call.text("query"));
    if (knows(call, club, "query")) return true;
    if (club.rows().joinRules() != Club::Open) return false;
    return query.empty() ? club.highEnough(call.me()) && !club.full() && !club.deserted() && !club.keepsOut(call.me())
                         : searchable(club.rows().name().view()).find(query) != std::string::npos;
}

// One chair looks free when a regular would get up.
int64_t takenChairs(const Club& club) {
    int64_t chairs = Helpers::settingInt("alliance_size", 0);
    return std::min<int64_t>(club.members().count(), club.full() ? chairs : chairs - 1);
}

// In one line. The game puts dots behind a text that is as long as may be.
std::string shortDescription(Alliance& club) {
    std::string line = Strings::replace(club.description().view(), "\n", " ");
    return std::string(
        Elements::first(line, static_cast<size_t>(Helpers::settingInt(Constants::Settings::AllianceSearchCharLimit))));
}

void searchClubs(CommandCall& call) {
    constexpr size_t most = 25;
    List results;
    for (int64_t id : Club::all(call)) {
        std::optional<Club> club = Club::find(call, id);
        if (!club || !isFound(call, *club)) continue;
        Alliance& rows = club->rows();
        StoredObjects::Name name{"alliance", std::to_string(id)};
        tellColumns(call, name, {"alliances", "", Json::write(rows.defaultRow()->nativeData())},
                    {"name", "description", "min_level", "join_rules", "create_time", "regular"});
        Map result{{"id", id}, {"members", takenChairs(*club)}, {"description", shortDescription(rows)}};
        if (knows(call, *club, "query")) result.set("passcode", rows.passcode());
        results.add(result);
        if (results.size() == most) break;
    }
    call.reply.set("results", results);
}

void joinClub(CommandCall& call) {
    constexpr int clubGone = -6, levelTooLow = -7, noChair = -9, notOpen = -10;
    std::optional<Club> club = Club::find(call, call.number("allianceId"));
    call.need(club.has_value(), clubGone);
    call.need(!Club::mine(call));
    call.need(club->highEnough(call.me()), levelTooLow);
    call.need((club->rows().joinRules() == Club::Open || knows(call, *club, "passcode")) && !club->keepsOut(call.me()),
              notOpen);
    call.need(!club->full(), noChair);
    club->join(call.me());
}

void foundClub(CommandCall& call) {
    constexpr int taken = -2, rude = -8;
    User& me = call.me();
    call.need(!Club::mine(call) && ClubWords::isRule(call.number("joinRules")) &&
              ClubWords::isLevel(call.number("minLevel")));
    call.need(TabulonML::Make(Helpers::settingString("alliance_join_req_ml", "0"), 1, &me)->canAfford());
    int64_t last = me.personal()->getLong("alliance_last_created");
    call.need(last == 0 || call.now >= last + Helpers::settingInt("alliance_creation_cooldown", 0));

    Text name = ClubWords::needName(call, {.taken = taken, .rude = rude});
    Text description = ClubWords::needText(call, "description", "alliance_desc_public_max", rude);
    call.need(call.charge(Helpers::settingString("alliance_create_cost_ml", "0")));
    me.personal()->set("alliance_last_created", call.now);
    Club::found(call, {{"name", name},
                       {"description", description},
                       {"join_rules", call.number("joinRules")},
                       {"min_level", call.number("minLevel")}});
}

const Command joiningCommands[] = {
    {"AlliancesSearch", searchClubs},
    {"AlliancesJoin", joinClub},
    {"AlliancesCreate", foundClub},
    {"AlliancesLeave", [](CommandCall& call) { Club::need(call).leave(call.me().id()); }},
};
}  // namespace
