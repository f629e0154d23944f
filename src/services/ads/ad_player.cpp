#include "services/ads/ad_player.hpp"

#include "base/life/world.hpp"

namespace {
PerWorld<int> pauseCount;
}  // namespace

void AdPlayer::PauseSet() {
    ++*pauseCount;
}
void AdPlayer::PauseRemove() {
    --*pauseCount;
}
bool AdPlayer::Paused() {
    return *pauseCount > 0;
}
