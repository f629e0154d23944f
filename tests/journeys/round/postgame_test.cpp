#include "tests/journeys/support/round_journey.hpp"
#include "tests/journeys/support/sight.hpp"

#include "base/text/format.hpp"
#include "base/value/convert.hpp"
#include "bingo/player/active_cards.hpp"
#include "bingo/player/bingo_player.hpp"
#include "bingo/score/score_keeping.hpp"
#include "common/platform/navigation.hpp"
#include "data/types/type_select.hpp"
#include "display/info/modal_currency_info.hpp"
#include "display/tokens/chicklet_ml_token_supply_box.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/draw/image.hpp"
#include "engine/motion/tweens.hpp"
#include "engine/scene/scene.hpp"
#include "features/minigames/streak/bingo_streaks.hpp"
#include "features/progression/restoring/modal_post_game_progression_book_base.hpp"
#include "features/store/shop/modal_progression_shop.hpp"
#include "features/tutorial/run/tutorial.hpp"
#include "framework/dialogs/modal_confirm1.hpp"
#include "framework/screens/context.hpp"
#include "lobby/postgame/capsules/modal_post_game_capsule.hpp"
#include "lobby/postgame/frame/modal_post_game.hpp"
#include "lobby/postgame/points/modal_double_points_rewarded_offer.hpp"
#include "lobby/postgame/points/modal_post_game_leaderboard.hpp"
#include "lobby/postgame/queue/post_game_queue.hpp"
#include "lobby/postgame/rewards/modal_post_game_chests.hpp"
#include "lobby/postgame/rewards/modal_post_game_club_balls.hpp"
#include "lobby/postgame/summary/modal_post_game_level_up.hpp"
#include "lobby/postgame/summary/modal_post_game_summary2.hpp"
#include "lobby/pregame/dialogs/modal_post_game_play_again.hpp"
#include "room/card/active_bingo_card_cell.hpp"
#include "room/powerup/auto_toggles.hpp"

namespace {
class PostGameJourney : public RoundJourney {
protected:
    static constexpr int xp = 2, chests = 10, contestPoints = 11, clubBalls = 13, tokens = 27;
    static constexpr const char* nearLevelTwo = R"({"currencies": {"2": {"amount": 340}}})";
    static constexpr const char* hurried = R"({"personal": {"": {"fast_forward_enabled": 1}}})";

    static constexpr const char* allSteps = "[10601,10602,10603,13500,10604,10605,10606]";
    // Those with a screen of their own. By default without the book and the leaderboard, which have other journeys.
    static void setSteps(const char* steps = "[10601,10602,10604,10605]") {
        TypeSelect::Select("post_games", 1)->set("steps", steps);
        TypeSelect::Select("post_games", 1)->set("told", "[]");
    }
    template <class T>
    bool waitForStep(Where where = Where::current()) {
        return waitFor([&] { return dialog<T>(); }, 20, where);
    }
    bool waitForEnd(Where where = Where::current()) {
        for (double until = now() + 30; now() < until && !postGame()->ended(); run(0.25)) goOn();
        return waitFor([&] { return postGame()->ended() && dialog(); }, 1, where);
    }
    void goOn() {
        if (active("wayOn/continue")) robot.tapAt(Scene::current().find("wayOn/continue")->worldRect().centre());
    }
    static bool active(std::string_view path) {
        Object* found = Scene::current().find(path);
        return found && found->active();
    }

    // Whichever button the step waits for; a film is declined.
    void tapOn() {
        for (const char* button : {"choices/collect", "choices/openAll", "wayOn/claim"})
            if (active(button)) return robot.tapAt(Scene::current().find(button)->worldRect().centre());
        if (dialog<ModalDoublePointsRewardedOffer>() && shows("button_no"))
            robot.tapAt(Scene::current().find("all/buttons/skip")->worldRect().centre());
        if (dialog<ModalCurrencyInfo>()) dialog()->close();
        if (bookAwaitsTap()) robot.tapAt(Scene::current().find("advance")->worldRect().centre());
        robot.tap("DialogTapBlocker", 0);  // a lesson that has been read
    }
    template <class T>
    std::function<bool()> inStep() {
        return [this] { return dialog<T>() != nullptr; };
    }
    std::vector<std::pair<const char*, std::function<bool()>>> moments() {
        return {{"capsules", inStep<ModalPostGameCapsule>()},
                {"count-up", [] { return active("SharedPointsAnimation"); }},
                {"offer", inStep<ModalDoublePointsRewardedOffer>()},
                {"climb", inStep<ModalPostGameLeaderboard>()},
                {"chests", inStep<ModalPostGameChests>()},
                {"club balls", inStep<ModalPostGameClubBalls>()},
                {"book", inStep<ModalPostGameProgressionBookBase>()}};
    }
    // A round that brings a bit of everything, up to that moment. Gives its points.
    int64_t playInto(const std::function<bool()>& moment) {
        arriveAfterRound({.rows = 2, .prizes = true, .chests = 1});
        waitFor(moment, minute);
        run(0.3);
        return postGame()->bingoGameEndReq()["scoreDelta"].integer();
    }
    // Asking sends what he has in hand, so that must be nothing.
    int64_t contestScore() {
        EXPECT_EQ(storedAmount(contestPoints), 0);
        return send("DailyTournamentScoring", {{"points", 0}})["myScoreAfter"].integer();
    }

