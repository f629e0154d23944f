#include "boot/art/background_swapper.hpp"
#include "common/localization/string_localized.hpp"
#include "common/remote/asset_bundle_loader.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "display/loading/modal_asset_bundle_loading.hpp"
#include "engine/assets/picture.hpp"
#include "engine/files/settings.hpp"
#include "engine/scene/scene.hpp"
#include "engine/template/template.hpp"
#include "framework/root/game.hpp"
#include "tests/journeys/support/journey.hpp"
#include "tests/support/scripted_http.hpp"

using PackScreensJourney = Journey;

TEST_F(PackScreensJourney, WhatTheStartLacksIsFetchedOnTheWayToTheLobby) {
    begin();
    Game::loadContext("contextLoadUser");
    look("another player is coming");
    EXPECT_TRUE(dialog<ModalAssetBundleLoading>());

    for (const char* pack : {"prog_paper_sea_book", "prog_paper_sea_lobby"})
        TypeSelect::Select("asset_bundles")->firstWhere("name", pack)->set("loading", "Bootstrap");
    Game::loadContext("contextLoadAssetBundles");
    waitFor([] { return Scene::current().find("StateBundleLoading/download"); });
    EXPECT_EQ(textAt("download/count"), StringLocalized("loading_files", {0, 2}).value().string());
    film("packs come", 0, 1);
    waitFor([] { return Game::CurrentContext() == User::getLobbyContext(); });
    EXPECT_TRUE(AssetBundleLoader::BundleExists("prog_paper_sea_book"));
}

TEST_F(PackScreensJourney, ASpecialBackgroundComesBeforeTheKeptOneAndThatBeforeTheUsual) {
    constexpr const char* kept = R"({"loading_art": "", "welcome_art": "scene/library"})";
    constexpr const char* fromTheWeb = R"({"loading_art": "", "welcome_art": "https://pictures.example/spring"})";
    constexpr struct {
        const char *lobbyData, *fields, *shown, *shownLater;
    } cases[] = {
        {"no JSON", R"("_welcome": true)", "usual", "usual"},
        {R"({"welcome_art": "scene/library"})", R"("_welcome": true)", "usual", "usual"},
        {kept, R"("_loading": true)", "usual", "usual"},
        {kept, R"("_welcome": true, "_endTime": 1700000000)", "kept", "kept"},
        {kept, R"("_welcome": true, "_endTime": 1900000000)", "special", "special"},
        {fromTheWeb, R"("_welcome": true)", "usual", "kept"},
    };
    begin();
    device().web().answer("pictures.example", Picture(4, 4).png());
    for (auto [lobbyData, fields, shown, shownLater] : cases) {
        Settings::current().set("lobby_data", lobbyData);
        Object& screen = Template::read("screen", std::string(R"({"name": "screen", "BackgroundSwapper": {
            "_backgroundDefault": "usual", "_backgroundSpecial": "special", "_backgroundCached": "kept", )") +
                                                      fields + R"(},
            "children": [{"name": "usual", "Image": {}}, {"name": "special", "Image": {}},
                         {"name": "kept", "Image": {}, "children": [{"name": "light"}]}]})")
                             ->copy();
        for (const char* now : {shown, shownLater}) {
            for (Object* background : screen.children())
                EXPECT_EQ(background->activeSelf(), background->name() == now) << lobbyData << fields;
            run(0.5);
        }
        screen.destroy();
    }
}
