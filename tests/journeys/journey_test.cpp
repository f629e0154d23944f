#include "tests/journeys/support/journey.hpp"

#include "base/time/clock.hpp"
#include "common/localization/string_localized.hpp"
#include "common/platform/navigation.hpp"
#include "common/settings/config.hpp"
#include "common/settings/settings.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "display/counters/shared_inventory.hpp"
#include "engine/draw/sprite.hpp"
#include "engine/files/settings.hpp"
#include "engine/sound/sound.hpp"
#include "engine/template/template.hpp"
#include "engine/ui/button.hpp"
#include "framework/root/game.hpp"
#include "framework/screens/context.hpp"
#include "net/commands/account/session.hpp"
#include "net/commands/connection.hpp"
#include "net/pipeline/server_time.hpp"
#include "net/realtime/socket_manager.hpp"
#include "server/commands/command.hpp"

// The means of all other journeys: one that could not fail would prove nothing.
using MeansJourney = Journey;
using testing::ElementsAre;
using testing::HasSubstr;

TEST_F(MeansJourney, ALookFindsWhatAPlayerWouldMind) {
    const std::pair<const char*, const char*> cases[] = {
        {R"({"size": [400, 80], "Label": {"_text": "button_nowhere"}})", "is a bare key"},
        {R"({"size": [400, 80], "Label": {"_text": "Level {0}"}})", "has an unfilled place"},
        {R"({"size": [90, 80], "Label": {"_text": "Far too wide", "_wrap": false}})", "overflows"},
        {R"({"size": [90, 40], "Label": {"_text": "Far too high"}})", "overflows"},
        {R"({"size": [150, 300], "Label": {"_text": "Unbreakable"}})", "a word is broken"},
        {R"({"size": [400, 80], "scale": 0.4, "Label": {"_text": "Tiny"}})", "too small to read"},
        {R"({"size": [400, 80], "anchor": "right", "at": [180, 0], "Label": {"_text": "Half is there"}})", "runs off"},
        {R"({"size": [400, 0], "Image": {}, "Button": {}})", "has no area"},
        {R"({"size": [400, 80], "Button": {}})", "has no area"},
        {R"({"size": [400, 80], "anchor": "right", "at": [200, 0], "Image": {}, "Button": {}})", "off the screen"},
    };
    begin();
    look("nothing wrong");
    for (auto [json, fault] : cases) {
        Object& shown = Template::read("case", json)->copy(&Game::Context()->object());
        EXPECT_THAT(faults(), ElementsAre(HasSubstr(fault))) << json;
        shown.destroyNow();
    }
}

TEST_F(MeansJourney, ALookFindsACounterThatIsBehind) {
    begin({.rows = R"({"currencies": {"27": {"amount": 70}}})"});
    look("the same");
    server.setRow(me(), "currencies", "27", {{"amount", 75}});
    EXPECT_THAT(faults(), ElementsAre(HasSubstr("shows 70, the server has 75")));
    send("EmptyRequest");
    look("caught up");
}