    using Amounts = std::map<int64_t, int64_t>;
    Amounts storedSupplies() {
        Amounts amounts;
        for (auto& [id, row] : server.rows(me(), "crafting_items"))
            if (int64_t amount = Convert::integer(row["amount"]).value_or(0)) amounts[*Convert::integer(id)] = amount;
        return amounts;
    }
    static void addShown(Amounts& amounts, std::string_view holder) {
        for (auto* item : Scene::current().find(holder)->getAllBelow<ChickletMLToken2>())
            amounts[item->tRow()->id()] += item->amount();
    }
    static size_t suppliesDealt() { return postGame()->bingoGameEndReq()["capsule_supplies"].ifList()->size(); }
    static int bingos() { return Context::Get<ScoreKeeping>()->bingoTotal(); }
};
}  // namespace

TEST_F(PostGameJourney, FromTheLastBallToTheNextRoundItTakesTwentySecondsAndOneTap) {
    constexpr double lastDaubs = 2.5, reading = 2.5;  // after the last line has come
    begin("settled");
    arriveAfterRound({.room = 21, .dialog = "room_paper_sea", .cards = 4, .rows = 3, .prizes = true, .chests = 2});
    double ended = now();
    waitFor([] { return active("wayOn/continue"); }, 20);
    look("summary", reading);
    EXPECT_EQ(Scene::current().find("brought/news")->children().size(), 7u);
    tap("wayOn/continue");
    waitForEnd();
    EXPECT_LT(now() - ended + lastDaubs, 20);

    arriveAfterRound({.room = 21, .dialog = "room_paper_sea", .cards = 4, .rows = 3, .chests = 2});
    ended = now();
    run(0.7);
    tap("buttons/skip");
    waitForEnd();
    EXPECT_LT(now() - ended + lastDaubs, 10);
    look("skipped");
}

TEST_F(PostGameJourney, WhoClosesTheGameBeforeHisChestsOpenIsToldOnceWhatWasInThem) {
    begin("settled");
    arriveAfterRound({.chests = 3});
    run(3);
    restart(minute);
    waitFor([&] { return shows("season_left_behind"); });
    tapText("button_collect");
    run(2);

    arriveAfterRound({.chests = 3});
    waitForStep<ModalPostGameChests>();
    robot.run(3);  // what was in them flies to his purse
    EXPECT_TRUE(dialog<ModalPostGameChests>());
    restart(minute);
    run(3);
    EXPECT_FALSE(dialog());
}

TEST_F(PostGameJourney, NothingBesideTheCardsAnswersAfterTheEnd) {
    begin("settled");
    arriveAfterRound({.room = 21, .dialog = "room_paper_sea"});
    for (const char* button : {"glasses/plus", "leave"}) {
        ASSERT_TRUE(active(button)) << button;
        robot.tapAt(Scene::current().find(button)->worldRect().centre());
    }
    run(0.8);
    EXPECT_FALSE(robot.tap("buttons/skip", 0)) << "his finger may still be on its way to a number";
    EXPECT_FALSE(dialog<ModalProgressionShop>() || dialog<ModalConfirm1>());

    waitFor([&] { return shows("bingo_game_over"); });
    robot.run(0.4);  // the panels are leaving
    Rect skip = Scene::current().find("buttons/skip")->worldRect();
    for (BingoCardCell* cell : Context::Get<BingoInformation>()->allCells())
        EXPECT_FALSE(skip.overlaps(cell->activeCell()->object().worldRect())) << "he may still tap a number there";
    postGame()->modalPostGame()->tapSkip();
    run(0.1);
    EXPECT_TRUE(dialog<ModalPostGameSummary2>());
    Rect room = Scene::current().find("room")->worldRect();
    EXPECT_GT(Scene::current().find("room/left")->worldRect().y, room.endY())
        << "they would stand behind the next round";
}

