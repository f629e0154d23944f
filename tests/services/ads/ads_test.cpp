/*
 * Drives ad placements through a scripted ad service and checks their availability codes, the
 * results of a show and the reports to the server. The fixture signs in a player, sets up the
 * mediator and marks films as ready. A test then adds the placements it needs, calls start(), and
 * moves a show along with play() and say(). What the callbacks tell is collected by take(), and
 * what went to the server by commands().
 */
#include "data/ml/features/feature_link.hpp"
#include "engine/platform/profile.hpp"
#include "engine/services/scripted_outside.hpp"
#include "engine/template/template.hpp"
#include "engine/ui/button.hpp"
#include "net/pipeline/server_time.hpp"
#include "services/ads/ad_driver.hpp"
#include "services/ads/mediation_wrapper.hpp"
#include "services/ads/places/ad_placement.hpp"
#include "services/ads/places/ad_watch_button.hpp"
#include "tests/net/server_test.hpp"

namespace {
class AdsTest : public ServerTest {
protected:
    AdsTest() {
        auto& server = TabulonAuthorityServer::Singleton();
        server.addDef("user", *read(R"({"users":[],"personal":[],"ad_placements":["type"]})").ifMap());
        Game::setMe(server.get<User>("7"));
        Config::setBatchServerRequests(false);
        PlatformProfile::current().shop = PlatformProfile::Shop::Google;
        Object::make("mediator").add<MediationWrapper>();
        setting("mediationSDK_enabled", "1");
        setting("mediationSDK_reward_Android", "rewarded");
        setting("mediationSDK_interstitial_Android", "interstitial");
        TypeSelect::Singleton().register_("ad_placements", TypeTable::make("ad_placements"));
        outside.setFact("ads", "ready", true);
    }

    void placement(int id, const Map& columns = {}) {
        // A row with nothing against it: -1 sets no limit, unlike 0, which for max_per_session
        // means none at all.
        Map row{{"id", id},        {"name", "place"}, {"active", 1},          {"req_ml", "[]"},
                {"max_daily", -1}, {"ad_delay", -1},  {"max_per_session", -1}};
        for (auto& [column, value] : columns) row.set(column, value);
        TypeSelect::Singleton().append("ad_placements", {{std::to_string(id), row}});
    }
    void start() {
        AdPlayer::Initialize();
        frames(3);
    }
    void play(int id) {
        AdPlayer::GetPlacement(id)->play(
            [this, id](AdPlayer::ViewResult result) { tell(std::to_string(id) + toParameter(result).string()); },
            tells());
    }
    void say(const char* event, const char* kind = "rewarded", Map more = {}) {
        more.set("kind", kind);
        more.set("unit", kind);
        outside.say("ads", event, more);
        frames(6);
    }
    void use(int id, int times, int32_t when) {
        TabulonRowPtr row = (*Game::Me())["ad_placements"]->getOrCreate(id);
        row->set("used_today", times);
        row->set("last_used", when);
    }
    size_t loads() {
        auto all = outside.calls("ads", "load");
        // erase_if works on a copy of the calls and returns how many it removed, which is the
        // number of loads of rewarded films.
        return std::erase_if(all, [](const Map& load) { return load["kind"].text() == "rewarded"; });
    }

