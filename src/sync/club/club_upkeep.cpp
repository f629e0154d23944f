#include "sync/club/club_upkeep.hpp"

#include "data/live/live_object.hpp"
#include "data/live/row_set.hpp"
#include "data/types/type_select.hpp"

namespace ClubUpkeep {
namespace {
// Those who have been so since longer than their rank's rule allows. A rule below `least` is none. A device is not told
// everything of everybody.
Members overdue(TabulonObject& club, int64_t now, const char* since, const char* rule, int32_t least) {
    Members found = club["members"]->toList();
    std::erase_if(found, [&](const TabulonRowPtr& member) {
        TypeRowPtr rank = TypeSelect::Select("alliance_ranks", member->getInt("rank"));
        return !rank || !rank->hasColumn(rule) || rank->getInt(rule) < least || !member->nativeData().has(since) ||
               now <= member->getLong(since) + rank->getInt(rule);
    });
    return found;
}
}  // namespace

Members toKick(TabulonObject& club, int64_t now) {
    return overdue(club, now, "last_active", "idle_kick", 1);
}

Members toDemote(TabulonObject& club, int64_t now) {
    return overdue(club, now, "last_active", "idle_demote", 0);
}

Members toPromote(TabulonObject& club, int64_t now) {
    Members found = overdue(club, now, "rank_time", "auto_promote", 1);
    std::erase_if(found,
                  [](auto& member) { return !TypeSelect::Select("alliance_ranks", member->getInt("rank") + 1); });
    return found;
}

int32_t rankToFill(TabulonObject& club) {
    if (club.getInt("regular") == 1) return 0;  // it is led by a regular, who comes back with the next free chair
    int32_t highest = 0;
    for (TypeRow& rank : TypeSelect::Select("alliance_ranks")) {
        int32_t holders = 0, below = 0;
        for (TabulonRow& member : club["members"]) {
            holders += member.getInt("rank") == rank.id();
            below += member.getInt("rank") < rank.id();
        }
        if (holders < rank.getInt("min_count") && below > 0) highest = std::max(highest, rank.id());
    }
    return highest;
}
}  // namespace ClubUpkeep
