// How long the shop takes from the tap to the end of its first frame, without drawing; the goal is one frame, 16 ms.
// The first time also reads its templates. The yardstick is a frame of the lobby at rest.
#include <chrono>
#include <cstdio>

#include "engine/run/frame_loop.hpp"
#include "features/store/shop/open_shop.hpp"
#include "tests/journeys/support/journey.hpp"

TEST_F(Journey, TheShopOpens) {
    begin("settled");
    run(2);
    auto frameAfter = [](const Action& action) {
        auto start = std::chrono::steady_clock::now();
        action();
        FrameLoop::current().step();
        return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
    };
    std::printf("lobby at rest: %.3f ms\ntab  first in ms  again in ms\n", frameAfter([] {}));
    for (int32_t tab = ShopTab::Sales; tab <= ShopTab::DaubHighlighter; ++tab) {
        std::vector<double> times;
        for (int time = 0; time < 8; ++time) {
            times.push_back(frameAfter([tab] { Helpers::OpenShop(tab); }));
            MonoModal::CloseAll();
            run(0.5);
        }
        std::printf("%3d  %11.2f  %11.2f\n", tab, times.front(), std::ranges::min(times));
    }
}