TEST_F(PostGameJourney, WhoReadsAboutASupplyMissesNothing) {
    begin("settled");
    setSteps("[10601,10602,10604]");
    arriveAfterRound({.rows = 2, .prizes = true, .chests = 1});
    waitForStep<ModalPostGameCapsule>();
    tap("choices/openAll");
    Vec2 place = Scene::current().find("choices/openAll")->worldRect().centre();
    for (int more = 0; more < 5; ++more) run(0.25), robot.tapAt(place);
    EXPECT_TRUE(active("collect")) << "it came up under a finger in a hurry, and took them unseen";
    tap("supplies/grid/supply(Clone)");
    run(30);
    ASSERT_TRUE(dialog<ModalCurrencyInfo>());
    EXPECT_TRUE(active("collect")) << "they are collected without him";
    tap("okay");
    waitForStep<ModalPostGameChests>();
}

TEST_F(PostGameJourney, WhoTapsOnWhereContinueWasMissesNothingAndChangesNothing) {
    begin(
        {.player = "settled", .rows = R"({"stats": {"games_completed": {"c": 0}}})"});  // who leaves the book by a tap
    setSteps("[10601,10606,10602,13500]");
    TypeSelect::Select("post_games", 1)->set("told", "[13500]");
    arriveAfterRound({.room = 4, .cards = 4, .rows = 3, .prizes = true});
    auto tapOnAt = [&](const char* button) {
        Vec2 place = Scene::current().find(button)->worldRect().centre();
        for (int tap = 0; tap < 3; ++tap) robot.tapAt(place), run(1);
        return place;
    };
    waitFor(bookAwaitsTap, 20);
    Vec2 corner = tapOnAt("inkBook/prompt");
    waitFor([] { return active("choices/openAll"); });
    run(1);
    robot.tapAt(corner);
    run(1);
    look("capsules");
    tap("choices/openAll");
    waitFor([] { return active("choices/collect"); });
    robot.tapAt(corner);
    run(1);
    tap("choices/collect");
    waitFor([] { return active("wayOn/continue"); }, 20);
    tapOnAt("wayOn/continue");
    look("next round");
    auto* tilde = Scene::current().findComponent<SharedAutoPlayToggle>();
    ASSERT_TRUE(tilde);
    EXPECT_FALSE(tilde->isOn());
}

TEST_F(PostGameJourney, ATapOnALineShowsMoreOfItAndComesBack) {
    begin("settled");
    arriveAfterRound({.room = 21, .dialog = "room_paper_sea", .cards = 4, .rows = 3, .prizes = true});
    int64_t points = postGame()->bingoGameEndReq()["scoreDelta"].integer();
    EXPECT_EQ(textAt("player/score"), Sight::withoutMarkup(Format::grouped(points - 250)));
    waitFor([] { return active("wayOn/continue"); }, 20);
    run(1.5);
    EXPECT_THAT(textAt("top/reasons"), testing::EndsWith("\n+250")) << "he would wonder what has raised them";
    EXPECT_TRUE(shows("postgame_reward_waits")) << "of the event, whose prizes he has to fetch";
    std::vector<Object*> lines = Scene::current().find("brought/news")->children();
    auto isBack = [] { return Scene::current().find("modalPostGameSummary")->get<CanvasGroup>()->alpha() == 1; };
    for (Object* line : lines) {
        if (!line->get<CanvasGroup>()->takesTaps()) continue;  // it had its own screen before
        robot.tapAt(line->worldRect().centre());
        run(1);
        EXPECT_FALSE(isBack());
        if (line == lines.front()) tap("buttons/skip");
        for (double until = now() + 30; now() < until && !isBack(); run(0.3))
            if (shows("postgame_reward_place"))
                tapText("okay");
            else
                tapOn();
        look("back");
    }
    robot.tapAt(lines[0]->worldRect().centre());
    run(8);
    EXPECT_TRUE(bookAwaitsTap()) << "he may be reading";
    tapOn();
    waitFor(isBack);
    robot.tapAt(lines[4]->worldRect().centre());
    waitForStep<ModalDoublePointsRewardedOffer>();
    run(1.4);
    tapText("button_watch_ad");
    waitFor(isBack, 20);
    look("doubled");
    EXPECT_TRUE(shows("+" + Format::grouped(2 * points)));
    EXPECT_THAT(textAt("top/reasons"), testing::EndsWith(" x2"));
    EXPECT_EQ(server.commands("DailyTournamentPointsDoubled").size(), 1u);

    robot.tapAt(lines[4]->worldRect().centre());
    waitForStep<ModalPostGameLeaderboard>();
    EXPECT_EQ(textAt("points/total"), Sight::withoutMarkup(Format::grouped(2 * points))) << "also when he looks again";
    waitFor(isBack, 20);
    tap("wayOn/continue");
    waitForEnd();
    EXPECT_EQ(contestScore(), 2 * points) << "though they had been counted before the film";
}

