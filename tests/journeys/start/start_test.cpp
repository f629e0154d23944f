#include "base/value/json.hpp"
#include "boot/content/invocations.hpp"
#include "boot/dialogs/terms_dialogs.hpp"
#include "boot/overlay/shared_loading.hpp"
#include "boot/sequence/boot_strap.hpp"
#include "common/localization/localizations.hpp"
#include "common/remote/asset_bundle_loader.hpp"
#include "common/remote/remote_image_loader.hpp"
#include "data/types/type_select.hpp"
#include "display/connection/modal_connection_error.hpp"
#include "display/connection/modal_maintenance.hpp"
#include "display/connection/modal_refused.hpp"
#include "engine/draw/image.hpp"
#include "engine/files/files.hpp"
#include "engine/files/settings.hpp"
#include "engine/input/reach.hpp"
#include "engine/run/frame_loop.hpp"
#include "engine/services/scripted_outside.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/root/game.hpp"
#include "tests/journeys/support/journey.hpp"

namespace {
using StartJourney = Journey;
using StartUp::Operation;
using testing::ElementsAre;

bool isAt(Operation operation) {
    return BootStrap::Singleton() && std::ranges::count(BootStrap::Singleton()->activeOperations(), operation) > 0;
}
}  // namespace

TEST_F(StartJourney, RunsItsLayersInOrderAndOpensTheFirstScreenBeforeTheLastHasEnded) {
    std::vector<std::string> layers;
    bool completeAtFirstScreen = true;
    auto listen = [&] {
        BootStrap::OnLayerComplete->add([&] {
            EXPECT_TRUE(BootStrap::Singleton()->activeOperations().empty());
            layers.emplace_back();
        });
        BootStrap::OnOperationStarted->add([&](Operation started) {
            if (layers.back().empty()) layers.back() = nameOf(started);
        });
        Game::OnContextChange->add([&](Object*, Object* opened) {
            if (opened->name() == "contextWelcome") completeAtFirstScreen = BootStrap::Complete();
        });
    };
    begin({.player = "settled", .prepare = listen});
    EXPECT_THAT(layers, ElementsAre("GetTypes", "ServerAuthorityAuth", "TypeSettings", "LogSession", "AdTermsOfService",
                                    "BootstrapTOS", "AssetBundles", "OnlineServicesInit", "Notifications", "EventSync",
                                    "LocalContentCatalog", "KeyTracker", "IAPInitialize"));
    EXPECT_FALSE(completeAtFirstScreen);
    EXPECT_TRUE(BootStrap::Complete());
    EXPECT_EQ(stored("stats", "sessions")["c"], Value(15));

    BootStrap::BootStrapLayer layer(*BootStrap::Singleton(), BootStrap::BootStrapLayer::Waits::ForAll);
    bool ended = false;
    for (Operation operation : {Operation::TypeSettings, Operation::Halt}) layer.addOperation(operation);
    layer.run([&] { ended = true; }, [] {});
    layer.endThread(Operation::TypeSettings);
    expectError("TypeSettings thread ended more than once");
    EXPECT_FALSE(ended);
}

TEST_F(StartJourney, TheOverlayShowsPacksAndTipsAndAsksAboutAPackThatFails) {
    server.setDefinition("asset_bundles", 24001, {{"loading", "Bootstrap"}});
    server.delayNextReply("LogSession", 4);
    begin({.player = "settled", .language = "de", .waits = false});
    waitFor([] { return isAt(Operation::LogSession); });
    auto bar = [] { return Reach::objectsAt("bar/fill").at(0)->get<Image>()->fillAmount(); };
    run(0.5);
    float atFirst = bar();
    run(2);
    EXPECT_GT(bar(), atFirst) << "half of the reply is here";
    look("loading");
    std::string tip = textAt("tip");
    EXPECT_TRUE(std::ranges::any_of(TypeSelect::Select("loading_messages")->rows(), [&](const TypeRowPtr& row) {
        return Json::read(row->getRaw("message").text())["de"].text() == tip;
    })) << tip;

    BootStrap::whenCompleted(Operation::LogSession, [this] { cutConnection(); });
    waitFor([] { return isAt(Operation::AssetBundles); });
    EXPECT_EQ(textAt("files/count"), "Seite 0 von 1");
    film("a pack comes", 0, 1);
    waitFor([&] { return shows("pack_failed"); }, 15);
    look("pack failed");
    restoreConnection();
    tapText("button_try_again");
    waitFor([] { return Game::Context(); });
    EXPECT_TRUE(AssetBundleLoader::BundleExists("house_rm1"));
    reachLobby();
    EXPECT_FALSE(SharedLoading::instance());
}

