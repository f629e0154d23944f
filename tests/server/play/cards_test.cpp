/*
 * Saves rows straight into the store under player 1, signs in as somebody else and checks what the
 * card tells of her. Each GetMe makes its player known to the server first. Rows that should
 * appear are looked up one by one; for those that should not, the whole answer is searched.
 */
#include "tests/server/post_test.hpp"

// What one player may learn of another.
TEST_F(PostTest, ACardShowsLooksAndRecordsAndNothingPrivate) {
    post({{"c", "GetMe"}});
    Store store(database);
    const StoredObjects::Name ann{"user", "1"};
    store.objects.save(ann, {"customization_slots", "3", R"({"type":3,"equipped":202})"});
    store.objects.save(ann, {"tiered_rewards", "2", R"({"type":2,"count":7})"});
    // All three get the same value, so only their names can decide which of them is shown.
    for (const char* stat : {"total_call_bingos", "mission_call_bingos", "notification_prompts"})
        store.objects.save(ann, {"stats", stat, R"({"c":31})"});

    signIn("pen");
    post({{"c", "GetMe"}});
    Value card = post({{"c", "GetPlayerCard"}, {"userId", "1"}});
    EXPECT_EQ(card["enabled_club_invites"], Value(0));
    EXPECT_EQ(told(card, "customization_slots", "3")["equipped"], Value(202));
    EXPECT_EQ(told(card, "tiered_rewards", "2")["count"], Value(7));
    EXPECT_EQ(told(card, "stats", "total_call_bingos")["c"], Value(31));
    EXPECT_EQ(told(card, "users")["last_request"], card["time"]);
    for (const Value& each : *card["ins"].ifList()) {
        // The answer may carry rows of other players too, and the limits below concern hers alone.
        if (each["meta"]["object_id"].text() != "1") continue;
        EXPECT_THAT(std::string(each["meta"]["row_set"].text()),
                    testing::AnyOf("users", "customization_slots", "stats", "tiered_rewards"));
        EXPECT_THAT(std::string(each["meta"]["key"].text()),
                    testing::Not(testing::AnyOf("mission_call_bingos", "notification_prompts")));
    }
    // Nobody has the id 77, and each command refuses it with a code of its own.
    EXPECT_EQ(code({{"c", "GetPlayerCard"}, {"userId", "77"}}), 0);
    EXPECT_EQ(code({{"c", "DailyTournamentMyRank"}, {"userId", "77"}}), -20);
    EXPECT_EQ(post({{"c", "DailyTournamentMyRank"}, {"userId", "1"}})["myTierRank"], Value(0)) << "she has not played";
}
