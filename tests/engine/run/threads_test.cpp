#include "engine/run/native/threads.hpp"

#include <gtest/gtest.h>

#include <atomic>

#include "base/life/guard.hpp"
#include "base/life/world.hpp"

TEST(ThreadsTest, WorkIsDoneBesideTheGame) {
    std::atomic<int> done = 0;
    World world;
    World::Enter inside(world);
    Threads threads;
    for (int i = 0; i < 100; ++i)
        threads.run([&] {
            if (++done == 50) throw GameError("this one fails");
        });
    while (done < 100) std::this_thread::yield();
}
