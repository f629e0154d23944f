/*
 * Checks the row sets that hold a player's live data, first under the server authority and then
 * under the device authority, which keeps them in files. Both need the definitions of the sets
 * before an object is made or signed in, since those decide its sets and their key columns.
 * Changes pass through a set to its rows, raise events on both and leave one more event for the
 * next frame. On the device they wait in memory until a pause, a timer or the end of the game
 * writes them.
 */
#include <gmock/gmock.h>

#include "base/life/guard.hpp"
#include "base/log/log.hpp"
#include "base/time/clock.hpp"
#include "base/value/json.hpp"
#include "data/device/authority_device.hpp"
#include "data/live/authority_server.hpp"
#include "data/live/tabulon.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "engine/files/files.hpp"
#include "engine/files/memory_folder.hpp"
#include "engine/platform/profile.hpp"
#include "engine/run/app_events.hpp"
#include "engine/run/frame_loop.hpp"
#include "framework/root/game.hpp"
#include "tests/support/print.hpp"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {
class LiveData : public testing::Test {
protected:
    LiveData() {
        Log::setQuiet(true);
        Log::onLine().add([this](LogKind, std::string_view line) { log.emplace_back(line); });
        // Each list names the key columns of its set: items is keyed by type and pairs by a and b
        // together, while users and personal have none.
        const Map user = {{"users", List{}}, {"items", List{"type"}}, {"pairs", List{"a", "b"}}, {"personal", List{}}};
        server.addDef("user", user);
        server.addDef("Crew", {{"crews", List{}}});
        player = server.get<User>("7");
        items = player->getRowSet("items");
        items->update({{"key", "12"}}, {{"type", 12}, {"amount", 3}, {"worn", nullptr}});
        // The definition has amount 9 where the player's row has 3, and worn 1 where the row has
        // none, so a test can tell which of the two answered.
        TypeSelect::Singleton().register_(
            "items", TypeTable::make("items", {{"12", Map{{"name", "Hat"}, {"worn", 1}, {"amount", 9}}}}));
    }

    // Every event of the set and of one row, as it comes.
    void listen(TabulonRowSet* set, TabulonRow* row) {
        // Makes a handler that writes down the event's name, with "(none)" when the event carries
        // no row.
        auto note = [this](const char* event) {
            return [this, event](TabulonRow* which) { events += event + std::string(which ? " " : "(none) "); };
        };
        set->onBeforeUpdate.add(note("beforeUpdate"));
        set->onUpdate.add(note("update"));
        set->onBeforeAdd.add([this](TabulonRowSet*) { events += "beforeAdd "; });
        set->onAdd.add(note("add"));
        set->onBeforeDelete.add(note("beforeDelete"));
        set->onDelete.add(note("delete"));
        set->OnFrameAfterChange.add([this] { events += "frameAfter "; });
        row->onBeforeUpdate.add(note("row.beforeUpdate"));
        row->onUpdate.add(note("row.update"));
        row->onBeforeDelete.add(note("row.beforeDelete"));
        row->OnFrameAfterChange.add(note("row.frameAfter"));
    }
    std::string heard() { return std::exchange(events, {}); }

    World world;
    World::Enter inside{world};
    std::vector<std::string> log;
    std::string events;
    // Fetched after inside has entered the world, so this is the server of the test's own world.
    TabulonAuthorityServer& server = TabulonAuthorityServer::Singleton();
    User* player = nullptr;
    TabulonRowSet* items = nullptr;
};
}  // namespace

TEST_F(LiveData, readingWhatTheServerHasNotSentEndsTheStepAndNotTheGame) {
    // The definition is replaced before user 8 is made, so this user lacks the sets read below.
    // Each of these reads has to end in a GameError that the caller can catch, not in a crash.
    server.addDef("user", {{"users", List{}}});
    User* other = server.get<User>("8");
    EXPECT_THROW(other->personal()->getInt("level"), GameError);
    EXPECT_THROW((*other)["items"]->count(), GameError);
    EXPECT_THROW(TypeSelect::Select("ghosts")->count(), GameError);
    EXPECT_THROW(TypeSelect::Select("items", 99)->id(), GameError);
}

