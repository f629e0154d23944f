#include "tests/server/post_test.hpp"

using FriendsTest = PostTest;

TEST_F(FriendsTest, WhatStrangersAskLeavesRoomForFriends) {
    constexpr int most = 50, someRegular = 900'100, another = 900'101;
    auto fillList = [&](const char* state) {
        for (int id = 900'001; id <= 900'000 + most; ++id)
            game->store().objects.save(
                {"user", "1"}, {"friends", std::to_string(id), Json::write(Map{{"userid", id}, {"state", state}})});
    };
    auto ask = [&](int id) { return code({{"c", "FriendsListAsk"}, {"userId", id}}); };
    fillList("Asked");
    EXPECT_EQ(ask(someRegular), 1);
    EXPECT_EQ(code({{"c", "FriendsListReply"}, {"userId", 900'001}, {"acceptValue", 1}}), 1);
    fillList("Friend");
    EXPECT_EQ(ask(another), -6);
}

TEST_F(FriendsTest, WhoeverNeverAnswersIsNotAskedByMoreAndMore) {
    constexpr int64_t most = 100, me = 1;
    std::string player1 = credential;
    for (int64_t id = 2; id <= most + 2; ++id) {
        signIn(std::to_string(id).c_str());
        ASSERT_EQ(code({{"c", "FriendsListAsk"}, {"userId", me}}), 1);
        Clock::current().advance(1);
    }
    auto relation = [&](int64_t one, int64_t other) {
        return game->store().objects.row({"user", std::to_string(one)}, "friends", std::to_string(other));
    };
    EXPECT_EQ(relation(me, 2) + relation(2, me), "") << "the first has waited long enough";
    for (int64_t id : {int64_t{3}, most + 2}) EXPECT_NE(relation(me, id), "") << id;
    credential = player1;
    EXPECT_EQ(code({{"c", "FriendsListReply"}, {"userId", most + 2}, {"acceptValue", 1}}), 1);
}
