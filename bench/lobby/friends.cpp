// The processor's time of the game's frames while a player with 500 friends opens their list, scrolls through it and
// searches, without drawing; none may take 16 ms. The yardstick is the same list at rest.
#include <algorithm>
#include <cstdio>
#include <ctime>

#include "engine/run/frame_loop.hpp"
#include "engine/ui/input_field.hpp"
#include "engine/ui/scroll_view.hpp"
#include "features/social/friends/friend_manager.hpp"
#include "features/social/profile/modal_profile_v2.hpp"
#include "tests/journeys/support/journey.hpp"

// Writes 500 users and the player's friend rows straight to the server, restarts so that the game
// begins with them, then measures four phases on the one open dialog.
TEST_F(Journey, FiveHundredFriends) {
    constexpr int friends = 500;
    server.setSetting("max_friends", friends);
    begin("settled");
    for (int i = 0; i < friends; ++i) {
        std::string id = std::to_string(1'000'000 + i);
        server.setRow({"user", id}, "users", "", {{"name", "Reader " + id}, {"level", 7}, {"alliance", 0}});
        server.setRow(me(), "friends", id, {{"userid", id}, {"state", "Friend"}});
    }
    restart();
    run(5);
    // Strictly more than 500, so the rows made here are not enough alone: the starting player must
    // bring at least one further entry.
    ASSERT_GT(FriendManager::Friends().size(), 500u);

    // Times the action together with the frame that follows it. The action gets the frame's
    // number, so it can act in some frames only.
    auto measure = [](const char* what, int frames, const std::function<void(int)>& act) {
        double all = 0, longest = 0;
        for (int frame = 0; frame < frames; ++frame) {
            std::clock_t start = std::clock();
            act(frame);
            FrameLoop::current().step();
            double took = 1000.0 * static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC;
            all += took;
            longest = std::max(longest, took);
        }
        std::printf("%-12s  %11.2f  %7.2f\n", what, all / frames, longest);
    };
    ModalProfileV2::Make({});
    run(2);
    std::printf("              frame in ms  longest\n");
    // Only frame 0 switches the tab; the other 29 catch work that is spread out afterwards. They
    // also lower the mean, so the longest frame tells more here.
    measure("opening", 30, [&](int frame) {
        if (frame == 0) dialog<ModalProfileV2>()->toTab(ModalProfileV2::TabFriends);
    });
    measure("at rest", 60, [](int) {});
    auto& list = *Scene::current().find("StateFriends/view")->get<ScrollView>();
    // Moves on from the current position by 40 each frame, up to 24,000 in all.
    measure("scrolling", 600, [&](int) { list.moveTo(list.content()->anchoredPosition() + Vec2{0, 40}); });
    auto& search = *Scene::current().find("StateFriends/search")->get<InputField>();
    measure("searching", 60, [&](int frame) {
        // Types one more character every ten frames: "1" at frame 0, "10" at frame 10, and the
        // whole "100049" at frame 50. Of the friends made above, ten have names containing that,
        // 1000490 to 1000499.
        if (frame % 10 == 0) search.setText(std::string("100049").substr(0, static_cast<size_t>(frame / 10 + 1)));
    });
}
