/*
 * Questions and requests to the device are checked under different device profiles and player
 * records. Requests such as opening an address or vibrating end in the ScriptedOutside log, and
 * asked() turns the new entries into text. Answers about screen, system and switches are compared
 * directly, after PlatformProfile::use or player() has set what they depend on.
 */
#include "common/platform/device.hpp"
#include "common/platform/navigation.hpp"
#include "common/platform/player_switches.hpp"
#include "common/platform/support.hpp"
#include "engine/files/desktop_folder.hpp"
#include "engine/files/files.hpp"
#include "engine/platform/profile.hpp"
#include "engine/services/scripted_outside.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "tests/framework/ui_test.hpp"

class Platform : public UiTest {
protected:
    // What was asked of the device's services since the last time.
    std::string asked() {
        // The log itself is not cleared; _seen moves along it, so a request is reported once. An
        // entry is the operation, its arguments as JSON and a space, as in "beginAnew{} ".
        const auto& calls = ScriptedOutside::current()->calls();
        std::string all;
        for (; _seen < calls.size(); ++_seen) all += calls[_seen].operation + Json::write(calls[_seen].arguments) + " ";
        return all;
    }

private:
    size_t _seen = 0;
};

TEST_F(Platform, OnlySafeAddressesAreOpened) {
    // Web, mail and market addresses go out. An empty one, a scheme with nothing after it, other
    // schemes, bare paths and addresses with a backquote, a quotation mark or a line break cause
    // no request.
    const struct {
        const char* address;
        bool opens;
    } cases[] = {{"https://marigale.example/faq?a=1&b=%20", true},
                 {"mailto:help@marigale.example", true},
                 {"market://details?id=x", true},
                 {"", false},
                 {"https://", false},
                 {"file:///etc/passwd", false},
                 {"javascript:alert(1)", false},
                 {"/usr/bin/true", false},
                 {"--help", false},
                 {"https://x/`reboot`", false},
                 {"https://x/\" & calc", false},
                 {"https://x/\nb", false}};
    for (auto& [address, opens] : cases) {
        // asked() below also uses up this round's entry, so the next address starts with nothing
        // pending.
        Helpers::OpenUrl(address);
        EXPECT_EQ(!asked().empty(), opens) << address;
    }
}

TEST_F(Platform, EachStoreHasItsPage) {
    Files::useResources(std::make_unique<DesktopFolder>("content"));
    // The desktop shares the page of the Android phone, while the Amazon phone has a scheme of its
    // own.
    for (auto [device, page] : {std::pair{"iphone-notch", "https://apps.apple.com/app/id0000000000"},
                                {"phone-android", "market://details?id=example.marigale.bingo"},
                                {"desktop", "market://details?id=example.marigale.bingo"},
                                {"phone-amazon", "amzn://apps/android?p=example.marigale.bingo"}}) {
        // An unknown device must end the test here, or the page would be checked against the
        // profile of the round before.
        ASSERT_TRUE(PlatformProfile::use(device));
        Helpers::OpenAppStore();
        EXPECT_EQ(asked(), "openAddress{\"address\":\"" + std::string(page) + "\"} ");
    }
    // The web has no store page, so the same call asks for a new beginning instead.
    PlatformProfile::use("web");
    Helpers::OpenAppStore();
    EXPECT_EQ(asked(), "beginAnew{} ");
}

TEST_F(Platform, QuestionsAboutTheDevice) {
    Files::useResources(std::make_unique<DesktopFolder>("content"));
    // Size and push prompt are independent: only the tablet is big, yet both phones with newer
    // systems ask as well. The desktop has no system version and gives an empty string.
    const struct {
        const char* device;
        bool big, asksForPush;
        const char* system;
    } cases[] = {{"phone-android", false, true, "14"},
                 {"phone-small", false, false, "8.1"},
                 {"iphone-notch", false, true, "17.4"},
                 {"tablet", true, true, "17.4"},
                 {"desktop", false, false, ""}};
    for (auto& one : cases) {
        ASSERT_TRUE(PlatformProfile::use(one.device));
        EXPECT_EQ(Helpers::IsBigScreen(), one.big) << one.device;
        EXPECT_EQ(Helpers::PlatformSupportsPushPrompt(), one.asksForPush) << one.device;
        EXPECT_EQ(Helpers::DeviceOperationSystem(), one.system) << one.device;
    }
    Helpers::Vibrate("light");
    EXPECT_EQ(asked(), "play{\"kind\":\"light\"} ");
    // The first vibration was already taken from the log, so the empty answer below is about the
    // second alone.
    Helpers::setVibrateEnabled(false);
    Helpers::Vibrate("light");
    EXPECT_EQ(asked(), "");
}

TEST_F(Platform, SwitchesOfThePlayer) {
    // Without a player's record the helpers fall back to a perfect connection and no developer
    // mode.
    EXPECT_EQ(Helpers::ConnectionReliability(), Config::Reliability::Perfect);
    EXPECT_FALSE(Helpers::DevMode());
    table("settings", R"({"1": {"name": "tos_version", "value": 2}})");
    // The connection stays "Spotty" in both rounds, but it counts only with dev set. The accepted
    // terms are 1 + dev, so 1 falls short of version 2 in the first round and 2 reaches it in the
    // second.
    for (int dev : {0, 1}) {
        player({{"dev", dev},
                {"connection_speed", "Spotty"},
                {"environment", "dev"},
                {"tos_accepted", 1 + dev},
                {"targeted_ads_opted_out", dev}});
        EXPECT_EQ(Helpers::ConnectionReliability(), dev ? Config::Reliability::Spotty : Config::Reliability::Perfect);
        EXPECT_EQ(Helpers::DevMode(), dev == 1);
        EXPECT_EQ(Helpers::AcceptedTerms(), dev == 1);
        EXPECT_EQ(Helpers::AdvertisingDisabled(), dev == 1);
    }
    // The pairs lie on both sides of the limits: offsets of -1 and 2 hours ask, -2 and 3 do not.
    for (auto [hours, asks] : {std::pair{-2, false}, {-1, true}, {2, true}, {3, false}}) {
        Clock::current().setUtcOffset(hours * 3600);
        EXPECT_EQ(Helpers::RequiresPrompt(), asks) << hours;
    }
}

TEST_F(Platform, EverybodyHasAPicture) {
    std::string server = "https://game.marigale.example/clients/art/";
    // No player at all gets a different picture from a player who has none.
    EXPECT_EQ(Helpers::imageURL(nullptr), server + "gameAvatar.png");
    // "0" and a blank count as no picture, while a full address is passed on unchanged.
    for (auto [image, shown] : {std::pair<std::string, std::string>{"0", server + "avatar.png"},
                                {" ", server + "avatar.png"},
                                {"https://a.example/b.png", "https://a.example/b.png"}}) {
        player({{"image", image}});
        EXPECT_EQ(Helpers::imageURL(Game::Me()), shown);
    }
}
