#include "base/time/clock.hpp"
#include "boot/screens/loading_controllers.hpp"
#include "boot/screens/shared_loading_screen.hpp"
#include "engine/run/app_events.hpp"
#include "engine/services/scripted_outside.hpp"
#include "framework/dev/menu/modal_developer_menu.hpp"
#include "framework/screens/modal_screen_transition.hpp"
#include "services/ads/ad_player_on_app_open.hpp"
#include "services/ads/places/ad_placement.hpp"
#include "tests/journeys/support/journey.hpp"

namespace {
class WaitingJourney : public Journey {
protected:
    using Screens = SharedLoadingScreenController;

    void beginWithFilms() {
        server.setDefinition("ad_placements", 17, {{"active", 1}});
        server.setSetting("mediation_app_open_ads_enabled", 1);
        server.setSetting("mediation_app_open_ads_warm", 1);
        begin({.player = "settled", .profile = "phone-android"});
    }
    void comeBack() {
        AppEvents::current().onFocus(false);
        AppEvents::current().onFocus(true);
        run(0.3);
    }
};

class CountingController : public AbstractInterOpenAdController {
public:
    CountingController() { _warmInteropAdId = _coldInteropAdId = 17; }
    void showInteropAd() override { ++shown; }
    int shown = 0;
};
}  // namespace

TEST_F(WaitingJourney, AFilmGreetsAReturnOnlyWhenItIsSwitchedOnAndNobodyHoldsItBack) {
    server.setDefinition("ad_placements", 17, {{"active", 1}});
    begin({.player = "settled", .profile = "phone-android"});
    comeBack();
    EXPECT_TRUE(ModalScreenTransition::isAway());

    beginWithFilms();
    AdPlayerOnAppOpen::claimDisableInterAdThread();
    comeBack();
    AdPlayerOnAppOpen::releaseDisableInterAdThread();
    AdPlayerOnAppOpen::disableTillNextResume();
    comeBack();
    EXPECT_TRUE(ModalScreenTransition::isAway());

    comeBack();
    EXPECT_TRUE(ModalScreenTransition::isAdWatch());
    waitFor(AdPlayer::IsPlayingAd);
    look("film");
    EXPECT_EQ(dialog()->layer(), CanvasManager::Layer::DoNotDestroy) << "over the curtain";
    EXPECT_TRUE(AdPlayerOnAppOpen::held());
    waitFor(ModalScreenTransition::isAway, 15);
    EXPECT_FALSE(AdPlayerOnAppOpen::held());
}

TEST_F(WaitingJourney, TheControllerPassesOverTheFirstReturnAndShortAbsences) {
    server.setSetting("enable_warm_inter_open_ads", 1);
    server.setSetting("interop_min_hidden_time", 60);
    beginWithFilms();
    AdPlayerOnAppOpen::setSuspend(true);
    auto& controller = Object::make("controller").add<CountingController>();
    controller.handleWelcomeScreenSeen();
    run(0.1);
    for (auto [away, shown] : {std::pair{90, 0}, {30, 0}, {90, 1}}) {
        AppEvents::current().onFocus(false);
        pass(away);
        AppEvents::current().onFocus(true);
        EXPECT_EQ(controller.shown, shown);
    }
}

