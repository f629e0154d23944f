#include "features/passes/salon/salon_season.hpp"

#include "common/base/conversions.hpp"
#include "common/game/session.hpp"
#include "common/settings/constants_passes.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"

TabulonRowPtr SalonSeason::row() {
    return Game::Me()->getRowSet("event_seasons")->getOrCreate(Constants::DesignerPass::EventSeasonRowId);
}

int32_t SalonSeason::currentPass() {
    return row()->getInt(Constants::DesignerPass::SeasonRowCurrentPass);
}

std::string SalonSeason::endColumn(int32_t pass) {
    return "pass_" + std::to_string(pass) + "_end_time";
}

int64_t SalonSeason::passEnd() {
    return row()->getLong(endColumn(currentPass()));
}

RewardMilestonesPtr SalonSeason::freeTrack() {
    return RewardMilestones::GetRewardMilestones(Constants::DesignerPass::EventSeasonFreeMilestoneId);
}

RewardMilestonesPtr SalonSeason::paidTrack() {
    return RewardMilestones::GetRewardMilestones(Constants::DesignerPass::EventSeasonPaidMilestoneId);
}

int32_t SalonSeason::pointsOfRound(int32_t cards, int32_t light) {
    using namespace Constants::DesignerPass;
    TypeRowPtr season = TypeSelect::Select("event_seasons", EventSeasonRowId);
    double factor = 1;
    if (row()->getInt(HasBundleKey) >= 1)
        factor = season->getFloat(BundleMultiplierColumn);
    else if (row()->getInt(HasPassKey) >= 1)
        factor = season->getFloat(PassMultiplierColumn);
    return Helpers::ToInt32(factor * cards * light);
}
