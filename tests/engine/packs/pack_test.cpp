#include <gtest/gtest.h>

#include "base/codec/digest.hpp"
#include "base/life/world.hpp"
#include "base/log/log.hpp"
#include "base/time/clock.hpp"
#include "base/value/json.hpp"
#include "engine/files/desktop_folder.hpp"
#include "engine/files/files.hpp"
#include "engine/files/memory_folder.hpp"
#include "engine/packs/pack_art.hpp"
#include "engine/packs/pack_load.hpp"
#include "engine/puppet/puppet_kind.hpp"
#include "engine/run/inbox.hpp"
#include "tests/support/scripted_http.hpp"

namespace {
struct PackTest : testing::Test {
    World world;
    World::Enter here{world};
    ScriptedHttp& http = ScriptedHttp::install();
    const std::string address = "https://content.example/forest.pack";
    const std::string archive = PackArchive::make({{"characters/fox.json", "{}"}, {"characters/fox.png", "pixels"}});

    PackTest() {
        Log::setQuiet(true);
        Clock::current().useFake();
    }
    std::shared_ptr<PackLoad> load(std::string_view place, std::string_view version = {}) {
        auto load = PackLoad::start(place, version);
        for (int i = 0; i < 100 && !load->ended(); ++i) {
            Clock::current().advance(1);
            Clock::current().beginFrame();
            Inbox::current()->deliver();
        }
        EXPECT_TRUE(load->ended());
        return load;
    }
};

TEST_F(PackTest, IsFetchedOnceForEachVersion) {
    auto useCache = [] { Files::useCache(std::make_unique<DesktopFolder>(testing::TempDir() + "packs")); };
    useCache();
    Files::cache().remove("packs");  // what a run that broke off has left
    http.answer("forest", archive);
    auto first = PackLoad::start(address, "1");
    int calls = 0;
    first->whenEnded([&](PackLoad&) { ++calls; });
    EXPECT_EQ(load(address, "1"), first);
    ASSERT_TRUE(first->ready()) << first->error();
    EXPECT_EQ(calls, 1);
    EXPECT_EQ(first->pack()->read("fox"), "{}");
    EXPECT_EQ(first->pack()->read("fox", "png"), "pixels");
    EXPECT_FALSE(first->pack()->has("characters/fox"));
    EXPECT_TRUE(load(address, "2")->ready());
    EXPECT_EQ(http.requests.size(), 2u);
    EXPECT_EQ(first->pack()->read("fox"), "{}");

    // At the next start, without a network, the newest one is still there, and clears the other away.
    World next;
    World::Enter there(next);
    Log::setQuiet(true);
    useCache();
    EXPECT_TRUE(load(address, "2")->ready());
    EXPECT_EQ(Files::cache().list().size(), 1u);
    Files::cache().remove("packs");
}

TEST_F(PackTest, ComesWithoutRoomOnTheDiskToo) {
    static_cast<MemoryFolder&>(Files::cache()).setFull(true);
    http.answer("forest", archive);
    auto forest = load(address);
    ASSERT_TRUE(forest->ready()) << forest->error();
    EXPECT_EQ(forest->pack()->read("fox"), "{}");
    EXPECT_TRUE(Files::cache().list().empty());
}

TEST_F(PackTest, MayBeAFolderThatCameWithTheGame) {
    Files::resources().write("packs/forest/characters/fox.json", "{}");
    EXPECT_EQ(load("forest")->pack()->read("fox"), "{}");
    EXPECT_FALSE(load("desert")->ready());
    EXPECT_FALSE(load("../forest")->ready());
}

TEST_F(PackTest, BringsItsArtAndAVersionThatFollowsIt) {
    auto pack = [&](const char* name, const char* clips) {
        Files::resources().write(
            "packs/" + std::string(name) + ".pack",
            PackArchive::make({{"art/atlas.json", R"({"pages": [{"file": "art/fox.pix", "width": 4, "height": 4}],
                                                      "pictures": {"characters/fox": {"page": 0, "w": 4, "h": 4}}})"},
                               {"puppets/fox.rig.json", R"({"size": [4, 4], "parts": [],
                                                            "joints": [{"name": "tail", "parent": -1, "pivot": [0, 0]}]})"},
                               {"puppets/fox.json", clips}}));
        return load(name)->pack();
    };
    auto forest = pack("forest", R"({"clips": {}})");
    EXPECT_EQ(forest->version(), pack("same", R"({"clips": {}})")->version());
    EXPECT_NE(forest->version(), pack("other", R"({"clips": { }})")->version());

    addPackArt(forest);
    EXPECT_TRUE(Sprite::exists("characters/fox"));
    ASSERT_TRUE(PuppetKind::find("fox"));
    EXPECT_EQ(PuppetKind::find("fox")->joint("tail"), 0);
}

TEST_F(PackTest, RefusesDamageAndHostilePaths) {
    auto refused = [&](const std::string& bytes) {
        http.answer("forest", bytes);
        auto pack = load(address, Digest::sha256(bytes));
        return !pack->ready() && !pack->error().empty() && Files::cache().list().empty();
    };
    for (size_t length = 0; length < archive.size(); ++length)
        EXPECT_TRUE(refused(archive.substr(0, length))) << length;
    EXPECT_TRUE(refused(archive + "x"));
    std::string index = R"({"files":[{"path":"../../harm","size":4,"digest":""}]})";
    char size[9];
    std::snprintf(size, sizeof size, "%08zx", index.size());
    EXPECT_TRUE(refused("marigale pack 1\n" + std::string(size) + Digest::sha256(index) + index + "harm"));
    EXPECT_TRUE(refused("<html>Please log in to this network</html>"));
    EXPECT_THROW(PackArchive::make({{"../harm", ""}}), GameError);

    std::string damaged = archive;
    damaged.back() ^= 1;
    EXPECT_TRUE(refused(damaged));

    // Damage that comes while it is in use spoils only what it has hit.
    http.answer("forest", archive);
    auto pack = load(address)->pack();
    Files::cache().write(pack->name(), damaged);
    EXPECT_EQ(pack->read("fox", "json"), "{}");
    EXPECT_EQ(pack->read("fox", "png"), std::nullopt);
    EXPECT_EQ(pack->read("fox", "json"), "{}") << "the rest is still whole";

    // The next start fetches it again.
    std::string name = pack->name();
    World next;
    World::Enter there(next);
    Log::setQuiet(true);
    Clock::current().useFake();
    ScriptedHttp::install().answer("forest", archive);
    Files::cache().write(name, damaged);
    auto again = load(address);
    ASSERT_TRUE(again->ready()) << again->error();
    EXPECT_EQ(again->pack()->read("fox", "png"), "pixels");
}

TEST_F(PackTest, FailuresAreToldAndMayBeTriedAgain) {
    EXPECT_EQ(load(address)->error(), "the server answered 404");
    http.hang("forest");
    auto hanging = PackLoad::start(address);
    Clock::current().advance(20);
    EXPECT_EQ(load(address)->error(), "the server went silent");
    EXPECT_TRUE(hanging->ended());
    http.answer("forest", archive);
    EXPECT_TRUE(load(address)->ready());
}
}  // namespace
