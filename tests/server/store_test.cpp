#include "server/store/store.hpp"

#include <fstream>

#include "base/life/guard.hpp"
#include "base/life/world.hpp"
#include "base/log/log.hpp"

TEST(Store, SurvivesARestartAndADamagedFile) {
    World world;
    World::Enter here(world);
    Log::setQuiet(true);
    std::string path = testing::TempDir() + "store.db";
    for (const char* part : {"", "-wal", "-shm"}) std::remove((path + part).c_str());

    const StoredObjects::Name ana{"user", "1"};
    std::string credential;
    {
        Store store(path);
        credential = store.accounts.open(store.accounts.createPlayer(), 0);
        store.objects.save(ana, {"users", "", "{}"});
        EXPECT_THROW(store.database.together([&] {
            store.objects.remove(ana);
            throw GameError("half way");
        }),
                     GameError);
    }
    {
        Store store(path);
        EXPECT_EQ(store.accounts.session(credential)->player, 1);
        EXPECT_EQ(store.objects.row(ana, "users", ""), "{}");
        EXPECT_FALSE(store.accounts.session("another"));
    }
    std::ofstream(path) << std::string(5000, 'x');
    Store store(path);
    EXPECT_FALSE(store.accounts.session(credential));
    EXPECT_GT(store.accounts.createPlayer(), 0);
}

// Devices learn of what went, too, and numbers are never used again.
TEST(Store, CountsChanges) {
    World world;
    World::Enter here(world);
    Store store("");
    const StoredObjects::Name ana{"user", "1"}, ben{"user", "2"};
    store.objects.save(ana, {"currencies", "1", "{}"});
    store.objects.save(ben, {"currencies", "1", "{}"});
    int64_t seen = store.objects.lastChange();
    EXPECT_TRUE(store.objects.changedSince(ben, seen).empty());
    store.objects.remove(ben);
    auto changed = store.objects.changedSince(ben, seen);
    ASSERT_EQ(changed.size(), 1u);
    EXPECT_EQ(changed[0].data, "");
    EXPECT_TRUE(store.objects.changedSince(ana, seen).empty());
    EXPECT_TRUE(store.objects.load(ben).empty());
    EXPECT_GT(store.objects.lastChange(), seen);
}