TEST_F(PostGameJourney, WhoSkipsAheadIsToldWhatHeHasSkippedAndMaySeeItAfterAll) {
    constexpr int stake = 4 * 100;
    for (bool duringTheBook : {false, true}) {
        SCOPED_TRACE(duringTheBook);
        begin();
        int64_t purse = storedAmount(tokens) - stake;
        arriveAfterRound({.cards = 4, .rows = 3, .prizes = true, .chests = 2});
        if (duringTheBook) waitForStep<ModalPostGameProgressionBookBase>(), run(4);
        tap("buttons/skip");
        ASSERT_TRUE(waitFor([] { return active("wayOn/continue"); }, 5));
        look("summary", 1);
        EXPECT_TRUE(shows("+" + Format::grouped(storedAmount(tokens) - purse))) << "all that his purse has grown by";
        EXPECT_TRUE(active("news/news(Clone)/sash"));
        robot.tapAt(Scene::current().find("brought/news")->children()[duringTheBook]->worldRect().centre());
        for (const char* page : {"restored", "next chapter"}) {
            EXPECT_TRUE(waitFor([this] { return robot.tap("DialogTapBlocker", 0), bookAwaitsTap(); }, 40));
            look(page);
            tapOn();
        }
        EXPECT_TRUE(waitForStep<ModalPostGameSummary2>());
        EXPECT_FALSE(active("news/news(Clone)/sash")) << "he has seen it";
        tap("wayOn/continue");
        waitForEnd();
    }
}

TEST_F(PostGameJourney, WhoSkipsAheadOnASlowLineReadsOfHisBookmarksToo) {
    begin({.rows = R"({"crafting_recipes": {"5100": {"progress": 33}, "5101": {"crafts": 1}},
                       "reward_milestones": {"5101": {"last_claim": 24}}})"});
    server.delayNextReply("RewardMilestonesClaim", 6);
    arriveAfterRound({.cards = 4, .rows = 3});
    waitFor([] { return active("buttons/skip"); });
    tap("buttons/skip");
    EXPECT_TRUE(waitFor([] { return active("wayOn/continue"); }, 10));
    EXPECT_TRUE(shows("currency_tokens"));
}

TEST_F(PostGameJourney, PointsThatAreCountedLateShowOneClimb) {
    begin("settled");
    server.delayNextReply("DailyTournamentScoring", 20);
    arriveAfterRound({.room = 21, .dialog = "room_paper_sea", .cards = 4, .rows = 3, .prizes = true});
    waitFor([] { return active("wayOn/continue"); }, 20);
    run(1.5);
    robot.tapAt(Scene::current().find("brought/news")->children()[4]->worldRect().centre());
    waitForStep<ModalDoublePointsRewardedOffer>();
    run(1);
    tapOn();
    EXPECT_TRUE(waitFor([] { return active("gameWaits"); })) << "it does not look stuck";
    waitForStep<ModalPostGameLeaderboard>();
    EXPECT_EQ(server.commands("DailyTournamentScoring").size(), 1u) << "a second one would show none";
    EXPECT_TRUE(waitFor([this] { return dialog<ModalPostGameSummary2>(); }, 20));
}

