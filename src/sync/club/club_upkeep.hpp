#pragma once

#include <vector>

#include "data/live/row.hpp"

class TabulonObject;

// Which members of a club the table "alliance_ranks" wants kicked, demoted or promoted at a moment. Devices look
// whether there are any; the server does it.
namespace ClubUpkeep {
using Members = std::vector<TabulonRowPtr>;

Members toKick(TabulonObject& club, int64_t now);
Members toDemote(TabulonObject& club, int64_t now);
Members toPromote(TabulonObject& club, int64_t now);  // who have held their rank long enough

// The highest rank that has too few members while somebody stands below it; 0 when there is none.
int32_t rankToFill(TabulonObject& club);
}  // namespace ClubUpkeep
