#pragma once

#include <cstdint>
#include <string_view>

// What the passes know by its id or its name.

namespace Constants::EnchantedPass {
inline constexpr int32_t MegaLoginRewardId = 21;
inline constexpr int32_t EpicLoginRewardId = 22;
inline constexpr int32_t LegendaryLoginRewardId = 23;
inline constexpr int32_t ShopItemMegaSevenDays = 357;
inline constexpr int32_t ShopItemMegaFourteenDays = 358;
inline constexpr int32_t ShopItemMegaThirtyDays = 359;
inline constexpr int32_t ShopItemEpicSevenDays = 360;
inline constexpr int32_t ShopItemEpicFourteenDays = 361;
inline constexpr int32_t ShopItemEpicThirtyDays = 362;
inline constexpr int32_t ShopItemLegendarySevenDays = 363;
inline constexpr int32_t ShopItemLegendaryFourteenDays = 364;
inline constexpr int32_t ShopItemLegendaryThirtyDays = 365;
}  // namespace Constants::EnchantedPass

namespace Constants::PremiumMilestone {
inline constexpr std::string_view CollectorEditionBought = "collector_edition_bought";
inline constexpr std::string_view TiersCompleted = "tiers_completed";
}  // namespace Constants::PremiumMilestone

namespace Constants::DesignerPass {
inline constexpr int32_t EventSeasonRowId = 1;
inline constexpr int32_t EventSeasonFreeMilestoneId = 265;
inline constexpr int32_t EventSeasonPaidMilestoneId = 266;
inline constexpr int32_t EventSeasonalTournamentTypeId = 30;
inline constexpr int32_t EventGlobalTournamentTypeId = 31;
inline constexpr int32_t EventGlobalTournamentId = 31;
inline constexpr int32_t SeasonsPass = 428;
inline constexpr int32_t SeasonsPassBundle = 429;
inline constexpr int32_t RollCallLocationPurchases = 27;
inline constexpr int32_t RollCallVovudiVevovArea = 28;
inline constexpr std::string_view SeasonRowCurrentPass = "current_pass";
inline constexpr std::string_view SeasonRowHasPass = "has_pass";
inline constexpr std::string_view ShowDesignerPass = "show_pass";
inline constexpr std::string_view ForceDesignerPass = "show_designer_pass_dev";
inline constexpr std::string_view ShopPrefabKeySingle = "modal_designer_pass_shop_single";
inline constexpr std::string_view ShopPrefabKeyBundle = "modal_designer_pass_shop_bundle";
inline constexpr std::string_view EducationPrefabKey = "modal_education_designer_pass";
inline constexpr std::string_view HasBundleKey = "has_bundle_pass";
inline constexpr std::string_view HasPassKey = "has_pass";
inline constexpr std::string_view PassMultiplierColumn = "pass_point_multiplier";
inline constexpr std::string_view BundleMultiplierColumn = "bundle_pass_point_multiplier";
inline constexpr std::string_view AlertKey = "DesignerPass";
}  // namespace Constants::DesignerPass
