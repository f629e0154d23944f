/*
 * Turns rule texts into expressions and checks what they answer, pay, charge, scale, merge and
 * copy. Each test works on the fixture's player, so most expected numbers start from 100 coins and
 * 5 gems. Results are read back either from the expression itself or from the player's cells after
 * pay() and charge(). Several tests also make sure that changing one expression leaves its source,
 * its siblings and fresh copies as they were.
 */
#include <cmath>

#include "base/life/guard.hpp"
#include "data/ml/tabulon_ml_string.hpp"
#include "tests/data/ml/rules_test.hpp"

using testing::HasSubstr;

TEST_F(RulesTest, textsAndWhatTheyMean) {
    // An empty rule can be afforded, and a bare number is its own progress, affordable when above
    // zero. Lists need all their tokens: 100 coins and 5 gems against 10 and 6 give progress 105
    // and target 16, but fail on the gems. An "or" needs one branch, so without branches it fails.
    // In a nested list, null and 7 are passed over. The token wanting 900 coins holds nothing up
    // while its "req" asks for 6 gems, yet it still adds 100 and 900; once "req" is met by 5 gems,
    // it fails the rule.
    const struct {
        std::string text;
        bool canAfford;
        double progress, target;
    } cases[] = {
        {"", true, 0, 0},
        {"[]", true, 0, 0},
        {"1", true, 1, 0},
        {" 1 ", true, 1, 0},
        {"0", false, 0, 0},
        {"-3", false, -3, 0},
        {"no rule", true, 0, 0},
        {"{}", true, 0, 0},
        {"[" + atLeast(100) + "]", true, 100, 100},
        {"[" + atLeast(101) + "]", false, 100, 101},
        {"[" + atLeast(10) + "," + atLeast(6, 2) + "]", false, 105, 16},
        {"[[" + atLeast(10) + "],[" + atLeast(5, 2) + ",null,7]]", true, 105, 15},
        {Json::write(List{atLeast(100)}), true, 100, 100},
        {R"([{"type":"Cell"},)" + atLeast(1) + "]", true, 100, 1},
        // A token whose requirement is not met only counts in the sums.
        {"[" + coins(R"("operator":">=","target":900,"req":[)" + atLeast(6, 2) + "]") + "]", true, 100, 900},
        {"[" + coins(R"("operator":">=","target":900,"req":[)" + atLeast(5, 2) + "]") + "]", false, 100, 900},
        {R"([{"type":"expression","operator":"or","ml":[[)" + atLeast(900) + "],[" + atLeast(5, 2) + "]]}]", true, 105,
         0},
        {R"([{"type":"expression","operator":"or","ml":[]}])", false, 0, 0},
        {R"([{"type":"expression"}])", false, 0, 0},
        {R"([{"type":"rows","amount":3}])", true, 1, 3},
    };
    for (auto& [text, canAfford, progress, target] : cases) {
        SCOPED_TRACE(text);
        TabulonMLPtr rule = make(text);
        EXPECT_EQ(rule->canAfford(), canAfford);
        EXPECT_EQ(rule->progress(), progress);
        EXPECT_EQ(rule->target(), target);
    }
    // Token types are case sensitive. An unknown one is logged and dropped, and the rest of its
    // rule still works.
    EXPECT_THAT(logged, HasSubstr("Invalid Token Type: Cell"));
    // Templates may write a rule as JSON or as its text.
    for (const Value& field : {read("[" + atLeast(7) + "]"), Value("[" + atLeast(7) + "]")})
        EXPECT_EQ(ConvertType<TabulonMLString>::read(field, nullptr).render()->target(), 7);
    // Null is not the same as an empty text, which can be afforded.
    EXPECT_FALSE(TabulonML::Make(Value())->canAfford());
    EXPECT_FALSE(TabulonML::Make(1)->canAfford());  // a number is no text
    // An unknown type is only logged, but a token with no type at all is an error.
    EXPECT_THROW(make(R"([{"operator":"="}])"), GameError);
}

