#include "features/minigames/streak/bingo_streaks.hpp"

#include <algorithm>

#include "base/value/convert.hpp"
#include "common/game/session.hpp"
#include "common/rules/feature_unlocks.hpp"
#include "common/settings/constants.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "features/liveops/core/live_ops.hpp"
#include "net/commands/account/profile.hpp"
#include "net/pipeline/server_time.hpp"

namespace BingoStreaks {
namespace {
// Not the row itself: rows are purged and sent anew, and players change.
struct LastRunning {
    Ref<User> owner;
    Text key;
};
const PerWorld<LastRunning> lastRunning;

TabulonRowSet* ownRows() {
    return Game::Me() ? Game::Me()->getRowSet("bingo_streaks") : nullptr;
}

bool runs(const TabulonRow& streak) {
    int32_t now = ServerTime::Now();
    return streak.getInt("start_time") <= now && now < streak.getInt("end_time");
}

TabulonRowPtr firstRunning() {
    for (TabulonRow& streak : ownRows())
        if (runs(streak)) return streak.shared_from_this();
    return nullptr;
}

bool countsAt(int32_t boostLevel) {
    TypeRowPtr kind = BingoStreaksTRow();
    List levels = kind ? kind->getJsonList("boosts_available").value_or(List()) : List();
    return std::any_of(levels.begin(), levels.end(),
                       [=](const Value& level) { return Convert::integer32(level) == boostLevel; });
}

int32_t lampsIn(std::string_view column) {
    TabulonRowPtr streak = BingoStreaksPRow();
    return streak && streak->type() ? std::min(streak->getInt(column), stepCount(*streak->type())) : 0;
}

std::vector<LiveOperation*> onBothThreads(LiveOps::Which which) {
    std::vector<LiveOperation*> all = LiveOps::FindItemsByThread(StreakThreadID1, which);
    for (LiveOperation* other : LiveOps::FindItemsByThread(StreakThreadID2, which)) all.push_back(other);
    return all;
}
}  // namespace

TabulonRowPtr getActiveBingoStreakTabulonRow() {
    TabulonRowPtr streak = firstRunning();
    if (!streak || !Helpers::IsFeatureUnlocked(Constants::FeatureUnlocks::BingoStreaksId)) return nullptr;
    *lastRunning = {Game::Me().get(), streak->rowKey()};
    return streak;
}

bool checkActiveBingoStreaksEvent() {
    return getActiveBingoStreakTabulonRow() != nullptr;
}

bool doesGameContributeToStreak(int32_t boostLevel, int32_t cardAmount) {
    return cardAmount != 1 && checkActiveBingoStreaksEvent() && countsAt(boostLevel);
}

bool maxStreakReached() {
    return checkActiveBingoStreaksEvent() && BingoStreaksTRow() && getCurrentStreak() >= stepCount(*BingoStreaksTRow());
}

bool availableOnAllBoosts() {
    constexpr int32_t levels[] = {1, 2, 3, 4, 5};
    return checkActiveBingoStreaksEvent() && std::ranges::all_of(levels, countsAt);
}

bool hasNotSeenLaunchIntro() {
    TabulonRowPtr streak = BingoStreaksPRow();
    return streak && runs(*streak) && !streak->getBool("launch_seen") && streak->getZML("req_ml")->canAfford();
}

int32_t getStreakEndTime() {
    TabulonRowPtr streak = getActiveBingoStreakTabulonRow();
    return streak ? streak->getInt("end_time") : -1;
}

int32_t getCurrentlyRunningBingoStreak() {
    TabulonRowPtr streak = firstRunning();
    return streak ? streak->getInt("id") : 0;
}

TabulonRowPtr BingoStreaksPRow() {
    bool known = ownRows() && lastRunning->owner.get() == Game::Me();
    TabulonRowPtr streak = known ? ownRows()->getKey(lastRunning->key) : nullptr;
    return streak ? streak : getActiveBingoStreakTabulonRow();
}

TypeRowPtr BingoStreaksTRow() {
    TabulonRowPtr streak = BingoStreaksPRow();
    return streak ? streak->type() : nullptr;
}

int32_t getCurrentStreak() {
    return lampsIn("current_streak");
}
int32_t getCurrentStreakFromPregame() {
    return lampsIn("streak_pregame");
}
int32_t getStreaksConfirmed() {
    return lampsIn("streak_confirmed");
}

int32_t getCurrentStreakBingoTarget(int32_t cardAmount) {
    TypeRowPtr kind = BingoStreaksTRow();
    return kind ? bingoTarget(*kind, cardAmount) : 0;
}

int32_t bingoTarget(const TypeRow& kind, int32_t cardAmount) {
    return kind.getInt(cardAmount == 2 ? "streak_bingo_target_2_cards" : "streak_bingo_target");
}

Outcome outcomeOf(const TypeRow& kind, int32_t cardAmount, int32_t bingos, double played) {
    constexpr double nearlyOver = 0.75;
    if (bingos >= bingoTarget(kind, cardAmount)) return Outcome::LampLit;
    return played >= nearlyOver ? Outcome::LampsOut : Outcome::Nothing;
}

int32_t stepCount(const TypeRow& kind) {
    return static_cast<int32_t>(kind.getJsonList("streak_rewards_group").value_or(List()).size());
}

std::optional<List> getCurrentStreakTimeline() {
    TabulonRowPtr streak = BingoStreaksPRow();
    if (!streak) return {};
    TypeRowPtr timeline = TypeSelect::Select("bingo_streak_timelines", streak->getInt("current_timeline_id"));
    return timeline ? timeline->getJsonList("game_grade_timeline") : std::nullopt;
}

int32_t getCurrentPLayedTimeline() {
    TabulonRowPtr streak = BingoStreaksPRow();
    return streak ? streak->getInt("games_played_timeline") : 0;
}

void resetActiveBingoStreakFlag() {
    constexpr std::string_view flag = Constants::PersonalFlags::BingoStreakActiveInGame;
    if (Game::Me() && Game::Me()->personal()->getInt(flag) > 0) ServerBase::SettingPersonal(flag, "0");
}

LiveOperation* getCurrentActiveBingoStreak() {
    std::vector<LiveOperation*> running = onBothThreads(LiveOps::Which::Running);
    return running.empty() ? nullptr : running.front();
}

LiveOperation* getNextActiveBingoStreak() {
    std::vector<LiveOperation*> all = onBothThreads(LiveOps::Which::All);
    LiveOperation* current = getCurrentActiveBingoStreak();
    std::erase_if(all, [=](LiveOperation* one) { return one == current || one->endTime() <= ServerTime::Now(); });
    return all.empty() ? nullptr : *std::ranges::min_element(all, LiveOperation::sortStartTime);
}

TypeRowPtr BingoStreaksFtueTRow() {
    return TypeSelect::Select("bingo_streaks", 1);
}
TypeRowPtr TripleDaubTRow() {
    return TypeSelect::Select("bingo_streak_rewards", TripleDaubStreak);
}
TypeRowPtr WitchHatTRow() {
    return TypeSelect::Select("bingo_streak_rewards", WitchHatStreak);
}
TypeRowPtr SuperChargerTRow() {
    return TypeSelect::Select("bingo_streak_rewards", SuperChargerStreak);
}
TypeRowPtr FireCardsTRow() {
    return TypeSelect::Select("bingo_streak_rewards", FireCardsStreak);
}
}  // namespace BingoStreaks
