#pragma once

#include "data/live/row.hpp"
#include "net/pipeline/server_request.hpp"

// Gifts that come again: the Daily Gift, the lobby's tray, the days of a pass. Each of the player's rows in
// "login_reward_groups_2" is one series, of a type in "login_reward_groups"; a claim opens the time of the next.
namespace LoginRewardGroups {
enum ClaimStatus : int32_t { Sent = 1, UnknownGroup = -1, NotRunning = -2, NotYet = -3 };
ClaimStatus StatusOf(const TabulonRow& row);  // what a claim would answer now; the type's "req_ml" is not asked

// The reply goes to the callback; without one, to all who listen.
ClaimStatus LoginRewardGroupClaim(int32_t rowId, const Map& additionalParameters = {});
ClaimStatus LoginRewardGroupClaim(int32_t rowId, ServerRequest::Callback callback, const Map& additionalParameters);
inline const PerWorld<Event<const ServerRequest&>> onLoginRewardGroupClaimed;
void OnLoginRewardGroupClaimed(const ServerRequest& reply);

// Of a series that was bought by the day: how many of its days have come and are not paid yet. One claim brings them
// all.
int32_t UnclaimedDays(const TabulonRow& row);

TypeRowPtr TypeOf(const TabulonRow& row);
bool Claimable(const TabulonRow& row);
bool Claimable(int32_t rowId);
bool ClaimableAnyOfType(int32_t typeId);             // by the clock alone
TabulonRowPtr WaitingAt(std::string_view location);  // one that can be taken there now, or none
bool IsActive(int32_t typeId);
bool IsActiveAndLocation(int32_t typeId, std::string_view location);
int32_t NextClaimTime(int32_t rowId);
int32_t NextRewardId(int32_t rowId);

bool IsModalOpen();
void SetModalOpen(bool isOpen);
}  // namespace LoginRewardGroups
