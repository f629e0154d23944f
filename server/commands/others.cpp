#include "server/commands/others.hpp"

#include <algorithm>

#include "base/text/characters.hpp"
#include "base/text/strings.hpp"
#include "base/text/utf8.hpp"
#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "engine/text/line_break.hpp"
#include "server/commands/clubs/club.hpp"
#include "server/commands/command.hpp"
#include "server/regulars/regulars.hpp"

std::string searchable(std::string_view name) {
    std::string made;
    while (!name.empty())
        if (char32_t code = Utf8::next(name); !LineBreak::invisible(code))
            Utf8::append(made, Characters::withoutAccent(Characters::lower(code)));
    return std::string(Strings::trim(made));
}

namespace {
// His device has all of these, and a row that is told takes the place of the one that it has.
bool isOwn(CommandCall& call, const StoredObjects::Name& object) {
    if (object.type == "user") return object.id == std::to_string(call.player());
    TabulonObject* club = call.world.club();
    return object.type == "alliance" && club && club->id() == object.id;
}
}  // namespace

Map tellColumns(CommandCall& call, const StoredObjects::Name& object, const StoredObjects::Row& row,
                std::initializer_list<const char*> names) {
    Value columns = Json::read(row.data);
    Map known;
    for (const char* column : names)
        if (!columns[column].none()) known.set(column, columns[column]);
    if (isOwn(call, object)) return known;
    Map meta{{"object", object.type}, {"object_id", object.id}, {"row_set", row.rowSet}, {"key", row.key}};
    call.instructions.add(Map{{"0", "update"}, {"meta", meta}, {"data", known}});
    return known;
}

Map tellAbout(CommandCall& call, const std::string& player) {
    const StoredObjects::Name user{"user", player};
    auto stored = [&](const std::string& rowSet, const std::string& key) {
        return StoredObjects::Row{rowSet, key, call.store.objects.row(user, rowSet, key)};
    };
    StoredObjects::Row main = stored("users", "");
    if (main.data.empty()) return {};
    Map known = tellColumns(call, user, main, {"name", "image", "level", "alliance", "regular"});
    for (const char* setting : {"dauber_customization_slot", "frame_customization_slot"}) {
        auto slot = stored("customization_slots", Convert::text(call.definitions.setting(setting)).string());
        if (!slot.data.empty()) tellColumns(call, user, slot, {"equipped"});
    }
    tellBan(call, user);
    return known;
}

void tellBan(CommandCall& call, const StoredObjects::Name& user) {
    constexpr const char* banned = "ban_profile_pic";
    StoredObjects::Row own{"personal", "", call.store.objects.row(user, "personal", "")};
    if (!Json::read(own.data)[banned].none()) tellColumns(call, user, own, {banned});
}

namespace {
// Who is asked to come, as a friend or into a club, does not wait for his usual hours.
int64_t lastSeen(CommandCall& call, const Regular& regular) {
    Text id = std::to_string(regular.id());
    int64_t seen = regular.lastSeen(call.now);
    if (TabulonRowPtr known = call.me()["friends"]->get(id); known && known->getString("state") == "Friend")
        seen = std::max(seen, known->getLong("time"));
    TabulonObject* club = call.world.club();
    if (TabulonRowPtr member = club ? (*club)["members"]->get(id) : nullptr)
        seen = std::max(seen, member->getLong("joined"));
    return seen;
}
}  // namespace

int64_t lastSeen(CommandCall& call, const StoredObjects::Name& user) {
    if (call.me()["blocked"]->get(user.id)) return 0;
    auto regular = Regular::find(Convert::parseInteger(user.id).value_or(0));
    return regular ? lastSeen(call, *regular) : static_cast<int64_t>(call.store.clock.lastPostOf(user.id));
}

void tellAboutClub(CommandCall& call, const StoredObjects::Name& club) {
    call.need(Club::findInContest(call, Convert::parseInteger(club.id).value_or(0)).has_value());
    call.world.save();  // what its regulars have done since somebody last looked
    if (TabulonObject* own = call.world.club(); own && own->id() == club.id) return call.whole.push_back(club);
    for (const StoredObjects::Row& row : call.store.objects.load(club)) {
        if (row.rowSet == "alliances")
            tellColumns(call, club, row, {"name", "description", "min_level", "join_rules", "create_time", "regular"});
        if (row.rowSet == "stats") tellColumns(call, club, row, {"c"});
        if (row.rowSet == "club_rewards") tellColumns(call, club, row, {"tier", "count"});
        if (row.rowSet != "members") continue;
        call.me()["blocked"]->get(row.key) ? tellColumns(call, club, row, {"userid", "name", "rank"})
                                           : tellColumns(call, club, row, {"userid", "name", "rank", "last_active"});
    }
}

void tellDeed(CommandCall& call, const Regular& regular, std::string_view cmd, int64_t moment) {
    constexpr int64_t justNow = 300;
    if (call.now - moment < justNow) call.pushes.push_back({call.player(), "p2p", regular.notice(cmd)});
}
