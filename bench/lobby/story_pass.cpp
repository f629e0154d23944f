// The processor's time for a Story Pass of a hundred steps, without drawing: from each tap to the end of its frame,
// and the slowest frame of the flight over all steps. The goal is 16 ms. The first time also reads its templates; the
// pack with its background is there already, since here the server would answer on the same processor.
#include <cstdio>

#include "bench/support/frame_time.hpp"
#include "common/remote/asset_bundle_loader.hpp"
#include "engine/scene/scene.hpp"
#include "engine/text/font.hpp"
#include "features/passes/bingopass/modal_bingo_pass_v2.hpp"
#include "features/passes/bingopass/track/bingo_pass_track.hpp"
#include "tests/journeys/support/journey.hpp"

TEST_F(Journey, APassOfAHundredSteps) {
    for (int32_t track : {13200, 13210})
        for (int32_t step = 21; step <= 100; ++step)
            server.setDefinition(
                "reward_milestone_targets", track * 100 + step,
                {{"reward_milestone", track},
                 {"target", 60 * step},
                 {"loop_target", 0},
                 {"target_max", -1},
                 {"payout",
                  R"([{"type":"cell","rowSet":"currencies","rowKey":27,"column":"amount","operator":"+=","target":300}])"}});
    begin("settled");
    run(2);
    LiveOperation& season = *BingoPass(Map{{"bingo_pass_id", 1}}).liveOp();
    for (const char* flag : {"has_seen", "seen_season_pass_offer"})
        send("SchedulerSetFlag", {{"schedulerId", season.id()}, {"flag", flag}, {"value", 2}});
    AssetBundleLoader::LoadAssetBundle("prog_soup_for_a_dragon_core", [] {});
    run(2);
    for (const char* face : {"display", "text-extra", "text"})
        Font::find(face);  // which the loading screen has drawn with
    std::printf("lobby at rest: %.3f ms\nopens  rewards  slowest in flight  steps made\n", frameAfter([] {}));
    for (int time = 0; time < 4; ++time) {
        double opens = frameAfter([] { ModalBingoPassV2::Make(); });
        run(1);
        ModalBingoPassV2* pass = dialog<ModalBingoPassV2>();
        ASSERT_TRUE(pass);
        double rewards = frameAfter([pass] { pass->tapRewards(); }), slowest = 0;
        pass->object().getBelow<BingoPassTrack>()->tapFinalButton();
        for (int frame = 0; frame < 70; ++frame) {
            slowest = std::max(slowest, frameAfter([] {}));
        }
        std::printf("%5.2f  %7.2f  %17.2f  %10zu\n", opens, rewards, slowest,
                    Scene::current().find("strip/rewards")->childCount());
        MonoModal::CloseAll();
        run(0.5);
    }
}