TEST_F(LiveData, rowsFallBackToTheirDefinition) {
    TabulonRowPtr row = items->get(12);
    EXPECT_EQ(row->getInt("amount"), 3);
    EXPECT_EQ(row->getString("name"), "Hat");
    EXPECT_EQ(row->getInt("worn"), 1);  // none here reads as missing
    // A column found neither in the row nor in its definition reads as 0, and as text that becomes
    // "0".
    EXPECT_EQ((*row)["nowhere"], Value(0));
    EXPECT_EQ(row->getString("nowhere"), "0");
    EXPECT_EQ(row->type(), TypeSelect::Select("items", 12));
    EXPECT_EQ(row->get<Text>("name"), "Hat");

    items->update({{"key", "13"}}, {{"amount", 1}});
    EXPECT_EQ(items->get(13)->type(), nullptr);
    // A list cannot name a definition, so the fallback ends here and the name is no longer Hat.
    items->get(12)->set("type", List{});
    EXPECT_EQ(items->get(12)->getString("name"), "0");
}

TEST_F(LiveData, readersOfAColumn) {
    const struct {
        Value value;
        std::optional<int32_t> asInt;  // none: it throws
        float asFloat;
    } cases[] = {
        {"5", 5, 5},     {2.5, 2, 2.5},   {3.5, 4, 3.5},
        {"2.5", 0, 2.5}, {true, 1, 1},    {int64_t{1} << 40, INT32_MAX, 0x1p40f},
        {"x", 0, 0},     {List{}, {}, 0}, {Map{}, {}, 0},
    };
    TabulonRowPtr row = items->get(12);
    // Unlike in the definition tables, a number too large for an int is cut to the largest one
    // instead of giving 0. Lists and maps throw as an int but read as 0 as a float. Halves go to
    // the even neighbour: 2.5 gives 2, 3.5 gives 4.
    for (auto& [value, asInt, asFloat] : cases) {
        row->set("column", value);
        EXPECT_EQ(row->getFloat("column"), asFloat);
        if (asInt)
            EXPECT_EQ(row->getInt("column"), *asInt);
        else
            EXPECT_THROW(row->getInt("column"), GameError);
    }
}

TEST_F(LiveData, keys) {
    const std::pair<List, const char*> cases[] = {
        {{7}, "7"}, {{"a", "b"}, "a|b"},  {{"", "b"}, "|b"}, {{"a", ""}, "a"},
        {{""}, ""}, {{"a", "", ""}, "a"}, {{}, ""},
    };
    // Empty parts are dropped from the end only: "a" and "" give "a", but "" and "b" give "|b",
    // which keeps the second part in its place.
    for (auto& [parts, key] : cases) EXPECT_EQ(TabulonRowSet::toKey(parts), key);

    TabulonRowSet* pairs = player->getRowSet("pairs");
    TabulonRowPtr row = pairs->getOrCreate("a", "");
    // The empty part is not stored, so column b is missing and reads as 0. The row therefore
    // computes the key "a|0" although it is filed under "a", and asking for the same parts again
    // has to find it there.
    EXPECT_EQ(Value(row->nativeData()), Value(Map{{"a", "a"}}));
    EXPECT_EQ(row->rowKey(), "a|0");
    EXPECT_EQ(pairs->getOrCreate("a", ""), row);
    pairs->delete_(row.get());  // though it computes another key
    EXPECT_EQ(pairs->count(), 0);
}

