#include "common/audio/music_player.hpp"
#include "common/audio/sound_player.hpp"
#include "common/audio/voice_player.hpp"
#include "common/rules/player_room.hpp"
#include "common/scene_helpers/paths.hpp"
#include "data/user/user.hpp"
#include "display/connection/modal_connection_error.hpp"
#include "engine/platform/profile.hpp"
#include "engine/services/scripted_outside.hpp"
#include "features/social/emoji/modal_pick_emoji.hpp"
#include "framework/buttons/toggle_state_button.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/root/game.hpp"
#include "framework/standard_dialogs/modal_language_select.hpp"
#include "services/accounts/authentications.hpp"
#include "services/ads/ad_player_on_app_open.hpp"
#include "services/settings/modal_settings.hpp"
#include "tests/journeys/support/journey.hpp"

namespace {
class SettingsJourney : public Journey {
protected:
    static bool isOn(const std::string& name) {
        return Scene::current().find("switches/" + name)->get<ToggleStateButton>()->on();
    }
};
}  // namespace

TEST_F(SettingsJourney, TheMenuOpensAndClosesByItsButtonsAndTheBackKey) {
    begin("settled");
    PlatformProfile& screen = PlatformProfile::current();
    float usual = std::exchange(screen.width, screen.height * 4 / 3);
    tap("openMenu");
    back();
    look("menu");
    EXPECT_TRUE(shows("feature_settings")) << "nothing changes a slide";
    screen.width = usual;
    look("after the window was made wider");
    back();
    run(0.6);
    EXPECT_FALSE(shows("feature_settings"));
    EXPECT_FALSE(dialog());
    for (const char* tile : {"tiles/trophies", "tiles/leaderboard"}) {
        tap("openMenu");
        run(0.3);
        robot.tapAt(Scene::current().find(tile)->worldPosition());  // while it is on its way
        run(1);
        EXPECT_TRUE(dialog()) << tile;
        EXPECT_FALSE(shows("feature_settings"));
        back();
        run(0.6);
    }
}

TEST_F(SettingsJourney, TheMusicOfADialogGoesOnWhenAnotherWithItsOwnCloses) {
    begin("settled");
    auto plays = [] { return MusicPlayer::Singleton().currentPlaylist(); };
    PlaylistPtr ofTheLobby = plays();
    tap("dailySpin");
    PlaylistPtr ofTheWheel = plays();
    EXPECT_NE(ofTheWheel, ofTheLobby);
    ModalMessage::Make(StringLocalized("okay"), [](ModalMessage& other) { other.setMusic("story"); });
    run(1);
    EXPECT_NE(plays(), ofTheWheel);
    dialog()->close();
    run(1);
    EXPECT_EQ(plays(), ofTheWheel);
    back();
    run(1);
    EXPECT_EQ(plays(), ofTheLobby);
}

TEST_F(SettingsJourney, SwitchesAreKeptAndARefusedOneGoesBack) {
    begin("settled");
    openSettings();
    look("settings");
    EXPECT_FALSE(shows("Tools"));
    EXPECT_TRUE(isOn("fourCards")) << "who has bought them sees them";
    for (const char* name : {"sound", "music", "voices", "fourCards", "toasts", "notifications"})
        tap(std::string("switches/") + name);
    look("really without notifications");
    EXPECT_TRUE(isOn("notifications"));
    tapText("button_yes");
    look("all off");

    restart(day);
    EXPECT_TRUE(SoundPlayer::Mute() && MusicPlayer::Mute() && VoicePlayer::Mute());
    EXPECT_FALSE(Helpers::is4CardLayoutSet());
    EXPECT_EQ(stored("personal")["notifs_disabled"], Value(1));
    openSettings();
    for (const char* name : {"sound", "music", "voices", "toasts", "notifications"}) EXPECT_FALSE(isOn(name)) << name;

    server.refuseNext("NotifToggle");
    tap("switches/notifications");
    run(1);
    EXPECT_FALSE(isOn("notifications"));
    cutConnection();
    tap("switches/notifications");
    waitFor([&] { return dialog<ModalConnectionError>(); });
    restoreConnection();
    tap("retry");
    run(1);
    EXPECT_TRUE(isOn("notifications"));
    EXPECT_EQ(stored("personal")["notifs_disabled"], Value(0));

    server.delayNextReply("ToastsSet", 4);
    tap("switches/toasts");
    back();
    run(0.6);
    openSettings();
    EXPECT_FALSE(isOn("toasts"));
    run(4);
    EXPECT_TRUE(isOn("toasts")) << "he has switched them on before he came back";
}

TEST_F(SettingsJourney, OfASwitchThatHeFlipsTwiceOnASlowLineTheLastChoiceCounts) {
    begin("settled");
    openSettings();
    server.delayNextPost("SettingPersonal", 3);
    tap("switches/fourCards");
    tap("switches/fourCards");
    run(8);
    EXPECT_TRUE(isOn("fourCards"));
    EXPECT_EQ(stored("personal")["fourCardOn"], Value("1"));
}

