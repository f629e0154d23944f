/*
 * Starts the notifications on a pretended Android or iOS device and checks the permission states
 * and which opened notification counts as the one that launched the game. A test first chooses the
 * device and scripts the outside answers, then calls start(), which tells "started" when its
 * callback comes. open() lets the push service report an opened notification, whose data the
 * listener writes down, so take() shows both in their order.
 */
#include "engine/platform/profile.hpp"
#include "engine/services/scripted_outside.hpp"
#include "services/notifications/messaging_notification_receiver.hpp"
#include "services/notifications/notification_wrapper.hpp"
#include "tests/net/server_test.hpp"

namespace {
using Permission = NotificationWrapper::Permission;

class NotificationsTest : public ServerTest {
protected:
    NotificationsTest() {
        // Added before any start, so that a notification handed over during the start is heard
        // too.
        NotificationWrapper::OnNotificationOpened->add(
            [this](const NotificationPayload& payload) { tell(Json::write(*payload.data)); });
    }
    static void android(int level) {
        PlatformProfile::current().read({{"system", "android"}, {"shop", "google"}, {"systemLevel", level}});
    }
    static void ios() { PlatformProfile::current().read({{"system", "ios"}, {"shop", "apple"}}); }
    void start() {
        NotificationWrapper::Initialize([this] { tell("started"); });
    }
    void open(const char* data) {
        outside.say("push", "opened", Map{{"data", read(data)}});
        frames();
    }

    ScriptedOutside& outside = *ScriptedOutside::current();
};
}  // namespace

TEST_F(NotificationsTest, WithoutAProviderNobodyWaits) {
    ios();
    // No such provider exists. The start and the question must still call back, the question with
    // a no, or the game would wait forever.
    setting("notification_provider", "Image");
    start();
    NotificationWrapper::PromptForPushNotificationsWithUserResponse(
        [this](bool allowed) { tell(allowed ? "yes" : "no"); });
    frames(3);
    EXPECT_EQ(take(), "started no ");
    EXPECT_EQ(commands(), "");
    EXPECT_THAT(logged, testing::HasSubstr("Notifications NOT initialized because the provider Image was not found"));
    EXPECT_EQ(NotificationWrapper::GetUserPermissionState(), Permission::NotDetermined);
}

TEST_F(NotificationsTest, AnOldAndroidHasAnsweredAndItsOwnSwitchCounts) {
    // Android asks the user about notifications from level 33 on, so at 32 he counts as having
    // agreed. The unified state also looks at the device's own switch, which is off until the fact
    // is set below.
    android(32);
    start();
    EXPECT_EQ(NotificationWrapper::GetUserPermissionState(), Permission::Authorized);
    EXPECT_EQ(NotificationWrapper::GetUnifiedUserPermissionState(), Permission::Denied);
    outside.setFact("push", "allowed", true);
    EXPECT_EQ(NotificationWrapper::GetUnifiedUserPermissionState(), Permission::Authorized);
    EXPECT_THAT(outside.calls("push", "askLeave"), testing::IsEmpty());
}

TEST_F(NotificationsTest, OnIosTheStartWaitsForTheDevicesAnswer) {
    ios();
    Game::Me()->personal()->set("notifs_disabled", 0);
    // Must be scripted before start(), which is what asks.
    outside.answerNext("push", "askLeave", Map{{"allowed", false}});
    start();
    EXPECT_EQ(take(), "");
    frames(3);
    EXPECT_EQ(take(), "started ");
    EXPECT_EQ(NotificationWrapper::GetNativeNotificationPermissionState(), Permission::Denied);
    EXPECT_EQ(commands(), "");
}

TEST_F(NotificationsTest, TheFirstThatIsOpenedHasLaunchedTheGameAlsoWhenItCameBeforeTheProvider) {
    android(34);
    MessagingNotificationReceiver::Make();
    // The parameters of the link are merged into the data: b is added, but a keeps its own value
    // and does not become link.
    open(R"({"notifType": "7", "a": "own", "uri": "x://y?a=link&b=2"})");
    // This wait does not make the notification late, because it came before the start.
    seconds(5);
    start();
    EXPECT_EQ(take(), R"({"notifType":"7","a":"own","uri":"x://y?a=link&b=2","b":"2"} started )");
    open(R"({"notifType": 8})");
    // The second notification is told as well, but the launch stays with the first.
    EXPECT_EQ(NotificationWrapper::LaunchNotifType(), 7);
    EXPECT_EQ(outside.calls("messaging", "refreshCards").size(), 2u);
}

TEST_F(NotificationsTest, ALateOneHasNot) {
    ios();
    start();
    // Just over three seconds after the start is too late to count as the launch, though the
    // notification is still told.
    seconds(3.1);
    // The link sits in quotes of its own inside the text and must still be read.
    open(R"({"notifType": 8, "ab_uri": "\"x://y?b=2\""})");
    EXPECT_THAT(take(), testing::EndsWith(R"("b":"2"} )"));
    EXPECT_EQ(NotificationWrapper::LaunchNotification(), nullptr);
}

TEST_F(NotificationsTest, ALinkThatHasLaunchedTheGameGoesBeforeAnyPush) {
    ios();
    // Has to be set before start(). The link then fills the launch notification, and as it has no
    // notifType, the type is 0 and not the 8 of the push.
    outside.setFact("device", "launchAddress", "x://y?source=mail");
    start();
    open(R"({"notifType": 8})");
    EXPECT_EQ((*NotificationWrapper::LaunchNotification()->data)["source"], Value("mail"));
    EXPECT_EQ(NotificationWrapper::LaunchNotifType(), 0);
}
