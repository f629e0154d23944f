#include "data/live/authority_server.hpp"
#include "data/user/user.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/input/reach.hpp"
#include "engine/ui/button.hpp"
#include "features/collections/looks/customizations.hpp"
#include "features/collections/looks/look_items.hpp"
#include "features/collections/looks/modal_customization_info.hpp"
#include "features/collections/looks/modal_unlocked_collections.hpp"
#include "features/social/profile/modal_profile_v2.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/root/game.hpp"
#include "framework/screens/context.hpp"
#include "lobby/observers/main_observers.hpp"
#include "room/balls/bingo_ball.hpp"
#include "room/daub/shared_daub.hpp"
#include "tests/journeys/support/round_journey.hpp"

namespace {
class ProfileJourney : public RoundJourney {
protected:
    bool tapLook(int32_t id) {
        run(0.5);
        for (auto* tile : Scene::current().findComponents<ChickletTokenCustomization>()) {
            if (!tile->type() || tile->type()->id() != id) continue;
            robot.tapAt(tile->object().worldRect().centre());
            return waitFor([&] { return dialog<ModalCustomizationInfo>(); });
        }
        return false;
    }
    bool wears(int slot, int look) {
        return waitFor([&] { return stored("customization_slots", std::to_string(slot))["equipped"] == Value(look); });
    }
};
}  // namespace

TEST_F(ProfileJourney, ANewLookIsAnnouncedPutOnAndSeenInTheRound) {
    begin("settled");
    server.setRow(me(), "customizations", "6", {{"type", 6}, {"unlocked", 1}});
    waitFor([&] { return dialog<ModalUnlockedCollections>(); }, 90);
    look("announced", 3);
    server.refuseNext("CustomizationEquip");
    tapText("button_use");
    dismiss("game_error");
    EXPECT_TRUE(wears(1, 1));
    tapText("button_use");
    EXPECT_TRUE(wears(1, 6));
    look("in use");

    tapText("feature_collection");
    look("daubers");
    tap("balls");
    cutConnection();
    EXPECT_TRUE(tapLook(202));
    look("lantern glass");
    tapText("button_use");
    run(2);
    EXPECT_FALSE(Scene::current().find("wear")->get<Button>()->interactable()) << "it is on its way";
    restoreConnection();
    EXPECT_TRUE(wears(3, 202));
    look("worn");
    EXPECT_FALSE(shows("button_use"));
    back();
    run(1);
    back();
    EXPECT_TRUE(waitFor([&] { return !dialog<ModalUnlockedCollections>() && !dialog<ModalProfileV2>(); }));

    restart(hour);
    Context::Get<MainObservers>()->pause();
    playStory({.story = 1, .cards = 2});
    playBalls(6);
    look("round");
    EXPECT_EQ(BingoBall::equippedTemplate(), "balls/lantern-glass");
    auto daubs = Scene::current().findComponents<SharedDaub>();
    ASSERT_FALSE(daubs.empty());
    for (SharedDaub* daub : daubs) EXPECT_EQ(daub->id(), 6);
}

TEST_F(ProfileJourney, ARowOfTheBoardLeadsToItsPlayer) {
    pass(9 * hour);
    begin("settled");
    tap("dailyContest");
    waitFor([&] { return shows("#"); });
    server.delayNextReply("DailyTournamentMyRank", 4);
    tap("rows/chickletRoomLeaderboard(Clone)");
    ASSERT_TRUE(waitFor([&] { return dialog<ModalProfileV2>(); }));
    run(2);
    EXPECT_TRUE(Scene::current().find("seal/comes"));
    robot.tap("seal", 0);
    run(1);
    ASSERT_FALSE(dialog<ModalMessage>()) << "nobody knows yet whether he has one";
    run(2);
    look("a regular", 1.5);
    User& regular = *dialog<ModalProfileV2>()->who();
    EXPECT_TRUE(shows("regular_profile"));
    EXPECT_FALSE(Scene::current().find("collectionTab"));
    EXPECT_EQ(Customizations::getCustomization(1, &regular)->id(),
              server.row({"user", regular.id().string()}, "customization_slots", "1")["equipped"].integer());

    tapText("profile_records");
    look("compared");
    back();
    run(0.5);
    tapText("term_trophies");
    look("trophies");
    tap("trophies/trophy(Clone)");
    look("a trophy");
    back();
    run(0.5);
    back();
    run(0.5);

    server.loseNextReply("FriendsListAsk");
    tap("befriend");
    look("sure");
    tapText("button_yes");
    EXPECT_TRUE(waitFor([&] { return shows("friend_request_sent"); }));
    look("asked");
    back();
    run(0.5);
    look("without that button");

    tap("block");
    look("block or report");
    tapText("button_block");
    look("by his name");
    server.refuseNext("FriendsListBlock2");
    tapText("button_yes");
    EXPECT_TRUE(waitFor([&] { return shows("game_error"); }));
    back();
    tap("block");
    tapText("button_block");
    tapText("button_yes");
    EXPECT_TRUE(waitFor([&] { return shows("block_done"); }));
    back();
    EXPECT_TRUE(waitFor([&] { return !dialog<ModalProfileV2>(); }));
    EXPECT_EQ(stored("blocked", regular.id())["state"], Value("Blocked"));
}