TEST_F(PostGameJourney, EachStepShowsWhatTheServerHasPaid) {
    begin("settled");
    setSteps();
    int64_t purse = storedAmount(tokens) - 4 * 1000, balls = storedAmount(clubBalls), oldXp = storedAmount(xp);
    arriveAfterRound({.room = 4, .cards = 4, .rows = 12, .prizes = true, .chests = 5});
    EXPECT_EQ(suppliesDealt(), static_cast<size_t>(2 * (2 + bingos() / 2)));

    // The first capsule by itself, which waits as long for its collect as the others do.
    waitForStep<ModalPostGameCapsule>();
    waitFor([] { return active("choices/openAll"); });
    back();
    look("capsules");
    tap("capsules/low");
    tap("capsules/medium");  // waits until the first has collected itself
    waitFor([] { return active("choices/collect"); });
    look("supplies", 2);
    ASSERT_TRUE(active("choices/collect"));
    for (auto* item : Scene::current().find("supplies/grid")->getAllBelow<ChickletMLToken2>())
        EXPECT_EQ(ChickletPostGameCapsule::tierOf(item->tRow()->getInt("rarity")),
                  ChickletPostGameCapsule::Tier::Medium);
    tap("collect");
    run(2);
    if (dialog<ModalPostGameCapsule>() && active("capsules/high")) tap("openAll");

    waitForStep<ModalPostGameChests>();
    EXPECT_EQ(textAt("chest/body/counter/count"), "x5");
    look("chests", 4);
    Amounts inChests;
    addShown(inChests, "modalPostGameChests/rewards");
    EXPECT_EQ(storedAmount(tokens), purse + inChests[tokens]);

    waitForStep<ModalPostGameClubBalls>();
    look("club balls", 0.9);
    EXPECT_EQ(textAt("badge/amount"), "+" + std::to_string(storedAmount(clubBalls) - balls));

    waitForStep<ModalPostGameSummary2>();
    int64_t earned = storedAmount(xp) - oldXp;
    look("xp", 1);
    EXPECT_EQ(*Convert::integer(textAt("daubs/number")) * 8 * 2, earned);
    EXPECT_EQ(textAt("each/number") + textAt("light/number"), "x8x2");
    EXPECT_FALSE(active("buttons/skip"));
    waitForEnd();
    look("next round");
    backToLobby();
}

TEST_F(PostGameJourney, ThePointsSayWhatHasRaisedThem) {
    begin("settled");
    setSteps("[10601,10603]");
    arriveAfterRound({.rows = 2});
    Context::Get<ActiveCards>()->player().gotDoubleXp();
    int32_t points = Context::Get<ScoreKeeping>()->totalBeforeMultipliers();
    waitFor([] { return active("SharedPointsAnimation"); });
    film("bonuses", 4, 4);
    waitForStep<ModalDoublePointsRewardedOffer>();
    look("reasons");
    EXPECT_EQ(textAt("perfect/worth") + textAt("doublePoints/worth"), "+250x2");
    EXPECT_EQ(textAt("points/total"), Sight::withoutMarkup(Format::grouped(2 * (points + 250))));
}

TEST_F(PostGameJourney, FastForwardIsKeptAndOpensTheCapsulesByItself) {
    begin("settled");
    setSteps();
    Amounts supplies = storedSupplies();
    server.delayNextReply("BingoSetFastForwardSetting", 2);  // which still says that he has none
    arriveAfterRound({});
    server.delayNextReply("BingoSetFastForwardSetting", minute);  // it holds already
    tap("buttons/fastForward");
    look("hurrying", 0.3);
    EXPECT_EQ(Tweens::current().speed(), 2);
    waitFor([] { return active("choices/collect"); });
    addShown(supplies, "supplies/grid");
    EXPECT_EQ(supplies, storedSupplies());
    waitForEnd();
    EXPECT_EQ(Tweens::current().speed(), 1);

    restart(minute);
    setSteps();
    arriveAfterRound({});
    waitForStep<ModalPostGameCapsule>();
    EXPECT_EQ(Tweens::current().speed(), 2);
    Helpers::leave();  // a screen that goes takes the hurry along, and gives the back key back
    waitForLobby();
    EXPECT_EQ(Tweens::current().speed(), 1);
    MonoModal::Make("modal_message");
    run(0.5);
    back();
    run(0.5);
    EXPECT_FALSE(dialog());
}

TEST_F(PostGameJourney, AllOfItIsWalkedByTaps) {
    for (const char* player : {"new", "settled"}) {
        SCOPED_TRACE(player);
        player == std::string("new") ? begin() : begin(player);
        arriveAfterRound({.cards = 4, .rows = 3, .prizes = true, .chests = 2});
        Value reply = postGame()->bingoGameEndReq();
        for (double until = now() + 2 * minute; !postGame()->ended() && now() < until; tapOn(), goOn())
            film(player, 0.5, 1);
        look("next round");
        EXPECT_TRUE(postGame()->ended() && !postGame()->skipped());
        EXPECT_EQ(contestScore(), reply["scoreDelta"].integer());
        backToLobby();
    }
}