    ScriptedOutside& outside = *ScriptedOutside::current();
};

TEST_F(AdsTest, EachCapHasItsCode) {
    const std::vector<std::pair<Map, int>> cases = {
        {{}, 1},
        {{{"active", 0}}, -3},
        {{{"max_per_session", 0}}, -5},
        {{{"cooldown", 60}}, -7},
        {{{"req_ml", "0"}}, -8},
        {{{"max_daily", 1}}, -9},
        {{{"ad_delay", 30}}, -10},
    };
    int id = 0;
    // Each placement counts as used once, just now, which is what trips the daily limit of 1, the
    // cooldown and the delay.
    for (auto& [columns, code] : cases) placement(++id, columns), use(id, 1, ServerTime::Now());
    start();
    id = 0;
    for (auto& [columns, code] : cases) EXPECT_EQ(AdPlayer::GetPlacement(++id)->isAvailableWithCode(), code);

    AdPlacement& first = *AdPlayer::GetPlacement(1);
    // Seven placements used once each make 7, the daily maximum. Moving the use of the second to
    // yesterday leaves 6, so its 5 must no longer count.
    setting("ad_watch_daily_max", "7");
    EXPECT_EQ(first.isAvailableWithCode(), -11);
    use(2, 5, ServerTime::Now() - 86400);
    EXPECT_TRUE(first.isAvailable());

    first.onUpdateAvailable.add([this] { tell("changed"); });
    AdPlayer::PauseSet();
    EXPECT_EQ(first.isAvailableWithCode(), -1);
    AdPlayer::PauseRemove();
    EXPECT_EQ(take(), "changed changed ");
    outside.setFact("ads", "ready", false);
    EXPECT_EQ(first.isAvailableWithCode(), -12);
}

TEST_F(AdsTest, AShowHasOneResultAndOnlyAWatchIsReported) {
    placement(1);
    placement(2, {{"ad_type", "Interstitial"}});
    start();
    play(1);
    // Hidden without a reward counts as a skip and reports no watch.
    say("hidden");
    play(2);
    say("notShown", "interstitial", {{"code", 7}});
    EXPECT_EQ(take(), "1Skipped 2Failed ");
    EXPECT_EQ(commands(), "ErrorLog");

    play(2);
    // An interstitial gets no reward event here, so hiding it is enough for a watch.
    say("hidden", "interstitial");
    play(1);
    // The reward settles the result; hiding the film afterwards must not add a Skipped.
    say("reward");
    say("hidden");
    say("revenue", "rewarded", {{"revenue", 0.0125}});
    EXPECT_EQ(take(), "2Watched 1Watched VideoAdsWatched:1 ");
    EXPECT_EQ(posts.back()["revenue"], Value("0.0125"));
    EXPECT_EQ(commands(), "VideoAdsWatched VideoAdsWatched VideoAdsRevenuePaid");

    // A server that refuses turns a rewarded film into a failure, so the result depends on its
    // answer.
    answer = [](const Map&) { return R"({"code":0})"; };
    play(1);
    say("reward");
    EXPECT_EQ(take(), "1Failed VideoAdsWatched:0 ");
}

TEST_F(AdsTest, ARefusedPlayLeavesTheRunningOneAlone) {
    placement(1);
    placement(2);
    start();
    play(1);
    // Both plays are refused while the first film runs, and the second play of 1 must fail by
    // itself without ending it.
    play(2);
    play(1);
    EXPECT_TRUE(AdPlayer::IsPlayingAd());
    EXPECT_FALSE(AdPlayer::IsAdPlacementAvaliable(2));
    say("reward");
    EXPECT_EQ(take(), "2Failed 1Failed 1Watched VideoAdsWatched:1 ");
    EXPECT_TRUE(AdPlayer::IsAdPlacementAvaliable(2));
}

TEST_F(AdsTest, AnotherOfferComesBackWhenTheNextFilmHasLoaded) {
    placement(1);
    placement(2);
    start();
    AdPlacement& other = *AdPlayer::GetPlacement(2);
    bool offered = other.isAvailable();
    // Flipping instead of setting makes a single missed or surplus event show up as the wrong
    // value.
    other.onUpdateAvailable.add([&] { offered = !offered; });
    play(1);
    outside.setFact("ads", "ready", false);
    say("hidden");
    EXPECT_FALSE(offered);
    outside.setFact("ads", "ready", true);
    say("loaded");
    EXPECT_TRUE(offered);
}

TEST_F(AdsTest, AnOfferComesBackWhenItsPauseIsOver) {
    placement(1, {{"cooldown", 60}});
    // The pause of 60 seconds starts at this use: 50 seconds later it still holds, and at 70 its
    // end must have been told once, without an event from the service.
    use(1, 1, ServerTime::Now());
    start();
    AdPlacement& offer = *AdPlayer::GetPlacement(1);
    offer.onUpdateAvailable.add([this] { tell("back"); });
    seconds(50);
    EXPECT_EQ(take(), "");
    seconds(20);
    EXPECT_EQ(take(), "back ");
}

TEST_F(AdsTest, TheWatchButtonComesBackForTheNextFilm) {
    placement(1);
    start();
    Object& widget = Template::read("watch", R"({
        "name": "widget", "children": [{"name": "button", "Button": {}}],
        "AdWatchButton": {"_button": "button", "_placementID": 1, "_afterSuccessfulViewBehaviour": "HideButton"}})")
                         ->copy();
    auto* button = widget.getBelow<Button>();
    for (int film = 0; film < 2; ++film) {
        EXPECT_TRUE(button->object().active() && button->interactable());
        widget.get<AdWatchButton>()->tapButton();
        EXPECT_FALSE(button->interactable());
        say("reward");
        say("hidden");
    }
    outside.setFact("ads", "ready", false);
    // With no film ready this tap leaves the widget hidden; "loaded" has to bring it back.
    widget.get<AdWatchButton>()->tapButton();
    frames(10);
    EXPECT_FALSE(widget.active());
    outside.setFact("ads", "ready", true);
    say("loaded");
    EXPECT_TRUE(button->object().active() && button->interactable());
}

TEST_F(AdsTest, FailedLoadsWaitEverLonger) {
    setting("ad_retry_load_cap", "30");
    outside.setFact("ads", "ready", false);
    placement(1);
    start();
    auto waitAfterAFailure = [&] {
        say("notLoaded");
        int seconds = 0;
        // Each step runs ten frames and counts as a second. The limit of 100 ends the loop if no
        // load follows.
        for (size_t before = loads(); loads() == before && seconds < 100; ++seconds) frames(10);
        return seconds;
    };
    // The wait goes from 10 to 20 to 30, where the cap holds it; a load that succeeds starts it
    // again at 10.
    for (int expected : {10, 20, 30, 30}) EXPECT_EQ(waitAfterAFailure(), expected);
    EXPECT_EQ(AdPlayer::GetPlacement(1)->isAvailableWithCode(), -4);
    say("loaded");
    EXPECT_EQ(waitAfterAFailure(), 10);
    outside.setFact("ads", "ready", true);
    EXPECT_TRUE(AdPlayer::IsAdPlacementAvaliable(1));
}

TEST_F(AdsTest, TheMediatorHearsThePlayersChoice) {
    // One choice has to become two options of opposite sense: opting out withdraws consent and
    // sets doNotSell.
    Game::Me()->personal()->set("targeted_ads_opted_out", 1);
    start();
    auto options = outside.calls("ads", "setOption");
    ASSERT_EQ(options.size(), 2u);
    EXPECT_EQ(Json::write(options[0]), R"({"name":"consent","value":false})");
    EXPECT_EQ(Json::write(options[1]), R"({"name":"doNotSell","value":true})");
}
}  // namespace
