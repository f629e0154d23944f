#include "net/commands/social/friends.hpp"
#include "common/platform/navigation.hpp"
#include "common/rules/reply_codes.hpp"
#include "data/user/user.hpp"
#include "engine/files/files.hpp"
#include "engine/services/scripted_outside.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/social/avatar/photo_importer.hpp"
#include "features/social/friends/friend_manager.hpp"
#include "features/social/friends/friends_list.hpp"
#include "features/social/giving/modal_collection_quick_send.hpp"
#include "features/social/people/chicklet_user_search.hpp"
#include "features/social/profile/modal_profile_v2.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/root/game.hpp"
#include "services/accounts/authentications.hpp"
#include "services/ads/ad_player_on_app_open.hpp"
#include "services/alerts/alert_manager.hpp"
#include "services/practice/practice_gift.hpp"
#include "tests/journeys/support/journey.hpp"

namespace {
class FriendsJourney : public Journey {
protected:
    static constexpr int64_t settled = ReplyCode::settled;
    static Text stateOf(const std::string& id) {
        auto found = FriendManager::Friends().find(id);
        return found == FriendManager::Friends().end() ? "none" : found->second.state;
    }
    Text relation(const char* id) {
        Value state = stored("friends", id)["state"];
        return state.none() ? "none" : Convert::text(state);
    }
    void find(const std::string& name) {
        tap("StateFriends/search");
        robot.press(Key::SelectAll);
        name.empty() ? robot.press(Key::Delete) : robot.type(name);
        run(0.3);
    }
    int64_t ask(const char* command, const std::string& id, int accept = 0) {
        return send(command, {{"userId", id}, {"acceptValue", accept}})["code"].integer();
    }
};
}  // namespace

TEST_F(FriendsJourney, TwoPlayersAskAcceptAndBlock) {
    auto& ann = begin();
    std::string annsId = me().id;
    auto& bob = begin();
    std::string bobsId = me().id;
    EXPECT_EQ(ask("FriendsListReply", annsId, 1), settled) << "nobody has asked him";
    EXPECT_EQ(ask("FriendsListAsk", bobsId), 0);
    server.loseNextReply("FriendsListAsk");
    EXPECT_EQ(ask("FriendsListAsk", annsId), 1);
    EXPECT_EQ(stateOf(annsId), "Pending");
    EXPECT_EQ(ask("FriendsListReply", annsId, 1), settled) << "his own request";

    playOn(ann);
    send("EmptyRequest", {});
    run(1);
    ASSERT_EQ(stateOf(bobsId), "Asked");
    EXPECT_EQ(FriendManager::Friends().at(bobsId).name, server.row({"user", bobsId}, "users")["name"].text());
    EXPECT_EQ(ask("FriendsListReply", bobsId, 1), 1);
    restart(minute);
    EXPECT_EQ(stateOf(bobsId), "Friend");

    EXPECT_EQ(ask("FriendsListBlock2", bobsId), 1);
    EXPECT_FALSE(FriendManager::CheckFriend(bobsId));
    EXPECT_EQ(FriendManager::Blocked().size(), 1u);
    playOn(bob);
    EXPECT_EQ(ask("FriendsListAsk", annsId), settled);
    EXPECT_EQ(ask("FriendsListUnblock2", annsId), settled) << "the block is hers";
    EXPECT_TRUE(FriendManager::Blocked().empty() && FriendManager::Friends().empty());

    EXPECT_EQ(ask("FriendsListBlock2", annsId), 1);
    EXPECT_EQ(FriendManager::Blocked().size(), 1u);
    EXPECT_EQ(ask("FriendsListUnblock2", annsId), 1);
    EXPECT_TRUE(FriendManager::Blocked().empty()) << "though hers remains";
}

