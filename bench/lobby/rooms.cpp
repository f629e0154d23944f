// The processor's time for the first frame of the decorating dialog, of the Salon Pass in it and of a room, and for the
// frames of a scroll along all rooms, without drawing; the goal is 16 ms. The packs are there already. The yardstick is
// a frame of the lobby.
#include <cstdio>

#include "bench/support/frame_time.hpp"
#include "common/remote/asset_bundle_loader.hpp"
#include "engine/text/font.hpp"
#include "features/decorating/event/progress_crafting_operation.hpp"
#include "features/decorating/scroller/modal_vovudi_vevov_scroll_single1.hpp"
#include "tests/journeys/support/journey.hpp"

TEST_F(Journey, TheRoomsOpenAndScroll) {
    begin("rich");
    for (const char* pack : {"house_area", "house_rm1"}) AssetBundleLoader::LoadAssetBundle(Text(pack), [] {});
    run(5);
    auto& season = *ProgressCraftingLiveOperation::GetActiveLiveOp();
    send("SchedulerSetFlag", {{"schedulerId", season.id()}, {"flag", "has_seen"}, {"value", 1}});
    for (const char* face : {"display", "text-extra", "text"})
        Font::find(face);  // which the loading screen has drawn with
    std::printf("lobby at rest: %.3f ms\ntime  opens  slowest while scrolling  the Salon  a room\n", frameAfter([] {}));
    for (int time = 1; time <= 4; ++time) {
        double opening = frameAfter([&] { season.openLiveOp(); }), slowest = 0;
        auto* rooms = dialog<ModalVovudiVevovScrollSingle1>();
        ASSERT_TRUE(rooms);
        run(1);
        auto* row = rooms->object().getBelow<ScrollView>();
        for (int frame = 1; frame <= 240; ++frame)
            slowest = std::max(slowest, frameAfter([=] { row->setNormalised({static_cast<float>(frame) / 240, 0}); }));
        double salon = frameAfter([&] { rooms->tapDesignerPass(); });
        run(1);
        rooms->tapClose();
        double room = frameAfter([&] { rooms->switchToRoom(*season.getActiveRoomNode()); });
        std::printf("%4d  %5.2f  %23.2f  %9.2f  %6.2f\n", time, opening, slowest, salon, room);
        MonoModal::CloseAll();
        run(1);
    }
}