TEST_F(SettingsJourney, ANameChangesOnceADayAndALanguageForGood) {
    begin({.player = "settled", .language = "en"});
    openSettings();
    server.refuseNext("SetName");
    rename("<b>Rosalind ");  // as phones write what they suggest
    tap("okay");
    tapText("button_save");
    run(1);
    EXPECT_EQ(stored("users")["name"], Value("<b>Rosalind"));
    look("renamed");
    pass(hour - minute);
    tap("rename");
    run(0.5);
    back();
    EXPECT_TRUE(shows("button_save")) << "the first Back leaves what he types";
    tap("panel/emoji");
    look("emojis");
    tap("emojis/emoji(Clone)");
    tapText("button_save");
    run(0.6);
    EXPECT_EQ(dialog<ModalPickEmoji>(), nullptr);
    look("too soon");
    EXPECT_TRUE(shows("23h"));
    EXPECT_EQ(stored("users")["name"], Value("<b>Rosalind"));
    tap("okay");

    tap("doors/language");
    run(0.5);
    auto chooseGerman = [&] {
        for (Label* label : Scene::current().findComponents<Label>())
            if (label->text() == "Deutsch") robot.tapAt(label->object().worldPosition());
    };
    server.refuseNext("LangSet");
    chooseGerman();
    dismiss("game_error");
    server.delayNextReply("LangSet", 1);
    chooseGerman();
    back();
    EXPECT_TRUE(dialog<ModalLanguageSelect>()) << "nobody begins a round that the answer would end";
    look("German lobby", 3);
    EXPECT_TRUE(shows("Erster Schnee")) << "also what the calendar has brought before";
    restart(day);
    EXPECT_TRUE(shows("Das Papiermeer"));
    openSettings();
    look("German settings");
    rename("Rosa");
    back();
    run(0.6);
    EXPECT_FALSE(dialog());
    EXPECT_EQ(textAt("leftSide/reader"), "Rosa");
}

TEST_F(SettingsJourney, APhoneAsksForNotificationsAndPaysOnce) {
    for (const char* profile : {"iphone-notch", "phone-android"}) {
        begin({.player = "dev", .profile = profile});
        look("lobby");
        openSettings();
        look("settings");
        int64_t before = storedAmount(27);
        tap("deviceNotifications");
        tapText("button_collect");
        EXPECT_EQ(storedAmount(27), before + 500);
        EXPECT_NE(send("IOSNotifBonus")["code"], Value(1));
    }
    look("a switch from now on");
    EXPECT_TRUE(isOn("notifications"));

    auto toldTheService = [] { return ScriptedOutside::current()->calls("messaging", "subscribe").back()["state"]; };
    tap("switches/notifications");
    tapText("button_yes");
    run(1);
    EXPECT_EQ(toldTheService(), Value("unsubscribed"));
    send("NotifOptStatus", {{"optStatus", 1}});  // under Privacy
    server.refuseNext("NotifToggle");
    tap("switches/notifications");
    run(1);
    EXPECT_EQ(toldTheService(), Value("unsubscribed"));
    tap("switches/notifications");
    run(1);
    EXPECT_EQ(toldTheService(), Value("optedIn"));
    EXPECT_EQ(stored("personal")["optout_notif"], Value(0)) << "the last word holds";

    auto wasLedToThePhone = [] { return ScriptedOutside::current()->calls("device", "openSettings").size(); };
    tap("switches/notifications");
    tapText("button_yes");
    run(1);
    ScriptedOutside::current()->setFact("push", "allowed", false);  // in the phone's settings
    EXPECT_EQ(wasLedToThePhone(), 0u);
    tap("switches/notifications");
    run(1);
    EXPECT_EQ(wasLedToThePhone(), 1u) << "only there he can allow them";
}

TEST_F(SettingsJourney, WhoAllowsNotificationsOnlyLaterGetsTheBonusAsWell) {
    begin({.player = "settled", .profile = "iphone-notch", .popUps = true, .dailyGift = false});
    ModalSettings::Make();
    run(1);
    ScriptedOutside::current()->answerNext("push", "askLeave", Map{{"allowed", false}});
    tap("deviceNotifications");
    run(1);
    ScriptedOutside::current()->setFact("push", "allowed", true);  // in the device's settings
    pass(minute);
    run(1);
    int64_t before = storedAmount(27);
    restart(minute);
    tapText("button_collect");
    EXPECT_EQ(storedAmount(27), before + 500);
}

TEST_F(SettingsJourney, AnAccountIsConnectedAndDisconnected) {
    using Facebook = PublishingEngine::AuthenticationFacebook;
    begin({.player = "settled", .profile = "phone-android"});
    StoredObjects::Name first = me();
    auto picture = [] {
        Object* shown = Scene::current().find("leftSide/avatar/window/picture");
        return shown ? shown->get<Image>()->sprite() : nullptr;
    };
    SpritePtr nobody = picture();
    openSettings();
    EXPECT_FALSE(shows("account_apple"));
    ScriptedOutside::current()->answerNext("social", "logIn", Value());
    tapText("account_facebook");
    run(2);
    EXPECT_TRUE(dialog<ModalSettings>() && !Facebook::Connected());
    EXPECT_FALSE(AdPlayerOnAppOpen::held());

    cutConnection();
    connectAccount();
    run(1);
    EXPECT_TRUE(Helpers::findByPath("checking")) << "he sees that it is on its way";
    restoreConnection();
    waitFor([&] { return !dialog<ModalSettings>(); });
    EXPECT_TRUE(waitFor([&] { return picture() && picture() != nobody; })) << "his own picture comes along";
    openSettings();
    look("connected");
    EXPECT_TRUE(Facebook::Connected());
    EXPECT_FALSE(AdPlayerOnAppOpen::held());

    tapText("button_disconnect");
    tapText("button_yes");
    waitFor([&] { return !Scene::current().findComponent<ModalSettings>(); });
    EXPECT_TRUE(waitFor([&] { return picture() == nobody; })) << "and goes with the account";
    openSettings();
    look("disconnected");
    EXPECT_FALSE(Facebook::Connected());
    EXPECT_EQ(me(), first);
}