TEST_F(FriendsJourney, WhoseAccountHasGoneIsNobodysFriend) {
    auto& ann = begin();
    std::string annsId = me().id;
    begin();
    EXPECT_EQ(ask("FriendsListAsk", annsId), 1);
    std::string bobsId = me().id;
    EXPECT_EQ(send("DeleteAccount", {})["code"], Value(1));

    playOn(ann);
    restart(minute);
    run(1);
    EXPECT_EQ(stateOf(bobsId), "none");
    EXPECT_TRUE(server.rows(me(), "friends").empty());
}

TEST_F(FriendsJourney, ClubMatesComeAndGoWithTheirNames) {
    begin();
    StoredObjects::Name club{"alliance", "7"};
    server.setRow(club, "alliances", "", {{"name", "Night Owls"}, {"join_rules", 2}});
    for (const std::string& id : std::vector<std::string>{me().id, "900011", "900012"})
        server.setRow(club, "members", id, {{"userid", id}, {"rank", 1}});
    server.setRow(me(), "users", "", {{"alliance", 7}});
    send("EmptyRequest", {});
    server.forgetCommands();
    send("AlliancesSync", {});
    run(1);
    ASSERT_EQ(FriendManager::GetFriends().size(), 2u);
    EXPECT_FALSE(FriendManager::AllianceFriends().at("900012").name.empty());
    EXPECT_LE(server.commands("FriendsListSync").size(), 1u);

    server.setRow(me(), "users", "", {{"alliance", 0}});
    send("EmptyRequest", {});
    EXPECT_TRUE(FriendManager::AllianceFriends().empty());
}

TEST_F(FriendsJourney, RegularsAskOnceAndAcceptAfterAMinute) {
    begin();
    run(1);
    server.forgetCommands();
    server.setRow(me(), "users", "", {{"level", 2}});
    send("EmptyRequest", {});
    run(1);
    ASSERT_EQ(FriendManager::Friends().size(), 3u);
    EXPECT_EQ(server.commands("FriendsListSync").size(), 2u) << "for all three names, and because somebody asks";
    EXPECT_EQ(ask("FriendsListReply", FriendManager::Friends().begin()->first, 2), 1);
    EXPECT_EQ(ask("FriendsListAsk", "900120"), 1);
    send("EmptyRequest", {});
    EXPECT_EQ(stateOf("900120"), "Pending");
    restart(2 * minute);
    EXPECT_EQ(stateOf("900120"), "Friend");

    run(1);
    server.forgetCommands();
    FriendsList::InvalidCache();  // what the game itself has asked for as it began
    std::vector<size_t> answers;
    for (int i = 0; i < 3; ++i) {
        FriendsList::Get([&](const FriendsList::Relations& all) { answers.push_back(all.size()); });
        if (i > 0) run(1);
    }
    EXPECT_EQ(answers, (std::vector<size_t>{3, 3, 3}));
    EXPECT_EQ(server.commands("FriendsListSync").size(), 1u);
}

