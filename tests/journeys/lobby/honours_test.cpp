#include "common/localization/string_localized.hpp"
#include "common/platform/navigation.hpp"
#include "data/live/authority.hpp"
#include "data/user/user.hpp"
#include "features/toasts/toast.hpp"
#include "framework/screens/context.hpp"
#include "net/commands/account/session.hpp"
#include "sync/club/alliance_sync.hpp"
#include "sync/honours/achievement_claimer.hpp"
#include "sync/honours/vip_sync.hpp"
#include "sync/segments/workers_sync.hpp"
#include "tests/journeys/support/round_journey.hpp"

using HonoursJourney = RoundJourney;

TEST_F(HonoursJourney, AchievementsAreClaimedOneByOneAlsoAcrossScreensAndPaidOnce) {
    begin("settled");
    int64_t tickets = storedAmount(14);
    EXPECT_EQ(send("AchievementsClaim", {{"typeId", 1}})["code"], Value(0));
    server.forgetCommands();
    for (const char* name : {"total_call_bingos", "total_restore_stories"})
        server.setRow(me(), "stats", name, {{"name", name}, {"c", 12}});
    EXPECT_EQ(send("AchievementsClaim", {{"typeId", 4}})["code"], Value(0)) << "the level before it comes first";
    waitFor([] { return Scene::current().find("medal") != nullptr; });
    look("toast");
    EXPECT_EQ(server.commands("AchievementsClaim").size(), 2u);

    Helpers::reloadContext();  // takes the toast away before it has ended
    run(20);
    EXPECT_EQ(storedAmount(14), tickets + 3 * 5);
    EXPECT_EQ(send("AchievementsClaim", {{"typeId", 1}})["code"], Value(0));
}

TEST_F(HonoursJourney, WhatARoundHasEarnedIsToldAsTheNextIsOfferedOneAfterTheOtherWithARest) {
    auto toast = [] { return Toast::Showing() != nullptr; };
    begin("settled");
    server.setRow(me(), "stats", "total_full_cards", {{"name", "total_full_cards"}, {"c", 1}});
    tap("knobs/shop");  // he has no quiet moment in the lobby
    arriveAfterRound({});
    EXPECT_FALSE(toast());
    skipToNextRound();
    EXPECT_TRUE(waitFor(toast, 3));
    look("first");
    EXPECT_FALSE(Toast::Showing()->object().worldRect().overlaps(Scene::current().find("sash")->worldRect()))
        << "he is asked how many cards he takes";
    waitFor([&] { return !toast(); });
    run(2);
    EXPECT_FALSE(toast());
    waitFor(toast, 3);
    run(1);
    EXPECT_TRUE(toast());
    tapLight(1);
    run(1);
    EXPECT_EQ(stored("achievements", "7")["toasted"], Value(1)) << "he has had a look, and plays on";
}

TEST_F(HonoursJourney, AToastThatCouldNotComeIsSeenAnotherTime) {
    auto medal = [] { return Scene::current().find("medal") != nullptr; };
    begin("settled");
    tap("knobs/shop");
    server.setRow(me(), "stats", "total_call_bingos", {{"name", "total_call_bingos"}, {"c", 1}});
    send("Heartbeat");
    run(5);
    EXPECT_NE(stored("achievements", "1")["claimed"], Value(1)) << "his tickets would grow, and nobody says why";
    server.delayNextReply("AchievementsClaim", 3);
    back();
    waitFor([&] { return stored("achievements", "1")["claimed"] == Value(1); });
    tap("knobs/shop");
    run(5);
    EXPECT_FALSE(medal()) << "it waits until he has looked at the shop";
    restart(minute);
    waitFor(medal);
    tap("footer/bar/round");  // he has hardly seen it
    run(1);
    Helpers::reloadContext();
    EXPECT_TRUE(waitFor(medal, 20));
    run(3);
    tap("footer/bar/round");
    run(1);
    EXPECT_EQ(stored("achievements", "1")["toasted"], Value(1));
    restart(minute);
    run(10);
    EXPECT_FALSE(medal());
}

TEST_F(HonoursJourney, VipLevelsComeInTurnAndARefusalIsNotAskedAgain) {
    begin("settled");
    auto earn = [&](int points) {
        server.setRow(me(), "currencies", "210", {{"type", 210}, {"amount", points}});
        send("EmptyRequest", {});
    };
    server.refuseNext("VipLevelUp");
    earn(300);
    run(10);
    EXPECT_EQ(server.commands("VipLevelUp").size(), 1u);
    EXPECT_FALSE(VipSync::isActive() || shows("vip_thanks"));

    earn(310);
    look("first level");
    EXPECT_EQ(VipSync::levelId(), 1);
    run(10);
    EXPECT_EQ(VipSync::levelId(), 2);
    EXPECT_TRUE(VipSync::isActive());
    EXPECT_EQ(send("VipLevelUp", {})["code"], Value(0));
    tap("leftSide/profile");
    look("profile of a patron");
    EXPECT_EQ(textAt("patron"), StringLocalized("vip_level", {2}).value().view());
    back();
    tap("dailyGift");
    look("gift of a patron", 1.5);
    EXPECT_TRUE(shows(StringLocalized("gift_level_patron", {12}).value()));
    server.setRow(me(), "users", "", {{"vip_until", static_cast<int64_t>(now()) + 1}});
    send("EmptyRequest", {});
    run(3);
    EXPECT_EQ(textAt("total/sum"), "640") << "what it pays when his month has ended";
}

