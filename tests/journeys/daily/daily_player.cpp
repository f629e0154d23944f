#include "tests/journeys/daily/daily_player.hpp"

#include "base/text/strings.hpp"
#include "base/time/clock.hpp"
#include "base/time/random.hpp"
#include "base/value/convert.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "engine/input/reach.hpp"
#include "engine/scene/scene.hpp"
#include "features/minigames/games/mono_minigame.hpp"
#include "features/passes/track/reward_milestones.hpp"
#include "features/tutorial/run/tutorial.hpp"
#include "framework/root/game.hpp"
#include "framework/screens/context.hpp"
#include "framework/screens/modal_screen_transition.hpp"
#include "lobby/observers/main_observers.hpp"
#include "lobby/pregame/dialogs/modal_post_game_play_again.hpp"
#include "lobby/queue/main_queue.hpp"
#include "server/definitions/schedule.hpp"

using Zolvane::Tutorial::Tutorial;

namespace {
constexpr int tokensId = 27, pinkTicketsId = 14;
constexpr double aGlance = 0.5;

int32_t firstNumberIn(std::string_view list) {
    return Convert::integer32(Strings::split(list, ",")[0]).value_or(0);
}

// What a track or a recipe belongs to, by its id.
std::string ownerOf(int32_t id) {
    if (id >= 5000 && id < 7000) return "chapters";
    if (id == 265) return "Salon Pass";
    if (id < 4000 || id == 13500) return "rooms";
    if (id >= 13200 && id < 13300) return "Story Pass";
    return "events";
}

// What pays or takes tokens, by the command that does it. The others are told by their own names.
const std::map<std::string_view, const char*> sourceOfCommand = {
    {"BingoGameBegin", "stakes"},
    {"BingoGameEnd", "chests"},
    {"LevelUp2", "levels"},
    {"LoginRewardsGroupClaim2", "gifts"},
    {"DailySpinPay", "wheel"},
    {"MiniGameEnd", "bonus games"},
    {"MissionsClaim", "missions"},
    {"PuzzlesClaimReward", "puzzles"},
    {"ClaimPuzzleGroupRewardNew", "puzzles"},
    {"ClubTradeIn", "club"},
    {"ClubPrizeClaim", "club"},
    {"ClubScrapItems", "club"},
    {"MessagesOpenAttachment", "letters"},
    {"ShopBuy", "pink tickets"},
    {"DailyTournamentPayTier", "contests"},
    {"SeasonRewardsClaim", "late rewards"},
    {"LiveOpsEducationSeen", "presents"},
    {"LaunchModalRewardClaim", "presents"},
    {"ProgressionLaunchRewards", "presents"},
    {"NewsPayout", "presents"},
    {"LiveOpsResetProgressCrafting", "rooms"},
};

std::string sourceOf(const Map& command) {
    std::string_view name = command["c"].text();
    if (name == "RewardMilestonesClaim") return ownerOf(firstNumberIn(command["rewardMilestoneType"].text()));
    if (name == "CraftingRecipe" || name == "CraftingUnlock") {
        int32_t recipe = firstNumberIn(command["craftingRecipeId"].text());
        return recipe >= 5000 && recipe % 100 == 0 ? "stories" : ownerOf(recipe);
    }
    auto known = sourceOfCommand.find(name);
    return known == sourceOfCommand.end() ? std::string(name) : known->second;
}
}  // namespace

// It comes with any post, before the commands.
void DailyPlayer::bookRefill() {
    Value tokens, purse = server.row(_name, "currencies", std::to_string(tokensId));
    server.inside(
        [&](PracticeGame& game) { tokens = game.definitions().rows("currencies")[std::to_string(tokensId)]; });
    int64_t fullAt = server.row(_name, "_refills", std::to_string(tokensId))["full_at"].integer();
    int64_t before = std::exchange(_refilledUntil, purse["sync_last"].integer());
    int64_t steps =
        std::max<int64_t>(0, _refilledUntil - std::max(before, fullAt)) / tokens["sync_frequency"].integer();
    int64_t room = std::max<int64_t>(0, tokens["sync_max"].integer() - diary.purse);
    int64_t refill = std::min(room, steps * tokens["sync_amount"].integer());
    if (refill == 0) return;
    diary.tokens["refill"] += refill;
    diary.purse += refill;
}

void DailyPlayer::book(const List& commands) {
    if (_name.id.empty()) return;
    bookRefill();
    auto bookChange = [&](int currency, int64_t& last, std::map<std::string, int64_t>& bySource) {
        Value amount = server.row(_name, "currencies", std::to_string(currency))["amount"];
        int64_t held = Convert::integer(amount).value_or(0);
        if (held == last) return;
        bySource[commands.empty() ? "?" : sourceOf(*commands[commands.size() - 1].ifMap())] += held - last;
        last = held;
    };
    bookChange(tokensId, diary.purse, diary.tokens);
    bookChange(pinkTicketsId, diary.pinkTickets, diary.pinkBySource);
}

void DailyPlayer::beginFor(const Habits& habits, uint64_t seed) {
    _habits = habits;
    _seed = seed;
    server.seed(seed);
    server.setSetting("batch_server_requests", 0);  // so that each payment has its own post
    // His first day lies in the first week of a season of Rooms.
    constexpr double seasonBegins = 11 * day;
    pass(seasonBegins + static_cast<double>(seed % 7) * day);
    server.onAnswered([this](const List& commands) { book(commands); });
    begin({.popUps = true, .unlocks = true, .firstPlay = true, .waits = false, .prepare = [this] {
               Random::current().seed(_seed = _seed * 6364136223846793005 + 1442695040888963407);
           }});
    enterAsGuest();
    _name = me();
    diary.purse = storedAmount(tokensId);
    diary.pinkTickets = storedAmount(pinkTicketsId);
    tap("answers/played");
    for (double end = now() + 10 * minute; now() < end && !postGame();) {
        if (!followHand(0.5)) takeHelp();
    }
    Clock::current().setSecondsPerFrame(secondsPerFrame);
    goHome();
    _day = 1;
}