TEST_F(FriendsJourney, TheProfileAnswersRemovesBlocksAndUnblocks) {
    begin("settled");
    for (const char* id : {"900056", "900071"})
        server.setRow(me(), "friends", id, {{"userid", id}, {"state", "Asked"}});
    send("EmptyRequest", {});
    look("he is asked");
    EXPECT_EQ(textAt("leftSide/asked/count"), "3");
    tap("leftSide/profile");
    tapText("feature_friends");
    look("three ask");

    server.refuseNext("FriendsListReply");
    tap("accept");
    EXPECT_TRUE(waitFor([&] { return shows("game_error"); }));
    back();
    run(0.5);
    server.loseNextReply("FriendsListReply");
    tap("accept");
    EXPECT_TRUE(waitFor([&] { return relation("900056") == "Friend"; }));
    tap("decline");
    EXPECT_TRUE(waitFor([&] { return relation("900071") == "none"; }));
    look("one has gone");
    server.refuseNext("FriendsListBlock2");
    for (const char* answer : {"game_error", "block_done"}) {
        tap("StateAsked/block");
        run(0.5);
        tapText("button_block");
        tapText("button_yes");
        EXPECT_TRUE(waitFor([&] { return shows(answer); }));
        back();
        run(1);
    }
    EXPECT_EQ(relation("900076"), "none");

    find("TILLY tuesday");
    look("found");
    tap("remove");
    look("sure");
    cutConnection();
    tapText("button_yes");
    EXPECT_TRUE(waitFor([&] { return shows("button_try_again"); }, 60));
    restoreConnection();
    tapText("button_try_again");
    EXPECT_TRUE(waitFor([&] { return relation("900056") == "none"; }, 30));
    EXPECT_TRUE(waitFor([&] { return shows("search_nothing_found"); }));
    look("nobody");

    tapText("profile_blocked");
    look("blocked");
    tap("unblock");
    EXPECT_TRUE(waitFor([&] { return shows("blocked_nobody"); }));
    look("nobody blocked");
    EXPECT_TRUE(server.rows(me(), "blocked").empty());

    tapText("feature_friends");
    find("");
    tap("befriend");
    run(1);
    tap("withdraw");
    run(1);
    look("as before");
    tap("person");
    EXPECT_TRUE(waitFor([&] { return dialog<ModalProfileV2>() && dialog<ModalProfileV2>()->who() != Game::Me(); }));
    run(1);
    User& who = *dialog<ModalProfileV2>()->who();
    EXPECT_TRUE(Scene::current().find("deeds/write"));
    EXPECT_EQ(send("FriendsListBlock2", {{"userId", who.id()}})["code"], Value(1));
    ModalProfileV2::MakeOther(who);
    run(1);
    look("somebody who is blocked");
    for (const char* button : {"befriend", "write", "give"})
        EXPECT_FALSE(Scene::current().find(std::string("deeds/") + button)) << button;
}

TEST_F(FriendsJourney, WhoHasLookedAtAFriendFindsTheListAsHeLeftIt) {
    begin("rich");
    tap("leftSide/profile");
    tapText("feature_friends");
    run(1);
    Rect list = Scene::current().find("StateFriends/view")->worldRect();
    robot.wheel(list.centre(), {0, -8});
    run(0.5);
    auto scrolled = [] { return Scene::current().find("view/friends")->anchoredPosition().y; };
    float before = scrolled();
    ASSERT_GT(before, 0);
    tap("person");
    EXPECT_TRUE(waitFor([&] { return shows("profile_records"); }));
    run(1);
    tap("panel/close");
    run(1);
    look("the list again");
    EXPECT_FLOAT_EQ(scrolled(), before);

    find("jam");
    auto leaveForTheList = [&](const char* from) {
        back();
        run(1);
        auto* profile = dialog<ModalProfileV2>();
        EXPECT_TRUE(profile && profile->mode() == ModalProfileV2::Mode::ExploreSelf) << from;
        EXPECT_EQ(textAt("StateFriends/search/window/text"), "jam") << from;
    };
    tap("words/club");
    run(1);
    tapText("Mothwing");
    run(1);
    back();
    run(1);
    leaveForTheList("a member of his club");
    tap("StateFriends/write");
    run(1);
    tap("panel/to");
    run(1);
    find("jam");
    tap("person");
    run(1);
    tap("deeds/write");
    run(1);
    back();
    run(1);
    leaveForTheList("a letter that has led to another one");
    tap("person");
    EXPECT_TRUE(waitFor([&] { return shows("profile_records"); }));
    tap("reader/StateOther/block");
    run(1);
    tapText("button_block");
    tapText("button_yes");
    EXPECT_TRUE(waitFor([&] { return shows("block_done"); }));
    leaveForTheList("somebody whom he has blocked");
    look("nobody of that name");
    back();
    run(1);
    EXPECT_FALSE(dialog());
}