TEST_F(PostGameJourney, WhoSwitchesTheHurryOffReadsAsLongAsHeLikes) {
    begin({.player = "settled", .rows = hurried});
    arriveAfterRound({.rows = 2, .prizes = true});
    waitFor([] { return active("wayOn/continue"); }, 20);
    server.delayNextReply("BingoSetFastForwardSetting", 12);
    tap("buttons/fastForward");
    run(15);
    EXPECT_TRUE(dialog<ModalPostGameSummary2>());
}

TEST_F(PostGameJourney, OfAHurryThatHeSwitchesTwiceOnASlowLineTheLastChoiceCounts) {
    begin("settled");
    setSteps();
    server.delayNextPost("BingoSetFastForwardSetting", 3);  // that he has none, as before
    arriveAfterRound({});
    for (bool on : {true, false, true}) {
        tap("buttons/fastForward");
        EXPECT_EQ(Tweens::current().speed(), on ? 2 : 1);
    }
    run(8);
    EXPECT_EQ(stored("personal")["fast_forward_enabled"], Value(1));
}

TEST_F(PostGameJourney, WhoSkipsAndPlaysOnNeedNotWaitForWhatIsNotedOfTheRoundBefore) {
    begin("settled");
    for (const char* note : {"BingoSetFastForwardSetting", "SettingPersonal", "BingoStreaksSeen", "BingoStreaksMaxSeen",
                             "AchievementsClaim"})
        server.delayNextReply(note, minute);
    arriveAfterRound({});
    server.setRow(me(), "bingo_streaks", std::to_string(BingoStreaks::getCurrentlyRunningBingoStreak()),
                  {{"current_streak", BingoStreaks::FireCardsStreak}});
    robot.run(0.1);  // else the first of them takes this along
    send("EmptyRequest");
    skipToNextRound();
    tapLight(1);
    EXPECT_TRUE(waitFor([&] { return server.commands("BingoGameBegin").size() == 2; }, 5));
    EXPECT_EQ(server.awaited(), std::vector<Text>());
}

TEST_F(PostGameJourney, ASkipInAnyStepLeadsOnAtOnceAndLosesNothing) {
    begin({.player = "rich", .rows = hurried});
    setSteps(allSteps);
    int64_t points = 0;
    for (auto& [step, reached] : moments()) {
        SCOPED_TRACE(step);
        points += playInto(reached);
        postGame()->skip();
        postGame()->skip();
        EXPECT_TRUE(waitFor(inStep<ModalPostGameSummary2>(), 0.5));
        run(0.5);
        EXPECT_EQ(MonoModal::OpenModals().size(), 1u);
        EXPECT_FALSE(Scene::current().find("SharedPointsAnimation"));
        waitForEnd();
        look("next round", 0.4);
    }
    EXPECT_EQ(contestScore(), points);
}

TEST_F(PostGameJourney, AFilmThatWasWatchedCountsThoughHeSkipsBeforeTheAnswer) {
    begin("settled");
    setSteps("[10601,10603]");
    arriveAfterRound({});
    int64_t points = postGame()->bingoGameEndReq()["scoreDelta"].integer();
    waitForStep<ModalDoublePointsRewardedOffer>();
    tapText("button_watch_ad");
    postGame()->skip();
    waitForEnd();
    EXPECT_EQ(contestScore(), 2 * points);
}

TEST_F(PostGameJourney, WhoSkipsWhileHisFilmStillCountsIsBackAtOnce) {
    begin("settled");
    arriveAfterRound({.room = 21, .dialog = "room_paper_sea", .cards = 4, .rows = 3, .prizes = true});
    waitFor([] { return active("wayOn/continue"); }, 20);
    run(1.5);
    robot.tapAt(Scene::current().find("brought/news")->children()[4]->worldRect().centre());
    waitForStep<ModalDoublePointsRewardedOffer>();
    run(1.4);
    server.delayNextReply("DailyTournamentPointsDoubled", 3);
    tapText("button_watch_ad");
    EXPECT_TRUE(waitFor([] { return active("gameWaits"); }, 20));
    tap("buttons/skip");
    EXPECT_TRUE(waitFor(inStep<ModalPostGameSummary2>(), 4));
    look("back");
}

