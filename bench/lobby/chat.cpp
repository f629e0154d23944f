// The processor's time of the game's frames while fifty lines a second come into the open chat, without drawing; none
// may take 16 ms. The yardstick is the same chat in silence.
#include <cstdio>
#include <ctime>

#include "engine/run/frame_loop.hpp"
#include "features/social/chat/shared_chat_client.hpp"
#include "net/pipeline/server_time.hpp"
#include "net/realtime/frames.hpp"
#include "net/realtime/socket_manager.hpp"
#include "tests/journeys/support/journey.hpp"

// Runs the same 1,200 frames twice, first with no lines and then with fifty a second, and prints
// the mean and the longest frame of each run. The chat stays open from one run to the next.
TEST_F(Journey, ManyTalkAtOnce) {
    constexpr int framesASecond = 60, seconds = 20;
    begin("settled");
    // The first room is read below by index, so there has to be one by then.
    waitFor([] { return !SocketManager::ChatRooms().empty(); });
    SharedChatClient::Singleton()->tapChatOpen();
    run(2);
    Text room = SocketManager::ChatRooms()[0]->name();
    std::printf("lines a second  frame in ms  longest\n");
    for (int rate : {0, 50}) {
        double all = 0, longest = 0;
        for (int frame = 0, said = 0; frame < framesASecond * seconds; ++frame) {
            std::clock_t start = std::clock();
            // Whole-number pacing that cannot drift: at rate 50, frames 1 to 5 each bring one line
            // and frame 6 none, since 5 * 60 is not below 50 * 6. That makes 1,000 lines in 1,200
            // frames; at rate 0 the condition never holds. Receiving lies inside the measured
            // span.
            for (; said * framesASecond < rate * frame; ++said)
                SocketManager::receiveFrame("said",
                                            {{"room", room},
                                             {"user_id", std::to_string(said % 100)},
                                             {"from", "Reader " + std::to_string(said % 100)},
                                             {"message", "Four cards, three bingos, one cold cup of tea. \U0001F602"},
                                             {"time", ServerTime::Now()},
                                             {"message_id", 1}});
            FrameLoop::current().step();
            double took = 1000.0 * static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC;
            all += took;
            longest = std::max(longest, took);
        }
        std::printf("%14d  %11.2f  %7.2f\n", rate, all / (framesASecond * seconds), longest);
    }
}
