#include "base/text/format.hpp"
#include "base/time/clock.hpp"
#include "common/format/dates.hpp"
#include "common/localization/string_localized.hpp"
#include "common/templates/templates.hpp"
#include "data/types/type_select.hpp"
#include "engine/input/reach.hpp"
#include "engine/text/label.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/liveops/boards/dialogs/board_dialogs.hpp"
#include "features/liveops/boards/dialogs/modal_tournament_results.hpp"
#include "features/liveops/boards/dialogs/modal_tourney_rewards.hpp"
#include "features/liveops/boards/model/room_leaderboard_operation.hpp"
#include "features/liveops/boards/rows/board_list.hpp"
#include "features/liveops/boards/widgets/chicklet_event_leaderboard_panel.hpp"
#include "features/liveops/boards/widgets/shared_leaderboard_tabbed.hpp"
#include "features/liveops/panels/modal_events1.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "lobby/postgame/points/modal_double_points_rewarded_offer.hpp"
#include "lobby/postgame/points/modal_post_game_leaderboard.hpp"
#include "lobby/postgame/queue/post_game_queue.hpp"
#include "tests/journeys/support/round_journey.hpp"
#include "tests/journeys/support/sight.hpp"

namespace {
class ContestsJourney : public RoundJourney {
protected:
    void score(int points) {
        server.setRow(me(), "currencies", "11", {{"type", 11}, {"amount", points}});
        send("DailyTournamentScoring");
    }
    void arriveAtThePoints(const Outcome& outcome) {
        TypeSelect::Select("post_games", 1)->set("steps", "[10601,10603]");
        TypeSelect::Select("post_games", 1)->set("told", "[]");
        arriveAfterRound(outcome);
    }
    std::string newestPrize() {
        Map all = server.rows(me(), "tournament_prizes");
        auto end = [](const Map::Entry& prize) { return prize.value["end"].integer(); };
        return std::ranges::max(all, {}, end).key.string();
    }
    void closeDialog() {
        back();
        run(0.4);
    }
    void collect() {
        waitFor([&] { return dialog<ModalItemsReceived>(); });
        look("received", 2);
        dialog<ModalItemsReceived>()->tapClaim();
        waitFor([&] { return dialog<ModalTourneyRewards>(); });
    }
};
}  // namespace

