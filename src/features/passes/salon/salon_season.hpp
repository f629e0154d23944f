#pragma once

#include "features/passes/track/reward_milestones.hpp"

// Where the player stands in the Salon Pass, for the game and for the practice server alike. Its passes are numbered;
// his row names the one that he plays, and keeps when each of them ends.
namespace SalonSeason {
TabulonRowPtr row();
int32_t currentPass();  // 0 before his first
std::string endColumn(int32_t pass);
int64_t passEnd();

RewardMilestonesPtr freeTrack();
RewardMilestonesPtr paidTrack();  // its progress is his points

int32_t pointsOfRound(int32_t cards, int32_t light);  // with what his pass adds
}  // namespace SalonSeason