TEST_F(LiveData, eventsAroundEachChange) {
    TabulonRowPtr row = items->get(12);
    listen(items, row.get());

    row->setPurgeTaget(true);
    // An update through the set tells the set first, then the row, and the set again at the end.
    // It also clears the purge mark set just before.
    items->update({{"key", 12}}, {{"type", 12}});
    EXPECT_EQ(heard(), "beforeUpdate row.beforeUpdate row.update update ");
    EXPECT_FALSE(row->purgeTaget());
    EXPECT_EQ(row->getInt("amount"), 9);  // the row's data was replaced whole

    row->set("amount", 1);
    row->set("amount", 2);
    // A change made on the row itself is told to the row's listeners alone.
    EXPECT_EQ(heard(), "row.beforeUpdate row.update row.beforeUpdate row.update ");
    row->update({{"amount", 5}});
    // Here update on the row changes nothing and raises no event; in the device tests below the
    // same call does store its amount.
    EXPECT_EQ(row->getInt("amount"), 2);
    Game::runNextFrameCalls();
    // However many changes were made, the row and the set each get one event in the next frame.
    EXPECT_EQ(heard(), "row.frameAfter frameAfter ");

    items->getOrCreate(13);
    // The first event has no row to show, since the row is not made yet. Asking for 13 again finds
    // it and stays silent.
    EXPECT_EQ(heard(), "beforeUpdate(none) beforeAdd add update ");
    items->getOrCreate(13);
    EXPECT_EQ(heard(), "");

    TabulonAuthority::setSendEvents(false);
    items->update({{"key", 12}}, {});
    EXPECT_EQ(heard(), "");
    items->delete_(Map{{"key", 12}});
    // With events switched off the set stays silent, but the row still hears that it is about to
    // be deleted.
    EXPECT_EQ(heard(), "row.beforeDelete ");
    TabulonAuthority::setSendEvents(true);
    items->delete_(Map{{"key", 13}});
    items->delete_(Map{{"key", 13}});
    items->reset();
    // Only the first of these three calls finds something to remove: 13 is gone by the second, and
    // the set is empty by the reset.
    EXPECT_EQ(heard(), "beforeDelete delete ");
    Game::runNextFrameCalls();
    // Row 12 was deleted in the meantime and still gets its event, because the test holds on to
    // it.
    EXPECT_EQ(heard(), "frameAfter row.frameAfter ");
}

TEST_F(LiveData, rowsMayGoWhileTheyAreWalked) {
    for (int i = 0; i < 40; ++i) items->getOrCreate(i);
    int met = 0;
    for (TabulonRow& row : items) {
        // The row is deleted while the walk stands on it, yet its type can still be read two lines
        // further down.
        items->delete_(&row);
        if (met < 20) items->getOrCreate(100 + met);
        met += row.getInt("type") < 100;
    }
    EXPECT_EQ(met, 40);
    // The 20 rows added on the way, 100 to 119, are left. Had the walk reached them, they would
    // have been deleted too.
    EXPECT_EQ(items->count(), 20);
    // next() and prev() wrap around at the ends of the set.
    EXPECT_EQ(items->get(119)->next(), items->first());
    EXPECT_EQ(items->first()->prev(), items->get(119));
}

TEST_F(LiveData, queries) {
    items->reset();
    const List amounts = {"3", 0, 2.5, 3, "x"};
    // Row keys 0 to 4 match the places in the list, so an expected text such as "0 3 " names the
    // rows with "3" and 3.
    for (int i = 0; i < 5; ++i) items->create({{"amount", amounts[static_cast<size_t>(i)]}}, i);

    const struct {
        const char* oper;
        Value value;
        const char* keys;
    } cases[] = {
        {">", 0, "0 2 3 "},
        {">=", 3, "0 3 "},
        {"=", 2, "2 "},
        {"=", "3", "0 3 "},
        {"!=", 3, "1 2 "},
        {"in", List{0, 3}, "0 1 3 "},
        {"notin", List{0, 3}, "2 4 "},
        {"like", 3, ""},
        {"=", nullptr, ""},
        {"in", List{}, ""},
        {"<", 1, "1 "},
    };
    // Text that is a number compares as one, and "=" with 2 finds 2.5, which rounds to 2. "x" does
    // not pass for 0: notin is the one operator here that finds row 4. An unknown operator, a null
    // value or an empty list finds nothing.
    for (auto& [oper, value, wanted] : cases) {
        std::string keys;
        for (TabulonRow& row : items->where("amount", oper, value)) keys += row.rowKey().string() + " ";
        EXPECT_EQ(keys, wanted) << oper;
    }
    // 3 + 0 + 2.5 + 3 = 8.5; the "x" adds nothing.
    EXPECT_EQ(items->sum("amount"), 8.5f);
    // "3" and 3 count as two different values here, though the comparisons above treat them alike.
    EXPECT_EQ(items->distinct("amount"), 5);
    EXPECT_EQ(items->yam("amount"), 3);
    EXPECT_THROW(items->max("amount"), GameError);
    EXPECT_EQ(items->sort("amount", TabulonRowSet::Order::Descending)[2], items->get(2));
    // Row 3 has the largest amount, so the next one by amount is the smallest, the 0 of row 1.
    EXPECT_EQ(items->next(items->get(3).get(), "amount"), items->get(1));
    EXPECT_THROW(items->list("name"), GameError);
    // A query hands out the rows of the set itself and no copies, so the change shows up in items.
    items->where("amount", "=", 0)->first()->set("amount", 1);
    EXPECT_EQ(items->get(1)->getInt("amount"), 1);

    items->reset();
    EXPECT_EQ(items->max("amount"), 0);
    for (int i = 0; i < 3; ++i) items->create({{"amount", i < 2 ? 2 : 4}}, i);
    EXPECT_EQ(items->yam("amount"), 2);
}