TEST_F(PostGameJourney, AKillInAnyStepLosesNothingAndPaysNothingTwice) {
    begin({.player = "rich", .rows = hurried});
    auto wealth = [&] { return std::tuple(storedAmount(tokens), storedAmount(clubBalls), storedSupplies()); };
    int64_t points = 0;
    for (auto& [step, reached] : moments()) {
        SCOPED_TRACE(step);
        setSteps(allSteps);
        points += playInto(reached);
        auto paid = wealth();
        restart();
        waitFor([&] { return storedAmount(contestPoints) == 0; });
        EXPECT_EQ(wealth(), paid);
        EXPECT_EQ(contestScore(), points);
    }
    EXPECT_TRUE(server.commands("BingoGameReimburse").empty());
}

TEST_F(PostGameJourney, TheTablesSayWhichStepsRunAndEmptyOnesTakeNoTime) {
    begin("dev");
    TypeSelect::Select("post_game_steps", 10604)->set("class", "PostGameStepCapsule");  // no kind: it passes at once
    TypeSelect::Select("post_game_steps", 10602)->set("class", "PostGameStepFeatureUnlocks");
    TypeSelect::Select("post_game_steps", 10602)->set("data", R"({"hidden": 1})");
    TypeSelect::Select("settings", 1122)->set("value", R"(["unknown", "devOnce"])");
    setSteps("[10601, 10605, 10604, \"10604\", 99, 10602]");
    arriveAfterRound({.rows = 0});
    expectError("post_game_steps");
    waitFor([] { return !Zolvane::Tutorial::Tutorial::Running().empty(); });
    EXPECT_EQ(std::ranges::count_if(Scene::current().find("topBar/crumbs")->children(), &Object::active), 2);
    waitForEnd();
    EXPECT_TRUE(server.commands("LevelUp2").empty());
}

TEST_F(PostGameJourney, ALevelIsCelebratedAndPaidOnceThoughItsReplyIsLost) {
    begin({.rows = nearLevelTwo});
    setSteps();
    arriveAfterRound({.rows = 2});
    int64_t purse = storedAmount(tokens);
    server.loseNextReply("LevelUp2");
    waitForStep<ModalPostGameSummary2>();
    EXPECT_TRUE(waitFor([] { return active("gameWaits"); })) << "it does not look stuck";
    waitFor([] { return active("wayOn/claim"); }, 30);
    look("level", 2);
    tap("rewards/chickletMLToken(Clone)");
    run(30);
    tap("okay");
    EXPECT_TRUE(active("wayOn/claim")) << "they are claimed while he reads what they are";
    EXPECT_EQ(textAt("starHome/star/level"), "2");
    EXPECT_EQ(textAt("bar/xp") + textAt("bar/goal"), std::to_string(storedAmount(xp)) + "/ 520");
    tap("claim");
    waitForEnd();
    look("next round");
    EXPECT_EQ(storedAmount(tokens), purse + 250);
}

TEST_F(PostGameJourney, TheLastLevelPromisesNoOther) {
    begin({.player = "settled",
           .rows = R"({"users": {"": {"level": 99}}, "currencies": {"2": {"type": 2, "amount": 16100}}})"});
    arriveAfterRound({.room = 21, .dialog = "room_paper_sea"});
    waitFor([] { return active("wayOn/continue"); }, 40);
    look("last level", 1);
    EXPECT_EQ(textAt("star/level"), "100");
    EXPECT_EQ(Scene::current().find("bar/fill")->get<Image>()->fillAmount(), 1);
    EXPECT_FALSE(active("bar/goal"));
    EXPECT_EQ(Scene::current().find("starPlace")->get<CanvasGroup>()->alpha(), 0)
        << "the large star stands behind the news";
}

TEST_F(PostGameJourney, ARefusedLevelOnlyPutsItOff) {
    begin({.rows = nearLevelTwo});
    setSteps();
    arriveAfterRound({.rows = 2});
    server.refuseNext("LevelUp2");
    waitForEnd();
    EXPECT_EQ(stored("users")["level"], Value(1));
    backToLobby();
}

