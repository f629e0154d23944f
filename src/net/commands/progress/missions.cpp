#include "net/commands/progress/missions.hpp"

#include "base/text/strings.hpp"
#include "common/game/session.hpp"
#include "common/rules/item_conversions.hpp"
#include "common/settings/config.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "engine/services/people/gaming.hpp"

void ServerBase::MissionsClaim(int32_t missionType, Callback callback, const Map& additionalParameters) {
    syncRequest("MissionsClaim", addParameters(additionalParameters, {{"missionType", missionType}}),
                std::move(callback));
}
void ServerBase::MissionExchange(int32_t missionId, Callback callback, const Map& additionalParameters) {
    syncRequest("MissionsExchange", addParameters(additionalParameters, {{"missionId", missionId}}),
                std::move(callback));
}
void ServerBase::MissionsDevSetProgressFull(int32_t missionType, Callback callback) {
    User* me = Game::Me();
    if (!me || !me->isDev() || me->getInt("dev_bingo_pass") == 0) return;
    syncRequest("MissionsDevSetProgressFull", parameters({{"missionType", missionType}}), std::move(callback));
}

namespace {
// By the name that the store's game network has for it.
void tellGameNetwork(int32_t achievementId) {
    DistributionPlatform store = Config::DistributionPlatform();
    const char* column = store == DistributionPlatform::GooglePlay      ? "gpgs_id"
                         : store == DistributionPlatform::AppleAppStore ? "appstore_id"
                                                                        : nullptr;
    TypeRowPtr achievement = TypeSelect::Select("achievements", achievementId);
    if (!column || !achievement || !achievement->hasColumn(column)) return;
    Text name = achievement->getString(column);
    if (!name.empty()) GamingService::reportAchievement(name, 100);
}
}  // namespace

void ServerBase::AchievementsClaim(int32_t achievementId, Callback callback) {
    tellGameNetwork(achievementId);
    send(Way::InPassing, "AchievementsClaim", parameters({{"typeId", achievementId}}), std::move(callback));
}

void ServerBase::LoginRewardsGroupClaim2(int32_t rowId, Callback afterProcess, Callback beforeProcess,
                                         const Map& additionalParameters) {
    syncRequest("LoginRewardsGroupClaim2", addParameters(additionalParameters, {{"row_id", rowId}}),
                std::move(afterProcess), std::move(beforeProcess));
}

void ServerBase::RewardMilestonesClaim(const std::vector<int32_t>& rewardMilestoneTypes, int32_t target,
                                       Callback callback, const Map& additionalParameters) {
    std::vector<Text> types;
    for (int32_t type : rewardMilestoneTypes) types.push_back(toParameter(type));
    syncRequest("RewardMilestonesClaim",
                addParameters(additionalParameters,
                              {{"rewardMilestoneType", Strings::join(types, ", ")}, {"claimTarget", target}}),
                std::move(callback));
}

void ServerBase::SeasonRewardsClaim(Callback callback) {
    syncRequest("SeasonRewardsClaim", Helpers::ServerAdditionalParameters(true), std::move(callback));
}

void Server::MissionToastSeen(int32_t missionType, Callback callback, const Map& additionalParameters) {
    syncRequest("MissionsToastSeen", addParameters(additionalParameters, {{"missionType", missionType}}),
                std::move(callback));
}