TEST_F(FriendsJourney, WhoWasAskedFromHisProfileIsNotOfferedToBeAskedAgain) {
    begin("settled");
    tap("leftSide/profile");
    tapText("feature_friends");
    tap("makeFriends");
    run(1);
    tap("modalUserSearch/panel/query");
    robot.type("900031");
    tap("modalUserSearch/panel/search");
    run(1);
    auto* found = Scene::current().findComponent<ChickletUserSearch>();
    ASSERT_TRUE(found);
    found->tapUser();
    waitFor([&] { return shows("profile_records"); });
    run(1);
    tap("deeds/befriend");
    tapText("button_yes");
    waitFor([&] { return shows("friend_request_sent"); });
    back();
    run(1);
    back();
    run(1);
    look("asked");
    EXPECT_TRUE(Scene::current().find("StateRequested"));
    back();
    run(1);
    EXPECT_TRUE(dialog<ModalProfileV2>()) << "his list, from which he has searched";
}

TEST_F(FriendsJourney, AFriendIsChosenForSomethingElse) {
    begin("settled");
    run(1);
    Text chosen;
    ModalProfileV2::Make(
        {.mode = ModalProfileV2::Mode::Select, .selectCallback = [&](User& who) { chosen = who.id(); }});
    look("whom");
    EXPECT_FALSE(Scene::current().find("friendsTab/asked")) << "nobody is answered here";
    find("900076");
    tap("person");
    EXPECT_TRUE(waitFor([&] { return shows("profile_records"); }));
    run(1);
    server.forgetCommands();
    back();
    run(1);
    tap("choose");
    EXPECT_TRUE(waitFor([&] { return !dialog(); }));
    EXPECT_EQ(chosen, "900076");
    for (const char* aboutHim : {"ClubCollection", "DailyTournamentMyRank"})
        EXPECT_TRUE(server.commands(aboutHim).empty()) << "on a slow line what he sends would wait for that";
}

TEST_F(FriendsJourney, APhotoIsScaledAndUploadedAndEveryEndLetsGo) {
    begin("dev");
    tap("developer");
    tapText("Friends");
    look("friends");
    auto choose = [&](const std::string& bytes) {
        Files::cache().write("photo", bytes);
        ScriptedOutside::current()->answerNext("photos", "pick", "photo");
        tap("photo");
        run(1);
        EXPECT_FALSE(AdPlayerOnAppOpen::held());
    };
    for (const std::string& bytes : {std::string("no picture"), Picture(1, 500).png()}) {
        choose(bytes);
        dismiss("photo_unreadable");
    }
    EXPECT_TRUE(server.commands("AvatarUpload").empty());
    EXPECT_EQ(send("AvatarUpload", {{"avatar", "no picture"}})["code"], Value(0));

    choose(Picture(150, 100).png());
    EXPECT_EQ(Scene::current().find("meAvatar/window/picture")->get<Image>()->sprite()->size, (Vec2{300, 200}));
    EXPECT_EQ(PhotoImporter::scaledForAvatar(Picture(309, 400))->width, 199);

    ScriptedOutside::current()->answerNext("photos", "askPermission", "shouldAsk");
    ScriptedOutside::current()->answerNext("photos", "askPermission", "denied");
    tap("photo");
    look("no leave");
    EXPECT_TRUE(shows("custom_no_gallery"));
    EXPECT_FALSE(AdPlayerOnAppOpen::held());
}

namespace {
class PresentsJourney : public Journey {
protected:
    void openPresents() {
        tap("openMenu");
        run(1);
        tap("tiles/gifts");
        run(1);
    }
    void connect() {
        openSettings();
        connectAccount();
        waitFor([&] { return PublishingEngine::AuthenticationFacebook::Connected(); });
        waitFor([&] { return Scene::current().find("openMenu"); }, 30);
        run(2);
    }
    int64_t opened() { return stored("personal")["gifts_accepted"].integer(); }
    bool opened(int64_t presents) {
        return waitFor([&] { return opened() == presents; });
    }
    static int32_t counted(const char* alert) { return AlertManager::GetAlert(alert)->count(); }
};
}  // namespace