TEST_F(ContestsJourney, TheDailyBoardShowsHisNeighboursAndPinsHimBelowTheLeaders) {
    begin("settled");
    score(30'000);
    restart(day + 11 * hour);
    server.setRow(me(), "users", "", {{"name", "<b>Bo</b>"}});
    look("lobby");
    score(9'000);
    int64_t rank = send("DailyTournamentInfo", {{"userId", me().id}})["rank"].integer();
    ASSERT_GT(rank, 50);

    server.refuseNext("DailyTournamentInfo");
    tap("dailyContest");
    run(1);
    expectError("Server Error Code");
    look("waiting");
    waitFor([&] { return shows("#" + std::to_string(rank)); });
    look("near him", 1.5);
    EXPECT_TRUE(shows("#" + std::to_string(rank - 1)) && shows("#" + std::to_string(rank + 1)));

    tapText("contest_tab_leaders");
    look("leaders");
    EXPECT_EQ(textAt("pinnedBelow/chickletRoomLeaderboard(Clone)/points/score"),
              Sight::withoutMarkup(Format::grouped(9'000)));
    Object* pinned = dialog()->object().child("frame/board/list/pinnedBelow")->childAt(0);
    Label& name = *pinned->child("who")->get<Label>();
    EXPECT_EQ(name.text(), "<b>Bo</b>");
    EXPECT_TRUE(name.glyph(8)) << "all nine characters are drawn";

    tapText("contest_tab_near");
    pass(3 * hour);
    waitFor([&] { return shows("#121"); });
    look("a new day", 1.5);
}

TEST_F(ContestsJourney, NextWeekHeFindsResultsPrizesAndAFinerLeague) {
    begin("settled");
    tap("openMenu");
    run(0.6);
    tap("tiles/trophies");
    look("no prizes");
    EXPECT_TRUE(shows("contest_no_prizes"));
    closeDialog();
    score(100);
    tap("openMenu");
    run(0.6);
    tap("tiles/league");
    look("league", 1.5);
    EXPECT_FALSE(shows("term_trophies")) << "the menu makes way";
    EXPECT_TRUE(shows(Format::grouped(100)));
    tap("frame/info");
    look("ladder");

    restart(day);
    score(900'000);
    restart(3 * day);
    EXPECT_EQ(server.rows(me(), "tournament_prizes").size(), 3u);
    EXPECT_EQ(stored("stats", "total_top_half")["c"], Value(1));
    look("prizes wait", 1.5);
    EXPECT_EQ(ModalLeague::joined()->league()->getInt("league_id"), 2);
    tap("openMenu");
    run(0.6);
    EXPECT_EQ(textAt("tiles/trophies/prizes/count"), "3");
    tap("tiles/trophies");
    look("prizes");
    const std::string newest = "prizes/window/rows/newest/";
    dialog()->object().getBelow<ChickletTourneyReward>()->object().setName("newest");
    dialog()->object().getAllBelow<ChickletTourneyReward>().back()->object().setName("oldest");
    tap(newest + "view");
    look("results");
    EXPECT_TRUE(shows(Format::grouped(900'100)));
    EXPECT_TRUE(
        textAt("panel/which").starts_with(TypeSelect::Select("tournament_leagues", 1)->getString("name").view()));
    tap("later");
    waitFor([&] { return !shows(Format::grouped(900'100)); });
    closeDialog();
    Clock::current().setUtcOffset(static_cast<int>(-8 * hour));
    tap("prizes/window/rows/oldest/view");
    look("results of the first day, in the west");
    EXPECT_TRUE(shows(Helpers::formatDate({2027, 1, 14}, StringLocalized("date_medium").value())));
    closeDialog();

    int64_t before = storedAmount(27);
    server.refuseNext("DailyTournamentPayTier");
    tap(newest + "StateClaim");
    dismiss();
    std::string key = newestPrize();
    server.setRow(me(), "tournament_prizes", key, {{"claimed", 1}});
    tap(newest + "StateClaim");
    run(1);
    look("claimed on his other device");
    EXPECT_TRUE(dialog<ModalTourneyRewards>()) << "he needs no apology";
    server.setRow(me(), "tournament_prizes", key, {{"claimed", 0}});
    send("EmptyRequest");
    server.loseNextReply("DailyTournamentPayTier");
    tap(newest + "StateClaim");
    collect();
    EXPECT_EQ(storedAmount(27), before + 3000);
    server.delayNextReply("DailyTournamentPayTier", 1);
    tapText("button_collect_all");
    tap("prizes/window/rows/oldest/StateClaim");  // that one is on its way
    collect();
    look("all claimed");
    EXPECT_TRUE(Reach::objectsAt("tiles/trophies/prizes").empty());
    EXPECT_EQ(storedAmount(27), before + 3000 + 1200 + 100);
    EXPECT_EQ(stored("tournament_ribbons", "1")["count"].number(), 1);
    EXPECT_EQ(send("DailyTournamentPayTier")["code"], Value(0));

    tapText("contest_top_players");
    look("top players");
    EXPECT_EQ(send("PELeaderboardsTop", {{"boardType", 1}})["myRecord"]["score"], Value(60 + 40 + 5));
    tap("StateTopPlayers/info");
    look("what counts");
}

TEST_F(ContestsJourney, TheLobbyHandsOverAllPrizesAtOnceAndNamesTheContestOrTheLeagueThatHeHasWon) {
    pass(2 * day + 10 * hour);  // the evening before the league's last day
    begin({.player = "settled", .popUps = true, .dailyGift = false});
    for (const char* won : {"contest_daily", "term_league"}) {
        bool league = won == std::string_view("term_league");
        score(900'000);
        restart(league ? day : 12 * hour);
        waitFor([&] { return dialog<ModalItemsReceived>(); });
        look(league ? "two prizes" : "a prize", 3);
        EXPECT_TRUE(shows(StringLocalized("contest_won", {StringLocalized(won).value(), "1"}).value()));
        EXPECT_EQ(shows(TypeSelect::Select("tournament_leagues", 2)->getString("name")), league) << "up he goes";
        tapText("button_collect");
        run(10);
        EXPECT_FALSE(dialog<ModalItemsReceived>());
    }
    EXPECT_EQ(storedAmount(27), 12'400 + 2 * 1'200 + 3'000);
}

TEST_F(ContestsJourney, APrizeThatNobodyFetchesForAWeekIsHandedOverWithWhatElseHeHasLeftBehind) {
    begin("settled");
    score(100);
    restart(6 * day);
    EXPECT_EQ(send("SeasonRewardsClaim")["code"], Value(0));
    restart(7 * day);
    int64_t before = storedAmount(27);
    EXPECT_EQ(send("SeasonRewardsClaim")["code"], Value(1));
    EXPECT_GT(storedAmount(27), before);
    EXPECT_EQ(send("DailyTournamentPayTier")["code"], Value(0));
}

TEST_F(ContestsJourney, HeJoinsTheLeagueWithLevelFourAndAgainWhenTheWeekTurns) {
    pass(3 * day + 14 * hour - 15);
    begin();
    tap("openMenu");
    run(2);
    EXPECT_FALSE(shows("term_league"));
    server.setRow(me(), "users", "", {{"level", 4}});
    send("EmptyRequest");
    waitFor([&] { return shows("term_league"); });
    int32_t first = ModalLeague::joined()->tournamentId();

    tap("tiles/league");
    waitFor([&] { return shows("league_soon"); }, 20);
    look("between the weeks");
    EXPECT_FALSE(Scene::current().find("frame/timer")) << "no week runs that could end";
    waitFor([&] { return !shows("league_soon") && shows("#5"); }, 90);
    EXPECT_TRUE(Scene::current().find("frame/timer"));
    EXPECT_EQ(ModalLeague::joined()->tournamentId(), first + 1);
    EXPECT_EQ(server.commands("TournamentsJoin").size(), 2u);

    pass(8 * day);  // with the page open
    EXPECT_TRUE(waitFor([&] { return ModalLeague::joined() && shows("#5"); }, 90));
}

TEST_F(ContestsJourney, WhoIsInTheLobbyJustBeforeTheWeekTurnsIsInTheNextLeagueToo) {
    pass(3 * day + 14 * hour - 35);
    begin("settled");
    int32_t first = ModalLeague::joined()->tournamentId();
    EXPECT_TRUE(waitFor([&] { return ModalLeague::joined() && ModalLeague::joined()->tournamentId() > first; }, 120));
}

TEST_F(ContestsJourney, TabsFetchEachBoardOnceAndThePanelListsTheLeague) {
    begin("settled");
    score(30'000);
    SharedLeaderboardTabbed& board = ModalTabbedTournament::Make()->leaderboard();
    board.init({}, 1, false);
    look("no club");
    EXPECT_TRUE(shows("no_club_instruction"));
    server.refuseNext("TournamentsInfo");
    tapText("vovudi_vevov_leaderboard_global");
    EXPECT_TRUE(waitFor([&] { return shows(Format::grouped(30'000)); })) << "it is asked for again";
    for (const char* tab : {"friends", "global", "friends", "global"}) {
        tapText(std::string("vovudi_vevov_leaderboard_") + tab);
        run(0.5);
    }
    look("everybody");
    EXPECT_TRUE(shows(Format::grouped(30'000)));
    EXPECT_EQ(server.commands("TournamentsInfo").size(), 2u);
    closeDialog();

    auto* panel = Helpers::CreatePrefab<ChickletEventLeaderboardPanel>(
        "chicklet_league_panel", CanvasManager::GetLayer(CanvasManager::Layer::Modal));
    panel->init(Helpers::GetPrefabRow("chicklet_league_panel"), nullptr);
    server.refuseNext("TournamentsInfo");
    EXPECT_TRUE(waitFor([&] { return shows(Format::grouped(30'000)); }));
    look("panel");
}

TEST_F(ContestsJourney, TheClubsBoardFollowsHimFromOneClubToTheNext) {
    begin("settled");
    ModalEvents1::Make([](ModalEvents1& events) { events.init("chicklet_clubs_panel", false, {}); });
    waitFor([&] { return shows("Tea & Typos"); });
    send("AlliancesLeave");
    look("thrown out");
    EXPECT_FALSE(shows("Tea & Typos"));
    send("AlliancesJoin", {{"allianceId", 9001}, {"passcode", ""}});
    waitFor([&] { return shows("The Late Fees"); });
    look("taken in");
    auto& entries = dialog()->object().getBelow<BoardList>()->entries();
    EXPECT_EQ(entries.all[*entries.meIndex]["name"], Value("The Late Fees"));
}

TEST_F(ContestsJourney, AfterARoundHeClimbsPastRegularsWithPointsDoubledByAFilm) {
    begin("settled");
    score(6'000);
    restart(day);
    arriveAtThePoints({.rows = 6});
    int64_t points = postGame()->bingoGameEndReq()["scoreDelta"].integer();
    waitFor([&] { return shows("currency_points"); }, 20);
    film("points", 1.6, 4);
    waitFor([&] { return dialog<ModalDoublePointsRewardedOffer>(); });
    look("offer", 1.4);
    EXPECT_EQ(textAt("points/total"), Sight::withoutMarkup(Format::grouped(points)));
    EXPECT_TRUE(server.commands("VideoAdsWatched").empty());

    server.loseNextReply("DailyTournamentScoring");
    tapText("button_watch_ad");
    waitFor([&] { return !server.commands("DailyTournamentPointsDoubled").empty(); });
    film("doubled", 1.2, 2);
    waitFor([&] { return dialog<ModalPostGameLeaderboard>() && dialog<ModalPostGameLeaderboard>()->setUpDone; }, 20);
    look("before the climb", 0.3);
    EXPECT_EQ(textAt("mine/place/rank"), "#121");
    film("climb", 1.6, 4);
    Value standing = send("DailyTournamentInfo", {{"userId", me().id}});
    look("after the climb", 0);
    EXPECT_LT(standing["rank"].integer(), 60);
    EXPECT_EQ(textAt("mine/place/rank"), "#" + std::to_string(standing["rank"].integer()));
    EXPECT_EQ(textAt("mine/points/score"), Sight::withoutMarkup(Format::grouped(2 * points)));
    film("tier", 1, 2);
    waitFor([&] { return !dialog<ModalPostGameLeaderboard>(); });
    EXPECT_EQ(storedAmount(11), 0);
    EXPECT_EQ(stored("stats", "total_score_points")["c"], Value(2 * points));
}

TEST_F(ContestsJourney, AnOfferThatRunsOutPlaysNoFilmAndRefusedPointsAreSentFromTheLobby) {
    begin({.player = "settled", .rows = R"({"personal": {"": {"fast_forward_enabled": 1}}})"});
    server.refuseNext("DailyTournamentScoring");
    arriveAtThePoints({});
    waitFor([&] { return shows("game_error"); }, 40);
    look("refused");
    EXPECT_TRUE(server.commands("VideoAdsWatched").empty());
    closeDialog();
    waitFor([&] { return storedAmount(11) == 0; });
    EXPECT_LT(send("DailyTournamentInfo", {{"userId", me().id}})["rank"].integer(), 121);
}

TEST_F(ContestsJourney, AFilmThatHasDoubledNothingIsGoodForTheNextRound) {
    begin("settled");
    server.refuseNext("DailyTournamentPointsDoubled");
    for (size_t doublings : {1, 2}) {
        arriveAtThePoints({});
        waitFor([&] { return dialog<ModalDoublePointsRewardedOffer>(); }, 20);
        run(1.4);
        tapText("button_watch_ad");
        waitFor([&] { return server.commands("DailyTournamentPointsDoubled").size() == doublings; });
        if (doublings == 1) {
            waitFor([&] { return dialog<ModalMessage>(); });
            tapText("okay");
        }
        skipToNextRound();
        backToLobby();
    }
    EXPECT_EQ(server.commands("VideoAdsWatched").size(), 1u);
    EXPECT_EQ(stored("ad_placements", "4")["amount"], Value(0));
}

TEST_F(ContestsJourney, ASkipInTheMiddleOfTheClimbLeadsOn) {
    begin("settled");
    arriveAtThePoints({});
    waitFor([&] { return dialog<ModalDoublePointsRewardedOffer>(); }, 20);
    tapText("button_no");
    waitFor([&] { return dialog<ModalPostGameLeaderboard>(); });
    run(1.2);
    tapText("button_skip");
    run(0.4);
    EXPECT_FALSE(shows("feature_leaderboard"));
    skipToNextRound();
    EXPECT_EQ(server.commands("DailyTournamentScoring").size(), 1u);
}