TEST_F(RulesTest, payingAndCharging) {
    // Comparisons pay as well: ">=" adds like "+=" and "<" takes away like "-=". A "=" stores 9.9
    // as 9. The extending operators start from the later of the stored value and the present: 5 is
    // long past, so an hour is added to the clock, while 1'900'000'000 lies ahead and is itself
    // extended. 1e12 seconds stop at the largest 32-bit integer instead of overflowing. For days,
    // 1'800'000'000 / 86400 gives day 20833, and two more make 20835.
    const struct {
        const char *oper, *target;
        Value before, after;
    } cases[] = {
        {"+=", "5", 10, 15.0},
        {">=", "2.5", "10", 12.5},
        {"-=", "2", 10, 8.0},
        {"<", "2", 10, 8.0},
        {"=", "9.9", 10, 9},
        {"none", "5", 10, 10},
        {"time_extend", "3600", 5, 1'800'003'600},
        {"time_extend", "3600", 1'900'000'000, 1'900'003'600},
        {"time_extend", "1e12", 5, 2'147'483'647},
        {"day_extend", "2", 5, 20835},
        {"day_extend_server", "2", 30000, 30002},
    };
    for (auto& [oper, target, before, after] : cases) {
        SCOPED_TRACE(oper);
        set("currencies", 3, "amount", before);
        make("[" + coins(R"("operator":")" + std::string(oper) + R"(","target":)" + target, 3) + "]")->pay();
        EXPECT_EQ(amount(3), after);
    }

    // Charging takes the targets of the ">=" tokens: 100 - 30 and 5 - 2.
    make("[" + atLeast(30) + "," + atLeast(2, 2) + "]")->charge();
    EXPECT_EQ(amount(1), Value(70.0));
    EXPECT_EQ(amount(2), Value(3.0));
    // What the player has is taken, or else the first.
    std::string either =
        R"([{"type":"expression","operator":"or","ml":[[)" + atLeast(71) + "],[" + atLeast(3, 2) + "]]}]";
    // With 70 coins and 3 gems only the second branch can be afforded, so the first charge takes
    // the gems. The second charge finds neither affordable and falls back to the first branch: 70
    // - 71 = -1. Charging does not check the balance, so callers have to ask canAfford() first.
    make(either)->charge();
    make(either)->charge();
    EXPECT_EQ(amount(1), Value(-1.0));
    EXPECT_EQ(amount(2), Value(0.0));
}

TEST_F(RulesTest, targets) {
    set("tabulon_ml_relative", "week", "value", 40);
    using enum TabulonML::Rounding;
    // Near sends halves to the even neighbour: 7.5 to 8, but 6.5 to 6. A relative value is added
    // after multiplying: 2.5 * 3 + 40 = 47.5 becomes 48, whereas multiplying the sum would give
    // 127.5.
    const struct {
        const char* target;
        float multiplier;
        TabulonML::Rounding rounding;
        double expected;
    } cases[] = {
        {"7.5", 1, Near, 8},
        {"6.5", 1, Near, 6},
        {"-2.5", 1, Near, -2},
        {"6.1", 1, Ceil, 7},
        {"6.9", 1, Floor, 6},
        {"6.9", 1, None, 6.9},
        {"100", 3, None, 300},
        {"\"7\"", 1, None, 7},
        {"10,\"relative\":\"week\"", 1, None, 50},
        {"2.5,\"relative\":\"week\"", 3, Near, 48},
    };
    for (auto& [target, multiplier, rounding, expected] : cases) {
        SCOPED_TRACE(target);
        TabulonMLPtr rule = make("[" + coins(R"("operator":">=","target":)" + std::string(target)) + "]");
        // A later multiplier replaces an earlier one. If they built up, the target of 100 would
        // come to 2700 and not 300.
        rule->multiplyBy(9);
        rule->multiplyBy(multiplier);
        rule->setRounding(rounding);
        EXPECT_EQ(rule->target(), expected);
    }
    // The full target is 100 + 40 = 140. The human figures leave out the relative 40 on both
    // sides, so they show 60 of 100.
    TabulonMLPtr goal = make("[" + coins(R"("operator":">=","target":100,"relative":"week")") + "]");
    EXPECT_EQ(goal->targetHuman(), 100);
    EXPECT_EQ(goal->progressHuman(), 60);
    EXPECT_FLOAT_EQ(goal->progressPercentHuman(), 0.6f);
    EXPECT_FLOAT_EQ(goal->progressPercent(), 100.f / 140);
    // The target is 0 here, so the quotient has to be capped at 1. With nothing on either side, 0
    // / 0 stays NaN, and only the human version turns it into 1.
    EXPECT_EQ(make("5")->progressPercent(), 1);
    EXPECT_TRUE(std::isnan(make("[]")->progressPercent()));
    EXPECT_EQ(make("[]")->progressPercentHuman(), 1);
}

TEST_F(RulesTest, mergingAddsUpWhatIsAlike) {
    TabulonMLPtr first =
        make("[" + coins(R"("operator":"+=","target":50)") + R"(,{"type":"payouts_random","id":7,"target":1}])");
    TabulonMLPtr second =
        make("[" + coins(R"("operator":"+=","target":100)") + "," + coins(R"("operator":"+","target":1)") +
             R"(,{"type":"payouts_random","id":7,"target":2},{"type":"payouts_random","id":8,"target":1}])");
    second->multiplyBy(2);

    // Its own multiplier must not scale what is merged into it, or the sums below would be three
    // times as large.
    TabulonMLPtr total = make("[]");
    total->multiplyBy(3);
    auto targets = [](const TabulonMLPtr& rule) {
        std::vector<double> all;
        for (auto& token : rule->tokens()) all.push_back(token->target());
        return all;
    };
    total->merge(first);
    total->merge(second);
    total->merge(second);
    // Tokens are added up only if they agree in operator and id, so "+" stays apart from "+=" and
    // id 8 from id 7. With the second expression doubled and merged twice, this gives 50 + 200 +
    // 200, 1 + 4 + 4, 2 + 2 and 2 + 2, in order of first appearance.
    EXPECT_THAT(targets(total), testing::ElementsAre(450, 9, 4, 4));
    // Neither those that were merged nor the text they came from have changed.
    EXPECT_THAT(targets(first), testing::ElementsAre(50, 1));
    EXPECT_THAT(targets(second), testing::ElementsAre(200, 2, 4, 2));
    EXPECT_EQ(make(first->ml)->target(), 51);
}

TEST_F(RulesTest, aTokenDoesNotChangeTheTableItCameFrom) {
    List tokens = *read("[" + coins(R"("operator":"+=","target":5,"display":0)") + "]").ifList();
    TabulonMLPtr payout = TabulonML::Make(tokens);
    EXPECT_FALSE(payout->hasDisplay());
    payout->setDisplayFlags(1);
    // 5 * 2.5 = 12.5, which the default rounding takes to the even 12. The clone keeps the
    // multiplier, while a new expression from the same list still says 5, so the shared list was
    // not written to.
    payout->tokens()[0]->multiplyBy(2.5);
    EXPECT_TRUE(payout->hasDisplay());
    EXPECT_EQ(payout->target(), 12);
    EXPECT_EQ(payout->getClone()->target(), 12);
    EXPECT_EQ(TabulonML::Make(tokens)->target(), 5);
    EXPECT_FALSE(make("0")->getClone()->canAfford());
}

TEST_F(RulesTest, whatWouldResolveACost) {
    // The player has 100 of the 150 coins, so an offer of 50 is just enough and 49 is one short.
    TabulonMLPtr cost = make("[" + atLeast(150) + "]");
    EXPECT_TRUE(cost->wouldBeResolvedBy(*make("[" + atLeast(50) + "]")));
    EXPECT_FALSE(cost->wouldBeResolvedBy(*make("[" + atLeast(49) + "]")));
    EXPECT_TRUE(cost->wouldBeResolvedBy(*make("[" + atLeast(1, 2) + "]")));
}

TEST_F(RulesTest, theClubsCells) {
    me->defaultRow()->set("alliance", 9);
    // The club is held under the text "9", while the player's row stores the number 9, so the
    // token has to find one from the other.
    TabulonRowSet* club = TabulonAuthorityServer::Singleton().get("9", "alliance")->getRowSet("currencies");
    make("[" + coins(R"("operator":"+=","target":5,"object":"alliance")") + "]")->pay();
    // The club had no such row before, so the payment counts up from 0.
    EXPECT_EQ(club->get(1)->getInt("amount"), 5);
    EXPECT_EQ(amount(1), Value(100));
}

TEST_F(RulesTest, withoutAPlayerNothingIsThere) {
    Game::setMe(nullptr);
    TabulonMLPtr rule = make("[" + atLeast(1) + "," + coins(R"("object":"alliance","operator":"=","relative":"x")") +
                             R"(,{"type":"rowSet","rowSet":"hats","test":"count","operator":">=","target":0},
                                {"type":"iap","typeId":1}])");
    EXPECT_FALSE(rule->canAfford());
    EXPECT_EQ(rule->progress(), 0);
    // There is nothing to compare afterwards: these three calls pass if they do nothing and do not
    // throw.
    rule->pay();
    rule->charge();
    rule->activateEvents();
}

TEST_F(RulesTest, goneObjectsReadAsNothing) {
    // The vector shares ownership of the tokens, but the expression is a temporary that dies at
    // the end of this line. A token must not rely on the expression above it still being there.
    std::vector<TabulonMLPtr> leaves = make("[" + atLeast(7) + "]")->tokens();
    EXPECT_EQ(leaves[0]->target(), 7);  // its expression is gone
    EXPECT_TRUE(leaves[0]->canAfford());
}
