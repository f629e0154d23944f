#pragma once

#include <cstdint>
#include <string_view>
#include <utility>

// Rows and columns of the server's tables that code knows by name: ids have a fixed meaning here, whatever their rows
// say.

// Screens.
namespace Constants::General {
inline constexpr std::string_view LobbyContext = "contextProgressionLobby";
inline constexpr std::string_view GameContext = "contextBingo";
}  // namespace Constants::General

namespace Constants::Currencies {
inline constexpr int32_t ExperienceId = 2;
inline constexpr int32_t MinigameId = 4;
inline constexpr int32_t CommonPowerUpId = 6;
inline constexpr int32_t RarePowerUpId = 7;
inline constexpr int32_t EpicPowerUpId = 8;
inline constexpr int32_t RandomPowerUpId = 9;
inline constexpr int32_t ChestId = 10;
inline constexpr int32_t TournamentPointsId = 11;
inline constexpr int32_t ClubBallId = 13;
inline constexpr int32_t PinkTicketId = 14;
inline constexpr int32_t PuzzlePieceId = 15;
inline constexpr int32_t GuaranteedBingoId = 16;
inline constexpr int32_t GoldenSpinId = 23;
inline constexpr int32_t EventItemId = 25;
inline constexpr int32_t BingoTokenId = 27;
inline constexpr int32_t BingosId = 33;
inline constexpr int32_t EasyRoundId = 47;
inline constexpr int32_t TutorialRoundId = 48;
inline constexpr int32_t PowerupsGeneral = 57;
inline constexpr int32_t DaubHighlighterId = 100;
inline constexpr int32_t MagicInk = 103;
inline constexpr int32_t BonusGiftLimit = 111;
inline constexpr std::string_view TableName = "currencies";
}  // namespace Constants::Currencies

namespace Constants::FeatureUnlocks {
inline constexpr int32_t RoomsId = 3;
inline constexpr int32_t MinigameId = 4;
inline constexpr int32_t PuzzlesId = 5;
inline constexpr int32_t EventsId = 6;
inline constexpr int32_t ClubsId = 7;
inline constexpr int32_t SuperCardBoostId = 8;
inline constexpr int32_t MegaCardBoostId = 9;
inline constexpr int32_t EpicCardBoostId = 10;
inline constexpr int32_t LegendaryCardBoostId = 11;
inline constexpr int32_t DailyRewardId = 12;
inline constexpr int32_t EventBundlesId = 13;
inline constexpr int32_t BingoStreaksId = 14;
inline constexpr int32_t MessagesId = 15;
inline constexpr int32_t WebStoreId = 16;
}  // namespace Constants::FeatureUnlocks

// Those that several places ask for; each of the others has its number where it is read.
namespace Constants::Settings {
inline constexpr int32_t TermsAddress = 6;
inline constexpr int32_t PrivacyAddress = 7;
inline constexpr int32_t ClubBallCost = 40;
inline constexpr int32_t NotificationBonus = 46;
inline constexpr int32_t LetterLifetime = 53;
inline constexpr int32_t DailySpinAlwaysOpen = 118;
inline constexpr int32_t AutoPowerUpsCount = 131;
inline constexpr int32_t AutoPowerUpPinkTickets = 132;
inline constexpr int32_t BingosPerCard = 138;
inline constexpr int32_t ClubInviteLimit = 285;
inline constexpr int32_t ClubInviteInterval = 286;
inline constexpr int32_t LiveOpsUnlockML = 314;
inline constexpr int32_t UsualShopTab = 354;
inline constexpr int32_t FastForwardSpeed = 366;
inline constexpr int32_t EmailOptInReward = 475;
inline constexpr int32_t NoTutorialRoom = 482;
inline constexpr int32_t DaubHighlighterDelayId = 548;
inline constexpr int32_t DaubHighlightColorId = 549;
inline constexpr int32_t ShowMiniGameButtonSettingId = 555;
inline constexpr int32_t AtoBDurationMultiplierId = 556;
inline constexpr int32_t MainQueueNoResponseTimer = 574;
inline constexpr int32_t EmailOptInML = 589;
inline constexpr int32_t FTUERiggedProgression = 591;
inline constexpr int32_t AdInterstitialControlId = 592;
inline constexpr int32_t GameGrading = 600;
inline constexpr int32_t GameGradingItems = 608;
inline constexpr int32_t AllianceSearchCharLimit = 611;
inline constexpr int32_t AdditionalDaubRangePerCard = 622;
inline constexpr int32_t AdditionalDaubUnlockML = 625;
inline constexpr int32_t EventLogoPath = 652;
inline constexpr int32_t DesignerPassGiftingBonus = 654;
inline constexpr int32_t DesignerPassLaunch = 655;
inline constexpr int32_t DoubleTournamentPointsDuration = 656;
inline constexpr int32_t PostGameLevelCollectDuration = 657;
inline constexpr int32_t PostGameCapsuleCollectDuration = 658;
inline constexpr int32_t BingoStreakFireCardPayout = 668;
inline constexpr int32_t FarmingAdPlacement = 669;
inline constexpr int32_t PurchasablePowerups = 671;
inline constexpr int32_t ShowExpiredBonusCodeMessage = 680;
inline constexpr int32_t ShowwMaxUseBonusCodeMessage = 681;
inline constexpr int32_t ShowAlreadyClaimedBonusCodeMessage = 682;
}  // namespace Constants::Settings

namespace Constants::NamingService {
inline constexpr int32_t CanReturnToClassicId = 119;
}  // namespace Constants::NamingService

namespace Constants::CraftingRecipes {
inline constexpr int32_t ProgressionParentStoryId = 262;
}  // namespace Constants::CraftingRecipes

namespace Constants::ItemConversionGroups {
inline constexpr int32_t ChestConversionPostGame = 13;
}  // namespace Constants::ItemConversionGroups

// Columns of the player's personal row.
namespace Constants::PersonalFlags {
inline constexpr std::string_view FourCardLayoutFlag = "fourCardOn";
inline constexpr std::string_view BingoStreakActiveInGame = "bingo_streaks_game_active";
}  // namespace Constants::PersonalFlags

namespace Constants::HelperLogCategories {
inline constexpr std::string_view RollCalls = "roll_calls";
inline constexpr std::string_view Exchanges = "exchanges";
inline constexpr std::string_view Customizations = "customizations";
}  // namespace Constants::HelperLogCategories

// What goes with a request to give something.
namespace Constants::Facebook {
inline constexpr std::string_view GiftRequestType = R"({"type":"gift"})";
}  // namespace Constants::Facebook

// The moods of characters, and the clips of their puppets.
namespace Constants::CharacterAnimation {
inline constexpr std::pair<std::string_view, std::string_view> characterAnimation[] = {
    {"None", "None"},
    {"Idle", "idle"},
    {"Excite", "excite"},
    {"ExciteBasic", "exciteBasic"},
    {"ExciteSpecial", "exciteSpecial"},
    {"Thoughtful", "thoughtful"},
    {"Upset", "upset"},
    {"Greet", "greet"}};
}  // namespace Constants::CharacterAnimation
namespace Constants {
namespace SkeletalAnimation = CharacterAnimation;
}
