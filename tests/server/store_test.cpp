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
    std::string read(const char* part) const {
        std::ifstream file(path + part, std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }
    // As a killed server leaves it.
    void leave(const std::string& file, const std::string& log) const {
        std::ofstream(path, std::ios::binary) << file;
        std::ofstream(path + "-wal", std::ios::binary) << log;
    }
    static auto failsWith(const char* words) { return testing::ThrowsMessage<GameError>(testing::HasSubstr(words)); }
};
}  // namespace

TEST_F(StoreFile, SurvivesARestartAndALostFile) {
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
    EXPECT_TRUE(store.accounts.session(credential)) << "from the copy of the last start";
}

TEST_F(StoreFile, DoesNotOpenWhenItCannotBeWritten) {
    Store(path).accounts.createPlayer();
    overwrite(18, "\x03");  // a format that may only be read, also by those whom no permission stops
    EXPECT_THAT([&] { Store store(path); }, failsWith("readonly"));
}

TEST_F(StoreFile, AnOlderServerNamesTheWayBackFromAnUpdate) {
    const Database::Tables old{{"CREATE TABLE rows (data TEXT)"}, "SELECT 1 FROM rows WHERE 0", {}};
    Database::Tables changed = old;
    changed.steps.push_back("ALTER TABLE rows RENAME data TO columns");
    Database(path, old).query("INSERT INTO rows VALUES ('before')").run();
    for (int start = 0; start < 5; ++start) Database(path, changed).query("INSERT INTO rows VALUES ('after')").run();
    EXPECT_THAT([&] { Database again(path, old); }, failsWith((path + ".form-1").c_str()));
    std::filesystem::rename(path + ".form-1", path + ".mended");
    Database back(path, old);
    auto all = back.query("SELECT group_concat(data) FROM rows");
    ASSERT_TRUE(all.next());
    EXPECT_EQ(all.text(0), "before");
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

namespace {
// Many players with so many rows that some stand a few floors down in the file, and some on several pages.
struct DamagedStore : StoreFile {
    static constexpr int players = 50, rowsOfEach = 12, mostOnAPage = 55;

    static StoredObjects::Name player(int id) { return {"user", std::to_string(id)}; }
    static void addPlayer(Store& store) {
        store.database.together([&] {
            auto id = static_cast<int>(store.accounts.createPlayer());
            store.accounts.link("DeviceID", std::to_string(id), id);
            for (int row = 0; row < rowsOfEach; ++row)
                store.objects.save(player(id), {"currencies", std::to_string(row), dataOf(id, row)});
        });
    }
    static std::string dataOf(int id, int row) {
        size_t size = id % 10 == 0 && row == 0 ? 10'000 : 90;
        return '"' + std::string(size, static_cast<char>('a' + (id + row) % 26)) + '"';
    }
    // Every other page that holds rows or leads to them, but not those that tell that this player has gone. In between
    // stand long texts, and a damaged one reads all the same.
    void damageRows(int goneForGood) {
        constexpr size_t pageSize = 4096;
        constexpr std::string_view kindsOfPages = "\x02\x05\x0a\x0d";
        const std::string file = read(""), gone = "user" + std::to_string(goneForGood);
        int pages = 0;
        for (size_t at = pageSize; at < file.size(); at += pageSize) {
            std::string_view page = std::string_view(file).substr(at, pageSize);
            bool isOne = kindsOfPages.find(page[0]) != std::string_view::npos;
            if (!isOne || page.find(gone) != std::string_view::npos) continue;
            if (++pages % 2) overwrite(static_cast<std::streamoff>(at), std::string(100, '\x7f'));
        }
        ASSERT_GT(pages, 10);
    }
    static int rowsLost(Store& store) {
        int lost = 0;
        for (int id = 1; id <= players; ++id)
            for (int row = 0; row < rowsOfEach; ++row)
                lost += store.objects.row(player(id), "currencies", std::to_string(row)) != dataOf(id, row);
        return lost;
    }
    static int playersLost(Store& store) {
        int lost = 0;
        for (int id = 1; id <= players; ++id)
            lost += !store.accounts.exists(id) || store.accounts.find("DeviceID", std::to_string(id)) != id;
        return lost;
    }
};
}  // namespace

TEST_F(DamagedStore, LosesWhatStoodInADamagedPlaceAndNothingElse) {
    constexpr size_t pageSize = 4096;
    {
        Store store(path);
        for (int i = 0; i < players; ++i) addPlayer(store);
    }
    const std::string whole = read("");
    ASSERT_GT(whole.size(), 30 * pageSize);
    // At first come the pages that lead to all others.
    for (size_t at = 0; at < whole.size(); at += at < 16 * pageSize ? pageSize : 7 * pageSize) {
        std::string damaged = whole;
        damaged.replace(at, pageSize, pageSize, at % (2 * pageSize) ? '\xe5' : '\0');
        std::filesystem::remove_all(std::filesystem::path(path).parent_path());
        std::filesystem::create_directories(std::filesystem::path(path).parent_path());
        leave(damaged, "");
        Store store(path);
        EXPECT_LE(rowsLost(store), mostOnAPage) << at / pageSize;
        EXPECT_LE(playersLost(store), mostOnAPage) << at / pageSize;
        store.accounts.createPlayer();
    }
}

TEST_F(DamagedStore, TakesWhatIsMissingFromACopyAndKeepsWhatWasDamaged) {
    {
        Store store(path);
        for (int i = 0; i <= players; ++i) addPlayer(store);
    }
    {
        Store store(path);  // makes the copy
        store.objects.remove(player(players + 1));
        store.accounts.removePlayer(players + 1);
    }
    const std::string whole = read("");
    for (int time = 1; time <= 2; ++time) {
        damageRows(players + 1);
        Store store(path);
        EXPECT_EQ(rowsLost(store), 0);
        EXPECT_EQ(playersLost(store), 0);
        EXPECT_FALSE(store.accounts.exists(players + 1)) << "he had gone";
        EXPECT_TRUE(store.objects.load(player(players + 1)).empty());
        EXPECT_GT(store.accounts.createPlayer(), players + 1);
    }
    ASSERT_EQ(read(".damaged").size(), whole.size());
    overwrite(static_cast<std::streamoff>(read("").find("\"ccccc")), "?");  // SQLite has nothing against that
    EXPECT_EQ(rowsLost(*std::make_unique<Store>(path)), 0);
    EXPECT_GT(read(".damaged-2").size(), 0u);

    // The power was cut while the mended file took the damaged one's place.
    std::ofstream(path + ".mended", std::ios::binary) << whole;
    leave("damaged", "and so is its log");
    Store store(path);
    EXPECT_EQ(playersLost(store), 0);
}

// What a killed server has stored last stands in the log.
TEST_F(DamagedStore, ReadsItsLogPastADamagedPlace) {
    constexpr size_t frameSize = 4096 + 24, header = 32;
    std::string file, log;
    {
        Store store(path);
        for (int i = 0; i < players; ++i) addPlayer(store);
        file = read(""), log = read("-wal");
    }
    ASSERT_GT(log.size(), 100 * frameSize);
    std::vector<std::string> lines;
    Log::onLine().add([&](LogKind, std::string_view line) { lines.emplace_back(line); });
    auto open = [&](size_t at, size_t size) {
        std::filesystem::remove_all(std::filesystem::path(path).parent_path());
        std::filesystem::create_directories(std::filesystem::path(path).parent_path());
        std::string damaged = log;
        damaged.replace(at, size, size, '\x11');
        leave(file, damaged);
        lines.clear();
        return std::make_unique<Store>(path);
    };
    EXPECT_EQ(rowsLost(*open(0, 0)), 0);
    EXPECT_TRUE(lines.empty());
    for (size_t at : {size_t{4}, header + 4, header + 16, header + 30 * frameSize, header + 61 * frameSize + 500}) {
        auto store = open(at, 8);
        EXPECT_LE(rowsLost(*store), mostOnAPage) << at;
        EXPECT_LE(playersLost(*store), mostOnAPage) << at;
        EXPECT_FALSE(lines.empty()) << at;
    }
    // Who stored the last transaction may not have been told yet, so it counts whole or not at all.
    auto store = open(log.size() - 3000, 1);
    EXPECT_EQ(rowsLost(*store), rowsOfEach);
    EXPECT_EQ(playersLost(*store), 1);
    EXPECT_FALSE(lines.empty());
    store.reset();
    for (size_t size : {size_t{10}, log.size() / 2, log.size() - frameSize}) {
        leave(file, log.substr(0, size));
        lines.clear();
        EXPECT_GT(playersLost(*std::make_unique<Store>(path)), 0) << size;
        EXPECT_FALSE(lines.empty()) << size;
    }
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
