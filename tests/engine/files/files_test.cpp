#include "engine/files/files.hpp"

#include <signal.h>
#include <sys/resource.h>

#include <cmath>

#include "base/life/world.hpp"
#include "base/log/log.hpp"
#include "base/time/clock.hpp"
#include "engine/files/desktop_folder.hpp"
#include "engine/files/memory_folder.hpp"
#include "engine/files/settings.hpp"
#include "engine/run/inbox.hpp"

namespace {
struct FilesTest : testing::Test {
    World world;
    World::Enter here{world};
    FilesTest() { Log::setQuiet(true); }
};

TEST_F(FilesTest, BothKindsOfFolderBehaveAlike) {
    DesktopFolder disk(testing::TempDir() + "folder");
    MemoryFolder memory;
    for (Folder* folder : std::initializer_list<Folder*>{&disk, &memory}) {
        EXPECT_TRUE(folder->write("a/b/c.txt", "hello"));
        EXPECT_TRUE(folder->write("a/d", ""));
        EXPECT_TRUE(folder->write("ab", "x"));
        EXPECT_EQ(folder->read("a/b/c.txt"), "hello");
        EXPECT_EQ(folder->readPart("a/b/c.txt", 1, 3), "ell");
        EXPECT_EQ(folder->readPart("a/b/c.txt", 3, 3), std::nullopt);
        EXPECT_EQ(folder->read("a/d"), "");
        EXPECT_EQ(folder->read("a/none"), std::nullopt);
        EXPECT_LT(folder->age("a/d"), 10);
        EXPECT_EQ(folder->list("a"), (std::vector<std::string>{"a/b/c.txt", "a/d"}));
        folder->remove("a");
        EXPECT_EQ(folder->list(), std::vector<std::string>{"ab"});
        for (const char* name : {"", "/etc/passwd", "../x", "a/../../x", "a//b", "a/.", "a\\b", "c:x", "a\nb"}) {
            EXPECT_FALSE(folder->write(name, "harm")) << name;
            EXPECT_EQ(folder->read(name), std::nullopt) << name;
        }
        folder->remove("ab");
    }
}

// Else it would count as changed: also in the moment in which a second begins.
TEST_F(FilesTest, AFileNeverLooksNewerThanItIs) {
    DesktopFolder folder(testing::TempDir() + "age");
    folder.write("a", "x");
    const double written = Clock::current().utc();
    while (Clock::current().utc() < written + 1.1) {
        double now = std::floor(Clock::current().utc());
        ASSERT_LE(now - *folder.age("a"), written);
    }
}

TEST_F(FilesTest, AFullDiskLeavesTheOldFile) {
    DesktopFolder folder(testing::TempDir() + "full");
    ASSERT_TRUE(folder.write("save", "old"));
    rlimit before{};
    getrlimit(RLIMIT_FSIZE, &before);
    rlimit small{1000, before.rlim_max};
    auto handler = signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &small);
    bool written = folder.write("save", std::string(100'000, 'x'));
    setrlimit(RLIMIT_FSIZE, &before);
    signal(SIGXFSZ, handler);
    EXPECT_FALSE(written);
    EXPECT_EQ(folder.read("save"), "old");
    EXPECT_EQ(folder.list().size(), 1u);
    folder.remove("save");
}

TEST(Settings, OutliveTheWorldAndAreWrittenOnceAFrame) {
    std::string place = testing::TempDir() + "settings";
    {
        World world;
        World::Enter here(world);
        Files::usePersistent(std::make_unique<DesktopFolder>(place));
        auto& settings = Settings::current();
        settings.set("level", 5);
        settings.set("name", "Ana");
        settings.set("gone", 1);
        EXPECT_FALSE(Files::persistent().exists("settings.json"));
        Inbox::current()->deliver();
        EXPECT_TRUE(Files::persistent().exists("settings.json"));
        settings.remove("gone");
    }
    World world;
    World::Enter here(world);
    Files::usePersistent(std::make_unique<DesktopFolder>(place));
    auto& settings = Settings::current();
    EXPECT_EQ(settings.integer("level"), 5);
    EXPECT_EQ(settings.integer("name", 7), 7);
    EXPECT_EQ(settings.text("name"), "Ana");
    EXPECT_FALSE(settings.has("gone"));
    for (const std::string& file : Files::persistent().list()) Files::persistent().remove(file);
}

// Whatever happens to one file, the other heals it.
TEST(Settings, SurviveAnyDamageToOneOfTheirFiles) {
    constexpr const char* files[] = {"settings.json", "settings.copy.json"};
    std::string good;
    auto startWith = [&](const char* damaged, const std::string& content) {
        World world;
        World::Enter here(world);
        Log::setQuiet(true);
        for (const char* file : files) Files::persistent().write(file, file == damaged ? content : good);
        std::string key = Settings::current().text("key");
        Settings::current().flush();
        for (const char* file : files) EXPECT_EQ(Files::persistent().read(file), good) << content;
        return key;
    };
    {
        World world;
        World::Enter here(world);
        Settings::current().set("key", "secret");
        Settings::current().flush();
        good = *Files::persistent().read(files[0]);
    }
    for (const char* file : files)
        for (size_t i = 0; i < good.size(); ++i) {
            std::string changed = good;
            changed[i] ^= 1;
            EXPECT_EQ(startWith(file, changed), "secret");
            EXPECT_EQ(startWith(file, good.substr(0, i)), "secret");
        }
}

TEST_F(FilesTest, WhatCameWithTheGameIsNotTouched) {
    auto folder = std::make_unique<MemoryFolder>();
    folder->write("broken.json", "{");
    Files::useResources(std::move(folder));
    EXPECT_TRUE(Files::readJson(Files::resources(), "broken.json").none());
    Files::resources().remove("broken.json");
    EXPECT_FALSE(Files::resources().write("broken.json", "{}"));
    EXPECT_EQ(Files::resources().read("broken.json"), "{");
}

TEST_F(FilesTest, SettingsAreTriedAgainAfterAFullDisk) {
    auto folder = std::make_unique<MemoryFolder>();
    MemoryFolder& disk = *folder;
    Files::usePersistent(std::move(folder));
    disk.setFull(true);
    Settings::current().set("level", 5);
    Inbox::current()->deliver();
    EXPECT_FALSE(disk.exists("settings.json"));
    disk.setFull(false);
    Settings::current().flush();
    EXPECT_TRUE(disk.exists("settings.json"));
}

TEST_F(FilesTest, SettingsOfAnOlderVersionAreReadAndLostOnesAreToldOf) {
    Files::persistent().write("settings.json", "{\"level\": 5}");
    EXPECT_EQ(Settings::current().integer("level"), 5);
    EXPECT_FALSE(Settings::current().has(Settings::lost));

    World next;
    World::Enter other(next);
    Files::persistent().write("settings.json", "{\"level\": 5, \"na");
    Files::persistent().write("settings.copy.json", "");
    EXPECT_EQ(Settings::current().integer("level", 1), 1);
    EXPECT_TRUE(Settings::current().has(Settings::lost));
    EXPECT_TRUE(Files::persistent().exists("settings.json.damaged"));
}
}  // namespace