TEST_F(ProfileJourney, WhateverHappensTheProfileLetsGo) {
    begin("settled");
    cutConnection();
    ModalProfileV2::MakeOther(*TabulonAuthorityServer::Singleton().get<User>("900031"));
    look("waiting");
    waitFor([&] { return shows("button_try_again"); }, 60);
    restoreConnection();
    tap("dauber");
    look("how to get it", 1);
    back();
    run(0.5);
    back();
    run(0.5);

    tap("leftSide/profile");
    tap("balls");
    tap("locked");
    tap("daubers");
    run(0.5);
    EXPECT_TRUE(shows("1/2"));
    robot.dragFrom(Scene::current().find("looks")->worldRect().centre(), {-600, 0}, 0.2);
    run(0.5);
    EXPECT_TRUE(shows("2/2"));
    tap("next");
    EXPECT_TRUE(shows("1/2"));
    tap("owned");
    tap("locked");
    look("nothing chosen");
    EXPECT_TRUE(shows("profile_no_looks"));
    Game::loadContext(Game::CurrentContext());
    run(3);
    EXPECT_EQ(dialog(), nullptr);

    tap("leftSide/profile");
    server.refuseNext("SetName");
    rename("Mabel");
    tap("okay");
    look("once more");
    tapText("button_save");
    EXPECT_TRUE(waitFor([&] { return stored("users")["name"] == Value("Mabel"); }));
    look("Mabel");
    pass(hour);
    rename("Walter");
    EXPECT_TRUE(waitFor([&] { return dialog<ModalMessage>(); }));
    look("too soon");
    back();
    run(1);
    back();

    run(1);
    ModalProfileV2::MakeOther(*TabulonAuthorityServer::Singleton().get<User>("77777"));
    EXPECT_TRUE(waitFor([&] { return shows("profile_missing"); }));
    look("nobody");
    back();
    EXPECT_TRUE(waitFor([&] { return MonoModal::OpenModals().empty(); }));

    ModalProfileV2::Make(99, -3);  // as a link may ask
    look("the first page");
    EXPECT_TRUE(shows("profile_records"));
}

TEST_F(ProfileJourney, OthersSeeWhatSheWears) {
    begin("settled");
    std::string annsId = me().id;
    tap("leftSide/profile");
    tapText("feature_collection");
    tap("frames");
    EXPECT_TRUE(tapLook(103));
    tapText("button_use");
    EXPECT_TRUE(wears(2, 103));
    back();
    run(0.5);
    tap("locked");
    EXPECT_TRUE(tapLook(102));
    look("not hers");
    EXPECT_FALSE(shows("button_use"));

    begin("settled");
    User& ann = *TabulonAuthorityServer::Singleton().get<User>(annsId);
    ModalProfileV2::MakeOther(ann);
    look("Ann", 1.5);
    EXPECT_EQ(ann.getActiveFrame()->id(), 103);
    auto pictureAnswers = [] { return Reach::answers(*Reach::objectsAt("picture/window").front()); };
    EXPECT_FALSE(pictureAnswers()) << "nobody opens the same profile over itself";
    EXPECT_EQ(Scene::current().find("picture/window")->getAbove<CanvasGroup>()->grey(), 0)
        << "but her face is not grey";

    begin({.player = "settled", .profile = "iphone-notch"});
    ModalProfileV2::Make({});
    look("on a phone", 1.5);
    EXPECT_TRUE(pictureAnswers()) << "it takes a photo";
}

TEST_F(ProfileJourney, ANameIsChosenOnceADay) {
    begin("settled");
    Value given = stored("users")["name"];
    auto write = [&](const std::string& name) {
        robot.press(Key::SelectAll);
        robot.type(name);
        run(0.3);
    };
    tap("leftSide/profile");
    tap("rename");
    look("who are you", 1.5);
    write("M");
    EXPECT_TRUE(shows("set_name_short"));
    look("too short");
    write("dickhead");
    EXPECT_TRUE(shows("set_name_rude"));
    write("Mabel of the Twelve Shelves");
    look("as much as fits");
    write("Mabel");
    server.refuseNext("SetName");
    server.delayNextReply("SetName", 3);
    tapText("button_save");
    back();  // out of the field
    back();
    EXPECT_TRUE(waitFor([&] { return dialog<ModalMessage>(); })) << "also for who has left";
    back();
    run(0.5);
    EXPECT_EQ(stored("users")["name"], given);
    tap("rename");
    run(1.5);
    write("Mabel");
    server.loseNextReply("SetName");
    tapText("button_save");
    EXPECT_TRUE(waitFor([&] { return dialog<ModalProfileV2>(); }, 20));
    EXPECT_EQ(stored("users")["name"], Value("Mabel"));

    auto name = [&](const char* wanted, int method) {
        return send("SetName", {{"name", wanted}, {"method", method}})["code"];
    };
    EXPECT_EQ(name("Mabel M.", 2), Value(1)) << "he corrects what he has just typed";
    pass(hour);
    EXPECT_EQ(name("Walter", 2), Value(-7));
    EXPECT_EQ(name("Walter", 1), Value(0)) << "no account renames who has chosen";
    pass(day);
    EXPECT_EQ(name("W", 2), Value(-2));
    EXPECT_EQ(name("Walter, Keeper of Keys", 2), Value(-3));
    EXPECT_EQ(name("dickhead", 2), Value(-6));
    EXPECT_EQ(name("Walter", 2), Value(1));
}
