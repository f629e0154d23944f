#include "engine/platform/profile.hpp"
#include "engine/services/scripted_outside.hpp"
#include "net/commands/account/consent.hpp"
#include "net/commands/account/editor.hpp"
#include "net/commands/account/profile.hpp"
#include "net/commands/account/session.hpp"
#include "net/commands/command_link.hpp"
#include "net/commands/connection.hpp"
#include "net/commands/live/contests.hpp"
#include "net/commands/live/operations.hpp"
#include "net/commands/live/schedule.hpp"
#include "net/commands/progress/missions.hpp"
#include "net/commands/progress/things.hpp"
#include "net/commands/progress/tutorials.hpp"
#include "net/commands/round/games.hpp"
#include "net/commands/round/round.hpp"
#include "net/commands/shop/ads.hpp"
#include "net/commands/shop/market.hpp"
#include "net/commands/shop/purchases.hpp"
#include "net/commands/social/clubs.hpp"
#include "net/commands/social/friends.hpp"
#include "net/commands/social/messages.hpp"
#include "net/diagnostics/big_data.hpp"
#include "tests/net/server_test.hpp"

using namespace Server;
using testing::HasSubstr;

namespace {
const BingoProgress progress{1, 2, {}, 3, 4, 5, 6, 7, 8, 9, 10, true, 11, true, true};
const BingoResult result{1, 2, 3, 4, {3, 1}, 5, 6, 7, 8, {}, 9, 10, 11, 12, 13, 14, 15, 16};

const TypeRow& item() {
    return *TypeSelect::Select("shop_items", 11);
}
TabulonRowPtr coins(int32_t id) {
    TabulonRowPtr row = (*Game::Me())["currencies"]->getOrCreate(id);
    row->set("id", id);
    return row;
}

struct Case {
    void (*send)();
    std::string expected;
};
// Each command: how it travels, its name for the server, and its parameters in order.
const Case cases[] = {
    // Sign-in, data and diagnostics.
    {[] { GetMe({}, true); }, "alone GetMe"},
    {[] {
         TypesGetCachable({{"shop_items", "f00"}, {"settings", Value()}});
     },
     "batched TypesGetCachable shop_items_hash=f00 settings_hash="},
    {[] { TypesRequest("a", 11); }, "batched TypesRequest table=a typeId=11"},
    {[] { FetchObject("a", "b"); }, "sync FetchObject id=a type=b"},
    {[] { TabulonBank("a"); }, "sync TabulonBank bank=a"},
    {[] { LogSession(1.5f); },
     "batched LogSession distro=Dev lang=en b=1 latency=1.5 notif=0 source= device=Desktop operatingSystem=Linux "
     "version=1.71.1 country=US"},
    {[] { LogRunParameters("a"); }, "at once alone LogRunParameters runParameters=a device=Dev"},
    {[] { LogAdvertisingId("a"); }, "batched LogAdvertisingId adId=a"},
    {[] { LogVendorId("a"); }, "batched LogVendorId vendor_id=a"},
    {[] { InstallAttributionMap("a"); }, "sync InstallAttributionMap attributionId=a"},
    {[] { LangSet("a"); }, "batched LangSet lang=a"},
    {[] { LocalizationTranslations("a", "b"); }, "sync LocalizationTranslations language=a hash=b"},
    {[] { CloudSave(); }, "not sent"},
    {[] { CloudLoad({}); }, "batched CloudLoad sequence=0"},
    {[] { ClearCache("a"); }, "sync ClearCache version=a"},
    {[] { EmptyRequest(); }, "sync EmptyRequest"},
    {[] { Null(); }, "sync Null"},
    {[] { ErrorLog("a", 11); }, "sync ErrorLog command=a value=11 details=…"},
    {[] { ChatKeyReset(); }, "sync ChatKeyReset"},
    {[] { AssetBundlesInvoked(11); }, "sync AssetBundlesInvoked assetBundleInvocationType=11"},
    {[] { AssetBundlesInvokerExpired(); }, "sync AssetBundlesInvokerExpired"},
    {[] { ContentAlarm(11); }, "sync ContentAlarm contentAlarmType=11"},
    {[] {
         BucketTestingUpdate({"a", "b"});
     },
     "sync BucketTestingUpdate data=a,b"},
    {[] { SegmentationsGroupsUpdate("a", "b"); }, "sync SegmentationsGroupUpdate segmentId=b segmentGroupId=a"},
    {[] { TermsAccept(); }, "sync TermsAccept"},
    {[] { TermsPrompted(); }, "sync TermsPrompted"},
    {[] { TermsOptOut(); }, "sync TermsOptOut"},
    {[] { DeleteAccount(); }, "sync DeleteAccount"},
    {[] { AnalyticsPermission(true); }, "sync AnalyticsPermission optedOut=1"},
    // Profile, settings, notifications, support and editor tools.
    {[] { SettingPersonal("a", "b"); }, "sync SettingPersonal flag=a value=b"},
    {[] { SettingUser("a", "b"); }, "sync SettingUser flag=a value=b"},
    {[] { SetName("a", 11); }, "sync SetName name=a method=11"},
    {[] { CheckNameValidity("a"); }, "sync CheckNameValidity name=a"},
    {[] { SetImage("a", 11); }, "sync SetImage url=a method=11"},
    {[] { SetContactInfo("a", "b", "c", 11); },
     "sync SetContactInfo email=a first_name=b last_name=c language=en method=11"},
    {[] { AvatarUpload("PNG"); }, "upload AvatarUpload avatar=PNG"},
    {[] { NotifOptStatus(11); }, "sync NotifOptStatus optStatus=11"},
    {[] { NotifToggle(true); }, "batched NotifToggle disable=1"},
    {[] {
         NotifSchedule(11, 12, Map{{"a", 1}});
     },
     "at once NotifSchedule notifTypeId=11 sendTime=12 params={\"a\":1}"},
    {[] { NotifUnschedule("a"); }, "at once NotifUnschedule notifId=a"},
    {[] { IOSNotifBonus(); }, "sync IOSNotifBonus"},
    {[] { IOSNotifViewed(); }, "sync IOSNotifViewed"},
    {[] { ToastsSet(11); }, "sync ToastsSet auto=11"},
    {[] { OptInConfirmation("a"); }, "sync OptInConfirmation email=a"},
    {[] { OptInEmail(); }, "sync OptInEmail"},
    {[] { OptInReward(); }, "sync OptInReward"},
    {[] { EmailGameLink("a"); }, "sync EmailGameLink email=a"},
    {[] { RatingStateUpdate(11, 12); }, "sync RatingStateUpdate state=11 rating=12"},
    {[] { SupportSendEmail("a", "b", "c", "d"); },
     "sync SupportSendEmail title=a type=b message=c replyEmail=d name=Zoe platform=Editor device=Desktop "
     "version=1.71.1"},
    {[] { SupportDeskTicketCreate("a", "b", "c", "d", 11); },
     "sync SupportDeskTicketCreate supportCategoryTypeId=a subject=b message=c replyEmail=d name=Zoe platform=Dev "
     "device=Desktop version=1.71.1 operatingSystem=Linux reportedId=11"},
    {[] { EditorLocalizeDialog("a", "b"); }, "editor EditorLocalizeDialog localized_key=a localized_text=b"},
    {[] { EditorLocalizationsAdd({"a"}, {"b"}); }, "editor EditorLocalizationsAdd keys=[\"a\"] texts=[\"b\"]"},
    {[] {
         EditorLocalizationsRefresh({"a", "b"});
     },
     "editor EditorLocalizationsRefresh keys=[\"a\",\"b\"]"},
    {[] { EditorPrefabsAdd("a", "b"); }, "editor EditorPrefabsAdd key=a path=b"},
    // Store, purchases, currencies, market and ads.
    {[] {
         IAPInitiate(11, {{"a", 1}});
     },
     "sync IAPInitiate typeId=11 params={\"a\":1}"},
    {[] { IAPAbort(11, 12); }, "alone IAPAbort typeId=11 logId=12"},
    {[] { IAPProcess2("a", 11, 12); }, "alone IAPProcess2 payload=a logId=12 typeId=11 distro=Dev"},
    {[] { IAPRestore("a", 11); }, "sync IAPRestore payload=a typeId=11 distro=Dev logOnly=0"},
    {[] { IAPRestoreNative("a", 11); }, "sync IAPRestoreNative payload=a typeId=11 distro=Dev logOnly=0"},
    {[] { IAPShopBuy(11); }, "sync ShopIAPRedeem shopId=11"},
    {[] { ShopBuy(11, {}, false); }, "sync ShopBuy id=11"},
    {[] { ChanceDropsPull(11, {}, false); }, "sync ChanceDropsPull chanceDropGroup=11"},
    {[] { SalePackagesGet(); }, "sync SalePackagesGet"},
    {[] { SalePackagesRecover(); }, "sync SalePackagesRecover"},
    {[] { SalePackagesBuy(11); }, "sync SalePackagesBuy salePackageId=11"},
    {[] { SalePackagesClaim(11); }, "alone SalePackagesClaim salePackageId=11"},
    {[] { SalePackagesOpen(true); }, "sync SalePackagesOpen afterGame=1"},
    {[] { CurrencySync(); }, "sync CurrencySync"},
    {[] {
         CurrencyTopUp({{4, 100}, {11, 5}});
     },
     "sync CurrencyTopUp map={\"4\":\"100\",\"11\":\"5\"}"},
    {[] { VipLevelUp(); }, "sync VipLevelUp"},
    {[] { ClaimMobileBonus(); }, "sync ClaimMobileBonus"},
    {[] { BonusCode("a"); }, "alone BonusCode code=a"},
    {[] { CommodityMarketGet(); }, "sync CommodityMarketGet"},
    {[] { CommodityMarketGetFor(11); }, "sync CommodityMarketGetFor commodityMarketType=11"},
    {[] {
         CommodityMarketListRow(11, 12, {coins(17), coins(18)});
     },
     "sync CommodityMarketListRow price=12 commodityMarketType=11 rowKeys=17,18"},
    {[] { CommodityMarketListAmount(11, 12, 13); },
     "sync CommodityMarketListAmount price=12 commodityMarketType=11 amount=13"},
    {[] { CommodityMarketListings(); }, "sync CommodityMarketListings"},
    {[] { CommodityMarketDelist(11, 12); }, "sync CommodityMarketDelist marketId=11 amount=12"},
    {[] { CommodityMarketBuy(11, 12, 13); }, "sync CommodityMarketBuy typeId=11 amount=12 price=13"},
    {[] { VideoAdsViewLog("a"); }, "batched VideoAdsViewLog provider=a distro=Dev"},
    {[] {
         VideoAdsRevenuePaid({{"a", "b"}});
     },
     "batched VideoAdsRevenuePaid a=b"},
    {[] { VideoAdsWatched(11); }, "alone VideoAdsWatched placementId=11"},
    {[] { VideoAdsReward(11); }, "sync VideoAdsReward placementId=11"},
    {[] { VideoAdsPlayed(11); }, "sync VideoAdsPlayed placementId=11"},
    {[] { VideoAdsPermission(true); }, "sync VideoAdsPermission optedOut=1"},
    // Live operations, scheduler, news, events, tournaments and leaderboards.
    {[] { RollCall(11); }, "sync RollCall rollCall=11"},
    {[] { SchedulerSync(11, 12); }, "sync SchedulerSync hindsight=11 foresight=12"},
    {[] { SchedulerSetFlag(11, "a", 12); }, "sync SchedulerSetFlag schedulerId=11 flag=a value=12"},
    {[] { SchedulerGetNextEvent(11); }, "sync SchedulerGetNextEvent thread=11"},
    {[] { NewsPayout(11); }, "sync NewsPayout scheduler_id=11"},
    {[] { NewsOpen(); }, "sync NewsOpen"},
    {[] { NewsSeen(11); }, "sync NewsSeen newsSeenId=11"},
    {[] { SetSeenNewsItem(11); }, "sync NewsSeen newsSeenId=11"},
    {[] { EventsSync(); }, "sync EventsSync"},
    {[] { EventsSingleUpdate(11); }, "sync EventsSingleUpdate eventID=11"},
    {[] { EventsAllianceContributions(); }, "sync EventsAllianceContributions"},
    {[] { EventsJoin(11); }, "sync EventsJoin eventId=11"},
    {[] { EventsScoreUpdate(11); }, "sync EventsScoreUpdate eventId=11"},
    {[] { EventsLeaders(11, {}, 12, 13, true, false); },
     "sync EventsLeaders friendsOnly=0 sendObjects=1 eventId=11 offset=12 amount=13"},
    {[] { EventsAnimatedLeaderboard(11, 1.5f); }, "sync EventsAnimatedLeaderboard eventType=11 pointsEarned=1.5"},
    {[] { EventLeadersByType(11, {}, 12, 13, true, false); },
     "sync EventLeaders friendsOnly=0 sendObjects=1 eventId=11 byType=1 offset=12 amount=13"},
    {[] { EventsScoreBoard(11); }, "sync EventsScoreBoard eventType=11"},
    {[] { EventsGetRank(); }, "sync EventsGetRank"},
    {[] { EventsTierInfo(11, true); }, "sync EventsTierInfo idIsType=0 eventId=11 includeFriendData=1"},
    {[] { EventTierInfoByType(11, true); }, "sync EventTierInfo idIsType=1 eventId=11 includeFriendData=1"},
    {[] { SumGlobalEventDelta(11); }, "sync SumGlobalEventDelta eventType=11"},
    {[] { RoomTournamentInfo(11); }, "sync RoomTournamentInfo event_type=11"},
    {[] { TournamentsLeaders(); }, "sync TournamentsLeaders"},
    {[] { TournamentsSync(); }, "sync TournamentsSync"},
    {[] { TournamentsInfo(11, 12, true, false, true, 13); },
     "sync TournamentsInfo tournament_id=11 typeId=12 getFriends=1 getGlobalLeaders=0 getPromotions=1 limit=13"},
    {[] { TournamentsJoin(11); }, "sync TournamentsJoin tournament_id=11"},
    {[] { TournamentsLeave(11, 12); }, "sync TournamentsLeave tournament_id=11 object_id=12"},
    {[] { LeaderboardsFriends(11); }, "sync LeaderboardsFriends boardType=11"},
    {[] { LeaderboardsWindow(11, 12, 13); }, "sync LeaderboardsWindow boardType=11 limit=12 windowSize=13"},
    {[] { PELeaderboardsTop(11, 12, {}, true); }, "sync PELeaderboardsTop boardType=11 limit=12 sendObjectRecords=1"},
    // Missions, achievements, reward tracks, collections, crafting and tutorials.
    {[] { MissionsSync(); }, "sync MissionsSync"},
    {[] { MissionCleanUp(); }, "sync MissionsCleanUp"},
    {[] { MissionsUnlock(11, 12); }, "sync MissionsUnlock missionId=11 startTime=12"},
    {[] { MissionsClaim(11); }, "sync MissionsClaim missionType=11"},
    {[] { MissionExchange(11); }, "sync MissionsExchange missionId=11"},
    {[] { MissionsDevSetProgressFull(11); }, "sync MissionsDevSetProgressFull missionType=11"},
    {[] { AchievementsToasted(11); }, "sync AchievementsToasted typeId=11"},
    {[] { AchievementsClaim(11); }, "sync AchievementsClaim typeId=11"},
    {[] { LoginRewardsGroupClaim2(11); }, "sync LoginRewardsGroupClaim2 row_id=11"},
    {[] { LoginRewardsGroupSync(); }, "sync LoginRewardsGroupSync"},
    {[] { DailyLoginBonusClaim(); }, "sync DailyLoginBonusClaim"},
    {[] { PlayerMilestone(); }, "sync PlayerMilestone"},
    {[] {
         RewardMilestonesClaim({3, 5}, 11);
     },
     "sync RewardMilestonesClaim rewardMilestoneType=3, 5 claimTarget=11"},
    {[] { PayoutsMilestonesClaim(11, 12); }, "sync PayoutsMilestonesClaim payoutMilestonesId=11 claimTarget=12"},
    {[] { SeasonRewardsClaim({}); }, "sync SeasonRewardsClaim item_conversions_auto=1"},
    {[] { PayoutsTimedClaim(11); }, "sync PayoutsTimedClaim payoutTimedId=11"},
    {[] { ItemConversionsRunGroup(11, {}, true, false); },
     "sync ItemConversionsRunGroup conversionGroupId=11 groupInfo=1 mergePayouts=0"},
    {[] { ConvertItems(11); }, "sync ConvertItems conversionId=11"},
    {[] { PlayerConversionClaim(11); }, "sync PlayerConversionClaim conversionId=11"},
    {[] { CollectionsConvert(11); }, "sync CollectionsConvert collectionConversionType=11"},
    {[] { CollectionsItemScrap(11); }, "sync CollectionsItemScrap eventType=11"},
    {[] { CollectionsGroupClaim(11); }, "sync CollectionsGroupClaim collectionGroupType=11"},
    {[] { CollectionsComplete(11); }, "sync CollectionsComplete collectionType=11"},
    {[] { CraftingRecipe(11, {}, true); }, "sync CraftingRecipe craftingRecipeId=11 craftAll=1"},
    {[] { CustomizationEquip(11, 12); }, "sync CustomizationEquip customizationId=11 customizationSlotId=12"},
    {[] { CustomizationUnlock(11); }, "sync CustomizationUnlock customizationId=11"},
    {[] { CustomizationSetValue(11, "a", "b"); }, "sync CustomizationSetValue customizationId=11 key=a value=b"},
    {[] { ExchangesComplete(11, 12, true); },
     "sync ExchangesComplete exchangesTypeId=11 exchangeTypeId=12 exchangeAllAvailable=1"},
    {[] { WorkersBegin(WorkersReference::Specific, 11, "a"); },
     "sync WorkersBegin reference=Specific whichId=11 targetRowKey=a"},
    {[] { WorkersComplete(11); }, "sync WorkersComplete workerId=11"},
    {[] { AppointmentsSet(11, 12); }, "sync AppointmentsSet typeId=11 custom_duration=12"},
    {[] { AppointmentsComplete(11); }, "sync AppointmentsComplete appointmentId=11"},
    {[] { AppointmentsUpgrade(11); }, "sync AppointmentsUpgrade appointmentId=11"},
    {[] { AppointmentsCancel(11); }, "sync AppointmentsCancel appointmentId=11"},
    {[] { TutorialSeen2("a", "b"); }, "sync TutorialSeen2 tutorial=a key=b"},
    {[] { TutorialStep("a", 11, 12); }, "at once alone TutorialStep tutorial=a step=11 variant=12"},
    {[] { TutorialStart("a", "b"); }, "at once alone TutorialStart tutorial=a key=b"},
    {[] { TutorialSetFlag("a", "b", "c"); }, "at once alone TutorialSetFlag tutorialKey=a flag=b value=c"},
    {[] { FeatureUnlocksSetFeatureUnlocked("a"); }, "sync FeatureUnlocksSetFeatureUnlocked featureUnlockId=a"},
    // Clubs.
    {[] { AlliancesCreate("a", 11, "b", "c", 12, 13, {}, false); },
     "sync AlliancesCreate name=a joinRules=11 news=b description=c avatarId=12 minLevel=13"},
    {[] { AlliancesSearch("a"); }, "sync AlliancesSearch query=a"},
    {[] { AlliancesQuickView("a"); }, "sync AlliancesQuickView allianceId=a"},
    {[] { AlliancesJoin(11, "a"); }, "sync AlliancesJoin allianceId=11 passcode=a"},
    {[] { AlliancesLeave(); }, "sync AlliancesLeave"},
    {[] { AlliancesSync(); }, "sync AlliancesSync"},
    {[] { AlliancesCheckUpdate(); }, "sync AlliancesCheckUpdate"},
    {[] { AlliancesSeenNews(); }, "sync AlliancesSeenNews"},
    {[] { AlliancesInvite(*Game::Me()); }, "sync AlliancesInvite whoId=42"},
    {[] { AlliancesInviteAccept(11); }, "sync AlliancesInviteAccept messageId=11"},
    {[] { AlliancesInviteCancel(11); }, "sync AlliancesInviteCancel userid=11"},
    {[] { AlliancesGlobalInvite(); }, "sync AlliancesGlobalInvite"},
    {[] { AlliancesGlobalInviteAccept(11); }, "sync AlliancesGlobalInviteAccept allianceId=11"},
    {[] { AlliancesInviteToggle(11); }, "sync AlliancesInviteToggle toggle=11"},
    {[] { AlliancesRecruitUserSearch("a", 11); }, "sync AlliancesRecruitUserSearch query=a results=11"},
    {[] { AlliancesAvatarUpload("PNG"); }, "upload AlliancesAvatarUpload avatar=PNG"},
    {[] { AlliancesAvatarSet(11); }, "sync AlliancesAvatarSet allianceAvatarType=11"},
    {[] { AlliancesUpdateInfo("a", "b", "c", 11); },
     "sync AlliancesUpdateInfo name=a description=b descriptionPrivate=c joinRules=11"},
    {[] { AlliancesUpdateMinLevel(11); }, "sync AlliancesUpdateMinLevel minLevel=11"},
    {[] { AlliancesPasscodeReset(); }, "sync AlliancesPasscodeReset"},
    {[] { AlliancesKick(11); }, "sync AlliancesKick userid=11"},
    {[] { AlliancesSetRank(11, 12); }, "sync AlliancesSetRank userid=11 allianceRank=12"},
    {[] {
         AlliancesKickAuto({"a", "b"});
     },
     "sync AlliancesKickAuto userIds=[\"a\",\"b\"]"},
    {[] { AlliancesFillMinRanks(); }, "sync AlliancesFillMinRanks"},
    {[] { AlliancesTimedAutoPromote(); }, "sync AlliancesTimedAutoPromote"},
    {[] { AlliancesIdleDemote(); }, "sync AlliancesIdleDemote"},
    // Friends, messages, gifts and referrals.
    {[] { FriendsListSync(); }, "sync FriendsListSync"},
    {[] { FriendsListAsk("a"); }, "sync FriendsListAsk userId=a"},
    {[] { FriendsListReply("a", 11); }, "sync FriendsListReply userId=a acceptValue=11"},
    {[] { FriendsListCancelRequest("a"); }, "sync FriendsListCancelRequest userId=a"},
    {[] { FriendsListUnfriend("a"); }, "sync FriendsListUnfriend userId=a"},
    {[] { FriendsListBlock("a"); }, "sync FriendsListBlock2 userId=a"},
    {[] { FriendsListUnblock("a"); }, "sync FriendsListUnblock2 userId=a"},
    {[] { UserSearch("a", 11); }, "sync UserSearch query=a results=11"},
    {[] { UserReport("a", "b", "c"); }, "sync UserReport otherUser=a gameName=b messageReason=c"},
    {[] { GetPlayerCard("a", 11, {}, true); }, "sync GetPlayerCard userId=a isFacebook=11"},
    {[] { MessagesSync({}, 11, true); }, "sync MessagesSync afterTime=11 sendProfiles=1"},
    {[] { MessagesRead(11, {}, "a"); }, "sync MessagesRead folderId=11 senderId=a"},
    {[] { MessagesDelete(11); }, "sync MessagesDelete messageId=11"},
    {[] { MessagesOpenAttachment(11); }, "sync MessagesOpenAttachment messageId=11"},
    {[] { MessagesCompose("a", "b", 11); }, "sync MessagesCompose userId=a message=b replyTo=11"},
    {[] { MessageReport(11, "a", "b"); }, "sync MessageReport messageId=11 gameName=a messageReason=b"},
    {[] { MessageSetSenderRules(11, 12); }, "sync MessagesSetSenderRules messageFolderId=11 newSenderRules=12"},
    {[] { FacebookGiftsSync(); }, "sync FacebookGiftsSync"},
    {[] { FacebookGiftsExclude(); }, "sync FacebookGiftsSync"},
    {[] {
         FacebookGiftsSent({"a", "b"});
     },
     "sync FacebookGiftsSent who=a,b"},
    {[] { FacebookGiftsAccept("a"); }, "alone FacebookGiftsAccept requestId=a"},
    {[] { GiftingSendAmount(11, 12, 13, {}, "a"); },
     "sync GiftingSendAmount giftingType=11 recipient=12 amount=13 rowKey=a"},
    {[] {
         GiftingSendRow(11, 12, {"a", "b"});
     },
     "sync GiftingSendRow giftingType=11 recipient=12 rowKeys=[\"a\",\"b\"]"},
    {[] {
         TelegramSend(11, 12, {Game::Me(), Game::Me()}, "a");
     },
     "sync TelegramSend telegramType=11 telegramCardType=12 who=[\"42\",\"42\"] message=a"},
    {[] { TelegramOpen(11); }, "sync TelegramOpen telegramId=11"},
    {[] { TelegramGiveaway(11); }, "sync TelegramGiveaway telegramId=11"},
    {[] { TelegramFreebie(11); }, "sync TelegramFreebie freebieType=11"},
    {[] { ReferralScan(); }, "sync ReferralScan"},
    {[] { ReferralSet(11); }, "sync ReferralSet who=11"},
    {[] { ReferralsCreateLink(); }, "sync ReferralsCreateLink"},
    {[] { ReferralsNames(); }, "sync ReferralsNames"},
    {[] { ReferralsAttribution("a"); },
     "sync ReferralsAttribution userid=a model=Desktop name=Desktop type=Desktop os=Linux"},
    {[] { ReferralsRewardReached(11); }, "sync ReferralsRewardReached referralRewardType=11"},
    {[] { ReferralsRewardClaim(11, 12); }, "sync ReferralsRewardClaim referredUserId=11 referralRewardType=12"},
    {[] { AttributionReferralCheck(); }, "sync AttributionReferralCheck"},
    // The round.
    {[] { BingoGameBegin(11, 12); }, "sync BingoGameBegin cardAmount=11 bingoRoom=12"},
    {[] { BingoGameEnd(result); },
     "alone BingoGameEnd numChests=1 numXp=2 bonusGames=3 numBingos=4 bingosPerCard=[3,1] puzzleCount=5 "
     "doublePayout=6 "
     "cardAmount=7 distro=Dev clubBalls=8 itemsCollected=[] itemsGeneratedTotal=9 autoPowerupCount=10 bingoRoom=11 "
     "daubsMissed=12 xpBeforeMods=13 daubs=14 blackouts=15 ballsCalled=16"},
    {[] { BingoGameDataLog(progress); },
     "alone BingoGameDataLog activeGame=1 bingosCalled=2 cardItems={} puzzlePiecesFound=3 tournamentPoints=4 "
     "clubBalls=5 chests=6 miniGame=7 clubPoints=8 ballsCalled=9 daubs=10 glasses=1 "
     "blackouts=11 doublePoints=1 doublePayout=1"},
    {[] { BingoGameQuit(); }, "sync BingoGameQuit"},
    {[] { BingoGameReimburse(); }, "sync BingoGameReimburse"},
    {[] { BingoGameAdditionalDaubs(11, 12); }, "sync BingoGameAdditionalDaubs bingoRoomTypeId=11 costFuncValue=12"},
    {[] { BingoGuarantee(); }, "sync BingoGuarantee"},
    {[] { BingoEasyMode(); }, "sync BingoEasyMode"},
    {[] { BingoAutoPlayToggle(true); }, "sync BingoAutoPlayToggle setAutoPlay=1"},
    {[] { BingoSetFastForwardSetting(true); }, "sync BingoSetFastForwardSetting fast_forward=1"},
    {[] { PowerUpsUse(11, 12, 13, 14); },
     "sync PowerUpsUse powerupTypeId=11 isAuto=12 bingoRoomType=13 useInGameCost=14"},
    {[] { PowerUpsAutoSet(11); }, "sync PowerUpsAutoSet auto=11"},
    {[] { PowerUpsConvert(); }, "sync PowerUpsConvert"},
    {[] { BingoChestCollect(); }, "sync BingoChestCollect"},
    {[] { BingoStreaksStart(11); }, "sync BingoStreaksStart schedulerId=11"},
    {[] { BingoStreaksEnd(11); }, "sync BingoStreaksEnd schedulerId=11"},
    {[] { BingoStreaksConfirm(); }, "sync BingoStreaksConfirm"},
    {[] { BingoStreaksSeen(); }, "sync BingoStreaksSeen"},
    {[] { BingoStreaksMaxSeen(); }, "sync BingoStreaksMaxSeen"},
    {[] { BingoStreaksEducationSeen(); }, "sync BingoStreaksEducationSeen"},
    {[] { LevelUp(); }, "sync LevelUp"},
    {[] {
         LevelUp2({}, Map{{"a", "b"}});
     },
     "sync LevelUp2 a=b"},
    {[] { ConvertXP(); }, "sync ConvertXP"},
    {[] { Heartbeat(); }, "sync Heartbeat"},
    // Live operations, events and progression.
    {[] { LiveOpsSetupShop(11, 12); }, "sync LiveOpsSetupShop shopId=11 contentId=12"},
    {[] { LiveOpsBingoPass(11, 12, 13); }, "sync LiveOpsBingoPass bingoPassId=11 startTime=12 schedulerId=13"},
    {[] { LiveOpsResetMilestone(11, 12, 13, true); },
     "sync LiveOpsResetMilestone rewardMilestoneId=11 startTime=12 schedulerId=13 isEvent=1"},
    {[] { LiveOpsEducationSeen(11, 12); }, "sync LiveOpsEducationSeen educationId=12 schedulerId=11"},
    {[] { LiveOpsTutorialSeen(11); }, "sync LiveOpsTutorialSeen schedulerId=11"},
    {[] { LiveOpsResetCrafting(11, 12); }, "sync LiveOpsResetCrafting loCraftingId=11 schedulerId=12"},
    {[] { EventSeen(11, 12); }, "sync EventSeen eventJoinId=11 educationId=12"},
    {[] { LiveOpsPromptPremiumGame(11, 12); }, "sync LiveOpsPromptPremiumGame contentId=11 promptCooldown=12"},
    {[] { LiveOpsPrompt(11, 12); }, "sync LiveOpsPrompt contentId=11 reset=12"},
    {[] { LiveOpsInactiveNotif(11); }, "sync LiveOpsInactiveNotif contentId=11"},
    {[] { LiveOpsUpdateInactiveNotif("a", "b", "c", "d"); },
     "sync LiveOpsUpdateInactiveNotif notifId=a interval=b req=c endTime=d"},
    {[] { LiveOpsResetBingoPassSpecialMission(11, 12); },
     "sync LiveOpsResetBingoPassSpecialMission missionId=12 contentId=11"},
    {[] { LiveOpsUpdateChampionRecord(11, 12, 13); },
     "sync LiveOpsUpdateChampionRecord contentId=11 playerScore=12 championScore=13"},
    {[] { LiveOpsResetProgressCrafting(11, 12, item()); },
     "sync LiveOpsResetProgressCrafting schedulerId=11 loProgCraftingId=12 itemConversionGroup=11"},
    {[] {
         LiveOpsProgressCraftingEnd(11, item(), {{"a", 1}});
     },
     "sync LiveOpsProgressCraftingEnd schedulerId=11 itemConversionGroup=11 payoutInfo={\"a\":1}"},
    {[] { LiveOpsUpdateTabSeen(11, 12, 13); }, "sync LiveOpsUpdateTabSeen championId=12 contentId=11 tabId=13"},
    {[] { SchedulerUserData(11, 12); }, "sync SchedulerUserData thread=11 typeId=12"},
    {[] { SchedulerUserExtend(11); }, "sync SchedulerUserExtend scheduleDataId=11"},
    {[] { SchedulerUserTerminate(11); }, "sync SchedulerUserTerminate scheduleDataId=11"},
    {[] { LiveOpsUnlocked(); }, "sync LiveOpsUnlocked"},
    {[] { LiveOpsNewsOpen(); }, "sync LiveOpsNewsOpen"},
    {[] { LiveOpsNewsSeen(11); }, "sync LiveOpsNewsSeen newsSeenId=11"},
    {[] { LiveOpsPremiumEducationSeen(11); }, "sync LiveOpsPremiumEducationSeen premiumMilestoneId=11"},
    {[] { LiveOpsPlatinumPresent(11, 12); }, "sync LiveOpsPlatinumPresent contentId=11 appointmentId=12"},
    {[] { LiveOpsPunchBoardSlot(11, 12); }, "sync LiveOpsPunchBoardSlot punchSlotId=11 schedulerId=12"},
    {[] { LiveOpsBulkPunchBoard(11); }, "sync LiveOpsBulkPunchBoard schedulerId=11"},
    {[] { LiveOpsResetPunches(11); }, "sync LiveOpsResetPunches schedulerId=11"},
    {[] { LiveOpsLoginRewardsReset(11, 12); }, "sync LiveOpsLoginRewardsReset loLoginRewardId=11 schedulerId=12"},
    {[] { LiveOpsVovudiVevovCraftAllToggle(true); }, "sync LiveOpsVovudiVevovCraftAllToggle craftAllToggleVV=1"},
    {[] { EventSeasonsPassRollover(); }, "sync EventSeasonsPassRollover"},
    {[] { SetTieredSegmentationId(11); }, "sync SetTieredSegmentationId liveopId=11"},
    {[] { RewardServiceActivate("a"); }, "sync RewardServiceActivate rewardId=a"},
    {[] { RewardServiceExpire(); }, "sync RewardServiceExpire"},
    {[] { LaunchModalRewardClaim(11); }, "sync LaunchModalRewardClaim rewardId=11"},
    {[] { ProgressionFlagIntroSeen(11); }, "sync ProgressionFlagIntroSeen recipeId=11"},
    {[] { ProgressionLaunchRewards(); }, "sync ProgressionLaunchRewards"},
    {[] { ProgressionFlagCleanseSeen(11); }, "sync ProgressionFlagCleanseSeen recipeId=11"},
    {[] {
         CraftingItemSeen({3, 5});
     },
     "sync CraftingItemSeen craftingItemIds=[3,5]"},
    {[] { CraftingUnlock(11); }, "sync CraftingUnlock craftingRecipeId=11"},
    {[] { ToastsSeen(11, 12); }, "sync ToastsSeen toastType=11 toastId=12"},
    {[] { MissionToastSeen(11); }, "sync MissionsToastSeen missionType=11"},
    // Daily tournament and clubs.
    {[] { DailyTournamentInfo(0); }, "sync DailyTournamentInfo userId=42"},
    {[] { DailyTournamentMyRank(11); }, "sync DailyTournamentMyRank userId=11"},
    {[] { DailyTournamentRefresh(); }, "sync DailyTournamentRefresh"},
    {[] { DailyTournamentPointsDoubled(11); }, "alone DailyTournamentPointsDoubled points=11"},
    {[] { DailyTournamentScoring(11); }, "alone DailyTournamentScoring points=11"},
    {[] { DailyTournamentFixScoringAttempt(); }, "sync DailyTournamentFixScoringAttempt"},
    {[] { DailyTournamentPayTier(11, 12); }, "sync DailyTournamentPayTier tournamentId=11 tierId=12"},
    {[] { DailyTournamentRankScores(11); }, "sync DailyTournamentRankScores tournamentTypeId=11"},
    {[] { DailyTournamentRankHistoric("a"); }, "sync DailyTournamentRankHistoric tournament_id=a"},
    {[] { ClubUnlocked(); }, "sync ClubUnlocked"},
    {[] { ClubLeaders(); }, "sync ClubLeaders"},
    {[] { ClubCollection(true); }, "alone ClubCollection lobby=1"},
    {[] {
         ClubTradeIn({}, Map{{"a", "b"}});
     },
     "sync ClubTradeIn a=b"},
    {[] { ClubClearItems(); }, "sync ClubClearItems"},
    {[] { ClubScrapItems(); }, "sync ClubScrapItems"},
    {[] { ClubCardConfirm(); }, "sync ClubCardConfirm"},
    {[] { ClubBallCall(true); }, "sync ClubBallCall autoCalled=1"},
    {[] { ClubBallBulkCallWithBet(11); }, "sync ClubBallBulkCallWithBet betAmount=11"},
    {[] { ClubBallBulkCall(); }, "sync ClubBallBulkCall"},
    {[] { ClubCallBingo(); }, "sync ClubCallBingo"},
    {[] { ClubShopBuy(11, {}, false, false); }, "sync ClubShopBuy clubShopType=11"},
    {[] { ClubQuickView("a"); }, "sync ClubQuickView clubId=a"},
    // Puzzles, collections, mini-games, store and account.
    {[] { PuzzlesCurrentInfo(); }, "alone PuzzlesCurrentInfo"},
    {[] { PuzzlesClaimReward(11); }, "sync PuzzlesClaimReward puzzleType=11"},
    {[] { PuzzlesClaimGroupReward(11); }, "sync PuzzlesClaimGroupReward groupId=11"},
    {[] { PuzzlesClaimGroupRewardNew(11); }, "sync ClaimPuzzleGroupRewardNew groupId=11"},
    {[] { PuzzlesConvert(); }, "sync PuzzleConvert"},
    {[] { PuzzlesMultiConvert(11); }, "sync PuzzlesMultiConvert puzzlePieceNum=11"},
    {[] { PuzzlesGetLeaders(); }, "sync PuzzlesGetLeaders"},
    {[] { CollectionPresent(11, 12); }, "sync CollectionPresent collectionItemId=11 eventId=12"},
    {[] { CollectionOpenPresent(); }, "sync CollectionOpenPresent"},
    {[] {
         GiftingMultiSendAmount(11, {{"a", 1}}, 12);
     },
     "sync GiftingMultiSendAmount recipient=11 group=12 giftingData={\"a\":1}"},
    {[] { ChestsOpen(); }, "sync ChestsOpen"},
    {[] { DauberEquip(11); }, "sync DauberEquip typeId=11"},
    {[] { DauberUnlock(11); }, "sync DauberUnlock typeId=11"},
    {[] { DauberSeen(); }, "sync DauberSeen"},
    {[] { DauberSeenUnlock(); }, "sync DauberSeenUnlock"},
    {[] { MiniGameStart(); }, "sync MiniGameStart"},
    {[] { MiniGameLog(11, "a", true, 2); }, "alone MiniGameLog gameId=11 payoutIds=a over=1 steps=2"},
    {[] { MiniGameEnd(11, "a"); }, "alone MiniGameEnd gameId=11 payoutIds=a"},
    {[] { ScratchCard(); }, "sync ScratchCard"},
    {[] { DailySpinBegin({}, 11); }, "sync DailySpinBegin wheelId=11"},
    {[] { DailySpinPay(11, 12); }, "sync DailySpinPay payoutId=11 wasAdView=12"},
    {[] { PayDailyTicket(); }, "sync PayDailyTicket"},
    {[] { PayGiveAwayReward(11); }, "sync PayGiveAwayReward giveAwayId=11"},
    {[] { Freebie(); }, "sync Freebie"},
    {[] { SaleBetweenGamesTime(); }, "sync SaleBetweenGamesTime"},
    {[] { WebstoreCheckForPurchase(); }, "sync WebstoreCheckForPurchase"},
    {[] { WebstoreOrder(11, 12, "a"); }, "sync WebstoreOrder typeId=11 salePackageId=12 payload=a"},
    {[] { WebstoreGift(); }, "sync WebstoreGift"},
    {[] { SetEmail("a"); }, "sync SetEmail email=a"},
    {[] { UserSetPreferredLobby("a"); }, "sync UserSetPreferredLobby preferredLobby=a"},
    {[] { DevMapDevice("a"); }, "sync DevMapDevice adminName=a"},

};

std::string word(const std::string& text, size_t index) {
    std::istringstream words(text);
    std::string word;
    for (size_t i = 0; i <= index; ++i) words >> word;
    return word;
}

class CommandsTest : public ServerTest {
protected:
    CommandsTest() {
        for (const char* table : {"shop_items", "chance_drop_groups"}) {
            TypeSelect::Singleton().register_(table, TypeTable::make(table));
            TypeSelect::Singleton().append(table, {{"11", Map{{"id", 11}, {"cost", "0"}}}});
        }
        Game::Me()->defaultRow()->setNativeData({{"name", "Zoe"}, {"dev", 1}, {"dev_bingo_pass", 1}});
    }

