#include "common/remote/asset_bundle_loader.hpp"
#include "common/rules/player_room.hpp"
#include "common/templates/templates.hpp"
#include "data/types/type_select.hpp"
#include "display/loading/modal_loading_fullscreen.hpp"
#include "engine/files/files.hpp"
#include "engine/packs/archive.hpp"
#include "engine/ui/slider.hpp"
#include "tests/journeys/support/journey.hpp"
#include "tests/support/scripted_http.hpp"

using PacksJourney = Journey;

TEST_F(PacksJourney, ARoomsPackComesIsKeptAndIsDroppedAgain) {
    auto openPanel = [&] {
        tap("developer");
        tapText("Content packs");
        tap("next");
        run(1);
    };
    begin("dev");
    openPanel();
    look("arrived");
    std::string pack(textAt("status").substr(0, textAt("status").find(' ')));
    EXPECT_EQ(textAt("status"), pack + " is here.");
    EXPECT_EQ(Files::cache().list("packs/" + pack).size(), 1u);

    cutConnection();
    tap("next");
    look("did not come");
    restoreConnection();
    tap("again");
    look("came after all");
    EXPECT_TRUE(textAt("status").ends_with("is here."));

    restart(minute);
    cutConnection();
    AssetBundleLoader::LoadAssetBundle(pack, {});
    run(1);
    EXPECT_TRUE(AssetBundleLoader::BundleExists(pack));
    restoreConnection();
    AssetBundleLoader::RemoveBundle(pack);
    restart(minute);
    EXPECT_TRUE(Files::cache().list("packs/" + pack).empty());
}

TEST_F(PacksJourney, ALoadingScreenWaitsForPacksAndLetsThePlayerRetryOrLeave) {
    int opened = 0;
    auto open = [&](const char* data) {
        Helpers::GetPrefabRow("modal_confirm")->set("data", data);
        Helpers::LoadFullScreenBundles("modal_confirm", [&] { ++opened; });
    };
    begin("settled");
    cutConnection();
    open(R"({"bundle_req": ["house_rm4", "house_rm9"]})");
    waitFor([&] { return shows("pack_failed"); }, 15);
    look("failed");
    restoreConnection();
    tap("retry");
    look("loading", 0.4);
    EXPECT_EQ(opened, 0);
    waitFor([&] { return !dialog<ModalLoadingFullscreen>(); });
    EXPECT_EQ(opened, 1);
    EXPECT_TRUE(AssetBundleLoader::BundleExists("house_rm9"));

    open(R"({"bundle_req": ["house_rm4"]})");
    run(0.3);
    EXPECT_EQ(opened, 2) << "a pack that is there is not waited for";

    open(R"({"bundle_req": ["house_rm2"]})");
    back();
    run(3);
    EXPECT_EQ(opened, 2);
    EXPECT_FALSE(dialog<ModalLoadingFullscreen>());
}

TEST_F(PacksJourney, ALoadingBarStandsForThePackThatIsWaitedForAndNotForTheSmallOnesThatItNeeds) {
    begin("settled");
    ScriptedHttp& web = ScriptedHttp::install();
    web.hang("");
    for (const char* small : {"/house_general/", "/house_lobby/"})
        web.answer(small, PackArchive::make({{"a.txt", "a"}}), 0.5);
    Helpers::LoadFullScreenBundles("modal_rooms", {});
    waitFor([] { return AssetBundleLoader::BundleExists("house_lobby"); });
    run(0.5);
    EXPECT_EQ(dialog<ModalLoadingFullscreen>()->object().getBelow<Slider>()->value(), 0);
}

TEST_F(PacksJourney, TheServerHandsOutItsPacksAndNothingElse) {
    begin();
    std::string version =
        TypeSelect::Select("asset_bundles")->firstWhere("name", "house_rm4")->getString("version").string();
    const std::pair<std::string, int> cases[] = {{"house_rm4/" + version + "/iOS/house_rm4", 200},
                                                 {"house_rm4/1/iOS/house_rm4", 404},
                                                 {"../" + version + "/iOS/..", 404},
                                                 {"house_rm4/" + version + "/iOS/../../players.db", 404}};
    for (auto& [path, status] : cases)
        server.inside([&](PracticeGame& game) {
            EXPECT_EQ(game.answer({"/assetBundles/app/" + path, {}}).status, status) << path;
        });
}