TEST_F(StartJourney, GoesOnWhenAServerComesBackThatWentAwayAtAnyLayer) {
    int asked = 0;
    auto goAwayEachTime = [this] { BootStrap::OnLayerComplete->add([this] { cutConnection(); }); };
    begin({.player = "settled", .online = false, .waits = false, .prepare = goAwayEachTime});
    waitFor([&] { return dialog<ModalConnectionError>(); });
    look("no connection");
    EXPECT_TRUE(server.commands().empty());
    for (; asked < 20 && !Game::Context(); ++asked) {
        restoreConnection();
        tap("retry");
        waitFor([&] { return dialog<ModalConnectionError>() || Game::Context(); }, 15);
    }
    EXPECT_GE(asked, 6);
    restoreConnection();
    reachLobby();
    EXPECT_EQ(stored("stats", "sessions")["c"], Value(15));
}

TEST_F(StartJourney, WithoutConnectionItSpeaksThePlayersLanguage) {
    begin("settled");
    Localizations2::SetLanguage(TypeSelect::Select("languages")->firstWhere("code", "de")->id(), {});
    run(1);
    cutConnection();
    restartAndStay();
    waitFor([&] { return dialog<ModalConnectionError>(); });
    look("no connection");
    EXPECT_TRUE(shows("Keine Verbindung"));
}

TEST_F(StartJourney, WaitsOutMaintenanceThatBeginsBeforeOrAfterTheSignIn) {
    server.setSetting("maintenance", 1);
    begin({.player = "settled", .waits = false});
    waitFor([&] { return dialog<ModalMaintenance>(); });
    look("maintenance");
    tap("retry");
    waitFor([&] { return dialog<ModalMaintenance>(); });
    EXPECT_TRUE(isAt(Operation::ServerAuthorityAuth));

    server.setSetting("maintenance", 0);
    BootStrap::whenCompleted(Operation::ServerAuthorityAuth, [this] { server.setSetting("maintenance", 1); });
    tap("retry");
    waitFor([&] { return dialog<ModalMaintenance>(); });
    EXPECT_TRUE(isAt(Operation::GetMe));

    server.setSetting("maintenance", 0);
    tap("retry");
    reachLobby();
}

TEST_F(StartJourney, NobodyPlaysWithoutTheTablesOrHisRecord) {
    for (const char* needed : {"TypesGetCachable", "GetMe"}) {
        server.refuseNext(needed);
        begin({.player = "settled", .waits = false});
        waitFor([&] { return dialog<ModalConnectionError>(); });
        EXPECT_EQ(shows("loading_help"), needed == std::string("GetMe")) << "without tables there is no form";
        tap("retry");
        reachLobby();
        look("lobby");
    }
}

TEST_F(StartJourney, AnOldVersionIsSentToTheStore) {
    server.setSetting("least_version", "99.0.0");
    begin({.profile = "phone-android", .waits = false});
    waitFor([&] { return dialog<ModalOldVersion>(); });
    look("old version");
    back();
    tap("store");
    run(0.3);
    EXPECT_EQ(ScriptedOutside::current()->calls("device", "openAddress").size(), 1u);
    EXPECT_TRUE(isAt(Operation::GetTypes));
    look("store", 2);
    tap("sheet/back");
}

