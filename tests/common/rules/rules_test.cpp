/*
 * Conditions and payouts are written as JSON tokens, parsed into expressions and checked against
 * the player and the tables. RuleHelpers sets up a user at level 5 and has small builders for such
 * tokens, while read() turns an expression back into text for comparison. Conversions goes through
 * ServerBase instead: replies of several requests are gathered in one ItemConversions cache and
 * merged at the end.
 */
#include "common/rules/bingo_round.hpp"
#include "common/rules/feature_unlocks.hpp"
#include "common/rules/item_conversions.hpp"
#include "common/rules/payouts.hpp"
#include "common/rules/player_room.hpp"
#include "net/pipeline/server_time.hpp"
#include "tests/common/common_test.hpp"
#include "tests/net/server_test.hpp"

using testing::ElementsAre;

class RuleHelpers : public CommonTest {
protected:
    RuleHelpers() {
        // The row sets and their key columns have to be defined before the user is fetched and his
        // rows are filled.
        TabulonAuthority& server = Tabulon::GetAuthority(Tabulon::AuthorityType::Server);
        server.addDef("user", *Json::read(R"({"users":[],"personal":[],"currencies":["type"],"stats":["name"],
            "feature_unlocks":["id"],"tutorials":["key_name"],"login_reward_groups_2":["id"]})")
                                   .ifMap());
        me = server.get<User>("1");
        Game::setMe(me);
        me->defaultRow()->setNativeData({{"level", 5}});
    }
    // The backslashes stay in the raw string, because the result is placed inside a JSON string in
    // the table. level(6) gives a condition that the users' level is at least 6.
    static std::string level(int least) {
        return R"([{\"type\":\"cell\",\"rowSet\":\"users\",\"rowKey\":\"\",\"column\":\"level\",\"operator\":\">=\",)"
               R"(\"target\":)" +
               std::to_string(least) + "}]";
    }
    // "rowSet/rowKey amount", one after the other.
    static std::string read(const TabulonMLPtr& expression) {
        std::string text;
        Value tokens = expression->asArray();
        for (const Value& token : *tokens.ifList())
            text += Convert::text(token["rowSet"]).string() + "/" + Convert::text(token["rowKey"]).string() + " " +
                    Convert::text(token["target"]).string() + ";";
        return text;
    }
    // The extra text goes in just before the closing brace, so it has to begin with a comma.
    static std::string cell(const char* rowSet, int key, int amount, const char* more = "") {
        return R"({"type":"cell","column":"amount","operator":"+=","rowSet":")" + std::string(rowSet) +
               R"(","rowKey":")" + std::to_string(key) + R"(","target":)" + std::to_string(amount) + more + "}";
    }

    User* me;
};

TEST_F(RuleHelpers, FeaturesOpenByLevelOrForGood) {
    table("feature_unlocks",
          (R"({"1":{"active":1,"req_ml":")" + level(5) + R"("},"2":{"active":1,"req_ml":")" + level(6) +
           R"("},"3":{"active":0,"req_ml":"1"},"4":{"active":1,"req_ml":")" + level(9) + R"("}})")
              .c_str());
    // Features 3 and 4 are marked as unlocked in the player's own rows, whatever their conditions
    // say.
    for (int id : {3, 4}) me->getRowSet("feature_unlocks")->getOrCreate(id)->set("unlocked", 1);
    std::vector<bool> open;
    for (int id = 1; id <= 5; ++id) open.push_back(Helpers::IsFeatureUnlocked(id));
    // Feature 1 opens by level 5, and 2 needs 6. Feature 3 is inactive, which outweighs its
    // unlocked mark, while 4 is open by its mark though it asks for level 9. Feature 5 has no row
    // and stays closed.
    EXPECT_THAT(open, ElementsAre(true, false, false, true, false));
    // The number is read out of the condition; the condition "1" of feature 3 names no level and
    // gives 0.
    EXPECT_EQ(Helpers::getFeatureLevelReq(2), 6);
    EXPECT_EQ(Helpers::getFeatureLevelReq(3), 0);
    EXPECT_FALSE(Helpers::featureUnlockedByGamesPlayed(2));
}