TEST_F(PresentsJourney, AGuestGivesSomethingToAFriend) {
    begin("settled");
    openPresents();
    look("whom");
    tap("StateSelectable/choose");
    EXPECT_TRUE(waitFor([&] { return dialog<ModalCollectionQuickSend>(); }));
    look("what", 1);
}

TEST_F(PresentsJourney, AFewADayAreOpenedAndFriendsAreAskedForMore) {
    begin({.player = "settled", .profile = "phone-android", .clockError = 8 * day});  // presents keep for a week
    EXPECT_EQ(counted("FacebookGifts"), 0);
    connect();
    EXPECT_EQ(counted("FacebookGiftsReady"), 8);
    EXPECT_EQ(stored("users")["name"], Value("Robin R.")) << "as he has not chosen one himself";
    EXPECT_EQ(stored("users")["image"], Value("clients/art/avatar-01.png"));
    EXPECT_EQ(stored("personal")["email"], Value("robin@example.com"));
    EXPECT_TRUE(FriendManager::CheckFriend("900005"));
    EXPECT_EQ(counted("FacebookGifts"), 12);
    tap("openMenu");
    look("the menu counts");
    EXPECT_TRUE(shows("network_gifts_title"));
    back();
    run(1);
    server.refuseNext("FacebookGiftsSync");
    openPresents();
    look("presents");

    server.loseNextReply("FacebookGiftsAccept");
    tap("take");
    look("what was in it", 0.5);
    EXPECT_TRUE(opened(1));
    run(3);
    cutConnection();
    tapText("button_open_all");
    EXPECT_TRUE(waitFor([&] { return shows("button_try_again"); }, 60));
    restoreConnection();
    tapText("button_try_again");
    EXPECT_TRUE(opened(4));
    EXPECT_TRUE(waitFor([&] { return shows("network_gifts_none"); }));
    look("none are left");

    tapText("network_gifts_ask");
    run(1);
    look("may it see them");
    tapText("network_friends_allow");
    run(1);
    look("whom to ask");
    tapText("network_friends_nobody");
    EXPECT_TRUE(shows("0"));
    tap("choice");
    tapText("button_send");
    run(1);
    look("practice");
    tapText("button_cancel");
    run(1);
    EXPECT_TRUE(server.rows(me(), "_network_sent").empty());

    tapText("network_gifts_ask");
    run(1);
    tapText("button_send");
    run(1);
    tap("sheet/give");
    EXPECT_TRUE(waitFor([&] { return dialog<ModalMessage>(); }));
    look("asked");
    EXPECT_EQ(server.rows(me(), "_network_sent").size(), 8u);
    EXPECT_TRUE(waitFor([&] { return counted("FacebookGiftsReady") == 0; }));
    back();
    run(1);
    tapText("network_gifts_ask");
    run(1);
    look("everybody was asked");
    back();
    run(1);
    back();
    run(70);

    Helpers::reloadContext();  // as after a round
    EXPECT_TRUE(waitFor([&] { return counted("FacebookGifts") > 0; })) << "they have answered";
    run(2);
    openPresents();
    look("answers");
    tapText("button_open_all");
    EXPECT_TRUE(waitFor([&] { return shows("fb_gifts_no_gifts"); }, 30));
    EXPECT_EQ(opened(), 5);
    back();
    look("enough for today", 1);
    back();
    run(1);
    EXPECT_EQ(dialog(), nullptr) << "all senders had been written to";

    pass(day);  // the game sleeps
    EXPECT_TRUE(waitFor([&] { return counted("FacebookGiftsReady") == 8; })) << "he may write to all of them again";
    run(2);
    openPresents();
    look("the next day");
    EXPECT_EQ(opened(), 0);
    tap("take");
    run(3);
    back();
    run(1);
    look("one back");
}

