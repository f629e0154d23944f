/*
 * Checks that conversions and milestones are claimed from the server when the player's tokens
 * reach their goal, and which of them are logged. The answer set in the fixture plays the server:
 * refuses turns every claim down, and counted is how far an accepted milestone moves the player's
 * own number. The tests change the purse with have(), run the robot and compare what was posted
 * and logged.
 */
#include "engine/services/scripted_outside.hpp"
#include "services/analytics/player_conversion_sync.hpp"
#include "services/analytics/player_milestones_sync.hpp"
#include "tests/features/liveops/operations_test.hpp"

namespace {
// The goals are tokens in the player's purse.
class GoalsTest : public OperationsTest {
protected:
    GoalsTest() {
        Game::Me()->addLocalRowset("player_conversions", {"type"});
        answer = [this](const Map& post) {
            if (post["c"] == Value("PlayerMilestone") && !refuses) {
                TabulonRowPtr personal = Game::Me()->personal();
                personal->set("player_milestone", personal->getInt("player_milestone") + counted);
            }
            return refuses ? R"({"code":0})" : R"({"code":1})";
        };
        // Drops what the set-up has posted, so that commands() tells of the test alone.
        posts.clear();
    }
    static void conversion(int32_t id, int tokens, Map more) {
        more.set("req_ml", tokensAtLeast(tokens));
        row("player_conversions", id, more);
    }
    static void milestone(int32_t id, int tokens, Map more) {
        more.set("ml", tokensAtLeast(tokens));
        row("player_milestones", id, more);
    }
    static List tokensAtLeast(int amount) { return List{Value(cell("currencies", 27, ">=", amount))}; }
    static void have(int amount) { set("currencies", 27, "amount", amount); }
    static std::string told(const char* service, const char* operation, const char* entry) {
        std::string all;
        for (const Map& call : ScriptedOutside::current()->calls(service, operation))
            all += std::string(call[entry].text()) + " ";
        return all;
    }

    bool refuses = false;
    int counted = 1;
};
}  // namespace

TEST_F(GoalsTest, AConversionIsClaimedOnceAndReportedWhenTheServerHasCountedIt) {
    conversion(1, 2, {{"max_conversions", 1}, {"attribution_token", "two"}, {"app_analytics_event", "second"}});
    conversion(2, 1, {{"max_conversions", 1}, {"attribution_token", "full"}});
    conversion(3, 3, {{"max_conversions", -1}, {"attribution_token", "three"}});
    set("player_conversions", 2, "conversion_count", 1);
    // One token meets the goal of conversion 2, but its count of 1 has reached its maximum, so
    // nothing is claimed.
    have(1);
    Object::make("screen").add<PlayerConversionSync>();
    Object::make("another").add<PlayerConversionSync>();
    robot.run(1);
    EXPECT_EQ(commands(), "");

    refuses = true;
    have(2);
    // Neither the repeated amount nor the second sync makes a second claim, and a refused one is
    // not logged.
    have(2);
    robot.run(1);
    EXPECT_EQ(commands(), "PlayerConversionClaim");
    EXPECT_EQ(told("analytics", "log", "event"), "");

    refuses = false;
    // The refused conversion 1 is claimed again, together with 3, which now has its tokens. 3
    // names no event, so one entry is logged.
    have(3);
    robot.run(1);
    EXPECT_THAT(commands(), testing::HasSubstr("PlayerConversionClaim PlayerConversionClaim"));
    EXPECT_EQ(told("analytics", "log", "event"), "second ");
    have(4);
    robot.run(1);
    EXPECT_EQ(commands(), "") << "once after each start";

    Game::setMe(TabulonAuthorityServer::Singleton().get<User>("44"));
    Game::Me()->addLocalRowset("player_conversions", {"type"});
    // Conversion 2 is claimed here too, as its count belonged to the first player.
    have(5);
    (*ServerBase::OnAfterGetMe)();
    robot.run(1);
    EXPECT_THAT(commands(), testing::HasSubstr("PlayerConversionClaim PlayerConversionClaim PlayerConversionClaim"))
        << "another player has his own";
}

TEST_F(GoalsTest, MilestonesFollowEachOtherAndTheServersCount) {
    milestone(1, 1, {{"name", "begun"}});
    milestone(2, 2, {{"name", "going"}});
    milestone(3, 5, {{"name", "far"}});
    have(2);
    Object::make("screen").add<PlayerMilestonesSync>();
    robot.run(1);
    // The first claim moves player_milestone on by one, which opens the second; the third still
    // lacks tokens.
    EXPECT_EQ(commands(), "PlayerMilestone PlayerMilestone");
    EXPECT_EQ(told("social", "log", "event"), "begun going ");

    counted = 0;
    have(5);
    robot.run(1);
    have(6);
    robot.run(1);
    EXPECT_EQ(commands(), "PlayerMilestone") << "a server that does not count is left alone for a while";
    counted = 1;
    // The third milestone is claimed again and this time counted, so the second start must find
    // nothing left.
    robot.run(10);
    (*ServerBase::OnAfterGetMe)();
    robot.run(1);
    (*ServerBase::OnAfterGetMe)();
    robot.run(1);
    EXPECT_EQ(commands(), "PlayerMilestone") << "there is no fourth";
}