TEST_F(RuleHelpers, PayoutsAreShownWithoutWhatIsHidden) {
    table("settings", R"({"298": {"value": "[\"stats\"]"}})");
    // The tokens cover the cases: a row set named in the setting, without and with display 1,
    // another with display 0, and two with nothing special.
    std::string tokens = "[" + cell("stats", 1, 1) + "," + cell("stats", 2, 2, R"(,"display":1)") + "," +
                         cell("currencies", 6, 3, R"(,"display":0)") + "," + cell("currencies", 5, 4) + "," +
                         cell("power_ups", 8, 5) + "]";
    TabulonMLPtr payout = Helpers::GetZML(tokens);
    // The setting removes stats/1, but display 1 keeps stats/2. This filter pays no heed to the
    // display 0 of currencies/6.
    EXPECT_EQ(read(Helpers::filterCustomization(payout)), "stats/2 2;currencies/6 3;currencies/5 4;power_ups/8 5;");
    // Here it is the other way round: display 0 removes currencies/6, and the setting has no
    // effect on stats/1.
    EXPECT_EQ(read(Helpers::ZMlHuman(payout)), "stats/1 1;stats/2 2;currencies/5 4;power_ups/8 5;");
    EXPECT_EQ(read(Helpers::StripNonDisplayTokens(payout)), read(Helpers::ZMlHuman(payout)));
    EXPECT_EQ(Helpers::getPowerUpCount(payout), 8);
    EXPECT_EQ(read(Helpers::CreatePayoutZML("currencies", 27, "+=", 50)), "currencies/27 50;");
    EXPECT_EQ(Helpers::GetZML(Value(7)), nullptr);
    // A boxed expression comes back as the same object, not as a copy, while a bare number above
    // gives null.
    EXPECT_EQ(Helpers::GetZML(Value::box(payout)), payout);

    table("customizations", R"({"3": {"id": 3}, "4": {"id": 4}})");
    // An id of 0 stands for no customization found, as the rows used here begin at 3.
    auto stands = [](const char* token) {
        TypeRowPtr row = Helpers::getDynamicCustomization(Helpers::GetZML(token));
        return row ? row->id() : 0;
    };
    EXPECT_EQ(stands(R"([{"type":"abstract","class":"MLTokenCustomization","construct":[3]}])"), 3);
    EXPECT_EQ(stands(R"([{"type":"row","rowSet":"customizations","rowKey":"4"}])"), 4);
    EXPECT_EQ(stands("[]"), 0);
}

class Conversions : public ServerTest {};

TEST_F(Conversions, OfSeveralClaimsAddUp) {
    ItemConversions cache;
    // A claim sends one request, lets its reply reach the cache and tells how many payout tokens
    // it had. It returns the flag that was posted, to show what the additional parameters added.
    auto claim = [&](const char* reply) {
        answer = [reply](const Map&) { return reply; };
        ServerBase::syncRequest("Claim", Helpers::ServerAdditionalParameters(true), [&](const ServerRequest& request) {
            Helpers::cacheConvertedItemsReqs(request, cache);
            tell(std::to_string(Helpers::ServerRequestPayout(request)->tokens().size()));
        });
        seconds(1);
        return Convert::text(posts.back()["item_conversions_auto"]);
    };
    const char* report = R"({"code":1,"item_conversions":{"ink":{"items_converted":2,
        "items_charged":[{"type":"cell","rowSet":"currencies","rowKey":"5","column":"amount","operator":"-=","target":3}],
        "items_acquired":[{"type":"cell","rowSet":"currencies","rowKey":"6","column":"amount","operator":"+=","target":4}]}}})";
    EXPECT_EQ(claim(report), "1");
    // The same report comes a second time, so the cache has two conversions of "ink" to add up.
    claim(report);
    claim(R"({"code":1,"payout":[{"type":"cell","rowSet":"currencies","rowKey":"6","column":"amount","target":4}]})");
    // The conversions are no payout of the request: the first two replies have none, the third has
    // one token.
    EXPECT_EQ(take(), "0 0 1 ");

    Map merged;
    Helpers::mergeCachedConversionsPayouts(merged, cache);
    // Two reports with 2 converted items each make 4. What was acquired goes to the same cell both
    // times, so it becomes one token with 4 + 4 = 8.
    EXPECT_EQ(merged["ink"]["items_converted"], Value(4));
    auto* acquired = merged["ink"]["items_acquired"].as<TabulonMLPtr>();
    ASSERT_TRUE(acquired);
    ASSERT_EQ((*acquired)->tokens().size(), 1u);
    EXPECT_EQ((*acquired)->tokens()[0]->target(), 8);
    // The charges are kept in the cache one by one, an entry for each report.
    EXPECT_EQ(cache.itemsCharged["ink"].size(), 2u);
}