    // Own parameters stand before the envelope, which begins with the name.
    static std::string describe(const Map& form) {
        std::string name, own;
        for (auto& [key, value] : form) {
            std::string text = Convert::text(value).string();
            if (key == "c") name = text;
            if (name.empty()) own += " " + key.string() + "=" + (text.size() > 200 ? "…" : text);
        }
        return name + own;
    }

    // Sends it with statistics waiting; twice, to see whether two travel together; and again after the answer, which
    // may answer once more. Two that the next start may send again don't.
    std::string travels(void (*command)()) {
        Ref<User> zoe = Game::Me().get();
        // Nothing is kept for another player.
        TabulonAuthorityServer::Singleton().becomePlayer({std::to_string(++_players), "credential"});
        Game::setMe(zoe);
        StatsLog::Log("Waiting");
        size_t before = http.requests.size();
        command();
        if (http.requests.size() > before) return atOnce(http.requests.back());
        command();
        frames(3);
        if (posts.empty()) return "not sent";
        Map first = posts[0];
        if (first["c"] != Value("Batch")) return "alone " + describe(first);
        Map part = *read(first["batches"].text())[0].ifMap();
        command();
        bool kept = ServerRequest::QueueEmpty();
        return (kept ? "sync " : "batched ") + describe(part);
    }

private:
    std::string atOnce(const HttpRequest& request) {
        const HttpField& last = request.fields.back();
        Map form = fields(request);
        if (!last.fileName.empty()) return "upload " + describe(form) + " " + last.name + "=" + last.value;
        if (form["auth"] != Value("credential")) return "editor " + describe(form);
        return (form.has("_stats") ? "at once " : "at once alone ") + describe(form);
    }
    int _players = 0;
};
}  // namespace

