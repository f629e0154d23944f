#pragma once

#include "data/live/row.hpp"
#include "data/ml/tabulon_ml.hpp"

class User;

// How often a player may be shown an advertisement, by the table "ad_placements" and his rows of that name. The game
// offers by these rules, and the practice server pays by them. Days turn at midnight UTC.
namespace AdCaps {
bool isInterstitial(const TypeRow& placement);
TabulonMLPtr requirementOfAll();

int32_t usedToday(const TabulonRow& usage);
bool coolingDown(const TypeRow& placement, const TabulonRow& usage);
bool usedUp(const TypeRow& placement, const TabulonRow& usage);  // for today
bool reachedDailyLimit(User& player);                            // of all placements together
}  // namespace AdCaps