TEST_F(WaitingJourney, ALoadingScreenStaysForItsWorkItsLeastTimeAndItsFilm) {
    beginWithFilms();
    auto secondsUntilClosed = [this](const SharedLoadingScreen::Step& init) {
        double from = Clock::current().gameTime();
        bool closed = false;
        auto close = [&] { Screens::CloseLoadingScreen([&] { closed = true; }); };
        Screens::ShowLoadingScreenTemplate("loading_screen", Screens::Opening::Immediately, init, {}, close);
        waitFor([&] { return closed; }, 20);
        return Clock::current().gameTime() - from;
    };
    auto timed = [](float seconds) {
        return [seconds](SharedLoadingScreen& screen) {
            screen.initialize(AbstractLoadingController::make<TimedLoadingController>(seconds));
        };
    };
    constexpr double least = 1, fading = 0.3;
    EXPECT_NEAR(secondsUntilClosed(timed(0)), least + fading, 0.15);
    EXPECT_NEAR(secondsUntilClosed(timed(3)), 3 + fading, 0.15);
    auto withFilm = [](int32_t placement) {
        return [placement](SharedLoadingScreen& screen) {
            screen.setLoadingAd(AdPlayer::GetPlacement(placement));
            screen.initialize(nullptr);
        };
    };
    EXPECT_NEAR(secondsUntilClosed(withFilm(15)), 2 + fading, 0.15) << "which is off";
    EXPECT_GT(secondsUntilClosed(withFilm(17)), 3);

    // Asked to close, it still waits for its work, and admits no second one meanwhile.
    using Work = AsyncOperationLoadingController;
    auto scene = std::make_shared<Work::Operation>(Work::Operation{0.5f, true});
    auto waitForScene = [&](SharedLoadingScreen& screen) {
        screen.initialize(AbstractLoadingController::make<Work>(Work::Operations{scene}));
    };
    Screens::ShowLoadingScreenTemplate("loading_screen", Screens::Opening::Immediately, waitForScene, {}, {});
    Screens::CloseLoadingScreen();
    look("waiting", 2);
    EXPECT_FALSE(Screens::ShowLoadingScreenTemplate("loading_screen", Screens::Opening::Softly));
    expectError("one is already open");
    scene->progress = Work::AllowSceneCompleteValue;
    waitFor([] { return !Screens::hasOpenScreen(); }, 1);
}

TEST_F(WaitingJourney, AKeptLoadingScreenComesAgainWithoutTheFilmOfTheColdStart) {
    server.setSetting("enable_cold_inter_open_ads", 1);
    beginWithFilms();
    Screens::info.field("_cacheLoadingScreens")->read(Screens::Singleton(), true);
    auto& controller = Object::make("controller").add<CountingController>();
    run(0.1);
    auto show = [](const SharedLoadingScreen::Step& init) {
        return Ref(Screens::ShowLoadingScreenTemplate("loading_screen", Screens::Opening::Softly, init, {}, {}));
    };
    auto withFilm = [&](SharedLoadingScreen& screen) { controller.addColdInteropToScreen(screen); };
    auto closeTwice = [&] {
        int closed = 0;
        for (int i = 0; i < 2; ++i) Screens::CloseLoadingScreen([&] { ++closed; });
        waitFor([] { return !Screens::hasOpenScreen(); });
        EXPECT_EQ(closed, 2);
    };

    Ref<SharedLoadingScreen> kept = show(withFilm);
    EXPECT_FALSE(controller.allowColdInterOpenAds()) << "an open screen holds other films back";
    waitFor(AdPlayer::IsPlayingAd);
    waitFor([&] { return kept->loadCompleted(); }, 15);
    closeTwice();
    EXPECT_TRUE(controller.allowColdInterOpenAds());

    EXPECT_TRUE(show(withFilm) == kept);
    run(0.4);
    closeTwice();  // before the film has begun
    EXPECT_TRUE(show([](SharedLoadingScreen& screen) { screen.initialize(nullptr); }) == kept);
    run(0.5);
    EXPECT_TRUE(kept && kept->loadCompleted());
}

TEST_F(WaitingJourney, ALoadingScreenThatATemplateOpensGoesByItself) {
    begin("dev");
    tap("developer");
    ASSERT_TRUE(waitFor([&] { return dialog<ModalDeveloperMenu>(); }));
    dialog<ModalDeveloperMenu>()->openPanel("dev/tools");
    tapText("Loading screen");
    EXPECT_TRUE(Screens::hasOpenScreen());
    EXPECT_TRUE(waitFor([] { return !Screens::hasOpenScreen(); }));
}

TEST_F(WaitingJourney, TheLinkThatOpenedTheGameIsFollowedOnce) {
    auto openedByLink = [] { ScriptedOutside::current()->setFact("device", "launchAddress", "x://y?bonusCode=NONE"); };
    begin({.player = "settled", .profile = "phone-android", .prepare = openedByLink});
    waitFor([&] { return !server.commands("BonusCode").empty(); });
    pass(minute);
    comeBack();
    EXPECT_EQ(server.commands("BonusCode").size(), 1u);
}