TEST_F(CommandsTest, TravelAsTheServerExpects) {
    Map kept;
    for (const Case& each : cases) kept.set(word(each.expected, 1), 1000);
    setting("server_request_cache", Json::write(kept).c_str());
    setting("client_stats_allowed", R"({"Stat":["Waiting"]})");
    for (const Case& each : cases) {
        EXPECT_EQ(travels(each.send), each.expected);
        frames(3);
        posts.clear();
    }
}

TEST_F(CommandsTest, TheCallersParametersGoFirst) {
    Map callers{{"placementId", "7"}, {"item_conversions_auto", "1"}};
    VideoAdsWatched(3, {}, callers);
    MissionsClaim(5, {}, callers);
    frames(2);
    EXPECT_THAT(posts[0]["batches"].text(),
                HasSubstr(R"([{"placementId":"3","item_conversions_auto":"1","c":"VideoAdsWatched"},)"
                          R"({"placementId":"7","item_conversions_auto":"1","missionType":"5","c":"MissionsClaim"}])"));
    EXPECT_EQ(callers["placementId"], Value("7"));
    EXPECT_THROW(CraftingUnlock(1, {}, Map{{"craftingRecipeId", "2"}}), GameError);
}

TEST_F(CommandsTest, BothCallbacksFindTheirPlace) {
    auto says = [this](const char* what) { return [this, what](const ServerRequest&) { tell(what); }; };
    IOSNotifBonus(says("after"), says("before"));
    AlliancesLeave(says("after"), says("before"));
    LoginRewardsGroupClaim2(1, says("after"), says("before"));
    PayoutsTimedClaim(1, says("before"), says("after"));
    MessagesOpenAttachment(says("before"), says("after"));
    frames(3);
    EXPECT_EQ(take(), "before before before before before after after after after after ");
}

