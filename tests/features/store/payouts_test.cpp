/*
 * Checks payout tracks, timed gifts, random pools and trade trees built from small type tables. A
 * test writes the type rows before it makes the payout object, then changes the player's columns
 * or the server's clock and looks at what can be claimed. Callbacks write words that take returns
 * in order.
 */
#include "features/store/payouts/exchanges.hpp"
#include "features/store/payouts/payouts_milestones.hpp"
#include "features/store/payouts/payouts_random.hpp"
#include "features/store/payouts/payouts_timed.hpp"
#include "tests/features/liveops/operations_test.hpp"

namespace {
class PayoutsTest : public OperationsTest {
protected:
    PayoutsTest()
        : OperationsTest({"payouts_milestones", "payouts_timed", "payouts_random", "exchanges", "things", "keys"}) {}

    static std::string targets(const PayoutsMilestones& track) {
        std::string all;
        for (auto& milestone : track.milestones()) all += std::to_string(milestone->target()) + " ";
        return all;
    }
    static void trackOf(std::string_view things) {
        table("things", things);
        // Progress is the amount of currency 5, so a test moves the track by setting that column.
        row("payouts_milestones", 1, {{"type_table", "things"}, {"progress_ml", List{cell("currencies", 5, ">=", 0)}}});
    }
};

TEST_F(PayoutsTest, TargetsLoopAndAreTakenFromOtherTracksAndGroups) {
    // Row 1 repeats every 10 without a maximum of its own and stops at 40, before the highest
    // fixed target of 45. Row 4 gives 1 and 3, as 5 would pass its maximum of 4. Row 3 is
    // inactive, and 7 and 8 come from the table of track 2.
    table("things", R"({"1": {"target": 10, "target_looping": 10, "target_max": -1}, "2": {"target": 45},
                        "3": {"target": 99, "active": 0}, "4": {"target": 1, "target_looping": 2, "target_max": 4}})");
    table("keys", R"({"1": {"target": 7, "group_id": 1}, "2": {"target": 8, "group_id": 2}})");
    table("payouts_milestones",
          R"({"1": {"type_table": "things", "target_overrides": "[2]"}, "2": {"type_table": "keys"}})");
    EXPECT_EQ(targets(PayoutsMilestones(1)), "1 3 7 8 10 20 30 40 45 ");
    set("payouts_milestones", 1, "group_id", 2);
    // Group 2 drops the 7, which belongs to group 1, but keeps the rows without a group.
    EXPECT_EQ(targets(PayoutsMilestones(1)), "1 3 8 10 20 30 40 45 ");
}

TEST_F(PayoutsTest, AClaimNamesTheHighestTargetReachedAndOnlyTheRowTellsOfIt) {
    trackOf(R"({"1": {"target": 1000}, "2": {"target": 2000}, "3": {"target": 3000}, "4": {"target": 5000}})");
    set("currencies", 5, "amount", 3500);
    set("payouts_milestones", 1, "last_claim_target", 1000);
    auto track = PayoutsMilestones::Get(1);
    for (auto& milestone : track->milestones())
        milestone->onClaimed.add([this, number = milestone->number()] { tell(std::to_string(number)); });
    track->onMilestoneTargetsChanged.add(says("changed"));
    EXPECT_EQ(track->nextUnclaimedMilestone()->target(), 2000);
    // Progress counts from the last target reached: 3500 - 3000 out of 5000 - 3000.
    EXPECT_EQ(track->nextApproachingMilestone()->progressText("k"), "500k/2,000k");

    // Holding back 2000 leaves 1500 to show, halfway from the claimed 1000 to 2000.
    track->tracker().setUnconfirmedProgress(2000);
    EXPECT_EQ(track->tracker().nextApproachingMilestone()->target(), 2000);
    EXPECT_FLOAT_EQ(track->tracker().percentNextUnclaimedRelative(), 0.5f);

    track->claim({}, {});
    seconds(1);
    // 3000 is the highest target within 3500. The answer to the claim announces nothing;
    // milestones 2 and 3 tell of it once the row's last_claim_target has moved and the targets are
    // updated.
    EXPECT_EQ(posts.back()["claimTarget"], Value("3000"));
    EXPECT_EQ(take(), "");
    set("payouts_milestones", 1, "last_claim_target", 3000);
    track->updateMilestoneTargets();
    EXPECT_EQ(take(), "2 3 changed ");
    EXPECT_FALSE(track->claimable());

    set("payouts_milestones", 1, "last_claim_target", 5000);
    track->updateMilestoneTargets();
    EXPECT_EQ(track->tracker().confirmUntil(), 0);
    EXPECT_EQ(track->tracker().percentNextUnclaimedRelative(), 0);
}

