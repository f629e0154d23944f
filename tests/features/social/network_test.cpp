/*
 * Checks how friend lists and app requests are spread over several calls to a scripted social
 * service. A test queues its answers, starts the operation and then runs frames, because the
 * answers come through the inbox. The recorded calls show what was asked for.
 */
#include "base/time/clock.hpp"
#include "base/value/json.hpp"
#include "engine/run/inbox.hpp"
#include "engine/services/scripted_outside.hpp"
#include "features/social/network/app_requests.hpp"
#include "features/social/network/facebook_friends_list.hpp"
#include "tests/support/print.hpp"

namespace {
struct NetworkTest : testing::Test {
    World world;
    World::Enter here{world};
    ScriptedOutside& outside = *ScriptedOutside::current();

    NetworkTest() { Clock::current().useFake(); }

    void next(const char* operation, const char* answer) {
        outside.answerNext("social", operation, Json::read(answer));
    }
    static void frames(int count) {
        for (; count > 0; --count) {
            Clock::current().beginFrame();
            Inbox::current()->deliver();
        }
    }
};
}  // namespace

TEST_F(NetworkTest, FriendsComePageByPageAndThoseWithoutANameAreLeftOut) {
    // Entry 2 has no name and Bob has no id, so neither is kept. The cursor "abc" must turn up in
    // the second request, and both pages end in a single answer.
    next("get", R"({"data": [{"id": "1", "name": "Ann"}, {"id": "2"}, {"name": "Bob"}],
                    "paging": {"next": "…", "cursors": {"after": "abc"}}})");
    next("get", R"({"data": [{"id": "3", "name": "Cid"}]})");
    std::vector<Text> ids;
    int answers = 0;
    FacebookFriendsList::Get(FacebookFriendsList::ListType::All, [&](const auto& friends) {
        ++answers;
        for (auto& each : friends) ids.push_back(each.id);
    });
    frames(5);
    EXPECT_EQ(ids, (std::vector<Text>{"1", "3"}));
    EXPECT_EQ(answers, 1);
    EXPECT_EQ(outside.calls("social", "get").at(1)["path"], Value("/me/friends?limit=500&after=abc"));
}

TEST_F(NetworkTest, RequestsGoToFiftyAtATimeUntilThePlayerSaysNo) {
    std::vector<Text> who;
    for (int id = 1; id <= 120; ++id) who.push_back(std::to_string(id));
    // The 120 ids go out as 50, 50 and 20. The second answer is a refusal, so the count stays at
    // 50 after two calls, while alwaysCount goes on to the third batch and reports all 120.
    for (auto [alwaysCount, expected] : {std::pair{false, 50}, {true, 120}}) {
        outside.forgetCalls();
        next("invite", R"({"to": []})");
        next("invite", R"({"cancelled": true})");
        int32_t sent = -1;
        AppRequests{.message = "Tea?", .data = "{}", .alwaysCount = alwaysCount}.send(who,
                                                                                      [&](int32_t all) { sent = all; });
        frames(8);
        EXPECT_EQ(sent, expected);
        EXPECT_EQ(outside.calls("social", "invite").size(), alwaysCount ? 3u : 2u);
    }
}
