#include "base/value/convert.hpp"
#include "common/rules/feature_unlocks.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "engine/input/reach.hpp"
#include "engine/motion/tweens.hpp"
#include "engine/scene/scene.hpp"
#include "features/decorating/dialog/modal_vovudi_vevov.hpp"
#include "features/decorating/event/progress_crafting_operation.hpp"
#include "features/liveops/core/live_ops.hpp"
#include "features/liveops/events/chicklet_event_room_card_base.hpp"
#include "features/passes/bingopass/modal_bingo_pass_v2.hpp"
#include "features/passes/track/reward_milestones.hpp"
#include "features/tutorial/run/tutorial.hpp"
#include "features/wheel/dialog/modal_daily_spin_v2.hpp"
#include "framework/root/game.hpp"
#include "sync/rewards/login_reward_groups.hpp"
#include "tests/journeys/daily/daily_player.hpp"

using Zolvane::Tutorial::Tutorial;

// What he does in the lobby before and after his rounds.
namespace {
constexpr int32_t starTickets = 4, clubBalls = 13, goldenSpins = 23;
constexpr int32_t missionsFeature = 2, roomsFeature = 3, bonusGamesFeature = 4, clubsFeature = 7;

// The tracks on which something waits for him.
std::vector<int32_t> tracksDue() {
    std::vector<int32_t> due;
    for (TypeRow& type : TypeSelect::Select("reward_milestones"))
        if (RewardMilestones track(type.id()); track.isAvailable() && track.claimableCount() > 0)
            due.push_back(type.id());
    return due;
}

bool isDue(int32_t track) {
    return std::ranges::count(tracksDue(), track) > 0;
}
}  // namespace

void DailyPlayer::collectAll() {
    takeGifts();
    turnWheel();
    playBonusGames();
    claimMissions();
    claimEvent();
    furnishRooms();
    claimPuzzles();
    visitClub();
    readLetters();
    takePrizes();
    changePinkTickets();
}

