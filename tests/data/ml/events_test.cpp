/*
 * Builds rules from JSON text and checks that they report at the right moment, once, and with the
 * right number. Each test changes a table cell, the fake clock or a fake operation, then compares
 * what the rule's progress callback wrote to the log since the last look. The fake links replace
 * the sources of operations, milestones and advertisements through use<>(), so a test steers a
 * rule by flipping public fields and firing the events itself. A rule reports only between
 * activateEvents() and dispose() or its destruction, so the tests keep the pointer for as long as
 * they expect reports.
 */
#include "base/life/guard.hpp"
#include "data/ml/features/feature_link.hpp"
#include "tests/data/ml/rules_test.hpp"

namespace {
// The callback captures the fixture and writes to its log, so a rule from watch() must not report
// after the test has ended.
class RuleEvents : public RulesTest {
protected:
    // Tells each report of the expression.
    TabulonMLPtr watch(const std::string& text, float frequency = 0) {
        TabulonMLPtr rule = make(text);
        // Added before the events are activated, so that no report can come before there is
        // somebody to hear it. A report of 12 appears in the log as "12 ", which lets "1 0 " stand
        // for two reports in order.
        rule->onProgress.add([this](TabulonML& changed) { tell(Convert::text(changed.progress()).view()); });
        // With a frequency of 0 changes are not held back. A positive number is the least time in
        // seconds between two reports.
        rule->activateEvents(frequency);
        return rule;
    }
};

// An operation whose times and type are fixed at construction, while its state is switched by
// hand. Setting running tells nobody: the test must also fire onStarted or onEnded, and must set
// the flag first, because the rule reads it when the event arrives.
struct Operation : ScheduledOperation {
    int32_t id() const override { return 0; }
    int32_t series() const override { return 0; }
    Operation(int start, int end, int type, int promo = 0) : _start(start), _end(end), _type(type), _promo(promo) {}
    bool active() const override { return running; }
    bool ended() const override { return over; }
    int32_t startTime() const override { return _start; }
    int32_t endTime() const override { return _end; }
    int32_t promoTime() const override { return _promo; }
    int32_t firstTypeId() const override { return _type; }
    bool running = false, over = false;

private:
    int _start, _end, _type, _promo;
};

struct Track : MilestoneTrack {
    bool isAvailable() const override { return available; }
    size_t claimableCount() const override { return count; }
    bool available = true;
    size_t count = 3;
};

struct Features : OperationLink {
    bool operationsCreated() override { return created; }
    Operations operationsOfThread(int32_t thread) override { return thread == 1 ? all : Operations(); }
    Operations operationsOfCategory(const Text& category) override { return category == "a" ? all : Operations(); }
    // Id 120 reads the first element, so a test must fill the list before a rule asks for that id.
    ScheduledOperation* operation(int32_t id) override { return id == 120 ? all[0] : nullptr; }
    Operations all;
    bool created = true;
};
struct OneTrack : TrackLink {
    MilestoneTrack* milestones(int32_t id) override { return id == 5 ? &track : nullptr; }
    Track track;
};
struct OneAd : AdLink {
    bool adAvailable(int32_t id) override { return id == 1; }
};

// The arguments are pasted between the brackets as they are, so they must be valid JSON list
// contents and texts need their own quotes: "5,1" becomes "construct":[5,1], and an empty string
// becomes an empty list.
std::string feature(const std::string& name, const std::string& construct) {
    return R"([{"type":"abstract","class":")" + name + R"(","construct":[)" + construct + "]}]";
}
}  // namespace