TEST_F(LiveData, objects) {
    EXPECT_EQ(player, server.get<User>("7"));
    EXPECT_EQ(server.get<TabulonRow>("7"), nullptr);
    EXPECT_THROW(server.get("7", "alien"), GameError);
    EXPECT_EQ(server.get("1", "Crew")->valInt("size"), 0);
    // The set holds one row although nothing was added to it by this test.
    EXPECT_EQ(server.get("1", "Crew")->getRowSet("crews")->count(), 1);

    // A new definition counts for objects made from now on: player keeps its sets, while user 8 is
    // made without users.
    server.addDef("user", {{"more", List{}}});
    EXPECT_TRUE(player->hasRowset("users"));
    EXPECT_FALSE(server.get("8", "user")->hasRowset("users"));
    EXPECT_THAT(log, IsEmpty());
    server.update({{"object", "user"}, {"object_id", 8}, {"row_set", "users"}, {"key", ""}}, {});
    // An update for a set that the object lacks is logged and dropped, and the caller sees no
    // error.
    EXPECT_THAT(log, ElementsAre("Cannot find rowset users"));
}

TEST_F(LiveData, setsAreFilledWhenTheyAreFirstAskedFor) {
    User* other = server.get<User>("8");
    std::vector<std::string> filled;
    // Called once for each set, when it is first needed, to put in its starting rows.
    other->fillOnDemand([&](TabulonRowSet& empty) {
        filled.push_back(empty.name().string());
        empty.setNativeData({{"1", Map{{"amount", 5}}}});
    });
    EXPECT_EQ((*other)["items"]->get(1)->getInt("amount"), 5);
    other->update({{"row_set", "pairs"}, {"key", "1"}}, {{"amount", 6}});
    // The update filled the set first and then replaced the amount, so 6 wins over the 5 of the
    // filler.
    EXPECT_EQ(other->getRowSet("pairs")->get(1)->getInt("amount"), 6);
    EXPECT_THAT(filled, ElementsAre("items", "pairs"));

    other->reset();
    // Each filler puts in one row. That users and personal were filled and still count 0 shows
    // that reset asked for them first and emptied them afterwards.
    for (auto& [name, rowSet] : other->rowSets()) EXPECT_EQ(rowSet->count(), 0) << name.view();
    EXPECT_THAT(filled, ElementsAre("items", "pairs", "users", "personal"));
}

TEST_F(LiveData, objectsAsText) {
    std::string text = server.serialize(*player);
    TabulonRowPtr old = items->get(12);
    // Changed after the text was made, so that reading it back has to bring the 3 again, in the
    // same player object.
    old->set("amount", 99);
    EXPECT_EQ(server.deserialze(text, true), player);
    EXPECT_EQ(player->getRowSet("items")->get(12)->getInt("amount"), 3);
    EXPECT_EQ(old->next(), nullptr);  // still leads to its own set, which was emptied

    player->copyRowsetLocally("pairs", "local_pairs");
    // The copied set brings its key columns along, so two parts still make "1|2". It belongs to
    // this player alone and not to the definition of user.
    EXPECT_EQ(player->getRowSet("local_pairs")->getOrCreate(1, 2)->rowKey(), "1|2");
    EXPECT_FALSE(server.get("9", "user")->hasRowset("local_pairs"));
}

// What is kept on this device

namespace {
class DeviceRows : public testing::Test {
protected:
    DeviceRows() {
        Log::setQuiet(true);
        // A fake clock lets the test decide how much time passes.
        Clock::current().useFake();
    }

    World world;
    World::Enter inside{world};
};

// Signs in to whichever world is entered, so calling it inside a second world acts like a new
// start of the game. The sets are defined before the user is authenticated, and stored rows are
// read from files that are already there by then.
TabulonObject& signIn() {
    TabulonAuthorityDevice& device = TabulonAuthorityDevice::Singleton();
    device.addDef("user", {{"users", List{}}, {"items", List{"type"}}});
    device.authenticate({{"DeviceID", Map{}}}, {});
    Game::setDeviceMe(device.me());
    return *device.me();
}
const char* const usersFile = "deviceAuthority/Dev/user_A1/users.json";
const char* const itemsFile = "deviceAuthority/Dev/user_A1/items.json";
}  // namespace

