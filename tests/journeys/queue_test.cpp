#include "data/user/user.hpp"
#include "engine/run/app_events.hpp"
#include "engine/services/scripted_outside.hpp"
#include "features/collections/looks/customizations.hpp"
#include "features/collections/looks/modal_customization_info.hpp"
#include "features/collections/looks/modal_unlocked_collections.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/gifts/daily/modal_daily_reward.hpp"
#include "features/progression/levelup/modal_level_up_v2.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/screens/context.hpp"
#include "lobby/observers/main_observers.hpp"
#include "lobby/queue/main_queue.hpp"
#include "tests/journeys/support/journey.hpp"

class QueueJourney : public Journey {
protected:
    static MainQueue& queue() { return *Context::Get<MainQueue>(); }
    void arrive() {
        waitFor([] { return queue().completed(); });
    }
    void win(int32_t currency, int32_t amount) {
        server.setRow(me(), "currencies", std::to_string(currency), {{"type", currency}, {"amount", amount}});
        send("EmptyRequest");
    }
};

TEST_F(QueueJourney, TheFirstLobbyIsCalm) {
    begin({.popUps = true});
    bool popped = false;
    MonoModal::OnModalOpen->add([&](MonoModal&) { popped = true; });
    arrive();
    look("first lobby", 5);
    EXPECT_FALSE(popped);
}

TEST_F(QueueJourney, LevelsAreCelebratedPaidOnceAndBringTheirLooks) {
    begin({.rows = R"({"users": {"": {"level": 4}}, "currencies": {"2": {"type": 2, "amount": 1900}},
                       "roll_calls": {"17500": {"type": 17500, "last_seen_time": 1799920700}}})",
           .popUps = true});
    waitFor([&] { return dialog<ModalLevelUpV2>(); });
    look("level 6", 2.2);
    EXPECT_EQ(textAt("modalLevelUp/level"), "6");
    waitFor([&] { return dialog<ModalItemsReceived>(); });
    look("reward", 2.2);
    EXPECT_TRUE(shows("+40"));
    tapText("button_claim");
    film("claimed", 3.6, 3);
    EXPECT_EQ(storedAmount(27), 2500 + 400 + 450);
    EXPECT_EQ(storedAmount(2), 1900 - 840 - 1000);

    // Notices come first; the looks wait for the end of the queue.
    while (waitFor([&] { return dialog() && !dialog<ModalLevelUpV2>(); }) && !dialog<ModalUnlockedCollections>())
        dialog()->close();
    look("dauber", 2);
    tapText("button_use");
    look("worn");
    EXPECT_EQ(Customizations::getCustomization(1)->id(), 3);
    tap("tile");
    look("about it");
    tap("panel/next");
    look("another one");
    tap("panel/close");
    tapText("button_continue");
    look("balls", 2);
    EXPECT_TRUE(shows("title_new_balls"));
    back();

    restart(minute);
    arrive();
    run(1);
    EXPECT_FALSE(dialog());
    EXPECT_EQ(server.commands("LevelUp2").size(), 1u);
}

TEST_F(QueueJourney, ALookThatWasWonElsewhereIsStillAnnounced) {
    begin({.rows = R"({"customizations": {"102": {"type": 102, "unlocked": 1}, "103": {"type": 103, "unlocked": 1}}})",
           .popUps = true});
    waitFor([&] { return dialog<ModalUnlockedCollections>(); });
    auto& observers = *Context::Get<MainObservers>();
    observers.pause();
    observers.unpause();
    look("frames", 2);
    EXPECT_EQ(MonoModal::OpenModals().size(), 1u) << "a pause in between opens no second one";
    EXPECT_EQ(stored("customizations", "103")["seen_unlocked"], Value(1));
}

TEST_F(QueueJourney, AVisitHasRoomForTwoPopUpsAndOneOffer) {
    using enum MainQueue::PopUpKind;
    begin({.popUps = true});
    arrive();
    std::string shown;
    auto turn = [&](MainQueue::PopUpKind kind, const char* name, bool opens) {
        auto show = [&](const Action& next) {
            shown += name;
            if (opens) ModalMessage::Make(StringLocalized("okay"));
            next();
        };
        queue().popUp(kind, show, [&] { shown += "."; });
    };
    turn(Offer, "nothing", false);
    turn(Offer, "sale", true);
    turn(Offer, "another sale", true);
    turn(Notice, "news", true);
    turn(Notice, "more news", true);
    EXPECT_EQ(shown, "nothing.sale..news..");
}

TEST_F(QueueJourney, TheObserversWaitForTheLastPauseAndDoNotRepeatWhatWasRefused) {
    begin("settled");
    arrive();
    auto& observers = *Context::Get<MainObservers>();
    auto asked = [&] { return server.commands("DailyTournamentScoring").size(); };
    int64_t pointsWhenResumed = -1;
    observers.pause();
    observers.pause();
    win(11, 300);
    observers.unpause([&] { pointsWhenResumed = storedAmount(11); });
    run(1);
    EXPECT_EQ(asked(), 0u);
    observers.unpause();
    run(1);
    EXPECT_EQ(pointsWhenResumed, 0);

    server.refuseNext("DailyTournamentScoring");
    win(11, 300);
    run(5);
    EXPECT_EQ(asked(), 2u);
    win(11, 310);
    run(1);
    EXPECT_EQ(storedAmount(11), 0);
}

TEST_F(QueueJourney, ASaleThatNeverArrivedIsAskedForThreeTimesAVisit) {
    begin("settled");
    server.setRow(me(), "iaps", "12011", {{"type", 12011}, {"buys", 1}, {"uses", 0}});
    for (int refusal = 0; refusal < 3; ++refusal) server.refuseNext("SalePackagesRecover");
    restart(minute);
    arrive();
    EXPECT_EQ(server.commands("SalePackagesRecover").size(), 3u);

    restart(minute);
    waitFor([&] { return shows("missing_sales_packages"); });
    tapText("okay");
    tapText("button_claim");
    arrive();
    EXPECT_EQ(storedAmount(27), 12'400 + 12'000);
}

TEST_F(QueueJourney, TheLinkThatOpenedTheGameIsFollowedOnce) {
    begin({.profile = "phone-android", .prepare = [] {
               ScriptedOutside::current()->setFact("push", "launch",
                                                   Map{{"data", Map{{"uri", "marigale://bonusCode/MARIGOLD"}}}});
           }});
    tapText("button_claim");
    arrive();
    for (bool focused : {false, true}) AppEvents::current().onFocus(focused);
    run(2);
    EXPECT_EQ(server.commands("BonusCode").size(), 1u);
}
