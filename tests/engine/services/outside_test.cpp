#include "engine/services/outside.hpp"

#include "base/life/world.hpp"
#include "base/time/clock.hpp"
#include "base/value/json.hpp"
#include "engine/files/desktop_folder.hpp"
#include "engine/files/files.hpp"
#include "engine/run/inbox.hpp"
#include "engine/services/money/ads.hpp"
#include "engine/services/money/store.hpp"
#include "engine/services/people/social.hpp"
#include "engine/services/scripted_outside.hpp"
#include "tests/support/print.hpp"

namespace {
struct OutsideTest : testing::Test {
    World world;
    World::Enter here{world};
    std::vector<std::string> told;

    OutsideTest() { Clock::current().useFake(); }

    Outside::Answer tell(std::string name) {
        return [this, name](const Value& value) { told.push_back(name + ' ' + Json::write(value)); };
    }
    void frames(int count) {
        for (; count > 0; --count) {
            Clock::current().beginFrame();
            Inbox::current()->deliver();
        }
    }
};

TEST_F(OutsideTest, AnswersEveryQuestionOnceAndLater) {
    SocialService::get("/me", tell("unscripted"));
    ScriptedOutside::current()->answerNext("social", "get", "first");
    ScriptedOutside::current()->play({{"social", Map{{"get", Map{{"answer", "usual"}}}}}});
    SocialService::get("/me", [&](const Value& value) {
        tell("outer")(value);
        SocialService::get("/me", tell("inner"));
        told.push_back("after");
    });
    EXPECT_TRUE(told.empty());
    frames(5);
    EXPECT_EQ(told, (std::vector<std::string>{"unscripted null", "outer \"first\"", "after", "inner \"usual\""}));
    EXPECT_EQ(ScriptedOutside::current()->calls("social", "get").size(), 3u);
}

TEST_F(OutsideTest, AScriptShowsAnAdvertisementAndSellsAProduct) {
    Files::useResources(std::make_unique<DesktopFolder>("content"));
    ScriptedOutside::current()->play(*Files::readJson(Files::resources(), "services/desktop.json").ifMap());
    ScriptedOutside::current()->play(*Json::read(R"({
        "store": {"buy": {"seconds": 1, "events": [["paid", {"transaction": "practice", "receipt": "practice"}]]}},
        "ads": {"show": {"seconds": 1, "events": [["reward", {"label": "reward", "amount": 1, "valid": true}], ["hidden", {}]]}}
    })")
                                          .ifMap());
    AdService::onReward().add(tell("reward"));
    AdService::onHidden().add(tell("hidden"));
    StoreService::onPaid().add(tell("paid"));

    EXPECT_TRUE(AdService::ready("daily"));
    AdService::show("rewarded", "daily", "spin");
    StoreService::buy("7", "1001", "3");
    frames(30);
    EXPECT_TRUE(told.empty());
    frames(40);
    ASSERT_EQ(told.size(), 3u);
    EXPECT_TRUE(told[0].starts_with("reward {\"kind\":\"rewarded\",\"unit\":\"daily\"")) << told[0];
    EXPECT_TRUE(told[1].starts_with("hidden"));
    EXPECT_EQ(
        told[2],
        "paid "
        "{\"id\":\"7\",\"player\":\"1001\",\"order\":\"3\",\"transaction\":\"practice\",\"receipt\":\"practice\"}");
}
}  // namespace
