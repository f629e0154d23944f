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