// The lobby offers the Daily Gift by itself.
void DailyPlayer::takeGifts() {
    if (LoginRewardGroups::WaitingAt("LobbyTray")) {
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

// Who taps while the lobby still moves a book has to tap again.
void DailyPlayer::openFromMenu(const char* tile) {
    for (int tries = 0; tries < 5 && Reach::objectsAt(tile).empty(); ++tries) tap("openMenu"), run(1.5);
    tap(tile);
    run(1);
}

void DailyPlayer::playBonusGames() {
    while (Helpers::IsFeatureUnlocked(bonusGamesFeature) && storedAmount(starTickets) > 0) {
        openFromMenu("bonusGames");
        goHome();
    }
}

// The mission rows stand on the Story Pass, whose steps they pay.
void DailyPlayer::claimMissions() {
    constexpr int32_t steps = 13200, afterThem = 13220, stepLength = 60, lastStep = 20;
    auto done = [] {
        std::vector<std::string> rows;
        for (const TabulonRowPtr& mission : (*Game::Me())["missions"]->where("active", "=", 1)->toList())
            if (!mission->getBool("claimed") && mission->type() && mission->type()->getZML("requires")->canAfford())
                rows.push_back("mission-" + mission->type()->idText().string());
        return rows;
    };
    if (!Helpers::IsFeatureUnlocked(missionsFeature) || (done().empty() && !isDue(steps) && !isDue(afterThem))) return;
    tap("missionsButton");
    run(1);
    auto come = [this] {
        for (double end = now() + minute; now() < end && !dialog<ModalBingoPassV2>(); run(1)) leadOn();
        return dialog<ModalBingoPassV2>() != nullptr;
    };
    if (!come()) return goHome();
    for (int time = 0; time < 3 && !done().empty(); ++time) {  // one mission counts those that were claimed
        std::vector<std::string> rows = done();
        for (const std::string& row : rows) tap(row + "/inset");
        auto open = [&](const std::string& row) { return std::ranges::count(rows, row) > 0; };
        robot.waitFor([&] { return std::ranges::none_of(done(), open) && Tweens::current().speed() == 1; }, 20);
    }
    if (isDue(steps) || isDue(afterThem)) tap("rewardsTab");
    if (isDue(steps)) {
        int32_t reached = std::min(RewardMilestones(steps).getItemCount() / stepLength, lastStep);
        tap("step-" + std::to_string(reached) + "/free");
        come();
    }
    if (isDue(afterThem) && come()) tap("again/frame/StateClaimable"), run(1);
    goHome();
}

// All that is ready on the track which is open now. One tap also claims what lies before it.
void DailyPlayer::claimWhatIsReady() {
    constexpr const char* ready = "StateReady/claim";
    const auto* track = dialog();
    for (double end = now() + minute; now() < end; run(1)) {
        if (tapAnyText({"button_collect", "button_continue"})) continue;
        if (dialog() != track) continue;  // it is still opening
        if (Reach::objectsAt(ready).empty()) return;
        tap(ready);  // it scrolls there
    }
}

void DailyPlayer::claimEvent() {
    auto waits = [] {
        return std::ranges::any_of(tracksDue(), [](int32_t track) { return track > 13000 && track < 13200; });
    };
    if (!waits()) return;
    LiveOperation* event = LiveOps::FindItemByThread(2);
    auto listed = [] { return Scene::current().findComponent<ChickletEventRoomCardBase>(); };
    for (int tries = 0; tries < 5 && !listed(); ++tries) {  // the strip may just be turning to its next event
        tap("events/items");
        robot.waitFor(listed, 3);
    }
    for (auto* card : Scene::current().findComponents<ChickletEventRoomCardBase>())
        if (event && card->startTime() == event->startTime()) {
            tap(card->object().name().string() + "/touch");
            run(1);  // the first time it explains itself
            break;
        }
    for (double end = now() + minute; now() < end && !answers("rewardsTab"); run(1)) leadOn();
    tap("rewardsTab");
    for (double end = now() + minute; now() < end && waits(); run(2)) claimWhatIsReady();  // tiers arrive one by one
    goHome();
}

bool DailyPlayer::roomsAtRest() {
    return Tutorial::Running().empty() && dialog<ModalVovudiVevov>() &&
           !dialog<ModalVovudiVevov>()->animationScreen()->activeSelf();
}

// Until the rooms wait for him; false when they have closed.
bool DailyPlayer::calmRooms() {
    for (double end = now() + 3 * minute; now() < end; run(0.5)) {
        if (roomsAtRest()) return true;
        if (!dialog<ModalVovudiVevov>() || !Tutorial::Running().empty()) leadOn();
        if (atRest()) return false;
    }
    return false;
}

void DailyPlayer::furnishRooms() {
    constexpr int32_t levels = 13500, pass = 265;
    if (!Helpers::IsFeatureUnlocked(roomsFeature) || !ProgressCraftingLiveOperation::GetActiveLiveOp()) return;
    auto rooms = [] {
        std::vector<CraftingNode> all;
        for (const CraftingNode& area : ProgressCraftingLiveOperation::GetActiveLiveOp()->Nodes())
            for (const CraftingNode& room : area.childNodes()) all.push_back(room);
        return all;
    };
    auto craftable = [](const CraftingNode& room) -> const CraftingNode* {
        for (const CraftingNode& piece : room.childNodes())
            if (piece.crafts() == 0 && piece.canCraft()) return &piece;
        return nullptr;
    };
    auto openRoom = [&]() -> std::optional<size_t> {
        std::vector<CraftingNode> all = rooms();
        for (size_t i = 0; i < all.size(); ++i)
            if (all[i].isUnlocked() && all[i].crafts() == 0 && (craftable(all[i]) || all[i].canCraft())) return i;
        return {};
    };
    if (openRoom() || isDue(levels) || isDue(pass)) {
        tap("rooms/enter");
        run(1);
    }
    while (openRoom() && calmRooms()) {
        std::optional<size_t> open = openRoom();
        if (!open) break;  // what has led here furnished it
        size_t place = *open;
        if (!dialog<ModalVovudiVevov>()->isStateRoom()) tap("room" + std::to_string(place + 1));
        if (!calmRooms()) break;
        CraftingNode room = rooms()[place];
        while (const CraftingNode* piece = craftable(room)) {
            tap("piece" + std::to_string(piece->getSequenceNumber()) + "/tags/hammer");
            run(1);
            if (!calmRooms()) break;
        }
        if (dialog<ModalVovudiVevov>() && dialog<ModalVovudiVevov>()->isStateRoom()) back(), run(1);
    }
    if (isDue(pass) && calmRooms()) {
        tap("salonButton");
        run(1.5);
        claimWhatIsReady();
    }
    goHome();
}

void DailyPlayer::claimPuzzles() {
    auto finished = [this] {
        for (auto& [id, puzzle] : server.rows(me(), "puzzles"))
            if (puzzle["completed"] == Value(1) && puzzle["claimed"] != Value(1)) return true;
        return false;
    };
    if (finished()) {
        tap("puzzles");
        run(1);
        tap("claim");
        run(4);
        goHome();
        EXPECT_FALSE(finished());
    }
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
    auto gifts = [this] {
        for (auto& [id, letter] : server.rows(me(), "messages"))
            if (letter["att_opened"] != Value(1) && letter["attachment"].text().size() > 2) return true;
        return false;
    };
    if (!gifts()) return;
    tap("knobs/letters");
    run(2);
    goHome();
    EXPECT_FALSE(gifts());
}

void DailyPlayer::takePrizes() {
    auto won = [this] {
        for (auto& [id, prize] : server.rows(me(), "tournament_prizes"))
            if (prize["claimed"] != Value(1)) return true;
        return false;
    };
    if (!won()) return;
    openFromMenu("tiles/trophies");
    tapAnyText({"button_collect_all", "button_collect"});
    run(1);
    goHome();
    EXPECT_FALSE(won());
}

// He saves them for the largest purse of tokens that they buy.
void DailyPlayer::changePinkTickets() {
    constexpr int32_t largestPurse = 3;
    auto price = TypeSelect::Select("shop_items", largestPurse)->getZML("cost");
    while (price->canAfford()) {
        tap("knobs/shop");
        run(1);
        tapNow("tabs/tokens/off");
        tap("ChickletShopItem-" + std::to_string(largestPurse) + "/buy");
        run(2);
        goHome();
    }
}

// The screens after his rounds and the lobby's have paid what he had won there.
void DailyPlayer::expectNothingOwed() {
    for (int32_t id : tracksDue()) ADD_FAILURE() << "day " << _day << ": track " << id << " owes him something";
    constexpr int32_t chests = 10;
    EXPECT_EQ(storedAmount(chests), 0) << "day " << _day;
}
