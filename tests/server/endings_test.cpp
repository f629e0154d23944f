/*
 * Uses each timed thing of the calendar shortly before its end, at it and after it, and compares
 * what the server accepts with a string such as "++-". ending() moves the clock day by day until a
 * matching thing is running. go() then sets the clock to each moment around its end_time, signs
 * in, puts the needed rows in place and posts. The clock is shared and left where the last step
 * put it, so each search starts from there. The later tests follow missions, seasons and events
 * whose rewards are only collected after they ended.
 */
#include <cmath>
#include <set>

#include "server/definitions/schedule.hpp"
#include "tests/server/post_test.hpp"

// What runs for a time and can be used is used a minute before its end, in its last second, and two seconds later.
// Whatever the calendar has is either one of these cases, or nothing that anybody could use.
namespace {
struct EndingsTest : PostTest {
    struct Use {
        int thread;                                                        // of the calendar
        const char* command;                                               // "@id" and "@type" are those of what ends
        const char* accepted;                                              // before, at and after the end: "+" or "-"
        std::vector<std::tuple<const char*, const char*, Map>> rows = {};  // that he has each time
        std::string_view data = "";                                        // that it must have
    };

    // Goes into the key of each post, so that no two posts of a test share one, even when both are
    // sent in the same second.
    int posts = 0;

    // Signing in replaces the credential, so the first player's is kept and put back. Otherwise
    // the post that is still underway would be sent as the other player.
    void letAnotherPlay() {
        std::string mine = credential;
        signIn("another's");
        post({{"c", "MissionsSync"}});
        credential = mine;
    }
    // The next to run of that kind.
    Value ending(const Use& use) {
        // The clock stays at the day on which something was found. After 400 days without a match
        // the result is an empty value.
        for (int day = 0; day < 400; ++day, Clock::current().advance(86400)) {
            auto now = static_cast<int64_t>(Clock::current().utc());
            const Value running = Timetable::between(game->definitions(), now, now);
            for (const Value& item : *running.ifList())
                if (item["thread"].integer() == use.thread && item["data"].text().find(use.data) != std::string::npos)
                    return item;
        }
        return {};
    }

    // How it goes in those three moments, each at once or so many seconds underway, while another player is at it.
    std::string go(const Use& use, std::initializer_list<double> moments = {-60, 0, 2}, double underway = 0) {
        // Looked up once, so that all moments refer to the same end although the clock moves past
        // it.
        Value item = ending(use);
        // Replaces the first occurrence of each word only, which is enough for commands that name
        // an id and a type once each.
        auto resolve = [&](std::string text) {
            for (auto [word, column] : {std::pair{"@id", "id"}, {"@type", "type_id"}})
                if (size_t at = text.find(word); at != std::string::npos)
                    text.replace(at, std::string_view(word).size(), std::to_string(item[column].integer()));
            return text;
        };
        std::string results;
        for (double moment : moments) {
            double sent = item["end_time"].number() + moment;
            // The clock is set before signing in and changing rows, so that these already happen
            // at the moment of sending.
            Clock::current().advance(sent - Clock::current().utc());
            signIn("lamp");
            for (const auto& [set, key, columns] : use.rows) change(set, resolve(key).c_str(), columns);
            Map fields = *Json::read(resolve(use.command)).ifMap();
            // The key still tells when the post was sent, while the clock shows when it arrives.
            // With a moment of -1 and 1800 seconds underway, it was sent a second before the end
            // and arrives 1799 seconds after it.
            Clock::current().advance(underway);
            if (underway > 0) letAnotherPlay();
            std::string key = std::to_string(static_cast<int64_t>(sent)) + "-" + std::to_string(++posts);
            results += post(fields, key)["code"].integer() == 1 ? "+" : "-";
        }
        return results;
    }
};
}  // namespace