TEST_F(PayoutsTest, ATimedGiftStepsThroughItsListAndBeginsAgain) {
    table("things", R"({"1": {"sort_order": 1}, "2": {"sort_order": 2}, "3": {"sort_order": 3}})");
    table("payouts_timed",
          R"({"1": {"type_table": "things", "time_rollover": 60, "time_reset": 500, "payout_mode": ""}})");
    struct {
        int32_t ago, lastIndex, next;
        bool claimable;
    } cases[] = {{10, 1, 2, false}, {60, 2, 3, true}, {100, 3, 1, true}, {500, 1, 2, true}, {501, 1, 1, true}};
    // The gift is ready at exactly 60 seconds, and after entry 3 the list begins again. At 500
    // seconds entry 2 is still next, while at 501 the reset leads back to entry 1.
    for (auto [ago, lastIndex, next, claimable] : cases) {
        set("payouts_timed", 1, "last_claim_time", ServerTime::Now() - ago);
        set("payouts_timed", 1, "last_claim_index", lastIndex);
        PayoutsTimed gift(1);
        EXPECT_EQ(gift.nextPayout()->id(), next) << ago;
        EXPECT_EQ(gift.claimable(), claimable) << ago;
    }
}

TEST_F(PayoutsTest, ACooldownWaitsOnWhenTheServersClockWentBack) {
    table("things", R"({"1": {"sort_order": 1}})");
    table("payouts_timed", R"({"1": {"type_table": "things", "time_rollover": 10, "payout_mode": ""}})");
    set("payouts_timed", 1, "last_claim_time", ServerTime::Now());
    auto gift = PayoutsTimed::Get(1);
    gift->onClaimStateUpdated.add(says("ready"));
    // The clock now stands 5 seconds before the claim, so the wait of 10 takes 15: after 12
    // seconds it is 7 past the claim, after 17 it is 12.
    ServerTime::set(ServerTime::Now() - 5);
    seconds(12);
    EXPECT_EQ(take(), "");
    seconds(5);
    EXPECT_EQ(take(), "ready ");
}

TEST_F(PayoutsTest, APoolListsWhatCanStillBeWon) {
    table("things", R"({"1": {"max_payouts": 0}, "2": {"max_payouts": -1}, "3": {"max_payouts": 1},
                        "4": {"max_payouts": 2}, "5": {"max_payouts": -1, "req_ml": "0"}})");
    table("payouts_random", R"({"1": {"type_table": "things"}})");
    // Entry 3 has used up its one payout, while 4 has one of two left. A maximum of -1 sets no
    // limit, 0 allows none, and entry 5 fails its requirement.
    for (int32_t id : {2, 3, 4}) set("things", id, "claims", 1);
    std::vector<int32_t> left;
    for (const PayoutRandom* entry : PayoutsRandom::Get(1)->payoutsAvailable()) left.push_back(entry->typeRow()->id());
    EXPECT_EQ(left, (std::vector{2, 4}));
}

TEST_F(PayoutsTest, TradesOpenByTheRulesOfTheirTree) {
    table("exchanges", R"({"1": {"name": "", "type_table": "things", "child_exchanges": 2, "req_children_complete": 1},
        "2": {"name": "", "type_table": "keys", "req_prev_sibling_complete": 1,
              "req_parent_prev_sibling_complete": 1, "req_parent_not_complete": 1}})");
    table("things", R"({"1": {"node_sequence": 2, "max_exchanges": -1}, "2": {"node_sequence": 1, "max_exchanges": 1},
                        "3": {"parent_node": 9}, "4": {"parent_node": 4}})");
    table("keys", R"({"1": {"parent_node": 2, "node_sequence": 2, "max_exchanges": -1},
                      "2": {"parent_node": 2, "node_sequence": 1, "max_exchanges": 1},
                      "3": {"parent_node": 1, "node_sequence": 1, "max_exchanges": 1}})");
    auto keys = Exchanges::Get(2), things = Exchanges::Get("things");
    ASSERT_EQ(keys->parent(), things.get());
    EXPECT_EQ(things->rootNodes(), (ExchangeNode::Nodes{things->getNode(2), things->getNode(1)}));
    // A parent that does not exist, or is the node itself, counts as none, yet such nodes are not
    // among the roots.
    EXPECT_EQ(things->getNode(3)->parent(), nullptr);
    EXPECT_EQ(things->getNode(4)->parent(), nullptr);

    auto open = [&] {
        std::string all;
        for (Exchanges* exchange : {things.get(), keys.get()})
            for (int32_t id : {1, 2, 3})
                if (exchange->getNode(id)->isExchangeable())
                    all += exchange->getNode(id)->typeTableName().string() + std::to_string(id) + " ";
        return all;
    };
    EXPECT_EQ(open(), "keys2 ");
    struct {
        const char* table;
        int32_t traded;
        const char* open;
    } steps[] = {
        {"keys", 2, "keys1 "}, {"keys", 1, "things2 keys1 "}, {"things", 2, "keys3 "}, {"keys", 3, "things1 "}};
    // Trading keys 2 opens its sibling keys 1. Once that is traded too, things 2 opens, and keys 1
    // stays open because it has no limit. Trading things 2 closes keys 1, whose parent is now
    // complete, and opens keys 3 under the next root, whose trade opens things 1.
    for (auto [table, traded, then] : steps) {
        set(table, traded, "claims", 1);
        EXPECT_EQ(open(), then);
    }
    // One root of two is complete, which is 0.5; counting one more gives 1.
    EXPECT_FLOAT_EQ(things->rootNodesParent().getChildCompleteProgress(0), 0.5f);
    EXPECT_FLOAT_EQ(things->rootNodesParent().getChildCompleteProgress(1), 1);
}
}  // namespace
