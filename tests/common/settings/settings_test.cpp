/*
 * Reads rows of a settings table by id or by name and converts each value to the type the caller
 * wants, first with no table and then with eleven rows. The later tests derive server addresses
 * and the platform from player data, a stored file and the shop. Each test puts its data in place
 * before it asks.
 */
#include "common/settings/settings.hpp"

#include "common/settings/config.hpp"
#include "engine/files/files.hpp"
#include "engine/platform/profile.hpp"
#include "tests/common/common_test.hpp"

using namespace Helpers;
using testing::ElementsAre;
using Settings = CommonTest;

TEST_F(Settings, ReadAsTheirDefaultsBeforeTheTablesAreThere) {
    EXPECT_EQ(settingString(1), "");
    EXPECT_EQ(settingInt("size", 7), 7);
    EXPECT_EQ(settingFloat("delay", 0.025f), 0.025f);
    EXPECT_TRUE(settingBool(1, true));
    // By id, a list without a table is null; by name it is an empty list that can be dereferenced.
    EXPECT_FALSE(settingList(1));
    EXPECT_TRUE(settingList("list")->empty());
    EXPECT_TRUE(settingDictionary("map")->empty());
    EXPECT_TRUE(settingListInt(1).empty());
    EXPECT_FALSE(SettingExists("size"));
}

TEST_F(Settings, AreReadAsWhatTheCallerWants) {
    table("settings", R"json({
        "1": {"name": "size", "value": "12"}, "2": {"name": "size", "value": 13},
        "3": {"name": "half", "value": "2.5"}, "4": {"name": "word", "value": "none"},
        "5": {"name": "list", "value": "[1.6, \"3\"]"}, "6": {"name": "map", "value": "{}"},
        "7": {"name": "place", "value": "(1.5,2)"}, "8": {"name": "red", "value": "#FF0000"},
        "9": {"name": "logo", "value": "logos_{0},{1}/logo"}, "10": {"name": "minus", "value": -3},
        "11": {"name": "empty", "value": ""}})json");
    EXPECT_EQ(settingInt(2), 13);
    // Two rows are named size. The name leads to the first, 12, while 13 can still be reached by
    // its id.
    EXPECT_EQ(settingInt("size", 0), 12);
    EXPECT_EQ(settingInt("missing", 7), 7);
    EXPECT_EQ(settingInt(99), 0);
    EXPECT_EQ(settingFloat(3), 2.5f);
    EXPECT_TRUE(settingBool("size", false));
    EXPECT_FALSE(settingBool("word", true));
    // A value of -3 counts as false, and a row that is there beats the default of true.
    EXPECT_FALSE(settingBool(10, true));
    EXPECT_THAT(settingListInt("list"), ElementsAre(2, 3));
    EXPECT_THAT(settingListString("list"), ElementsAre("1.6", "3"));
    EXPECT_TRUE(settingListInt("word").empty());
    EXPECT_FALSE(settingList("map"));
    EXPECT_TRUE(settingList("missing")->empty());
    EXPECT_TRUE(settingList("empty")->empty());
    EXPECT_TRUE(settingDictionary("map"));
    // Once the table is there, a missing dictionary is null; without the table it was an empty
    // one.
    EXPECT_FALSE(settingDictionary("missing"));
    EXPECT_EQ(settingVector2("place"), (Vec2{1.5f, 2}));
    EXPECT_THAT(settingVector3(7), ElementsAre(1.5f, 2, 0));
    EXPECT_EQ(settingColor(8), Colour::hex(0xff0000));
    EXPECT_EQ(settingColor(4), Colour::white);
    // {0} takes the second argument in lower case, {1} takes it unchanged.
    EXPECT_EQ(getBundlePath(9, "HW"), R"(["logos_hw","HW/logo"])");
    EXPECT_EQ(getBundlePath(4, "HW"), "");
    EXPECT_EQ(NamingService("half", "settings"), "2.5");
    EXPECT_TRUE(NamingService(3).none());
}

TEST_F(Settings, TheServerIsTheOneOfTheEnvironment) {
    EXPECT_EQ(Config::ApiEndpoint(), "https://game.marigale.example/index.php");
    player({{"environment", "dev"}});
    EXPECT_EQ(Config::AuthEndpoint(), "https://dev-game.marigale.example/authPE.php");
    player({{"environment", "evil.example/"}});
    EXPECT_EQ(UrlPrefix(), "");
    EXPECT_NE(logged, "");

    World other;
    World::Enter there(other);
    Files::persistent().write("userConfig.json", R"({"forceServer": "live"})");
    player({{"environment", "dev"}});
    // The server forced by the file wins over the player's dev environment, and useServer below
    // wins over both.
    EXPECT_EQ(UrlPrefix(), "");
    Config::useServer("http://127.0.0.1:8075/");
    EXPECT_EQ(Config::ApiEndpoint(), "http://127.0.0.1:8075/index.php");
}

TEST_F(Settings, ThePlatformFollowsFromTheStore) {
    EXPECT_EQ(Config::HardwarePlatform(), HardwarePlatform::Editor);
    PlatformProfile::current().shop = PlatformProfile::Shop::Amazon;
    EXPECT_EQ(Config::DistributionPlatform(), DistributionPlatform::AmazonApps);
    EXPECT_EQ(nameOf(Config::HardwarePlatform()), "Android");
}
