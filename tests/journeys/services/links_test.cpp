#include "display/connection/modal_maintenance.hpp"
#include "engine/platform/profile.hpp"
#include "engine/services/scripted_outside.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/gifts/daily/modal_daily_reward.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/links/run_parameters.hpp"
#include "tests/journeys/support/round_journey.hpp"

namespace {
// By which a link reaches the game.
struct Door {
    const char* name;
    const char* profile;
    void (*open)();
};
class DoorJourney : public Journey, public testing::WithParamInterface<Door> {};
using LinksJourney = RoundJourney;

constexpr const char* codeLink = "marigale://bonusCode/MARIGOLD";
}  // namespace

TEST_P(DoorJourney, ALinkOutlivesAStartThatIsHeldUp) {
    server.setSetting("maintenance", 1);
    bool opened = false;
    begin({.player = "settled", .profile = GetParam().profile, .waits = false, .prepare = [&] {
               if (!std::exchange(opened, true)) GetParam().open();
           }});
    // A browser's network asks who he is before anything else.
    waitFor([&] { return dialog<ModalMaintenance>() || (robot.tap("modalPracticeLogin/sheet/logIn", 0), false); });
    server.setSetting("maintenance", 0);
    restart(day);
    waitFor([&] { return dialog<ModalItemsReceived>(); });
    tapText("button_collect");
    run(1);
    restart(day);
    run(5);
    EXPECT_EQ(server.commands("BonusCode").size(), 1u) << "once";
}
INSTANTIATE_TEST_SUITE_P(
    Links, DoorJourney,
    testing::Values(Door{"Link", "desktop", [] { RunParameters::DeepLinkActivated(codeLink); }},
                    Door{"LaunchAddress", "iphone-notch",
                         [] { ScriptedOutside::current()->setFact("device", "launchAddress", codeLink); }},
                    Door{"Notification", "phone-android",
                         [] {
                             ScriptedOutside::current()->setFact("push", "launch",
                                                                 Map{{"data", Map{{"uri", codeLink}}}});
                         }},
                    Door{"Page", "web",
                         [] { PlatformProfile::current().pageAddress = "https://x.example/?bonusCode=MARIGOLD#top"; }}),
    [](const auto& each) { return each.param.name; });

TEST_F(LinksJourney, ACodeWhoseReplyGotLostIsPaidAndToldOnce) {
    begin("settled");
    const int64_t tokens = storedAmount(27);
    server.loseNextReply("BonusCode");
    RunParameters::DeepLinkActivated(codeLink);
    waitFor([&] { return !server.commands("BonusCode").empty(); });
    restart(minute);
    look("the reply again");
    EXPECT_TRUE(dialog<ModalItemsReceived>());
    tapText("button_collect");
    run(8);
    look("no more");
    EXPECT_FALSE(dialog());
    EXPECT_EQ(storedAmount(27), tokens + 1000);
}

TEST_F(LinksJourney, WhoFollowsACodeTwiceOnASlowLineDoesNotReadThatHeHasUsedIt) {
    begin("settled");
    server.delayNextReply("BonusCode", 6);
    for (int tap = 0; tap < 2; ++tap) {
        RunParameters::DeepLinkActivated(codeLink);
        run(2);
    }
    waitFor([&] { return dialog<ModalItemsReceived>(); });
    run(2);
    look("his present");
    tapText("button_collect");
    run(3);
    EXPECT_FALSE(dialog());
    RunParameters::DeepLinkActivated(codeLink);
    EXPECT_TRUE(waitFor([&] { return shows("already_claimed_code"); })) << "now he has";
}

TEST_F(LinksJourney, WhatALinkOpensOnASlowLineComesOnceForWhoFollowsItTwice) {
    begin("settled");
    for (const char* link : {"customizationReward/102", "ref/900005"}) {
        for (const char* command : {"CustomizationUnlock", "ReferralsAttribution"})
            for (int answer = 0; answer < 2; ++answer) server.delayNextReply(command, 6);
        for (int tap = 0; tap < 2; ++tap) {
            RunParameters::DeepLinkActivated(std::string("marigale://") + link);
            run(2);
        }
        waitFor([&] { return dialog(); });
        waitFor([&] { return back(), run(1), !dialog(); });
        run(8);
        EXPECT_FALSE(dialog()) << link;
        MonoModal::CloseAll();
    }
    server.forgetMishaps();
}

TEST_F(LinksJourney, WhatALinkOpensIsThereOrHeReadsWhyNot) {
    auto follow = [](const char* path) { RunParameters::DeepLinkActivated(std::string("marigale://") + path); };
    begin();
    follow("modalOpen/modal_daily_reward");
    waitFor([&] { return dialog<ModalMessage>(); });
    look("too early");
    tapText("okay");
    follow("customizationReward/7777");
    waitFor([&] { return shows("link_without_present"); });
    look("no such look");
    server.setRow(me(), "users", "", {{"level", 2}});
    restart(minute);
    follow("modalOpen/modal_daily_reward");
    waitFor([&] { return dialog<ModalDailyReward>(); });
    look("gift");
}
