/*
 * Packs, pictures, sound clips and launch parameters are fetched here from a scripted server. The
 * fixture tells the name of a pack when its download starts, and load() tells how the request
 * ended, so take() gives the order of both. Counting http.requests shows what was shared, repeated
 * or taken from the device. Frames and seconds have to pass before replies, retries and callbacks
 * arrive.
 */
#include "common/remote/asset_bundle_loader.hpp"
#include "common/remote/remote_audio_loader.hpp"
#include "common/remote/remote_image_loader.hpp"
#include "engine/assets/picture.hpp"
#include "engine/files/desktop_folder.hpp"
#include "engine/files/files.hpp"
#include "engine/packs/archive.hpp"
#include "engine/platform/profile.hpp"
#include "framework/links/run_parameters.hpp"
#include "tests/common/common_test.hpp"
#include "tests/support/scripted_http.hpp"

using namespace AssetBundleLoader;

namespace {
class RemoteContent : public CommonTest {
protected:
    RemoteContent() {
        player({{"level", 1}});
        // Whatever pack is asked for gets this intact archive, unless a test gives an answer of
        // its own for that pack.
        http.answer("/assetBundles/", sound);
        OnBundleDownloadStarted->add([this](const Text& name) { tell(name.string()); });
    }
    // "done" means that the request is over, not that the pack is there: a damaged pack ends with
    // it too. "unknown" is for a name the table does not have.
    void load(const char* name) {
        LoadAssetBundle(name, [this] { tell("done"); }, [this] { tell("unknown"); });
        frames(3);
    }
    // Both members are declared below the constructor but initialized before its body, which uses
    // them.
    ScriptedHttp& http = ScriptedHttp::install();
    std::string sound = PackArchive::make({{"note.txt", std::string(300, 'a') + "b"}});
};
}  // namespace

TEST_F(RemoteContent, DependenciesComeInTheirOrderAndOddOnesHoldNothingUp) {
    // "top" and "late" depend on each other, "off" is inactive, "early" is named twice and "none"
    // has no row.
    table("asset_bundles", R"({
        "1": {"name": "top", "active": 1, "dependencies": "[\"late\",\"off\",\"early\",\"early\",\"none\"]"},
        "2": {"name": "late", "active": 1, "dependencies": "[\"top\"]"},
        "3": {"name": "early", "active": 1, "sort_order": 2}, "4": {"name": "off", "active": 0}})");
    LoadAssetBundle("early", [this] { tell("first"); });
    load("top");
    EXPECT_EQ(take(), "early late top first done ");
    // "early" is fetched once, though it was asked for alone and named twice; "off" and "none"
    // cause no request.
    EXPECT_EQ(http.requests.size(), 3u);
    load("none");
    EXPECT_EQ(take(), "unknown ");
}

TEST_F(RemoteContent, TheStartsPacksComeInTurnAndOneWithAConditionWhenItIsMet) {
    table("asset_bundles", R"({
        "1": {"name": "b", "active": 1, "loading": "Bootstrap"},
        "2": {"name": "a", "active": 1, "loading": "Bootstrap", "sort_order": 1},
        "3": {"name": "earned", "active": 1, "loading": "Background", "req_ml":
            [{"type": "cell", "rowSet": "users", "rowKey": "", "column": "level", "operator": ">=", "target": 5}]}})");
    LoadForBootstrap([this] { tell("ready"); });
    frames(10);
    // "a" with its sort_order goes before "b", which has none. "earned" stays out, as level 1 does
    // not meet the required 5.
    EXPECT_EQ(take(), "a b ready ");
    table("asset_bundles", R"({"3": {"name": "earned", "active": 1, "version": 8}})");
    // The change of level is enough to start the download; nobody asks for the pack again. Its
    // address carries version 8, which the table got after the bootstrap.
    Game::Me()->defaultRow()->set("level", 5);
    frames(5);
    EXPECT_EQ(take(), "earned ");
    EXPECT_NE(http.requests.back().address.find("/earned/8/"), std::string::npos);
    EXPECT_EQ(bundlesLoaded(), 3);
}

TEST_F(RemoteContent, ADamagedPackIsFetchedAgainAndANewVersionReplacesTheOld) {
    table("asset_bundles", R"({"1": {"name": "a", "active": 1, "version": 2}})");
    // A copy from an earlier version lies in the cache, to be gone once the new one has arrived.
    Files::cache().write("packs/a/old.pack", sound);
    std::string damaged = sound;
    // One flipped bit near the end leaves the size as it was, so the damage shows only in the
    // content.
    damaged[damaged.size() - 2] ^= 1;
    http.answer("/a/2/", damaged);
    load("a");
    EXPECT_EQ(take(), "a done ");
    EXPECT_FALSE(BundleExists("a"));

    http.answer("/a/2/", sound);
    load("a");
    // The pack is found in spite of the capital letter, and its note.txt in spite of the folder in
    // the path.
    EXPECT_TRUE(ReadFromBundle("A", "texts/note", "txt"));
    EXPECT_THAT(Files::cache().list("packs/a"), testing::Contains(testing::EndsWith(".pack")).Times(1));
    EXPECT_FALSE(Files::cache().exists("packs/a/old.pack"));
}

