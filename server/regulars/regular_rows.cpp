#include "server/regulars/regular_rows.hpp"

#include <algorithm>

#include "base/time/clock.hpp"
#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "server/regulars/regulars.hpp"

namespace {
using StoredRows = std::vector<StoredObjects::Row>;

void addUnlessStored(StoredRows& rows, const std::string& rowSet, const std::string& key, const Map& columns) {
    if (std::ranges::none_of(rows, [&](auto& row) { return row.rowSet == rowSet && row.key == key; }))
        rows.push_back({rowSet, key, Json::write(columns)});
}

Map whoHeIs(const Regular& regular) {
    return {{"name", regular.name()}, {"level", regular.level()}, {"image", regular.picture()}, {"regular", 1}};
}

// Also one that has given his chair there to a person: he gets it back.
bool hasClub(const Regular& regular, const StoredRows& rows) {
    auto main = std::ranges::find(rows, "users", &StoredObjects::Row::rowSet);
    return regular.club() != 0 || Json::read(main->data)["alliance"].integer() != 0;
}

void addProfile(const Regular& regular, StoredRows& rows) {
    Map main = whoHeIs(regular);
    main.set("alliance", regular.club());
    addUnlessStored(rows, "users", "", main);
    if (hasClub(regular, rows))  // he takes no invitations, which is what this means
        addUnlessStored(rows, "personal", "", {{"enabled_club_invites", 1}});
    // Of each kind another one opens every few levels, but the second with the last.
    auto wear = [&](const char* slot, int64_t first, int64_t howMany, int64_t levels) {
        int64_t nth = regular.id() % std::min(howMany, regular.level() / levels + 1);
        addUnlessStored(rows, "customization_slots", slot, {{"equipped", nth == 1 ? first : first + nth}});
    };
    wear("1", 1, 14, 3);    // daubers
    wear("2", 101, 12, 4);  // frames
    wear("3", 201, 8, 6);   // ball sets
}

void addShelf(int64_t club, StoredRows& rows) {
    constexpr int openToAll = 0, member = 1, seniorLeader = 4;
    std::vector<Regular> members = Regulars::membersOf(club);
    if (members.empty()) return;
    addUnlessStored(rows, "alliances", "",
                    {{"name", Regulars::nameOf(club)},
                     {"description", ""},
                     {"min_level", 1},
                     {"join_rules", openToAll},
                     {"regular", 1}});
    for (const Regular& regular : members) {
        std::string id = std::to_string(regular.id());
        addUnlessStored(
            rows, "members", id,
            {{"userid", id}, {"name", regular.name()}, {"rank", regular.leadsClub() ? seniorLeader : member}});
    }
}

// What always holds, also where a command has stored the row.
void update(StoredObjects::Row& row, const Map& known) {
    Value stored = Json::read(row.data);
    if (!stored.ifMap()) return;
    Map columns = *stored.ifMap();
    for (auto& [column, value] : known) columns.set(column, value);
    row.data = Json::write(columns);
}

void updateMember(StoredObjects::Row& member) {
    std::optional<Regular> regular = Regular::find(Convert::parseInteger(member.key).value_or(0));
    if (!regular) return;
    int64_t seen = std::max(regular->lastSeen(static_cast<int64_t>(Clock::current().utc())),
                            Json::read(member.data)["joined"].integer());
    // They keep their rank.
    update(member, {{"name", regular->name()}, {"regular", 1}, {"last_active", seen}, {"rank_time", seen}});
}
}  // namespace

void Regulars::completeRows(const StoredObjects::Name& object, std::vector<StoredObjects::Row>& rows) {
    int64_t id = Convert::parseInteger(object.id).value_or(0);
    if (std::to_string(id) != object.id) return;
    bool regular = object.type == "user" && Regular::find(id), club = object.type == "alliance";
    if (regular) addProfile(*Regular::find(id), rows);
    if (club) addShelf(id, rows);
    for (StoredObjects::Row& row : rows) {
        if (regular && row.rowSet == "users") update(row, whoHeIs(*Regular::find(id)));
        if (club && isClub(id) && row.rowSet == "alliances") update(row, {{"name", nameOf(id)}});
        if (club && row.rowSet == "members") updateMember(row);
    }
}
