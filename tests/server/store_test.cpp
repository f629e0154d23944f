#include "server/store/store.hpp"

#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>

#include "base/life/guard.hpp"
#include "base/life/world.hpp"
#include "base/log/log.hpp"
#include "base/time/random.hpp"
#include "server/store/standings.hpp"
#include "tests/server/fresh_database.hpp"

namespace {
struct StoreFile : testing::Test {
    World world;
    World::Enter here{world};
    std::string path = freshDatabase();

    StoreFile() { Log::setQuiet(true); }
    void overwrite(std::streamoff at, const std::string& bytes) {
        std::fstream(path, std::ios::in | std::ios::out | std::ios::binary).seekp(at) << bytes;
    }
    static auto failsWith(const char* words) { return testing::ThrowsMessage<GameError>(testing::HasSubstr(words)); }
};
}  // namespace

TEST_F(StoreFile, SurvivesARestartAndADamagedFile) {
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

TEST_F(StoreFile, IsSetAsideWhenDamagedInTheMiddle) {
    constexpr int pageSize = 4096;
    int64_t page = 0;
    {
        Store store(path);
        store.accounts.createPlayer();
        store.objects.save({"user", "1"}, {"users", "", "{}"});
        auto found = store.database.query("SELECT rootpage FROM sqlite_schema WHERE name = 'rows'");
        ASSERT_TRUE(found.next());
        page = found.integer(0);
    }
    overwrite((page - 1) * pageSize + 7, "\x20");  // its count of free bytes: everything still reads
    EXPECT_FALSE(Store(path).accounts.exists(1));
    EXPECT_TRUE(std::filesystem::exists(path + ".damaged"));
}

TEST_F(StoreFile, DoesNotOpenWhenItCannotBeWritten) {
    Store(path).accounts.createPlayer();
    overwrite(18, "\x03");  // a format that may only be read, also by those whom no permission stops
    EXPECT_THAT([&] { Store store(path); }, failsWith("readonly"));
}

TEST_F(StoreFile, TellsWhyItsTransactionHasEndedAndKeepsNothingOfIt) {
    Store store(path);
    Database& database = store.database;
    database.query("PRAGMA max_page_count = 30").run();
    auto fillDisk = [&] { store.scores.set({std::string(1 << 20, 'x')}, 1, 1); };
    EXPECT_THAT([&] { database.together(fillDisk); }, failsWith("full"));

    auto goOnRegardless = [&] {
        guard("part", [&] {
            database.together([&] { database.query("INSERT OR ROLLBACK INTO scores DEFAULT VALUES").run(); });
        });
        store.accounts.createPlayer();
    };
    EXPECT_THROW(database.together(goOnRegardless), GameError);
    EXPECT_FALSE(store.accounts.exists(1));
    EXPECT_EQ(store.accounts.createPlayer(), 1);
}

// Against plain sorting, with many ties.
TEST_F(StoreFile, RanksStoredScoresAmongRivals) {
    Store store("");
    Random::current().seed(1);
    const Scores::Board board{"daily/1"};
    std::vector<Scores::Entry> all, rivals;
    for (int64_t id = 1; id <= 40; ++id) {
        all.push_back({id, Random::current().integer(0, 12)});
        if (id % 8 == 0)
            rivals.push_back(all.back());
        else
            store.scores.add(board, id, all.back().score);
    }
    store.scores.set({"daily/2"}, 41, 5);
    store.scores.set({"daily/1", "alliance"}, 41, 5);
    std::ranges::stable_sort(all, std::greater(), &Scores::Entry::score);
    std::vector<Standings::Line> expected;
    for (auto& [id, score] : all) expected.push_back({std::ssize(expected) + 1, id, score});

    Standings standings(store.scores, board, rivals);
    EXPECT_EQ(standings.size(), 40);
    EXPECT_FALSE(standings.lineOf(41));
    for (const Standings::Line& line : expected) EXPECT_EQ(standings.lineOf(line.id), line);
    for (int first = 1; first < 50; ++first)
        EXPECT_EQ(standings.lines(first, 3),
                  std::vector(expected.begin() + std::min(40, first - 1), expected.begin() + std::min(40, first + 2)))
            << first;
}

// Devices learn of what went, too, and numbers are never used again.
TEST(Store, CountsChanges) {
    World world;
    World::Enter here(world);
    Store store("");
    const StoredObjects::Name ana{"user", "1"}, ben{"user", "2"};
    store.objects.save(ana, {"currencies", "1", "{}"});
    store.objects.save(ben, {"currencies", "1", "{}"});
    EXPECT_THAT(store.objects.owners("user", "currencies", "1"), testing::ElementsAre("1", "2"));
    int64_t seen = store.objects.lastChange();
    EXPECT_TRUE(store.objects.changedSince(ben, seen).empty());
    store.objects.remove(ben);
    auto changed = store.objects.changedSince(ben, seen);
    ASSERT_EQ(changed.size(), 1u);
    EXPECT_EQ(changed[0].data, "");
    EXPECT_TRUE(store.objects.changedSince(ana, seen).empty());
    EXPECT_TRUE(store.objects.load(ben).empty());
    EXPECT_THAT(store.objects.owners("user", "currencies", "1"), testing::ElementsAre("1"));
    EXPECT_GT(store.objects.lastChange(), seen);
}
