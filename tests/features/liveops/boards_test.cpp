/*
 * Follows tournaments from the server's list to the standings a player sees. The fixture puts
 * canned replies in front of the usual server answers; with them, operations join and become
 * active, and cached tournaments are dropped when the player changes. The remaining tests need
 * less of this: a countdown bound to an operation, records read from a reply, and the cut of ten
 * entries around a player.
 */
#include "engine/text/label.hpp"
#include "features/liveops/boards/model/entries.hpp"
#include "features/liveops/boards/model/room_leaderboard_operation.hpp"
#include "features/liveops/boards/model/tournament_records.hpp"
#include "features/liveops/countdown/live_op_countdown.hpp"
#include "sync/tournaments/daily_tournament_sync.hpp"
#include "tests/features/liveops/operations_test.hpp"

namespace {
class BoardsTest : public OperationsTest {
protected:
    BoardsTest() {
        table("tournaments", R"({"2": {"id": 2, "object": "user", "join_req": "[]", "reward_id": 5},
                                 "3": {"id": 3, "object": "alliance", "join_req": "[]", "reward_id": 5}})");
        table("tournament_leagues", R"({"1": {"tournament_id": 2, "league_id": 1, "reward_id": 0},
                                        "2": {"tournament_id": 2, "league_id": 2, "reward_id": 9}})");
        // The former handler is copied into the capture before answer is replaced; calling answer
        // itself from here would recurse without end. A canned reply is used unless refusing is
        // set, and every other command goes to the former handler.
        answer = [this, others = answer](const Map& post) {
            const Value& reply = replies[post["c"].text()];
            return reply.none() || refusing ? others(post) : std::string(reply.text());
        };
    }
    RoomLeaderboardLiveOperation& leaderboard(int32_t from, int32_t type) {
        schedule(1, from, 1000,
                 Json::write(Map{{"class_name", "RoomLeaderboardLiveOperation"},
                                 {"tournament_id", 70},
                                 {"typeTables", Map{{"tournaments", type}}}}));
        create();
        return op<RoomLeaderboardLiveOperation>(1);
    }
    // Lists tournament 70 as running and lets the join put the player into league 2, whose row has
    // reward 9 where the tournament itself has 5.
    void listTournament(int32_t type) {
        Map one{{"id", 70}, {"type", type}, {"started_time", 1}, {"ended_time", 0}};
        replies.set("TournamentsSync", Json::write(Map{{"code", 1}, {"tournaments", List{Value(one)}}}));
        replies.set("TournamentsJoin",
                    R"({"code": 1, "joined": "1", "join": {"tournament_id": 70, "object_id": 8, "league": 2}})");
    }
    static void becomeAnother() { Game::setMe(TabulonAuthorityServer::Singleton().get<User>("44")); }

    Map replies;
};
}  // namespace

TEST_F(BoardsTest, ALeaderboardIsJoinedAsItStartsAndIsActiveOnlyAMinuteLater) {
    listTournament(2);
    RoomLeaderboardLiveOperation& league = leaderboard(5, 2);
    league.onReady.add(says("ready"));
    seconds(10);
    EXPECT_EQ(take() + commands(), "ready TournamentsSync TournamentsJoin");
    EXPECT_EQ(league.rewardId(), 9);
    // Looks every half second, so that even a short spell of being active too early is caught.
    while (ServerTime::Now() <= league.startTime() + 65) {
        ASSERT_FALSE(league.active());
        seconds(0.5);
    }
    EXPECT_TRUE(league.active());
}

TEST_F(BoardsTest, ATournamentThatIsNotListedIsAskedForFiveMoreTimes) {
    RoomLeaderboardLiveOperation& league = leaderboard(-100, 2);
    seconds(60);
    // No canned list is set, so tournament 70 isn't found and no join follows; a whole minute
    // brings five posts, not one per frame.
    EXPECT_EQ(posts.size(), 5u);
    EXPECT_FALSE(league.hasReset());
}

TEST_F(BoardsTest, AContestOfClubsIsJoinedWhenHeJoinsAClub) {
    listTournament(3);
    RoomLeaderboardLiveOperation& contest = leaderboard(-100, 3);
    seconds(10);
    // The contest is for alliances and the player has none yet, so the list is fetched but no join
    // is sent until his row names club 8.
    EXPECT_EQ(commands(), "TournamentsSync");
    (*Game::Me())["users"]->update({{"key", ""}}, {{"alliance", 8}});
    seconds(1);
    EXPECT_EQ(commands(), "TournamentsJoin");
    EXPECT_TRUE(contest.hasReset());
}

TEST_F(BoardsTest, NothingOfOnePlayersTournamentsReachesTheNext) {
    listTournament(2);
    replies.set("DailyTournamentInfo", R"({"code": 1, "rank": 3})");
    DailyTournamentSync::UpdateInfo(0);
    TournamentSync::SyncTournaments();
    seconds(61);
    ASSERT_TRUE(TournamentSync::FindCurrentTournamentWithId(70));

    answer = [this, before = answer](const Map& post) {  // only the request that is already on its way succeeds
        std::string reply = before(post);
        refusing = true;
        return reply;
    };
    // On its way when the player changes. Its reply still succeeds and its callback still runs,
    // but the tournament in it must not be kept for the new player.
    TournamentSync::SyncTournaments(says("first"));
    becomeAnother();
    EXPECT_FALSE(TournamentSync::FindCurrentTournamentWithId(70));
    TournamentSync::SyncTournaments(says("second"));
    // A null reply is told as "none": the rank fetched for the former player must not be handed
    // out.
    DailyTournamentSync::GetDailyTournamentInfo(0, [&](const ServerRequest* reply) { tell(reply ? "old" : "none"); });
    seconds(2);
    EXPECT_EQ(take(), "first second none ");
    EXPECT_FALSE(TournamentSync::FindCurrentTournamentWithId(70));
}

