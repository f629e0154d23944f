#include "base/value/convert.hpp"
#include "common/rules/feature_unlocks.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "engine/scene/scene.hpp"
#include "features/decorating/tree/crafting_node.hpp"
#include "features/passes/track/reward_milestones.hpp"
#include "features/wheel/dialog/modal_daily_spin_v2.hpp"
#include "framework/root/game.hpp"
#include "sync/rewards/login_reward_groups.hpp"
#include "tests/journeys/daily/daily_player.hpp"

// What he does in the lobby before and after his rounds.
namespace {
constexpr int32_t starTickets = 4, clubBalls = 13, goldenSpins = 23;
constexpr int32_t clubsFeature = 7;

bool isOfAStory(int32_t track) {
    return track >= 5000 && track < 7000;
}

// The tracks on which something waits for him.
std::vector<int32_t> tracksDue() {
    std::vector<int32_t> due;
    for (TypeRow& type : TypeSelect::Select("reward_milestones"))
        if (RewardMilestones track(type.id()); track.isAvailable() && track.claimableCount() > 0)
            due.push_back(type.id());
    return due;
}
}  // namespace

void DailyPlayer::collectAll() {
    takeGifts();
    turnWheel();
    playBonusGames();
    claimMissions();
    furnishRooms();
    claimTracks();
    claimPuzzles();
    visitClub();
    readLetters();
    send("DailyTournamentPayTier");
    goHome();
}

// The lobby offers the Daily Gift by itself.
void DailyPlayer::takeGifts() {
    constexpr int32_t tray = 20;
    if (LoginRewardGroups::ClaimableAnyOfType(tray)) {
        tap("teaTray/tray");
        run(2);
        goHome();
    }
    for (auto& [group, row] : server.rows(me(), "login_reward_groups_2"))
        if (due(Convert::integer(row["next_claim_time"]).value_or(0)) && row["claimed"] != Value(1))
            send("LoginRewardsGroupClaim2", {{"row_id", group}, {"item_conversions_auto", 1}});
}

void DailyPlayer::turnWheel() {
    auto freeSpin = [this] { return due(Convert::integer(stored("personal")["daily_spin_reset"]).value_or(0)); };
    if (!freeSpin() && storedAmount(goldenSpins) == 0) return;
    tap("dailySpin");
    for (double end = now() + 3 * minute; now() < end && (freeSpin() || storedAmount(goldenSpins) > 0); run(1)) {
        auto* wheel = dialog<ModalDailySpinV2>();
        if (!wheel)
            leadOn();
        else if (wheel->stateName() != "StateLoading")
            robot.tap("hub/press", 1), run(8);
    }
    goHome();
}

void DailyPlayer::playBonusGames() {
    while (Helpers::IsFeatureUnlocked(4) && storedAmount(starTickets) > 0 && !HasFailure()) {
        tap("openMenu");
        run(1);
        tap("bonusGames");
        run(1);
        goHome();
    }
}

void DailyPlayer::claimMissions() {
    for (const TabulonRowPtr& mission : (*Game::Me())["missions"]->where("active", "=", 1)->toList())
        if (!mission->getBool("claimed") && mission->type() && mission->type()->getZML("requires")->canAfford())
            send("MissionsClaim", {{"missionType", mission->getInt("type")}});
}

// The last reward of a tier opens the next.
void DailyPlayer::claimTracks() {
    constexpr int tiers = 3;
    for (int tier = 0; tier < tiers; ++tier)
        for (int32_t id : tracksDue())
            if (!isOfAStory(id))
                send("RewardMilestonesClaim", {{"rewardMilestoneType", id},
                                               {"claimTarget", RewardMilestones(id).getItemCount()},
                                               {"item_conversions_auto", 1}});
}

void DailyPlayer::furnishRooms() {
    if (!Helpers::IsFeatureUnlocked(3)) return;
    auto craft = [&](const CraftingNode& node) {
        return node.canCraft() && send("CraftingRecipe", {{"craftingRecipeId", node.nodeId()}})["code"] == Value(1);
    };
    for (TypeRow& season : TypeSelect::Select("lo_crafting_progression"))
        for (const Value& areaId : season.getJsonList("root_nodes").value_or(List())) {
            CraftingNode area(Convert::needInteger32(areaId));
            for (const CraftingNode& room : area.childNodes()) {
                if (!room.isUnlocked() || room.crafts() > 0) continue;
                if (!room.craftingPRow()->getBool("unlocked"))
                    send("CraftingUnlock", {{"craftingRecipeId", room.nodeId()}});
                for (const CraftingNode& piece : room.childNodes())
                    if (piece.crafts() == 0) craft(piece);
                if (craft(room)) diary.rooms.emplace(room.nodeId(), diary.moment(_day));
            }
            craft(area);
        }
}

void DailyPlayer::claimPuzzles() {
    for (auto& [id, puzzle] : server.rows(me(), "puzzles"))
        if (puzzle["completed"] == Value(1) && puzzle["claimed"] != Value(1))
            send("PuzzlesClaimReward", {{"puzzleType", id}});
    for (TypeRow& group : TypeSelect::Select("puzzle_groups"))
        if (User::canClaimPuzzleGroup(group.id())) send("ClaimPuzzleGroupRewardNew", {{"groupId", group.id()}});
}

void DailyPlayer::visitClub() {
    if (!Helpers::IsFeatureUnlocked(clubsFeature)) return;
    for (int shelf = 9001; shelf <= 9012 && stored("users")["alliance"].integer() == 0; ++shelf)
        send("AlliancesJoin", {{"allianceId", shelf}});
    for (int turn = 0; turn < 20; ++turn) {
        if (storedAmount(clubBalls) > 0) send("ClubBallBulkCallWithBet", {{"betAmount", -1}});
        send("ClubCardConfirm");
        if (send("ClubCallBingo")["code"] != Value(1)) break;
    }
    send("ClubTradeIn");
    for (auto& [week, prize] : server.rows(me(), "club_prizes")) send("ClubPrizeClaim", {{"scheduleId", week}});
}

void DailyPlayer::readLetters() {
    for (auto& [id, friendship] : server.rows(me(), "friends"))
        if (friendship["state"].text() == "Asked")
            send("FriendsListReply", {{"userId", friendship["userid"]}, {"acceptValue", 1}});
    send("MessagesOpenAttachment");
}

// The screens after his rounds and the lobby's have paid what he had won there.
void DailyPlayer::expectNothingOwed() {
    for (int32_t id : tracksDue()) ADD_FAILURE() << "day " << _day << ": track " << id << " owes him something";
    constexpr int32_t chests = 10;
    EXPECT_EQ(storedAmount(chests), 0) << "day " << _day;
}