TEST_F(RuleEvents, changesClimbToTheRoot) {
    // Progress is the sum over the whole tree: coins, the number of hats, and the gems inside the
    // nested "or". A change in a nested leaf must therefore reach the root for its callback to
    // run.
    TabulonMLPtr rule =
        watch("[" + atLeast(1) + R"(,{"type":"rowSet","rowSet":"hats","test":"count","operator":">","target":0},
        {"type":"expression","operator":"or","ml":[[)" +
              atLeast(1, 2) + "]]}]");
    set("currencies", 1, "amount", 7);
    // 7 coins, no hats and 5 gems.
    EXPECT_EQ(take(), "12 ");
    set("hats", 1, "worn", 1);  // a new row, then its column
    // The new row raises the count from 0 to 1. Writing its column does not change the count, so
    // there is one report and not two.
    EXPECT_EQ(take(), "13 ");
    set("currencies", 2, "amount", 6);
    EXPECT_EQ(take(), "14 ");
    EXPECT_EQ(TabulonML::ActiveZMLs(), 3);
    rule->dispose();
    // Disposing twice must not lower the count of active rules twice; it is compared with exactly
    // 0 below.
    rule->dispose();
    set("currencies", 1, "amount", 8);
    EXPECT_EQ(take(), "");
    EXPECT_EQ(TabulonML::ActiveZMLs(), 0);

    // The returned pointer is the only owner, so the rule is destroyed at the end of this
    // statement. Destruction must unsubscribe just as dispose() does, or the next change would
    // call into a dead rule.
    watch("[" + atLeast(1) + "]");  // nobody keeps it
    set("currencies", 1, "amount", 9);
    EXPECT_EQ(take(), "");
    EXPECT_EQ(TabulonML::ActiveZMLs(), 0);
}

TEST_F(RuleEvents, busyTokensReportFromTimeToTime) {
    const std::string either = R"([{"type":"expression","operator":"or","ml":[[)" + atLeast(1) + "]]}]";
    // The same timing must hold for a leaf directly under the root and for one that reports
    // through a nested expression.
    for (const std::string& text : {"[" + atLeast(1) + "]", either}) {
        TabulonMLPtr rule = watch(text, 2);
        for (int i = 1; i <= 3; ++i) set("currencies", 1, "amount", i);
        // The first change is told at once. The changes to 2 and 3 fall within the two seconds and
        // are held back.
        EXPECT_EQ(take(), "1 ");
        seconds(2.1);
        // When the interval has passed, only the latest value is told, so 2 never appears.
        EXPECT_EQ(take(), "3 ");
        seconds(2.1);  // quiet
        set("currencies", 1, "amount", 4);
        // Nothing was told during the last interval, so this change does not have to wait.
        EXPECT_EQ(take(), "4 ");
        rule->dispose();
        set("currencies", 1, "amount", 5);
        // Long enough for any delayed report to fall due, which shows that disposal also ends the
        // waiting.
        seconds(5);
        EXPECT_EQ(take(), "");
    }
}

TEST_F(RuleEvents, momentsOfTheClock) {
    const int now = 1'800'000'000;  // and a little, as clocks do
    // The clock starts half a second past a whole second and times compare as whole seconds. For
    // ">" with the target at now + 10, ten seconds lead to now + 10.5, which still counts as now +
    // 10 and is not greater, so the answer changes only later. For ">=" the silent check is at now
    // + 9.5 and the change is seen by now + 11.5.
    const struct {
        const char* oper;
        int before, after;  // seconds until the answer changes
        bool first;
    } cases[] = {{">=", 9, 11, false}, {">", 10, 12, false}, {"<", 9, 11, true}, {"<=", 10, 12, true}};
    for (auto& [oper, before, after, first] : cases) {
        SCOPED_TRACE(oper);
        Clock::current().useFake(now + 0.5, 0.1);
        auto rule = watch(R"([{"type":"time","operator":")" + std::string(oper) + R"(","target":)" +
                          std::to_string(now + 10) + "}]");
        EXPECT_EQ(rule->canAfford(), first);
        seconds(before);
        EXPECT_EQ(take(), "");
        seconds(after - before);
        EXPECT_EQ(take(), first ? "0 " : "1 ");
    }

    Clock::current().useFake(now + 0.5, 0.1);
    // A window has two turning points, so after the report at its start the rule must go on to
    // wait for its end. Twenty seconds pass both.
    auto window = watch(R"([{"type":"time","operator":"between","start_time":)" + std::to_string(now + 3) +
                        R"(,"end_time":)" + std::to_string(now + 9) + "}]");
    seconds(20);
    EXPECT_EQ(take(), "1 0 ");

    window = watch(R"([{"type":"time","operator":">","target":)" + std::to_string(now + 9000) + "}]");
    // The clock jumps from about now + 20 to beyond the target in one step. The ten seconds that
    // follow must be enough to notice it, so a rule cannot just sit out the delay it worked out at
    // the start.
    Clock::current().advance(9000);  // the device has slept
    seconds(10);
    EXPECT_EQ(take(), "1 ");

    TabulonMLPtr wait = TabulonML::Make(read(R"([{"type":"timeUnlock","time":3600}])"));
    // Without a starting moment among its values, the wait never counts as over here.
    EXPECT_FALSE(wait->canAfford());
    // The last argument holds the starting moment. It lies 2000 seconds back, so 3600 - 2000 =
    // 1600 seconds remain, and progress gives that remainder.
    wait = TabulonML::Make(*read(R"([{"type":"timeUnlock","time":3600}])").ifList(), 1, nullptr, {now - 2000});
    Clock::current().useFake(now);
    EXPECT_EQ(wait->progress(), 1600);
    EXPECT_FALSE(wait->canAfford());
    Clock::current().advance(1600);
    EXPECT_TRUE(wait->canAfford());
}

TEST_F(RuleEvents, rowsPurchasesAndAdvertisements) {
    // Worn is 0, 1, 1, 2, which gives the sum 4, the maximum 2 and 3 distinct values used below.
    // In the "where" case the function yields 1 + 1 * 1 = 2 at level 1, so of the two hats with
    // worn 1 only number 3 has a type above 2.
    for (int i = 1; i <= 4; ++i) set("hats", i, "worn", i / 2);  // 0 1 1 2
    set("iaps", 1, "buys", 2);
    set("iaps", 1, "uses", 1);
    set("ad_placements", 2, "amount", 1);
    AdLink::use<OneAd>();
    auto hats = [](std::string_view rest) { return R"({"type":"rowSet","rowSet":"hats",)" + std::string(rest) + "}"; };
    // A purchase counts what was bought less what was used, 2 - 1 = 1, and one without a row
    // counts as 0. Placement 2 is not available from the link but has an amount in the player's
    // table, so it can be afforded with a progress of 0; placement 3 has neither.
    const struct {
        std::string token;
        double progress;
        bool canAfford;
    } cases[] = {
        {hats(R"("test":"count","operator":">=","target":4)"), 4, true},
        {hats(R"("test":"sum","column":"worn","operator":">","target":4)"), 4, false},
        {hats(R"("test":"max","column":"worn","operator":"=","target":2)"), 2, true},
        {hats(R"("test":"distinct","column":"worn","operator":"<","target":4)"), 3, true},
        {hats(R"("test":"count","operator":"=","target":1,"where":[{"column":"worn","operator":"=","value":1},
            {"column":"type","operator":">","value":{"type":"func","func":"linear/1/1"}}])"),
         1, true},
        {R"({"type":"IAP","typeId":1})", 1, true},
        {R"({"type":"iap","typeId":2})", 0, false},
        {R"({"type":"adAvailable","typeId":1})", 1, true},
        {R"({"type":"adAvailable","typeId":2})", 0, true},
        {R"({"type":"adAvailable","typeId":3})", 0, false},
    };
    for (auto& [token, progress, canAfford] : cases) {
        SCOPED_TRACE(token);
        TabulonMLPtr rule = make("[" + token + "]");
        EXPECT_EQ(rule->progress(), progress);
        EXPECT_EQ(rule->canAfford(), canAfford);
    }
}

TEST_F(RuleEvents, scheduledOperations) {
    Features& features = OperationLink::use<Features>();
    Operation first(500, 1000, 7), second(300, 2000, 7), other(100, 9000, 8);
    features.all = {&first, &second, &other};
    // The first rule is activated before the operations exist, and has to subscribe when their
    // creation is announced.
    features.created = false;
    // It runs throughout but has type 8, so a rule asking for type 7 must ignore it.
    other.running = true;

    for (const char* construct : {"1,7", "\"a\",7"}) {
        SCOPED_TRACE(construct);
        // The operations are shared by both passes, so their state has to be reset.
        first.running = second.running = second.over = false;
        TabulonMLPtr rule =
            watch(feature(*construct == '1' ? "MLTokenSchedulerLookup" : "MLTokenSchedulerCategoryLookup", construct));
        EXPECT_FALSE(rule->canAfford());
        (*OperationLink::OnOperationsCreated)();
        // Stopping and starting again must leave one subscription: a leftover one would show up as
        // a second "1 " below.
        rule->stopEvents();
        rule->activateEvents();
        second.running = true;
        second.onStarted();  // the one that starts first
        EXPECT_EQ(take(), "1 ");
        EXPECT_TRUE(rule->canAfford());
        rule->dispose();
        second.onStarted();
        EXPECT_EQ(take(), "");

        first.running = true;
        features.created = true;
        rule = watch(feature("MLTokenSchedulerLookup", "1,7"));
        // The end of this operation is told as 0, even though the first one is still running.
        second.running = false;
        second.onEnded();  // the one that ended last
        EXPECT_EQ(take(), "0 ");
        // The next pass again begins before the operations have been created.
        features.created = false;
    }
}

TEST_F(RuleEvents, theTimeOfOneOperation) {
    const int now = 1'800'000'000;
    // The promo time is 3 and the last argument below is 4. The expected window lies strictly
    // between 5 - 3 = 2 and 10 + 4 = 14 seconds after now, so 3 is the first second inside and 13
    // the last.
    Operation event(now + 5, now + 10, 7, 3);
    OperationLink::use<Features>().all = {&event};
    TabulonMLPtr inside = watch(feature("MLTokenSchedulerIdLookup", "120,false,0,4"));
    // The second argument turns the answer round, so the two rules must disagree at each second.
    TabulonMLPtr outside = make(feature("MLTokenSchedulerIdLookup", "120,true,0,4"));
    for (int second = 0; second < 20; ++second) {
        Clock::current().useFake(now + second, 0.1);
        EXPECT_EQ(inside->canAfford(), second > 2 && second < 14) << second;
        EXPECT_NE(outside->canAfford(), inside->canAfford());
    }
    // An unknown id gives false even with the inverting argument, so a missing operation does not
    // count as being outside its time.
    EXPECT_FALSE(make(feature("MLTokenSchedulerIdLookup", "121,true"))->canAfford());  // nobody knows it
}

TEST_F(RuleEvents, missionsMilestonesAndCustomizations) {
    OneTrack& features = TrackLink::use<OneTrack>();
    TabulonMLPtr rule = watch(feature("MLTokenRewardNextTarget", "5,1"));
    EXPECT_TRUE(rule->canAfford());
    features.track.onProgressUpdated();
    EXPECT_EQ(take(), "3 ");
    // The count is still 3, so availability is a condition of its own.
    features.track.available = false;
    EXPECT_FALSE(rule->canAfford());
    EXPECT_FALSE(make(feature("MLTokenRewardNextTarget", "6"))->canAfford());

    // Mission 1 has a requirement that fails, since the text "0" cannot be afforded. Mission 2
    // requires that mission 2 itself be claimable, which makes a circle.
    table("missions", R"({"1":{"requires":"0"},"2":{"requires":[{"type":"abstract","class":"MLTokenMissionClaimable",
        "construct":[2]}]}})");
    set("missions", 1, "active", 1);
    EXPECT_FALSE(make(feature("MLTokenMissionAvailable", "1"))->canAfford());
    EXPECT_TRUE(make(feature("MLTokenMissionAvailable", "2"))->canAfford());
    EXPECT_FALSE(make(feature("MLTokenMissionClaimable", "1"))->canAfford());
    // With 0 as the second argument the failing requirement of mission 1 no longer stands in the
    // way. The mission must still be known, as number 9 shows.
    EXPECT_TRUE(make(feature("MLTokenMissionClaimable", "1,0"))->canAfford());
    EXPECT_FALSE(make(feature("MLTokenMissionClaimable", "9,0"))->canAfford());
    // Following the requirement leads back to the same question. It must end in an error and not
    // in endless recursion.
    EXPECT_THROW(make(feature("MLTokenMissionClaimable", "2"))->canAfford(), GameError);

    // None, too many, or one of the wrong type: the arguments are checked when the rule is built,
    // before anybody asks it.
    for (const char* broken : {"", "1,2,3", "\"x\""})
        EXPECT_THROW(make(feature("MLTokenMissionClaimable", broken)), GameError) << broken;
    EXPECT_THROW(make(feature("User", "1")), GameError);
}