TEST_F(StartJourney, GoesOnWhenABanIsOver) {
    begin("settled");
    server.setRow(me(), "personal", "",
                  {{"banned_until", static_cast<int64_t>(now() + hour)}, {"ban_reason", "Shouting"}});
    restartAndStay();
    waitFor([&] { return dialog<ModalUserBanned>(); });
    look("banned");
    EXPECT_TRUE(shows("Shouting"));
    pass(hour);
    reachLobby();
}

TEST_F(StartJourney, AsksForTheTermsItselfWhereASettingSaysSo) {
    server.setSetting("tos_version", 1);
    server.setSetting("use_boostrap_tos", 1);
    begin({.player = "settled", .waits = false});
    waitFor([&] { return dialog<AbstractModalTOS>(); });
    back();
    look("terms");
    EXPECT_TRUE(isAt(Operation::BootstrapTOS));
    tapText("button_agree");
    reachLobby();
    EXPECT_EQ(stored("personal")["tos_accepted"], Value(1));

    server.setSetting("tos_version", 2);
    server.setSetting("att_tos_check", 1);
    restart();
    EXPECT_EQ(stored("personal")["tos_accepted"], Value(2)) << "by the mediator's own dialog";
}

TEST_F(StartJourney, DrawsSparinglyUntilTheSettingsAskForMore) {
    int atFirst = 0;
    auto listen = [&] { BootStrap::OnBegin->add([&] { atFirst = FrameLoop::current().framesPerSecond; }); };
    begin({.player = "settled", .prepare = listen});
    EXPECT_EQ(atFirst, 30);
    EXPECT_EQ(FrameLoop::current().framesPerSecond, 60);
}

TEST_F(StartJourney, ReportsAnOperationThatTakesLongOnce) {
    server.setSetting("enable_bootstrap_monitor", 1);
    server.setSetting("bootstrap_monitor_long_step_threshold", 2);
    server.delayNextReply("LogSession", 5);
    begin("settled");
    std::vector<Map> reports = server.commands("ErrorLog");
    ASSERT_EQ(reports.size(), 2u);
    EXPECT_THAT(std::string(reports[0]["command"].text()),
                testing::HasSubstr("LogSession is taking longer than 2 seconds"));
    EXPECT_THAT(std::string(reports[1]["command"].text()), testing::HasSubstr("did complete in"));
}

TEST_F(StartJourney, EmptiesThePictureCacheEachWeekAndAfterAnUpdate) {
    auto survivesARestart = [this](double secondsAway) {
        DeviceCopy photo(RemoteImageLoader::CachePath, "https://example.com/photo");
        photo.write("pixels");
        Settings::current().flush();
        restart(secondsAway);
        return photo.fresh(0);
    };
    begin("settled");
    EXPECT_TRUE(survivesARestart(6 * day));
    EXPECT_FALSE(survivesARestart(2 * day));
    Settings::current().set("lastClearVersion", "1.70.9");
    EXPECT_FALSE(survivesARestart(0));
}

TEST_F(StartJourney, DamagedFilesCostNothingThatTheServerKnows) {
    begin("settled");
    StoredObjects::Name player = me();
    Settings::current().set("musicMute", 1);
    Settings::current().flush();
    auto emptied = [](const std::string&) { return std::string(); };
    auto cut = [](const std::string& bytes) { return bytes.substr(0, bytes.size() / 2); };
    auto changed = [](std::string bytes) { return bytes[bytes.size() / 2] ^= 1, bytes; };
    const std::function<std::string(const std::string&)> damages[] = {emptied, cut, changed};
    for (auto& damage : damages)
        for (const char* spared : {"settings.json", "settings.copy.json"}) {
            for (Folder* folder : {&Files::persistent(), &Files::cache()})
                for (const std::string& file : folder->list())
                    if (file != spared) folder->write(file, damage(*folder->read(file)));
            restart();
            EXPECT_EQ(me(), player);
            EXPECT_EQ(Settings::current().integer("musicMute"), 1);
        }
    look("lobby");
}

