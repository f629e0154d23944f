// What the lobby's mirrors and forty live operations cost while nothing happens, with the real tables and a settled
// player. The yardstick is the same game without a screen; its own operations and the unlocks' watch are in that.
#include <chrono>
#include <cstdio>

#include "engine/run/frame_loop.hpp"
#include "features/liveops/core/live_operation.hpp"
#include "framework/root/game.hpp"
#include "framework/scheduler/scheduled_item.hpp"
#include "net/pipeline/server_time.hpp"
#include "sync/conversion/item_conversion_sync.hpp"
#include "tests/journeys/support/journey.hpp"

namespace {
// Over five minutes, so that every timer has its share.
void measureIdleFrames(const char* what) {
    constexpr int frames = 5 * 60 * 60;
    auto start = std::chrono::steady_clock::now();
    FrameLoop::current().steps(frames);
    std::chrono::duration<double, std::milli> taken = std::chrono::steady_clock::now() - start;
    std::printf("%-36s %.4f ms a frame\n", what, taken.count() / frames);
}
}  // namespace

TEST_F(Journey, AnIdleFrame) {
    begin("settled");
    Game::clearContext();
    run(2);
    measureIdleFrames("no screen");

    Object& mirrors = Object::make("mirrors");
    for (const char* name :
         {"EventSync", "RewardMilestonesSync", "TournamentSync", "MissionSync", "LoginRewardGroupsSync",
          "ItemConversionSync", "CurrencySync", "BucketTestingSync", "ContentAlarms", "CustomizationSync",
          "AllianceSync", "SegmentationsSync", "AchievementClaimer", "VipSync"})
        mirrors.add(*ClassInfo::find(name));
    mirrors.get<ItemConversionSync>()->init();
    run(2);
    measureIdleFrames("the mirrors");

    std::deque<ScheduledItem> items;
    LiveOperation::Registry operations;
    for (int64_t id = 1; id <= 40; ++id) {
        int64_t start = ServerTime::Now() + 100'000'000;
        Map row{{"id", id}, {"start_time", start}, {"end_time", start + 86400}, {"data", R"({"preview_time": 86400})"}};
        LiveOperation::InitScheduled("LiveOperation", items.emplace_back(row), operations);
    }
    measureIdleFrames("the mirrors and 40 live operations");
}