TEST_F(MeansJourney, WhatIsMissingIsAnError) {
    const std::pair<Action, const char*> cases[] = {
        {[] { Template::find("modal/nowhere"); }, "modal/nowhere"},
        {[] { Sprite::find("ui/nowhere"); }, "ui/nowhere"},
        {[] { Sound::current().clip("effects/nowhere"); }, "effects/nowhere"},
        {[] { StringLocalized("text_nowhere").value(); }, "no text text_nowhere"},
        {[] { TypeSelect::Select("nowhere"); }, "no table nowhere"},
        {[] { Helpers::settingInt(999'999); }, "no setting 999999"},
        {[this] { EXPECT_EQ(send("Nowhere")["code"], Value(0)); }, "server: unknown command Nowhere"},
    };
    begin();
    for (auto& [ask, words] : cases) {
        ask();
        expectError(words);
    }
}

TEST_F(MeansJourney, NoNameIsTakenTwice) {
    for (const ClassInfo* kind : ClassInfo::all()) EXPECT_EQ(ClassInfo::find(kind->name()), kind) << kind->name();
    std::vector<std::string> commands = Command::names();
    auto twice = std::ranges::adjacent_find(commands);
    EXPECT_TRUE(twice == commands.end()) << *twice;
}

TEST_F(MeansJourney, OneCommandOfABatchIsRefusedAndNotCarriedOut) {
    begin({.language = "en"});
    Config::setBatchServerRequests(true);
    run(1);
    server.refuseNext("LangSet", -7);
    std::vector<int> codes;
    for (const char* code : {"fr", "xx"})
        ServerBase::LangSet(code, [&](const ServerRequest& reply) { codes.push_back(reply.code()); });
    run(1);
    EXPECT_THAT(codes, ElementsAre(-7, 0));
    EXPECT_EQ(stored("users")["lang"].text(), "en");

    server.refuseNext("SetName");
    EXPECT_EQ(send("SetName", {{"name", "Ann"}})["code"], Value(0));
    EXPECT_NE(stored("users")["name"].text(), "Ann");
}

TEST_F(MeansJourney, AReplyIsLateAndTheSocketComesBack) {
    begin();
    waitFor([] { return !SocketManager::ChatRooms().empty(); });
    double before = now();
    server.delayNextReply("EmptyRequest", 5);
    send("EmptyRequest");
    EXPECT_NEAR(now() - before, 5, 0.5);

    cutConnection();
    waitFor([] { return SocketManager::ChatRooms().empty(); });
    restoreConnection();
    waitFor([] { return !SocketManager::ChatRooms().empty(); }, minute);
}

TEST_F(MeansJourney, TwoFingersTapAtOnce) {
    begin();
    std::vector<int64_t> frames;
    std::vector<Vec2> places;
    for (float x : {-300.f, 300.f}) {
        Object& made = Template::read("button", R"({"Image": {}, "Button": {}})")
                           ->copy(CanvasManager::GetLayer(CanvasManager::Layer::TopMost));
        made.setAnchoredPosition({x, 0});
        made.get<Button>()->onTap.add([&] { frames.push_back(Clock::current().frameNumber()); });
        places.push_back(made.worldPosition());
    }
    robot.tapTogether(places[0], places[1]);
    ASSERT_EQ(frames.size(), 2u);
    EXPECT_EQ(frames[0], frames[1]);
}

TEST_F(MeansJourney, TwoPlayersShareOneServerAndOneTime) {
    JourneyDevice& ann = begin("rich");
    StoredObjects::Name annsName = me();
    send("SetName", {{"name", "Ann"}});
    Settings::current().set("kept", 1);
    run(1);

    begin({.player = "broke", .clockError = hour});
    EXPECT_NE(me(), annsName);
    EXPECT_FALSE(Settings::current().has("kept"));
    EXPECT_GT(server.row(annsName, "currencies", "27")["amount"].integer(), 1'000'000);
    pass(3 * day);
    EXPECT_NEAR(static_cast<double>(send("EmptyRequest")["time"].integer()), firstMoment + 3 * day, minute);

    playOn(ann);
    EXPECT_NEAR(ServerTime::Now(), firstMoment + 3 * day, minute);
    restart();
    EXPECT_EQ(Game::Me()->name(), "Ann");
    EXPECT_TRUE(Settings::current().has("kept"));
}

TEST_F(MeansJourney, EveryPreparedPlayerReachesTheFirstScreen) {
    for (std::string player : {"new", "settled", "rich", "broke", "dev"}) {
        begin(player);
        look(player);
        EXPECT_EQ(Game::Me()->isDev(), player == "dev") << player;
        EXPECT_EQ(Game::Me()->getInt("level") > 1, player != "new") << player;
    }
}

TEST_F(MeansJourney, ALostReplyComesAgainThoughACommandWasToBeRefused) {
    begin("settled");
    server.loseNextReply("MiniGameStart");
    server.refuseNext("MiniGameStart");
    Value reply = send("MiniGameStart");
    EXPECT_EQ(reply["code"], Value(1));
    EXPECT_FALSE(reply["game_type"].none());
    EXPECT_EQ(send("MiniGameStart")["code"], Value(0)) << "the next one";
}