TEST_F(StartJourney, WhoeverTheDeviceHasForgottenIsToldTheWayBack) {
    begin("settled");
    StoredObjects::Name player = me();
    openSettings();
    connectAccount();
    run(5);
    begin({.firstPlay = true});
    for (const char* file : {"settings.json", "settings.copy.json"}) Files::persistent().write(file, "");
    restartAndStay();
    waitFor([&] { return dialog<ModalMessage>() && !SharedLoading::instance(); });
    expectError("the key to its player");
    look("lost");
    EXPECT_TRUE(shows("card_lost_text"));
    back();
    connectAccount();
    waitFor([&] { return me() == player; });
    reachLobby();
}

TEST_F(StartJourney, ALobbyThatDoesNotExistLeadsToTheOneThatDoes) {
    for (const char* lobby : {"contextLobby", "contextNowhere"}) {
        begin(
            {.player = "settled", .rows = std::string(R"({"personal": {"": {"preferred_lobby": ")") + lobby + "\"}}}"});
        EXPECT_EQ(Game::CurrentContext(), "contextProgressionLobby");
    }
    expectError("contextNowhere");
    EXPECT_EQ(send("UserSetPreferredLobby", {{"preferredLobby", "contextLobby"}})["code"], Value(0));
}

TEST_F(StartJourney, SilentServicesHoldNobodyUp) {
    auto silence = [] {
        constexpr double forEver = 1e6;
        const std::pair<const char*, const char*> questions[] = {
            {"social", "start"},  {"gaming", "authenticate"}, {"signIn", "state"},
            {"ads", "start"},     {"online", "start"},        {"crashes", "start"},
            {"push", "askLeave"}, {"store", "start"},         {"messaging", "start"}};
        for (auto [service, question] : questions)
            ScriptedOutside::current()->play({{service, Map{{question, Map{{"seconds", forEver}}}}}});
        Settings::current().set("appleUserId", "somebody");
    };
    for (const char* profile : {"phone-android", "iphone-notch", "phone-amazon"}) {
        begin({.player = "settled", .profile = profile, .waits = false, .prepare = silence});
        waitFor([] { return Game::Context(); }, 60);
        waitFor(BootStrap::Complete, 30);
        reachLobby();
    }
}

TEST_F(StartJourney, ScheduledDialogsShowOneAfterTheOtherAndOnlySoOften) {
    auto schedule = [this](int id, const char* prefab, Map more = {}) {
        server.setDefinition("asset_bundle_invocations", id,
                             {{"placement", "Here"},
                              {"start_time", 0},
                              {"end_time", 0},
                              {"max_invokes", 1},
                              {"unique_name", std::to_string(id)},
                              {"req_ml", "[]"},
                              {"anti_req_ml", "[]"},
                              {"prefab", prefab}});
        server.setDefinition("asset_bundle_invocations", id, more);
    };
    schedule(1, "modal_message", {{"end_time", static_cast<int64_t>(firstMoment + hour)}});
    schedule(2, "no_such_template");
    schedule(3, "modal_message", {{"max_invokes", 2}});
    schedule(4, "modal_message", {{"start_time", static_cast<int64_t>(firstMoment + day)}});
    begin("settled");
    auto dialogsShown = [this] {
        bool done = false;
        int shown = 0;
        AssetBundleLoader::Invocations::run("Here", [&] { done = true; });
        for (; !done && shown < 5; ++shown) {
            EXPECT_EQ(MonoModal::OpenModals().size(), 1u);
            run(0.5);
            back();
            run(0.5);
        }
        run(0.2);
        return shown;
    };
    EXPECT_EQ(dialogsShown(), 2);
    expectError("no_such_template");
    EXPECT_EQ(dialogsShown(), 1);
    EXPECT_EQ(send("AssetBundlesInvoked", {{"assetBundleInvocationType", 3}})["code"], Value(0));
    pass(2 * hour);
    EXPECT_EQ(dialogsShown(), 0);
    EXPECT_EQ(dialogsShown(), 0);
    EXPECT_EQ(server.commands("AssetBundlesInvokerExpired").size(), 1u);
}
