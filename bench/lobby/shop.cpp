// The processor's time from the tap on the shop to the end of its first frame, without drawing; the goal is 16 ms.
// The first time also reads its templates. The yardstick is a frame of the lobby at rest.
#include <cstdio>

#include "bench/support/frame_time.hpp"
#include "features/store/shop/open_shop.hpp"
#include "tests/journeys/support/journey.hpp"

TEST_F(Journey, TheShopOpens) {
    begin("settled");
    run(2);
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
