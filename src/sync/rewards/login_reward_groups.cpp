#include "sync/rewards/login_reward_groups.hpp"

#include "net/commands/progress/missions.hpp"
#include "sync/detail/reading.hpp"

namespace {
const PerWorld<bool> giftModalOpen;

TabulonRowPtr giftRow(int32_t rowId) {
    return mirrors::myRows("login_reward_groups_2").getOrCreate(rowId);
}
}  // namespace

TypeRowPtr LoginRewardGroups::TypeOf(const TabulonRow& row) {
    return TypeSelect::Select("login_reward_groups", row.getInt("type_id"));
}

LoginRewardGroups::ClaimStatus LoginRewardGroups::StatusOf(const TabulonRow& row) {
    int32_t now = ServerTime::Now(), end = row.getInt("end_time");
    if (!TypeOf(row)) return UnknownGroup;
    if (now < row.getInt("start_time") || (end != -1 && end < now)) return NotRunning;
    return now < row.getInt("next_claim_time") ? NotYet : Sent;
}

int32_t LoginRewardGroups::UnclaimedDays(const TabulonRow& row) {
    constexpr int32_t day = 86400;
    int32_t last = std::min(ServerTime::Now(), row.getInt("end_time") - 1), next = row.getInt("next_claim_time");
    return last < next ? 0 : (last - next) / day + 1;
}

LoginRewardGroups::ClaimStatus LoginRewardGroups::LoginRewardGroupClaim(int32_t rowId,
                                                                        const Map& additionalParameters) {
    return LoginRewardGroupClaim(rowId, OnLoginRewardGroupClaimed, additionalParameters);
}

LoginRewardGroups::ClaimStatus LoginRewardGroups::LoginRewardGroupClaim(int32_t rowId, ServerRequest::Callback callback,
                                                                        const Map& additionalParameters) {
    ClaimStatus status = StatusOf(*giftRow(rowId));
    if (status == Sent) ServerBase::LoginRewardsGroupClaim2(rowId, std::move(callback), {}, additionalParameters);
    return status;
}

void LoginRewardGroups::OnLoginRewardGroupClaimed(const ServerRequest& reply) {
    (*onLoginRewardGroupClaimed)(reply);
}

bool LoginRewardGroups::Claimable(const TabulonRow& row) {
    TypeRowPtr type = TypeOf(row);
    return type && ServerTime::Now() >= row.getInt("next_claim_time") && type->getZML("req_ml")->canAfford();
}

bool LoginRewardGroups::Claimable(int32_t rowId) {
    return Claimable(*giftRow(rowId));
}

bool LoginRewardGroups::ClaimableAnyOfType(int32_t typeId) {
    if (!IsActive(typeId)) return false;
    for (TabulonRow& row : &mirrors::myRows("login_reward_groups_2"))
        if (row.getInt("type_id") == typeId && ServerTime::Now() >= row.getInt("next_claim_time")) return true;
    return false;
}

TabulonRowPtr LoginRewardGroups::WaitingAt(std::string_view location) {
    for (TabulonRow& row : &mirrors::myRows("login_reward_groups_2"))
        if (IsActiveAndLocation(row.getInt("type_id"), location) && Claimable(row)) return row.shared_from_this();
    return nullptr;
}

bool LoginRewardGroups::IsActive(int32_t typeId) {
    TypeRowPtr type = TypeSelect::Select("login_reward_groups", typeId);
    int32_t now = ServerTime::Now();
    return type && type->getInt("start_time") <= now &&
           (type->getInt("end_time") == -1 || type->getInt("end_time") > now);
}

bool LoginRewardGroups::IsActiveAndLocation(int32_t typeId, std::string_view location) {
    return IsActive(typeId) &&
           mirrors::optionalText(*TypeSelect::Select("login_reward_groups", typeId), "location").view() == location;
}

int32_t LoginRewardGroups::NextClaimTime(int32_t rowId) {
    return giftRow(rowId)->getInt("next_claim_time");
}

int32_t LoginRewardGroups::NextRewardId(int32_t rowId) {
    return giftRow(rowId)->getInt("next_claim_id");
}

bool LoginRewardGroups::IsModalOpen() {
    return *giftModalOpen;
}

void LoginRewardGroups::SetModalOpen(bool isOpen) {
    *giftModalOpen = isOpen;
}