TEST_F(RemoteContent, APackIsOnlyThereWithThoseItDependsOn) {
    table("asset_bundles", R"({
        "1": {"name": "event", "active": 1, "dependencies": "[\"figure\",\"off\"]"},
        "2": {"name": "figure", "active": 1}, "3": {"name": "off", "active": 0}})");
    // This reply is no archive. "event" still reports done, but without "figure" it does not count
    // as loaded.
    http.answer("/figure/", "got lost");
    load("event");
    EXPECT_EQ(take(), "figure event done ");
    http.answer("/figure/", sound);
    // The first visit starts both packs again, as one was lacking, and the second finds them
    // there. The expected text therefore names the packs once and says "whole" twice.
    for (int visit = 0; visit < 2; ++visit) {
        whenLoaded("event", [this] { tell(BundleExists("figure") ? "whole" : "in parts"); });
        frames(3);
    }
    EXPECT_EQ(take(), "figure event whole whole ");
}

TEST_F(RemoteContent, PacksAndPicturesComeThoughAWokenPhoneHasItsLineOnlyAfterSeconds) {
    table("asset_bundles", R"({"1": {"name": "a", "active": 1}})");
    http.answer(".png", Picture(2, 2).png());
    http.online = false;
    load("a");
    RemoteImageLoader::Preload("https://example.org/face.png", [this] { tell("face"); });
    // Both requests outlast ten seconds offline and succeed after the line returns, without being
    // made anew. The start of "a" is told once all the same.
    seconds(10);
    http.online = true;
    seconds(3);
    EXPECT_EQ(take(), "a face done ");
    EXPECT_TRUE(BundleExists("a"));
}

TEST_F(RemoteContent, AHostileNameFetchesAndRemovesNothing) {
    table("asset_bundles", R"({"1": {"name": "..", "active": 1}, "2": {"name": ""}, "3": {"name": "a/../b"}})");
    // The third name, taken as a path below packs/a, would lead to this file, which has to survive
    // the removal and the cleaning.
    Files::cache().write("packs/b/kept.pack", sound);
    load("..");
    RemoveBundle("..");
    CleanCache();
    // The caller still gets an answer, but no download was started.
    EXPECT_EQ(take(), "done ");
    EXPECT_TRUE(http.requests.empty());
    EXPECT_TRUE(Files::cache().exists("packs/b/kept.pack"));
}

TEST_F(RemoteContent, PicturesShareDownloadsWaitForASlotAndAreTriedAgain) {
    table(
        "settings",
        R"({"1": {"name": "concurrent_image_loads", "value": 2}, "2": {"name": "remote_image_cache_size", "value": 2}})");
    auto ask = [this](std::string name) {
        RemoteImageLoader::Preload("https://example.org/" + name, [=, this] { tell(name); });
    };
    // The copy on the device is no readable picture, so a.png has to be fetched in spite of it.
    DeviceCopy(RemoteImageLoader::CachePath, "https://example.org/a.png").write("no picture");
    http.answer(".png", Picture(2, 2).png(), 1);
    for (const char* name : {"a.png", "a.png", "b.png", "c.png", "d.jpg"}) ask(name);
    // The two requests for a.png share a download and b.png takes the second slot; the others
    // wait.
    EXPECT_EQ(http.requests.size(), 2u);
    seconds(3);
    EXPECT_EQ(take(), "a.png a.png b.png c.png ");
    // The cache holds two pictures, and a.png had to make room for later ones.
    EXPECT_FALSE(RemoteImageLoader::SpriteCache().Get("https://example.org/a.png"));

    http.answer(".jpg", Picture(2, 2).png());
    ask("a.png");
    ask("d.jpg");
    frames(3);
    EXPECT_EQ(take(), "a.png d.jpg ");
    // These are a, b and c once each and d.jpg twice. The second a.png comes from its copy on the
    // device, and the failed d.jpg is asked for anew.
    EXPECT_EQ(http.requests.size(), 5u);
}

TEST_F(RemoteContent, AClipIsFetchedOnceForAllWhoAsk) {
    table("settings", R"({"123": {"value": "https://example.org/tune.ogg"}})");
    auto ask = [this](const char* path) { RemoteAudioLoader::LoadClip([this](auto) { tell("clip"); }, path); };
    // Nothing answers yet, so this request fails without a clip. The failure is not kept, and the
    // next request tries again.
    ask("123");
    frames(3);
    http.answer("tune.ogg", *DesktopFolder("tests/engine/sound").read("tone.ogg"));
    ask("123");
    ask("https://example.org/tune.ogg");
    frames(3);
    ask("123");
    // Three of the four requests get the clip. The number 123 and the address from the settings
    // lead to the same one, so a single successful download serves all three.
    EXPECT_EQ(take(), "clip clip clip ");
    EXPECT_EQ(http.requests.size(), 2u);
}

TEST_F(RemoteContent, ThePagesAddressBringsLaunchParameters) {
    // "y" has no value and "z" has two equals signs, so both are left out. The part from "#" on
    // does not belong to the value of x.
    PlatformProfile::current().pageAddress = "https://example.org/?y&z=a=b&x=1#top";
    PlatformProfile::current().shop = PlatformProfile::Shop::Canvas;
    RunParameters::Listen();
    EXPECT_EQ(Json::write(RunParameters::LaunchParams()), R"({"x":"1"})");
}