namespace {
// A player who can be offered what he lacks, and one who is asked.
struct Shopkeeper : CostLink {
    void resolveCost(const TabulonMLPtr&, Action success, Action fail) override { buy = success, decline = fail; }
    Action buy, decline;
};
struct Asker : CommandLink {
    void confirm(const Text&, Action answer) override { yes = answer; }
    Action yes;
};
}  // namespace

TEST_F(CommandsTest, WhatCostsWaitsUntilItCanBePaid) {
    Shopkeeper& shop = CostLink::use<Shopkeeper>();
    Asker& asker = CommandLink::use<Asker>();

    ShopBuy(11, tells(), true, [this] { tell("declined"); });
    frames(2);
    EXPECT_EQ(commands(), "");
    shop.decline();
    EXPECT_EQ(take(), "declined ");
    shop.buy();
    frames(2);
    EXPECT_EQ(commands(), "ShopBuy");

    ClubShopBuy(11, tells(), true, true);
    frames(2);
    EXPECT_EQ(commands(), "");
    asker.yes();
    frames(2);
    EXPECT_EQ(commands(), "");
    shop.buy();
    frames(2);
    EXPECT_EQ(commands(), "ClubShopBuy");
}

TEST_F(CommandsTest, ItemsOfARoundAreAddedUp) {
    auto found = [](const char* rowSet, int32_t id, int32_t amount) {
        return CollectedItem{rowSet, id, {{"id", id}, {"rowSet", rowSet}, {"amount", amount}}};
    };
    std::vector<CollectedItem> items{found("currencies", 4, 2), found("power_ups", 4, 1), found("currencies", 4, 3)};
    BingoGameEnd({.collectedItems = items});
    frames(2);
    EXPECT_EQ(posts[0]["itemsCollected"].text(), R"([{"id":4,"rowSet":"currencies","amount":"5"},)"
                                                 R"({"id":4,"rowSet":"power_ups","amount":1}])");
    EXPECT_EQ(items[0].data["amount"], Value(2));
    BingoGameDataLog({.collectedItems = items});
    frames(2);
    EXPECT_EQ(posts[1]["cardItems"].text(), R"({"currencies":{"4":2},"power_ups":{"4":1}})");
}