TEST_F(DeviceRows, areWrittenOnPauseAndReadAgain) {
    TabulonObject& player = signIn();
    player.getRowSet("items")->getOrCreate(5)->update({{"amount", 3}});
    EXPECT_FALSE(Files::persistent().exists(itemsFile));
    AppEvents::current().onPause(true);
    std::string items = *Files::persistent().read(itemsFile);
    // The first 33 characters stand before the JSON and are left out of the comparison.
    EXPECT_EQ(items.substr(33), "{\"5\":{\"type\":\"5\",\"amount\":3}}");
    EXPECT_EQ(player.getInt("cloud_save_sequence"), 1);
    Tabulon::OnApplicationPause();
    // Nothing has changed since the last write, so a second pause does not raise the number.
    EXPECT_EQ(player.getInt("cloud_save_sequence"), 1);

    auto startWith = [&](const std::string& file) {
        World next;
        World::Enter other(next);
        Log::setQuiet(true);
        // The file has to be there before signIn, which starts from what is stored.
        Files::persistent().write(itemsFile, file);
        int amount = signIn().getRowSet("items")->getOrCreate(5)->getInt("amount");
        return std::pair(amount, Files::persistent().exists(itemsFile));
    };
    std::string edited = items;
    // The file ends in "3}}", so the third character from the end is the amount. It becomes 9
    // while the part before the JSON stays as it was.
    edited[edited.size() - 3] = '9';
    EXPECT_EQ(startWith(items), std::pair(3, true));
    // The changed file is refused as a whole and deleted: the amount is that of a new row, 0, and
    // not 9. An empty file fares the same.
    EXPECT_EQ(startWith(edited), std::pair(0, false));
    EXPECT_EQ(startWith(""), std::pair(0, false));
}

TEST_F(DeviceRows, areWrittenTwoMinutesAfterTheFirstChange) {
    TabulonRowSet* items = signIn().getRowSet("items");
    Clock::current().setSecondsPerFrame(1);
    items->getOrCreate(1);
    FrameLoop::current().steps(60);
    items->getOrCreate(2);
    FrameLoop::current().steps(59);
    // At one second a frame, 119 seconds have passed since the first change and 59 since the
    // second.
    EXPECT_FALSE(Files::persistent().exists(itemsFile));
    FrameLoop::current().steps(3);
    // At 122 seconds both rows are written. If the second change had restarted the wait, nothing
    // would be due before 180.
    EXPECT_NE(Files::persistent().read(itemsFile).value_or("").find("\"2\""), std::string::npos);
}

TEST_F(DeviceRows, stayToBeWrittenWhenTheDiskIsFull) {
    auto disk = std::make_unique<MemoryFolder>();
    // The folder is handed over below, so this reference is how the test still reaches it. It is
    // put in place before signIn, so that all files go there.
    MemoryFolder& folder = *disk;
    Files::usePersistent(std::move(disk));
    signIn().getRowSet("items")->getOrCreate(1);
    folder.setFull(true);
    Tabulon::OnApplicationPause();
    EXPECT_FALSE(folder.exists(itemsFile));
    folder.setFull(false);
    // The failed write left the rows marked as unsaved, so quitting tries again and succeeds now
    // that there is room.
    AppEvents::current().quit();
    EXPECT_TRUE(folder.exists(itemsFile));
}

TEST_F(DeviceRows, namesThatLeaveTheFolderMakeNoFile) {
    // Separators of either kind, a line break and an empty name each give an empty file name.
    for (const char* name : {"../users", "a/b", "", "a\\b", "a\nb"}) {
        EXPECT_EQ(TabulonRowSet::DeviceAuthorityInternalFileName("user", "A1", name), "") << name;
    }
    EXPECT_EQ(TabulonRowSet::DeviceAuthorityInternalFileName("user", "A1", "users"), usersFile);
    // The shop is part of the path, so the same user has separate files for each shop.
    PlatformProfile::current().shop = PlatformProfile::Shop::Google;
    EXPECT_EQ(TabulonRowSet::DeviceAuthorityInternalFileName("user", "A1", "users"),
              "deviceAuthority/GooglePlay/user_A1/users.json");
}
