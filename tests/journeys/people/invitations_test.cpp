#include "common/game/screens.hpp"
#include "engine/scene/scene.hpp"
#include "engine/services/scripted_outside.hpp"
#include "engine/ui/selectable.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/links/run_parameters.hpp"
#include "framework/screens/modal_screen_transition.hpp"
#include "tests/journeys/support/round_journey.hpp"

using InvitationsJourney = RoundJourney;

TEST_F(InvitationsJourney, AGuestWhoStaysRewardsHisHostOnce) {
    JourneyDevice& ann = begin("settled");
    const std::string annsId = me().id;
    tap("openMenu");
    run(0.6);
    tap("tiles/settings");
    run(1);
    server.refuseNext("ReferralsCreateLink");
    tap("doors/invitations");
    dismiss("game_error");
    server.delayNextReply("ReferralsCreateLink", 4);
    tap("side/share");
    back();
    tap("doors/invitations");
    run(1);
    EXPECT_TRUE(shows("referral_nobody")) << "that needs no answer";
    run(5);
    look("nobody yet");
    EXPECT_TRUE(textAt("link/window/text").ends_with("?ref=" + annsId));
    tap("side/copy");
    look("copied", 0.5);
    EXPECT_TRUE(shows("settings_copied"));
    tap("side/goals");
    look("rewards");
    back();

    JourneyDevice& bob =
        begin({.prepare = [&] { RunParameters::DeepLinkActivated("https://marigale.example/invited?ref=" + annsId); }});
    const std::string bobsId = me().id;
    EXPECT_EQ(stored("personal")["referred_by"].integer(), std::stoll(annsId));
    EXPECT_EQ(send("ReferralsRewardReached", {{"referralRewardType", 2}})["code"], Value(0)) << "he is on level 1";
    server.setRow(me(), "users", "", {{"level", 5}});
    restart(minute);
    EXPECT_EQ(send("ReferralsRewardReached", {{"referralRewardType", 2}})["code"], Value(0)) << "it is reported";

    playOn(ann);
    const int64_t tokens = storedAmount(27);
    EXPECT_TRUE(waitFor([&] { return shows("button_collect"); })) << "the page is still open";
    restart(minute);
    tap("openMenu");
    run(0.6);
    tap("tiles/settings");
    run(1);
    EXPECT_EQ(textAt("invitations/waiting/count"), "2");
    tap("doors/invitations");
    look("a guest");
    server.refuseNext("ReferralsRewardClaim");
    server.delayNextReply("ReferralsRewardClaim", 3);
    tap("prizes/prize(Clone)");
    look("on its way");
    EXPECT_FALSE(Scene::current().find("prizes/prize(Clone)")->get<Selectable>()->interactable());
    run(3);
    EXPECT_TRUE(shows("game_error"));
    back();
    server.loseNextReply("ReferralsRewardClaim", 2);
    tap("prizes/prize(Clone)");
    back();
    waitFor([&] { return dialog<ModalItemsReceived>(); });
    waitFor([&] { return !dialog<ModalItemsReceived>(); });
    tap("doors/invitations");
    look("claimed");
    EXPECT_EQ(storedAmount(27), tokens + 200);
    EXPECT_EQ(send("ReferralsRewardClaim", {{"referredUserId", bobsId}, {"referralRewardType", 1}})["code"], Value(0));
    EXPECT_EQ(send("ReferralsRewardClaim", {{"referredUserId", bobsId}, {"referralRewardType", 3}})["code"], Value(0));

    // What she has not claimed yet when his account goes, comes by letter.
    playOn(bob);
    EXPECT_EQ(send("DeleteAccount")["code"], Value(1));
    playOn(ann);
    EXPECT_EQ(send("MessagesOpenAttachment")["code"], Value(1));
    EXPECT_EQ(storedAmount(27), tokens + 1200);
}

TEST_F(InvitationsJourney, AGuestMayStartBeforeHeTapsTheLink) {
    begin("settled");
    const std::string annsId = me().id;
    begin();
    restart(minute);
    RunParameters::DeepLinkActivated("https://marigale.example/invited?ref=123456");
    waitFor([&] { return dialog<ModalMessage>(); });
    look("from somebody who has left");
    EXPECT_TRUE(shows("profile_missing"));
    tapText("okay");
    EXPECT_TRUE(waitFor([&] { return !dialog(); }));
    RunParameters::DeepLinkActivated("https://marigale.example/invited?ref=" + annsId);
    waitFor([&] { return dialog<ModalMessage>(); });
    look("welcome");
    EXPECT_EQ(stored("personal")["referred_by"].integer(), std::stoll(annsId));
    tapText("okay");
    restart(minute);
    run(5);
    EXPECT_FALSE(dialog()) << "once";
}

TEST_F(InvitationsJourney, AGuestMayPlayOnBeforeHisFirstLobby) {
    begin("settled");
    const std::string annsId = me().id;
    begin({.firstPlay = true, .waits = false});
    waitFor([] { return Game::atWelcome() && ModalScreenTransition::isAway(); }, 30);
    RunParameters::DeepLinkActivated("https://marigale.example/invited?ref=" + annsId);
    run(1);
    server.setRow(me(), "users", "", {{"level", 2}});
    reachLobby();
    waitFor([&] { return dialog<ModalMessage>(); });
    look("welcome");
    EXPECT_EQ(stored("personal")["referred_by"].integer(), std::stoll(annsId));
}