TEST_F(PostGameJourney, ALevelWhoseRewardsWereNeverClaimedIsPaidOnce) {
    begin({.rows = nearLevelTwo});
    setSteps();
    arriveAfterRound({.rows = 2});
    int64_t purse = storedAmount(tokens);
    waitFor([] { return active("wayOn/claim"); }, 30);
    restart();
    run(2);
    EXPECT_EQ(stored("users")["level"], Value(2));
    EXPECT_EQ(storedAmount(tokens), purse + 250);
}

TEST_F(PostGameJourney, ALevelThatOpensTheEventsBringsMissionsAndAFilmLeadsOn) {
    begin({.rows = R"({"users": {"": {"level": 3}}, "currencies": {"2": {"amount": 670}}})"});
    setSteps();
    TypeSelect::Select("ad_placements", 15)->set("active", 1);
    arriveAfterRound({});
    server.forgetCommands();
    for (int glance = 0; glance < 60 && (!dialog() || dialog<ModalPostGameSummary2>()); ++glance) run(0.5), goOn();
    EXPECT_EQ(server.commands("MissionsSync").size(), 1u);
    EXPECT_FALSE(postGame()->ended()) << "the film comes first";
    look("film");
    back();
    waitForEnd();
}

TEST_F(PostGameJourney, TheThirdLampChargesTheCapsulesAndTheFourthPaysForEachBingo) {
    begin("settled");
    ASSERT_TRUE(waitFor(BingoStreaks::checkActiveBingoStreaksEvent));
    server.setRow(me(), "bingo_streaks", std::to_string(BingoStreaks::getCurrentlyRunningBingoStreak()),
                  {{"current_streak", 4}});
    restart(minute);
    setSteps();
    arriveAfterRound({.rows = 4});
    EXPECT_EQ(suppliesDealt(), static_cast<size_t>(2 + bingos() / 2 + 2));
    waitForStep<ModalPostGameCapsule>();
    film("embers", 1.2, 1);
    EXPECT_EQ(textAt("embers/emberAmount"), std::to_string(50 * bingos()));
    film("charger", 2.4, 4);
    look("charged", 1.2);
    EXPECT_TRUE(active("low/place/charged"));
}

TEST_F(PostGameJourney, SuppliesWaitForRoomsAndHeldChestsAreOpenedOnce) {
    begin({.rows = R"({"currencies": {"10": {"type": 10, "amount": 3}}})"});
    Value reply = send("BingoChestCollect");
    ASSERT_EQ(reply["code"], Value(1));
    EXPECT_EQ(storedAmount(chests), 0);
    EXPECT_NE(send("BingoChestCollect")["code"], Value(1));
    ModalPostGameChestOpen::Make([&](auto& chest) { chest.initPostGameResult(reply); }, "modal_postgame_chest_open");
    film("chest", 1.6, 1);
    EXPECT_TRUE(shows("x3"));
    waitFor([&] { return !dialog(); });

    arriveAfterRound({});
    EXPECT_TRUE(postGame()->bingoGameEndReq()["capsule_supplies"].none());
}

TEST_F(PostGameJourney, TheQuietLevelUpPassesThroughEveryLevel) {
    begin({.rows = R"({"users": {"": {"vip_level": 1, "vip_until": 1800000000}}})"});
    server.setRow(me(), "currencies", "2", {{"amount", 360 + 520 + 30}});
    send("PowerUpsAutoSet", {{"auto", 0}});  // any reply brings it
    int ended = 0;
    ModalPostGameLevelUp::Make(
        [&](auto& bar) { bar.initPostGameResult(Map{{"player_xp", 800}}).initCallBack([&] { ++ended; }); },
        "modal_postgame_level_up");
    film("second level", 4.6, 1);
    EXPECT_EQ(textAt("nextStar/level"), "2");
    EXPECT_TRUE(shows(StringLocalized("postgame_daily_gift_grows", {22}).value())) << "a patron's, by a tenth more";
    waitFor([&] { return textAt("star/level") == "3" && textAt("bar/xp") == "30"; }, 15);
    look("third level", 0);
    waitFor([&] { return !dialog(); });
    EXPECT_EQ(ended, 1);
    EXPECT_EQ(stored("users")["level"], Value(3));
}

TEST_F(PostGameJourney, AScreensOwnButtonHurriesUntilItGoes) {
    begin("dev");
    tap("developer");
    tapText("After a round");
    tap("hurry/button");
    EXPECT_EQ(Tweens::current().speed(), 2);
    look("hurry");
    MonoModal::CloseAll();
    run(0.5);
    EXPECT_EQ(Tweens::current().speed(), 1);
}