TEST_F(HonoursJourney, APatronIsThankedOnceAlsoWhenHeHasGoneOnToARoundOrTheGameWasKilled) {
    begin("settled");
    int points = 0;
    for (const Action& leave : {Action(Helpers::reloadContext), Action([this] { restart(minute); })}) {
        tap("knobs/shop");
        server.setRow(me(), "currencies", "210", {{"type", 210}, {"amount", points += 150}});
        send("EmptyRequest", {});
        waitFor([&] { return VipSync::levelId() == points / 150; });
        EXPECT_FALSE(shows("vip_thanks")) << "it waits until he has looked at the shop";
        leave();
        EXPECT_TRUE(waitFor([&] { return shows("vip_thanks"); }, 20));
        EXPECT_FALSE(dialog());
        tap("footer/bar/round");
        look("no thanks over the rounds");
        back();
        EXPECT_TRUE(waitFor([&] { return shows("vip_thanks"); }));
        run(1);
        tap("footer/bar/round");  // he has had a look at it
        run(1);
        leave();
        run(10);
        EXPECT_FALSE(shows("vip_thanks"));
    }
}

TEST_F(HonoursJourney, HonoursStillComeAfterThePlayerWasFetchedAgain) {
    begin();
    ServerBase::GetMe();
    run(1);
    server.setRow(me(), "currencies", "210", {{"type", 210}, {"amount", 100}});
    server.setRow(me(), "stats", "total_restore_stories", {{"name", "total_restore_stories"}, {"c", 12}});
    server.setRow(me(), "users", "", {{"level", 9}});
    send("EmptyRequest", {});
    run(25);
    EXPECT_EQ(VipSync::levelId(), 1);
    EXPECT_EQ(stored("achievements", "4")["claimed"], Value(1)) << "the second level of its group";
    EXPECT_EQ(Context::Get<AchievementClaimer>()->readyCount(), 0);
    EXPECT_EQ(stored("segmentation_groups", "1")["segment_id"], Value(2));
}

TEST_F(HonoursJourney, TheSegmentFollowsTheLevel) {
    begin();
    run(1);
    EXPECT_EQ(stored("segmentation_groups", "1")["segment_id"], Value(1));
    EXPECT_EQ(send("SegmentationsGroupUpdate", {{"segmentId", 2}, {"segmentGroupId", 1}})["code"], Value(0));
    server.setRow(me(), "users", "", {{"level", 9}});
    send("EmptyRequest", {});
    run(1);
    EXPECT_EQ(stored("segmentation_groups", "1")["segment_id"], Value(2));
    server.forgetCommands();
    restart(minute);
    run(1);
    EXPECT_TRUE(server.commands("SegmentationsGroupUpdate").empty());
}

TEST_F(HonoursJourney, AClubIsPutInOrderWhenAMemberComesHome) {
    begin();
    StoredObjects::Name club{"alliance", "7"};
    auto member = [&](const std::string& id, int rank, int daysAway, int daysInRank) {
        auto ago = [&](int days) { return static_cast<int64_t>(now() - days * day); };
        server.setRow(club, "members", id,
                      {{"userid", id}, {"rank", rank}, {"last_active", ago(daysAway)}, {"rank_time", ago(daysInRank)}});
    };
    server.setRow(club, "alliances", "", {{"name", "Night Owls"}});
    server.setRow(me(), "users", "", {{"alliance", 7}});
    member(me().id, 2, 0, 1);
    member("501", 1, 61, 1);
    member("502", 4, 31, 90);
    member("503", 1, 0, 15);
    member("504", 1, 59, 13);
    EXPECT_EQ(send("AlliancesKickAuto", {{"userIds", R"(["503"])"}})["code"], Value(1));
    restart(minute);
    run(2);

    std::string ranks;
    for (const std::string& id : std::vector<std::string>{me().id, "501", "502", "503", "504"})
        ranks += std::to_string(server.row(club, "members", id)["rank"].integer());
    EXPECT_EQ(ranks, "40321") << "the lead goes to somebody who is there";

    int answers = 0;
    server.forgetCommands();
    server.refuseNext("AlliancesSync");  // which is not kept
    for (double pause : {1, 30, 40, 1}) {
        Context::Get<AllianceSync>()->getSyncRequest([&](auto&) { ++answers; });
        run(pause);
    }
    EXPECT_EQ(answers, 4);
    EXPECT_EQ(server.commands("AlliancesSync").size(), 3u);
}

TEST_F(HonoursJourney, WorkersTellTheTimeThatIsLeft) {
    begin();
    TabulonAuthority& authority = Game::Me()->authority();
    authority.addDef("shed", {{"workers", List{"id"}}, {"things", List{"id"}}});
    TabulonObject& shed = *authority.get("1", "shed");
    shed["workers"]->create({{"type", 5}, {"work_start", static_cast<int64_t>(now()) - 250}, {"duration", 1000}}, 1);
    shed["workers"]->create({{"type", 6}, {"work_start", 0}}, 2);
    TabulonRow &worked = *shed["things"]->create({{"worker", 1}}, 1), &idle = *shed["things"]->create({}, 2);

    EXPECT_NEAR(WorkersSync::TimeLeftProgress(worked), 0.75, 0.01);
    EXPECT_EQ(WorkersSync::EndTime(idle), -1);
    EXPECT_EQ(WorkersSync::TimeLeft(idle), 0);
    EXPECT_FALSE(WorkersSync::HasAvailableWorkerOfType(5, &shed));
    EXPECT_TRUE(WorkersSync::HasAvailableWorkerOfType(6, &shed));
}
