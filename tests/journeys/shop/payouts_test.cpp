#include "features/store/popups/modal_free_spin_offer.hpp"
#include "features/store/popups/modal_limited_time_offer.hpp"
#include "tests/journeys/support/buying_journey.hpp"

namespace {
class PayoutsJourney : public BuyingJourney {
protected:
    static constexpr int goldenSpins = 23;

    void take(const std::string& tile) {
        tap(tile + "/claim");
        claim();
    }
    bool refused(const Text& command, const Map& parameters) { return send(command, parameters)["code"] != Value(1); }
};

TEST_F(PayoutsJourney, TheEnginesPayWhatIsDueOnce) {
    begin({.player = "dev", .rows = R"({"users": {"": {"level": 16}}})"});
    int64_t held = storedAmount(tokens), tickets = storedAmount(pink);
    tap("developer");
    tapText("Payout engines");
    look("engines");

    EXPECT_TRUE(refused("PayoutsMilestonesClaim", {{"payoutMilestonesId", 1}, {"claimTarget", 20}}));
    server.loseNextReply("PayoutsMilestonesClaim");
    take("Ladder");
    EXPECT_EQ(storedAmount(tokens), held += 300);
    EXPECT_EQ(storedAmount(pink), tickets += 2);
    EXPECT_TRUE(refused("PayoutsMilestonesClaim", {{"payoutMilestonesId", 1}, {"claimTarget", 15}}));

    take("Kettle");
    EXPECT_TRUE(refused("PayoutsTimedClaim", {{"payoutTimedId", 1}}));
    pass(61);
    take("Kettle");
    EXPECT_EQ(storedAmount(tokens), held += 150);

    EXPECT_TRUE(refused("ExchangesComplete", {{"exchangesTypeId", 1}, {"exchangeTypeId", 1}}));
    for (const char* trade : {"Brass Key", "Iron Key", "Top Drawer", "Deep Drawer"}) take(trade);
    EXPECT_EQ(server.rows(me(), "lost_property").size(), 1u);

    // Forty draws leave nothing of what is limited, and give none of it more often than it may.
    server.setRow(me(), "currencies", "27", {{"amount", 12'000}});
    restart();
    EXPECT_FALSE(
        refused("ExchangesComplete", {{"exchangesTypeId", 1}, {"exchangeTypeId", 2}, {"exchangeAllAvailable", 1}}));
    EXPECT_LT(storedAmount(tokens), 300);
    EXPECT_EQ(stored("lost_property", "2")["claims"], Value(2));
    EXPECT_EQ(stored("lost_property", "3")["claims"], Value(1));
}

TEST_F(PayoutsJourney, OnlyDevelopersMayClaim) {
    begin("settled");
    EXPECT_TRUE(refused("PayoutsMilestonesClaim", {{"payoutMilestonesId", 1}, {"claimTarget", 5}}));
    EXPECT_TRUE(refused("PayoutsTimedClaim", {{"payoutTimedId", 1}}));
    EXPECT_TRUE(refused("ExchangesComplete", {{"exchangesTypeId", 2}, {"exchangeTypeId", 1}}));
}

TEST_F(PayoutsJourney, ALimitedOfferTakesItsTurnsAndHandsBackOnce) {
    begin("settled");
    int done = 0;
    auto open = [&](const List& ids) {
        const Method* make = ClassInfo::find("ModalLimitedTimeOffer")->function("Make");  // as a roll call finds it
        ASSERT_TRUE(make && make->signature() == RollCallDone::makeSignature);
        (*make)(nullptr, {Map{{"shop_items", ids}}, Value::box(RollCallDone{[&] { ++done; }}), Value()});
    };
    constexpr int ofAnotherEvent = 12033;
    const List offers{1, ofAnotherEvent, 8};

    open(offers);
    look("offer");
    std::string first = textAt("group/panel/name");
    back();
    run(1);
    EXPECT_EQ(done, 1);

    int64_t tickets = storedAmount(pink);
    open(offers);
    EXPECT_NE(textAt("group/panel/name"), first);
    tap("panel/buy");
    claim();
    waitFor([&] { return done == 2; });
    EXPECT_EQ(storedAmount(pink), tickets - 3);

    open({ofAnotherEvent});
    EXPECT_EQ(done, 3);
    run(1);
    EXPECT_EQ(dialog(), nullptr);
}

TEST_F(PayoutsJourney, SpinsAreBoughtOrEarnedWithAFilm) {
    begin("dev");
    std::string heard;
    auto open = [&] { ModalFreeSpinOffer::Make([&] { heard += "no film "; }, [&] { heard += "film "; }); };
    int64_t spins = storedAmount(goldenSpins);

    open();
    look("spins");
    server.refuseNext("IAPProcess2");
    tap("pack/buy");
    tapText("practice_purchase_buy");
    dismiss("purchase_failed");
    heard.clear();
    restart();
    claim();
    spins += 6;
    EXPECT_EQ(storedAmount(goldenSpins), spins) << "as he was told";

    open();
    tap("pack/buy");
    server.delayNextReply("IAPProcess2", 5);
    tapText("practice_purchase_buy");
    run(0.5);
    back();
    tap("knobs/chat");
    run(6);
    EXPECT_FALSE(dialog()) << "he writes in his chat";
    tap("chatPanel/panel/close");
    claim();
    EXPECT_EQ(storedAmount(goldenSpins), spins + 6);
    EXPECT_EQ(heard, "no film ");

    open();
    tapText("button_watch_ad");
    waitFor([&] { return heard == "no film film "; }, 20);
    EXPECT_EQ(stored("ad_placements", "8")["amount"], Value(1));

    open();
    MonoModal::CloseAll();
    EXPECT_EQ(heard, "no film film no film ");
}
}  // namespace
