// What live operations cost while nothing happens, and how quickly a very long track of rewards answers.

#include <benchmark/benchmark.h>

#include "base/value/json.hpp"
#include "bench/support/screen.hpp"
#include "data/live/authority_server.hpp"
#include "data/types/type_data_loader.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "features/liveops/core/live_operation.hpp"
#include "features/passes/track/reward_milestones.hpp"
#include "framework/root/game.hpp"
#include "framework/scheduler/scheduled_item.hpp"
#include "net/pipeline/server_time.hpp"

namespace {
// Registers the listed tables without rows, so that each benchmark decides what is in them, then
// defines the user's row sets and becomes player 1. The definitions come first, as the currencies
// and milestones set later belong to that player.
struct Player : Screen {
    Player() {
        TypeDataLoader::load({});
        for (const char* name :
             {"settings", "scheduler_threads", "currencies", "reward_milestones", "reward_milestone_targets"})
            TypeSelect::Singleton().register_(name, TypeTable::make(name));
        auto& server = TabulonAuthorityServer::Singleton();
        server.addDef("user", {{"users", List{}}, {"currencies", List{"type"}}, {"reward_milestones", List{"type"}}});
        server.becomePlayer({"1", {}});
    }
};

// With none as the yardstick. All wait for their announcement, which keeps the most timers going.
void idleFrame(benchmark::State& state) {
    Player player;
    // A deque leaves its items where they are as more are added, so a reference to an earlier one
    // stays valid. The registry is declared after it and is therefore destroyed before the items.
    std::deque<ScheduledItem> items;
    LiveOperation::Registry operations;
    for (int64_t id = 1; id <= state.range(0); ++id) {
        // The start is 100,000,000 away and the preview time only 86,400, so nothing comes due
        // during the run.
        int64_t start = ServerTime::Now() + 100'000'000;
        Map row{{"id", id}, {"start_time", start}, {"end_time", start + 86400}, {"data", R"({"preview_time": 86400})"}};
        LiveOperation::InitScheduled("LiveOperation", items.emplace_back(row), operations);
    }
    for (auto _ : state) FrameLoop::current().steps(1);
}
BENCHMARK(idleFrame)->Arg(0)->Arg(40);

// 500 targets, the last of which loops; the player has nearly reached the end, and has claimed half.
void longTrack(benchmark::State& state, void (*ask)(RewardMilestones&)) {
    Player player;
    // Looks at the same cell that is set to 4975 below; a target of 0 means that the condition
    // itself is met by any amount from 0 up.
    const char* counted =
        R"([{"type":"cell","rowSet":"currencies","rowKey":1,"column":"amount","operator":">=","target":0}])";
    TypeSelect::Singleton().append("reward_milestones",
                                   {{"1", Map{{"active", 1}, {"req_ml", "[]"}, {"progress_ml", counted}}}});
    for (int n = 1; n <= 500; ++n) {
        // Targets are 10, 20 and so on up to 5000, so 4975 lies between the 497th (4970) and the
        // 498th (4980). The claim at 2500 matches the 250th.
        Map row{{"reward_milestone", 1}, {"target", 10 * n}, {"loop_target", n == 500 ? 10 : 0}, {"target_max", -1}};
        TypeSelect::Singleton().append("reward_milestone_targets", {{std::to_string(n), row}});
    }
    (*Game::Me())["currencies"]->getOrCreate(1)->set("amount", 4975);
    (*Game::Me())["reward_milestones"]->getOrCreate(1)->set("last_claim", 2500);
    // Made once, after all rows are in place, so the loop times the questions and not the building
    // of the track.
    RewardMilestones track(1);
    for (auto _ : state) ask(track);
}
using benchmark::DoNotOptimize;
using Track = RewardMilestones;
BENCHMARK_CAPTURE(longTrack, next,
                  [](Track& track) { DoNotOptimize(track.getNextTarget(Track::BasedOn::CurrentProgress)); });
BENCHMARK_CAPTURE(longTrack, index, [](Track& track) { DoNotOptimize(track.getCurrentMileStoneIndex()); });
// The range spans the whole track, whose targets go from 10 to 5000.
BENCHMARK_CAPTURE(longTrack, range, [](Track& track) { DoNotOptimize(track.getMilestonesInRange(0, 5000)); });
BENCHMARK_CAPTURE(longTrack, fill,
                  [](Track& track) { DoNotOptimize(track.fill(Track::ProgressMode::PercentMilestoneRelative)); });
// Counted from 0 in the order of the rows, 497 is the target 4980, the one that an amount of 4975
// is still on its way to.
BENCHMARK_CAPTURE(longTrack, stretch,
                  [](Track& track) { DoNotOptimize(track.milestones()[497]->getProgressValue(4975)); });
BENCHMARK_CAPTURE(longTrack, progressChanged, [](Track& track) { track.updateProgress(); });
}  // namespace

BENCHMARK_MAIN();