TEST_F(EndingsTest, EachThingIsUsedJustBeforeItsEndAtItAndAfterIt) {
    const Map muchOf{{"amount", 50'000}};
    // The signs stand for -60, 0 and +2 seconds. "++-" still works in the second of the end and is
    // refused two seconds later, "--+" only works once the thing is over, and "+-+" is refused
    // just at the end itself.
    const Use uses[] = {
        {1,
         R"({"c": "NewsPayout", "scheduler_id": "@id"})",
         "++-",
         {{"scheduler_data", "@id", {{"has_paid", 0}}}},
         "payout"},
        {2,
         R"({"c": "LiveOpsResetMilestone", "schedulerId": "@id", "rewardMilestoneId": "13070"})",
         "++-",
         {},
         R"("lo_reward_milestones":7)"},
        {3, R"({"c": "PuzzlesMultiConvert", "puzzlePieceNum": "1"})", "+++", {{"currencies", "15", {{"amount", 1}}}}},
        {5, R"({"c": "EventsJoin", "eventId": "@id"})", "++-"},
        {6, R"({"c": "LiveOpsBingoPass", "schedulerId": "@id", "bingoPassId": "@type"})", "++-"},
        {6,
         R"({"c": "ShopBuy", "id": "13200"})",
         "+++",
         {{"currencies", "27", muchOf}, {"currencies", "201", {{"pass", 1}}}}},
        {7, R"({"c": "LiveOpsResetProgressCrafting", "schedulerId": "@id", "loProgCraftingId": "1"})", "++-"},
        {7, R"({"c": "ShopBuy", "id": "11"})", "--+", {{"currencies", "27", muchOf}}},
        {9, R"({"c": "LoginRewardsGroupClaim2", "row_id": "30"})", "+-+"},
        {10, R"({"c": "ShopBuy", "id": "14401"})", "+-+", {{"crafting_items", "1", muchOf}}},
        {11500, R"({"c": "ShopBuy", "id": "125"})", "+++", {{"currencies", "14", muchOf}}},
        {14400, R"({"c": "LoginRewardsGroupClaim2", "row_id": "14400"})", "+-+"},
        {65, R"({"c": "BingoStreaksStart", "schedulerId": "@id"})", "++-"},
        {66, R"({"c": "BingoStreaksStart", "schedulerId": "@id"})", "++-"},
    };
    give("users", "", R"({"level": 12})");
    code({{"c", "AlliancesJoin"}, {"allianceId", "9005"}});
    // Sales of the week, which ShopTest buys, and what is only looked at: boards, announcements, the lobby.
    std::set<std::string> known{"4", "8", "13600", "11", "12", "13"};
    for (const Use& use : uses) {
        EXPECT_EQ(go(use), use.accepted) << use.command;
        // The clock already stands two seconds past the first end, so go() looks for an occurrence
        // anew. What was sent a second before the end must fare like what was sent a minute
        // before, which is the first sign.
        EXPECT_EQ(go(use, {-1}, 1800), std::string(1, use.accepted[0])) << "in time, but late: " << use.command;
        known.insert(std::to_string(use.thread));
    }
    // A thread that is neither tried above nor named in the set fails here, so whoever adds one to
    // the definitions has to decide how it ends.
    for (auto& [id, thread] : game->definitions().rows("scheduler_threads"))
        EXPECT_TRUE(known.contains(id.string())) << "how does it end? " << thread["name"].text();
}

TEST_F(EndingsTest, AFulfilledMissionIsAlsoClaimedBeforeTheNextDaysHaveCome) {
    constexpr int today = 1;
    give("users", "", R"({"level": 12})");
    post({{"c", "MissionsSync"}});
    std::string fulfilled;
    for (auto& [id, mission] : game->definitions().rows("missions")) {
        // Only missions that the sync has made active count, which is why it is posted first.
        if (mission["group"].integer() != today || row("missions", id.c_str())["active"] != Value(1)) continue;
        fulfilled = id.string();
        // Every active mission of the group gets this far, but the last one found is the one
        // claimed below.
        change("stats", ("mission_" + std::string(mission["key"].text())).c_str(), {{"c", 10'000}});
    }
    // Five seconds past the next midnight in UTC. At 86,000 seconds into the day this advances by
    // 400 + 5 = 405. No sync follows, so the claim is the first to meet the new day.
    Clock::current().advance(86400 - std::fmod(Clock::current().utc(), 86400) + 5);
    double before = tokens();
    EXPECT_EQ(code({{"c", "MissionsClaim"}, {"missionType", fulfilled}}), 1);
    EXPECT_EQ(tokens(), before + tokensIn("missions", fulfilled));
    // A second claim must not pay again.
    EXPECT_NE(code({{"c", "MissionsClaim"}, {"missionType", fulfilled}}), 1);
}

TEST_F(EndingsTest, AMissionThatNobodyHasClaimedCountsForTheOneThatAsksForTenAndForTheSeasonThatEndsWithIt) {
    constexpr const char *tenMissions = "57", *passPoints = "58", *firstStep = "1320001";
    give("users", "", R"({"level": 12})");
    double end = ending({.thread = 6, .command = "", .accepted = ""})["end_time"].number();
    // An hour before the season ends, so that the week added below leads past its end.
    Clock::current().advance(end - 3600 - Clock::current().utc());
    post({{"c", "MissionsSync"}});
    for (const char* mission : {tenMissions, passPoints}) change("missions", mission, {{"active", 1}, {"claimed", 0}});
    // Nine are done, so the mission that asks for ten is only fulfilled if the unclaimed one for
    // pass points counts as the tenth.
    change("stats", "mission_complete_missions", {{"c", 9}});
    change("stats", "mission_pass_points", {{"c", 200}});
    Clock::current().advance(7 * 86400);
    double before = tokens();
    EXPECT_EQ(code({{"c", "SeasonRewardsClaim"}}), 1);
    // The exact sum shows that both missions and the first step of the season were paid, and each
    // of them once.
    EXPECT_EQ(tokens(), before + tokensIn("missions", tenMissions) + tokensIn("missions", passPoints) +
                            tokensIn("reward_milestone_targets", firstStep));
    EXPECT_EQ(row("currencies", "201")["amount"], Value(0));
}

TEST_F(EndingsTest, WhatAnEventOwesIsLaidByOnceWhicheverOneHeComesBackToAndThoughItWasClosed) {
    constexpr int event = 7, itsTrack = 13070, idsOfAnEvent = 10;
    give("users", "", R"({"level": 12})");
    auto begin = [&](int kind) {
        // The closing brace belongs to the search: without it, kind 7 would also match 70.
        std::string data = R"("lo_reward_milestones":)" + std::to_string(kind) + "}";
        Value running = ending({.thread = 2, .command = "", .accepted = "", .data = data});
        // The track follows from the kind: 7 gives 13070, and 8 gives 13070 + 10 * (8 - 7) =
        // 13080.
        return code({{"c", "LiveOpsResetMilestone"},
                     {"schedulerId", running["id"]},
                     {"rewardMilestoneId", itsTrack + idsOfAnEvent * (kind - event)}});
    };
    double owed[2];
    // The pass that closes the track comes last, since nothing takes that change to the
    // definitions back and it would otherwise hold for the other pass too.
    for (int next : {event + 1, event}) {
        ASSERT_EQ(begin(event), 1);
        change("currencies", "25", {{"amount", 200}});
        double before = tokens();
        // Closed only after he has collected for it, so what he is owed must not depend on the
        // track still being active.
        if (next == event) game->definitions().change("reward_milestones", std::to_string(itsTrack), {{"active", 0}});
        Clock::current().advance(7 * 86400);
        ASSERT_EQ(begin(next), 1);
        EXPECT_EQ(code({{"c", "SeasonRewardsClaim"}}), 1);
        owed[next - event] = tokens() - before;
    }
    // Without this, two empty payouts would pass as equal.
    EXPECT_GT(owed[0], 0);
    EXPECT_EQ(owed[0], owed[1]);
}