TEST_F(BoardsTest, ACountdownFollowsItsOperationFromThePreviewToTheEnd) {
    // The promotion time is longer than the wait for the start, so the preview is already running
    // and the countdown first aims at the start.
    schedule(1, 5, 20, R"({"promoTime": 60})");
    create();
    Label& label = Object::make("time").add<Label>();
    auto countdown = std::make_shared<LiveOpCountdown>(op(1), LiveOpCountdown::CountDownType::StartOrEnd, &label, "-");
    countdown->onStarted.add(says("started"));
    countdown->onEnded.add(says("ended"));
    EXPECT_EQ(countdown->countDownTime(), op(1).startTime());
    seconds(10);
    EXPECT_EQ(take(), "started ");
    EXPECT_EQ(countdown->countDownTime(), op(1).endTime());
    EXPECT_FALSE(label.text().empty());
    seconds(12);
    // Determining the state again after the end must not announce the end again.
    for (int twice = 0; twice < 2; ++twice) countdown->determineState();
    EXPECT_EQ(take() + label.text().string(), "ended -");
}

TEST_F(BoardsTest, RecordsReadAReplyAndRankAnew) {
    // Both shapes of object_data occur here, JSON text for Ann and a map for Bob, and the list of
    // players is JSON text as well.
    auto standings = TournamentInfoData::Make(*read(R"({"tournament_type": 2, "league": 2,
        "leaders": [{"object_id": 1, "score": 90, "score_time": 10, "me": 1, "object_data": "{\"name\": \"Ann\"}"},
                    {"object_id": 2, "score": 80, "score_time": 30, "object_data": {"name": "Bob"}},
                    {"object_id": 3, "score": 80, "score_time": 20}, {"object_id": 4}],
        "me": {"object_id": 1, "score": 90},
        "promotions": {"players": "[1, 2]", "promotedPlayers": {"x": {"objectId": 1, "toLeague": 3}},
                       "demotedPlayers": {"y": {"objectId": 1}, "z": {"objectId": 3}}}})")
                                                   .ifMap());
    EXPECT_EQ(standings.tournamentRewardsId(), 9);
    EXPECT_EQ(standings.getLeaderInfo(1)->name().string() + standings.getLeaderInfo(2)->name().string(), "AnnBob");

    standings.updateLeaderScore(1, 50);
    std::vector<int32_t> order;
    for (const TournamentLeaderInfo& one : standings.leaders()) order.push_back(one.objectId());
    // Equal scores go by time: 3 reached 80 at 20, 2 at 30. Player 1 falls behind both with 50,
    // and 4, who has no score, stays last.
    EXPECT_EQ(order, (std::vector{3, 2, 1, 4}));
    EXPECT_EQ(standings.getLeaderInfo(1)->score(), 50);
    EXPECT_EQ(standings.me()->displayRank(), 3);

    using enum TournamentPromotionInfo::PromotionState;
    TournamentPromotionInfo again;
    again.Deserialize(standings.promotions().Serialize());
    // Player 1 is in both lists, and the promotion wins. Player 3 is in the demoted list but not
    // among the players, so he counts as not joined.
    for (auto [id, state] : {std::pair{1, Promoted}, {2, StaySame}, {3, NotJoined}})
        EXPECT_EQ(again.GetPromotionStateForUser(id), state) << id;
    EXPECT_EQ(again.getPromotionData(1)->toLeague(), 3);
}

TEST(BoardEntries, TenAreShownAroundThePlayer) {
    List thirty;
    for (int id = 0; id < 30; ++id) thirty.add(Map{{"userid", id}});
    struct Case {
        const char* me;
        int first;
        std::optional<size_t> meIndex;
    };
    // Five entries stand before the player where there is room: 12 gives 7 to 16. At either end
    // the window is pushed inwards, and someone who isn't listed gets the last ten and no index.
    for (auto [me, first, meIndex] : {Case{"0", 0, 0}, {"12", 7, 5}, {"29", 20, 9}, {"99", 20, {}}}) {
        Boards::Entries shown = Boards::around(thirty, me, 120, 1);
        ASSERT_EQ(shown.all.size(), 10u);
        EXPECT_EQ(shown.all[0]["userid"], Value(first));
        EXPECT_EQ(shown.meIndex, meIndex);
    }
    // The player has rank 120 and sits at index 5, so the first entry shown has 120 - 5 = 115.
    EXPECT_EQ(Boards::around(thirty, "12", 120, 1).all[0]["rank"], Value(115));
    // Entry 0 now stands twice and entry 1 is gone; with the double dropped, player 2 moves up to
    // index 1.
    thirty.set(1, thirty[0]);
    EXPECT_EQ(Boards::around(thirty, "2", 3, 1).meIndex, 1u) << "who is listed twice is shown once";
}