void DailyPlayer::playDay() {
    if (diary.minutes > 0) {
        double tomorrow = (std::floor(now() / day) + 1) * day + 10 * hour;
        restartAndStay(tomorrow - now());
        Clock::current().setSecondsPerFrame(secondsPerFrame);
        ++_day;
    }
    goHome();
    collectAll();
    expectNoGapInTheCalendar();
    if (buysBoosters) send("ShopBuy", {{"id", 125}});
    playRounds();
    collectAll();
    noteProgress();
    expectNothingOwed();
}

void DailyPlayer::noteProgress() {
    constexpr int32_t storyPass = 13200, passStep = 60;
    User& player = *Game::Me();
    auto reach = [this](const char* what, int number) {
        for (int n = diary.highest(what) + 1; n <= number; ++n) diary.reach(what, n, _day);
    };
    auto finished = [&](const char* kind) {
        int count = 0;
        for (TypeRow& recipe : TypeSelect::Select("crafting_recipes"))
            if (TabulonRowPtr mine = player["crafting_recipes"]->get(recipe.id()))
                count += recipe.getString("kind") == kind && mine->getInt("crafts") > 0;
        return count;
    };
    reach("levels", player.getInt("level"));
    reach("stories", finished("story"));
    reach("rooms", finished("room"));
    reach("puzzles", static_cast<int>(player["puzzles_completed"]->where("count", ">", 0)->count()));
    reach("clubs", player.getInt("alliance") > 0);
    reach("pass steps", RewardMilestones(storyPass).getItemCount() / passStep);
}

void DailyPlayer::expectNoGapInTheCalendar() {
    constexpr int32_t streaks = 65;  // they take turns
    server.inside([&](PracticeGame& game) {
        for (auto& [id, thread] : game.definitions().rows("scheduler_threads"))
            if (auto number = Convert::integer32(id).value_or(0); number < streaks && thread["active"] == Value(1))
                EXPECT_FALSE(Timetable::current(game.definitions(), number, static_cast<int64_t>(now())).none())
                    << "day " << _day << ": nothing runs on thread " << id.view();
    });
}

bool DailyPlayer::answers(std::string_view path) {
    return std::ranges::any_of(Reach::objectsAt(path), [](Object* each) { return Reach::answers(*each); });
}

bool DailyPlayer::atRest() {
    auto* queue = Context::Get<MainQueue>();
    return Game::CurrentContext() == User::getLobbyContext() && ModalScreenTransition::isAway() && queue &&
           queue->completed() && Context::Get<MainObservers>()->isIdle() && MonoModal::OpenModals().empty() &&
           Tutorial::Running().empty() && answers("openMenu");
}

bool DailyPlayer::tapNow(std::string_view path) {
    std::vector<Object*> found = Reach::objectsAt(path);
    auto free = std::ranges::find_if(found, [](Object* each) { return Reach::answers(*each); });
    if (free == found.end()) return false;
    robot.tapAt((*free)->toWorld((*free)->rect().centre()));
    return true;
}

bool DailyPlayer::leadOn() {
    constexpr int patience = 6;  // glances without a hand
    if (Tutorial::Running().empty() || followHand(2)) _waitedForHand = 0;
    if (!Tutorial::Running().empty() && ++_waitedForHand < patience) return true;
    if (auto* game = dialog<MonoMinigame>()) return finishBonusGame(*game), true;
    if (dialog<ModalPostGamePlayAgain>()) return tapAnyText({"button_leave"});
    if (tapAnyText({"button_collect", "button_collect_all", "button_open_all", "button_later", "button_to_shelf",
                    "button_continue", "okay", "button_show_me", "button_open", "button_no", "button_stay",
                    "rating_never", "button_yes"}))
        return true;
    if (bookAwaitsTap()) return robot.tap("advance", 0);
    for (const char* thing : {"star5", "nextLine", "capsules/high", "capsules/medium", "capsules/low"})
        if (tapNow(thing)) return true;
    back();
    return true;
}

void DailyPlayer::noticeErrors() {
    std::vector<std::string> errors = takeErrors();
    for (const std::string& error : errors) ADD_FAILURE() << "day " << _day << ": " << error;
    if (!errors.empty()) film("error", 0.1, 1);
}

void DailyPlayer::goHome(Where where) {
    constexpr double longest = 5 * minute;
    int calm = 0;
    for (double end = now() + longest; now() < end; run(aGlance)) {
        noticeErrors();
        calm = atRest() ? calm + 1 : 0;
        if (calm == 3) return;  // some things take a moment to come
        if (calm == 0 && !leadOn()) back();
    }
    std::string open = dialog() ? dialog()->object().path() : "no dialog";
    if (!Tutorial::Running().empty()) open += ", tutorial " + Tutorial::Running().back()->name().string();
    ADD_FAILURE_AT(where.file_name(), static_cast<int>(where.line()))
        << "day " << _day << ": he does not get home; open is " << open;
    look("stranded", 0);
    restart();
    Clock::current().setSecondsPerFrame(secondsPerFrame);
}