TEST_F(CommandsTest, ASavedPlayerReplacesOnlyWhatItNames) {
    coins(4)->set("amount", 10);
    answer = [](const Map&) { return R"({"code":1,"blob":"{\"personal\":{\"\":{\"club_unlocked\":1}}}"})"; };
    CloudLoad(tells());
    frames(3);
    EXPECT_EQ(take(), "CloudLoad:1 ");
    EXPECT_EQ(Game::Me()->personal()->getInt("club_unlocked"), 1);
    EXPECT_EQ(coins(4)->getInt("amount"), 10);

    http.online = false;
    CloudLoad(tells());
    EXPECT_EQ(take(), "CloudLoad:0 ");
}

TEST_F(CommandsTest, AnAchievementIsToldToTheGameNetwork) {
    TypeSelect::Singleton().register_("achievements", TypeTable::make("achievements"));
    TypeSelect::Singleton().append("achievements", {{"3", Map{{"id", 3}, {"gpgs_id", "first-bingo"}}}});
    AchievementsClaim(3);
    PlatformProfile::current().shop = PlatformProfile::Shop::Google;
    AchievementsClaim(3);
    auto reports = ScriptedOutside::current()->calls("gaming", "reportAchievement");
    ASSERT_EQ(reports.size(), 1u);
    EXPECT_EQ(reports[0]["id"], Value("first-bingo"));
    frames(2);
    EXPECT_EQ(commands(), "Batch[AchievementsClaim AchievementsClaim]");
}