TEST_F(PresentsJourney, WhoOpensAllAndLeavesSeesOneAfterAnother) {
    begin({.player = "settled", .profile = "phone-android", .clockError = 8 * day});
    connect();
    openPresents();
    run(1);
    server.delayNextReply("FacebookGiftsAccept", 2);
    tapText("button_open_all");
    back();
    int seen = 0;
    Connection opens = MonoModal::OnModalOpen->add([&](MonoModal& dialog) {
        seen += dynamic_cast<ModalItemsReceived*>(&dialog) != nullptr;
        EXPECT_EQ(MonoModal::OpenModals().size(), 1u);
    });
    EXPECT_TRUE(waitFor([&] { return seen == 4; }, 60));
    opens.disconnect();
    EXPECT_EQ(opened(), 4);
}

// They are written to, but given things only once they are friends in the game as well.
TEST_F(PresentsJourney, FriendsOfTheNetworkAreWrittenToBefriendedAndBlocked) {
    begin({.player = "settled", .profile = "phone-android"});
    connect();
    tap("leftSide/profile");
    tapText("feature_friends");
    run(1);
    tap("StateFriends/search");
    robot.type("900005");
    run(1);
    look("known from the network");
    EXPECT_EQ(send("MessagesCompose", {{"userId", 900005}, {"message", "Hello"}, {"replyTo", -1}})["code"], Value(1));
    EXPECT_FALSE(Scene::current().find("StateFriends/give"));
    tap("befriendToo");
    EXPECT_TRUE(waitFor([&] { return stored("friends", "900005")["state"] == Value("Pending"); }));
    pass(2 * minute);
    send("EmptyRequest", {});
    run(1);
    look("a friend");
    EXPECT_TRUE(Scene::current().find("StateFriends/give"));
    EXPECT_EQ(send("FriendsListBlock2", {{"userId", 900005}})["code"], Value(1));
    EXPECT_TRUE(waitFor([&] { return shows("search_nothing_found"); })) << "though the network still knows him";
}

TEST_F(PresentsJourney, NobodyMakesHimselfAPresent) {
    begin("settled");
    auto accept = [&](const Text& request) {
        return send("FacebookGiftsAccept", {{"requestId", request}})["code"].integer();
    };
    int64_t today = static_cast<int64_t>(now()) / 86400;
    EXPECT_EQ(accept("20000_900005_forged"), 0);
    EXPECT_EQ(accept(PracticeGift{today - 7, "900005"}.write()), 0);
    EXPECT_EQ(accept(PracticeGift{today + 1, "900005"}.write()), 0);
    EXPECT_EQ(accept(PracticeGift{today, "900005"}.write()), 1);
    EXPECT_EQ(accept(PracticeGift{today, "900005"}.write()), -2);
    for (const char* sender : {"900023", "900038", "900059", "900072"})
        EXPECT_EQ(accept(PracticeGift{today, sender}.write()), 1);
    EXPECT_EQ(accept(PracticeGift{today, "900087"}.write()), -3);
    EXPECT_EQ(accept(PracticeGift{today, "1"}.write()), 0) << "nobody's friend";
}

// The line is slow: the second answer would come when he has long asked them.
TEST_F(PresentsJourney, WhoAsksHisFriendsIsNotAskedAgainWhom) {
    begin({.player = "settled", .profile = "phone-android"});
    connect();
    openPresents();
    run(3);
    server.forgetCommands();
    server.delayNextReply("FacebookGiftsSync", 4);
    for (int taps = 0; taps < 2; ++taps) {
        robot.tap("buttons/ask", 0);
        run(1);
        if (taps == 0) look("he asks");
    }
    EXPECT_TRUE(waitFor([&] { return shows("network_friends_allow"); }));
    run(1);
    EXPECT_EQ(server.commands("FacebookGiftsSync").size(), 1u);
}
