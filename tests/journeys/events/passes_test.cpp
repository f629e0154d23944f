#include "bingo/room/bingo_room_settings.hpp"
#include "features/liveops/core/live_ops.hpp"
#include "features/passes/events/reward_milestones_operation.hpp"
#include "tests/journeys/support/journey.hpp"

namespace {
class TracksJourney : public Journey {
protected:
    // The tokens that it has paid, or -1 when it was refused.
    int64_t claim(const char* tracks, int32_t target) {
        int64_t before = storedAmount(27);
        Value reply = send("RewardMilestonesClaim", {{"rewardMilestoneType", tracks}, {"claimTarget", target}});
        int64_t paid = storedAmount(27) - before;
        return reply["code"] != Value(1) && paid == 0 ? -1 : paid;
    }
    void collect(int32_t items) {
        server.setRow(me(), "currencies", "25", {{"amount", items}});
        send("Null");
    }
};
}  // namespace

// The first week's event is First Snow: free tracks 13070 to 13072, paid ones from 13075.
TEST_F(TracksJourney, AnEventPaysEachTargetOnceTierByTier) {
    begin("settled");
    auto& event = *LiveOps::ActiveItems<RewardMilestonesLiveOperation>().at(0);
    waitFor([&] { return event.isReady(); });
    RewardMilestones& track = *event.rewardMilestones();
    collect(13);
    ASSERT_EQ(track.claimableCount(), 2u);

    Value paid;
    int64_t before = storedAmount(27);
    server.loseNextReply("RewardMilestonesClaim");
    track.milestones()[0]->claim([&](const ServerRequest& reply) { paid = reply["paid"]; });
    waitFor([&] { return !paid.none(); });
    EXPECT_EQ(TabulonML::Make(paid)->target(), 100);
    EXPECT_EQ(storedAmount(27), before + 100);
    EXPECT_EQ(track.claimableCount(), 1u);

    EXPECT_EQ(claim("13070", 4), -1) << "twice";
    EXPECT_EQ(claim("13070", 24), -1) << "not reached";
    EXPECT_EQ(claim("13070, 13075", 12), -1) << "not bought";
    EXPECT_EQ(claim("13080", 12), -1) << "another event's";
    EXPECT_EQ(claim("13070, 13070", 13), 200);
    collect(230);
    EXPECT_EQ(claim("13071", 210), -1) << "the tier before is not complete";
    EXPECT_EQ(claim("13070", 230), 4200);
    server.setRow(me(), "premium_milestone", "7", {{"collector_edition_bought", 1}});
    EXPECT_EQ(claim("13071, 13076, 13075", 210), 200 + 300 + 13500);

    restart(7 * day);
    run(1);
    collect(250);
    EXPECT_EQ(claim("13071", 240), -1) << "last week's";
    restart(63 * day);
    run(1);
    collect(4);
    EXPECT_EQ(claim("13075", 4), -1);
    EXPECT_EQ(claim("13070", 4), 100) << "it has come again";
}

TEST_F(TracksJourney, AnEventTellsItsRoomsWhatTheyDrop) {
    begin("settled");
    BingoRoomSettings eventRoom(121), storyRoom(1);
    EXPECT_EQ(eventRoom.getMaxRewardsEvent(), LiveOps::FindItemByCategory("event"));
    EXPECT_EQ(eventRoom.getMaxRewardsEvent()->getBingoRoomMaxItems(121), "6");
    EXPECT_EQ(eventRoom.getItem(), "events/first-snow");
    EXPECT_FALSE(storyRoom.getMaxRewardsEvent());
}

TEST_F(TracksJourney, BookmarksEndWithTheirChapterAndAStoryPaysOn) {
    begin({.rows = R"({"crafting_recipes": {"5100": {"type": 5100, "progress": 410}}})"});
    EXPECT_EQ(claim("5101", 410), 3 * 64);
    EXPECT_EQ(claim("5101", 410), -1);
    EXPECT_EQ(claim("5100", 410), 2 * 320);
    EXPECT_EQ(stored("reward_milestones", "5100")["last_claim"], Value(400));
}
