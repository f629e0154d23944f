#pragma once

#include <string_view>

// The counters behind the little badges that tell what waits for the player. Tables name them by the same words.
namespace Constants::Alerts {
inline constexpr std::string_view AlertMessages = "AlertMessages";
inline constexpr std::string_view AlertTournaments = "AlertTournaments";
inline constexpr std::string_view AlertNews = "AlertNews";
inline constexpr std::string_view AlertMissions = "AlertMissions";
inline constexpr std::string_view AlertFacebookGifts = "AlertFacebookGifts";
inline constexpr std::string_view AlertPuzzle = "AlertPuzzle";
inline constexpr std::string_view AlertPuzzleGroups = "AlertPuzzleGroups";
inline constexpr std::string_view AlertMinigames = "AlertMinigames";
inline constexpr std::string_view AlertMinigamesLimited = "AlertMinigamesLimited";
inline constexpr std::string_view AlertFriends = "AlertFriends";
inline constexpr std::string_view AlertClubBalls = "AlertClubBalls";
inline constexpr std::string_view AlertClubDaubs = "AlertClubDaubs";
inline constexpr std::string_view AlertWheelSpins = "AlertWheelSpins";
inline constexpr std::string_view AlertAdPlacement = "AlertAdPlacement";
inline constexpr std::string_view AlertLoginRewardGroup = "AlertLoginRewardGroup";
inline constexpr std::string_view AlertMilestones = "AlertMilestones";
inline constexpr std::string_view AlertPrestige = "AlertPrestige";
inline constexpr std::string_view AlertDesignerPass = "AlertDesignerPass";
inline constexpr std::string_view AlertCrafting = "AlertCrafting";
inline constexpr std::string_view AlertCraftAvailable = "AlertCraftAvailable";
inline constexpr std::string_view AlertVovudiVevov = "AlertVovudiVevov";
inline constexpr std::string_view AlertList = "AlertList";
inline constexpr std::string_view AlertFacebookGiftsReady = "AlertFacebookGiftsReady";
inline constexpr std::string_view AlertReferrals = "AlertReferrals";
inline constexpr std::string_view AlertSupport = "AlertSupport";
}  // namespace Constants::Alerts
