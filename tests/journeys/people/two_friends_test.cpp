// Two friends spend an evening, in two windows on one server. What one does, the other sees.
#include "data/live/authority_server.hpp"
#include "data/user/alliance.hpp"
#include "data/user/user.hpp"
#include "engine/scene/scene.hpp"
#include "engine/ui/button.hpp"
#include "engine/ui/input_field.hpp"
#include "features/clubs/hub/modal_club_view.hpp"
#include "features/clubs/members/modal_alliance_info.hpp"
#include "features/social/chat/shared_chat_client.hpp"
#include "features/social/friends/friend_manager.hpp"
#include "features/social/letters/modal_message_compose.hpp"
#include "features/social/letters/modal_messages.hpp"
#include "features/social/peer/p2p_listener.hpp"
#include "features/social/people/modal_user_search.hpp"
#include "features/social/profile/modal_profile_v2.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/links/run_parameters.hpp"
#include "framework/root/game.hpp"
#include "net/realtime/socket_manager.hpp"
#include "tests/journeys/support/journey.hpp"

namespace {
class TwoFriendsJourney : public Journey {
protected:
    JourneyDevice& arrive(const char* name, const char* rows = "{}") {
        JourneyDevice& device = begin({.player = "settled", .rows = rows});
        send("SetName", {{"name", name}});
        run(8);  // friends who are in say hello
        return device;
    }
    bool inRooms(size_t howMany, Where where = Where::current()) {
        return waitFor([&] { return SocketManager::ChatRooms().size() == howMany; }, minute, where);
    }

    // The chat.
    void openChat() {
        tap("knobs/chat");
        run(1);
    }
    void closeChat() {
        tap("chatPanel/panel/close");
        run(1);
    }
    void write(const char* field, const std::string& words) {
        tap(field);
        InputField::current()->setText("");
        robot.type(words);
    }
    static std::string written() {
        return SharedChatClient::Singleton()->object().getAllBelow<InputField>(true).front()->text();
    }
    static bool isDotted() { return Scene::current().find("knobs/chat/unread"); }

    // The club.
    void enterClub() {
        tap("knobs/club");
        waitFor([] { return ModalClubView::Open() && ModalClubView::Open()->introAnimationDone(); }, 30);
        run(2);
    }
    void openMembers() {
        tap("buttonMembers");
        waitFor([&] { return dialog<ModalAllianceInfo>(); });
        run(1);
    }
    std::string clubSays(const char* rowSet, const char* column) {
        std::string club = Convert::text(stored("users")["alliance"]).string();
        return std::string(server.row({"alliance", club}, rowSet)[column].text());
    }
    void backToLobby() {
        for (int i = 0; i < 6 && !MonoModal::OpenModals().empty(); ++i) {
            back();
            run(1);
        }
    }
};
}  // namespace

TEST_F(TwoFriendsJourney, AnEveningInOneClub) {
    constexpr const char* noClub = R"({"users": {"": {"alliance": 0}}})";
    auto& ann = arrive("Annika", noClub);
    send("AlliancesCreate", {{"name", "Two Lamps"}, {"description", "Tea."}, {"joinRules", 0}, {"minLevel", 1}});
    std::string club = Convert::text(stored("users")["alliance"]).string();
    auto& bob = arrive("Bobby", noClub);
    const StoredObjects::Name bobby = me();
    EXPECT_EQ(send("AlliancesJoin", {{"allianceId", club}})["code"], Value(1));

    // What is meant for the club stays there when the line breaks.
    inRooms(2);
    openChat();
    tap("rooms/room(Clone)");
    write("panel/writing/field", "The cake is for us two");
    cutConnection();
    inRooms(0);
    restoreConnection();
    inRooms(2);
    run(1);
    EXPECT_EQ(written(), "The cake is for us two");
    look("still in the club");
    tap("panel/writing/send");
    run(0.5);
    EXPECT_EQ(written(), "");
    closeChat();

    // Its dot stays until it is read, whoever else talks.
    playOn(ann);
    inRooms(2);
    run(1);
    EXPECT_TRUE(isDotted());
    pass(10 * minute);
    run(2);
    EXPECT_TRUE(isDotted());
    restart(minute);
    inRooms(2);
    run(2);
    EXPECT_TRUE(isDotted());
    openChat();
    EXPECT_TRUE(shows("The cake is for us two")) << "the dot leads to what it tells of";
    look("read");
    server.setDelay(2);
    send("EmptyRequest");  // now her clock is behind
    server.setDelay(0);
    playOn(bob);
    SharedChatClient::InjectMessage(SharedChatClient::MessageType::User, SharedChatClient::ClubRoom, "And the tea");
    playOn(ann);
    waitFor([&] { return shows("And the tea"); });
    closeChat();
    EXPECT_FALSE(isDotted()) << "she has seen that, too";

    // Both lead the club, and neither undoes what the other has written.
    enterClub();
    openMembers();
    playOn(bob);
    enterClub();
    openMembers();
    playOn(ann);
    for (int rank = 2; rank <= 3; ++rank)
        EXPECT_EQ(send("AlliancesSetRank", {{"userid", bobby.id}, {"allianceRank", rank}})["code"], Value(1));
    playOn(bob);
    waitFor([] { return Game::Me()->alliance()->rank() == 3; });
    run(1);
    look("promoted while he looks");
    tap("infoTab");
    tap("editAbout");
    write("multi", "Tea and cake.");
    playOn(ann);
    tap("infoTab");
    tap("editMessage");
    write("multi", "Bring a spoon. ");
    tap("save");
    run(1);
    playOn(bob);
    tap("save");
    run(1);
    look("both texts");
    EXPECT_EQ(clubSays("alliances", "description"), "Tea and cake.");
    EXPECT_EQ(clubSays("personal", "description_private"), "Bring a spoon.");

    // When one has asked everybody, the other need not, even if he has just tapped.
    tap("recruitTab");
    run(1.5);
    server.delayNextPost("AlliancesGlobalInvite", 3);
    tap("everybodyPlace/inviteAll");
    run(0.5);
    playOn(ann);
    EXPECT_EQ(send("AlliancesGlobalInvite")["code"], Value(1));
    playOn(bob);
    dismiss("friend_settled");
    EXPECT_FALSE(shows("club_invite_all") || Scene::current().find("inviteAll")->get<Button>()->interactable());

    // A ball that one calls falls on the other's open card.
    back();
    run(1);
    auto daubs = [&] {
        int count = 0;
        for (auto& [key, cell] : server.rows(bobby, "club_card_cells")) count += cell["status"] == Value("Confirmed");
        return count;
    };
    int before = daubs();
    playOn(ann);
    EXPECT_EQ(send("ClubBallBulkCallWithBet", {{"betAmount", 10}})["code"], Value(1));
    playOn(bob);
    EXPECT_TRUE(waitFor([&] { return daubs() > before; }));
    look("called by a friend");

    // A set that one turns in scores for both.
    std::string score = textAt("points/score");
    playOn(ann);
    Value week = send("ClubCollection")["collection"];
    for (int64_t item = 10 * (week["type_id"].integer() - 1) + 1, last = item + 4; item <= last; ++item)
        server.setRow(me(), "club_collection_items", std::to_string(item) + "|" + Convert::text(week["id"]).string(),
                      {{"type", item}, {"schedule_id", week["id"]}, {"amount", 1}});
    EXPECT_EQ(send("ClubTradeIn")["code"], Value(1));
    playOn(bob);
    EXPECT_TRUE(waitFor([&] { return textAt("points/score") != score; }));

    // Who is put out is told, and what he was writing reaches nobody.
    backToLobby();
    openChat();
    tap("rooms/room(Clone)");
    write("panel/writing/field", "Annika snores");
    playOn(ann);
    EXPECT_EQ(send("AlliancesKick", {{"userid", bobby.id}})["code"], Value(1));
    playOn(bob);
    waitFor([] { return !Game::Me()->alliance(); });
    inRooms(1);
    run(1);
    EXPECT_EQ(written(), "");
    closeChat();
    EXPECT_TRUE(waitFor([&] { return shows(StringLocalized("sent_you_a_message", {"Marigale"}).value()); }));
    look("a letter", 1);
    tap("knobs/letters");
    waitFor([&] { return dialog<ModalMessages>(); });
    run(1.5);
    EXPECT_TRUE(shows("Two Lamps"));
    look("what it says");
}

TEST_F(TwoFriendsJourney, AnEveningOfLetters) {
    auto& ann = arrive("Annika");
    const std::string annsId = me().id;
    auto& bob = arrive("Bobby");
    const std::string bobsId = me().id;

    // He plays already, and sees what her invitation is good for.
    RunParameters::DeepLinkActivated("https://marigale.example/invited?ref=" + annsId);
    waitFor([&] { return dialog<ModalMessage>(); });
    run(1);
    look("invited late");
    EXPECT_TRUE(shows(StringLocalized("referral_known_here", {"Annika"}).value()));
    tapText("okay");
    run(1);
    tap("deeds/befriend");
    tapText("button_yes");
    run(1);
    look("her profile");
    backToLobby();

    // He takes his request back while she reads of it.
    const Text asks = StringLocalized("sent_you_a_friend_request", {"Bobby"}).value();
    playOn(ann);
    waitFor([&] { return shows(asks); });
    run(1);
    playOn(bob);
    EXPECT_EQ(send("FriendsListCancelRequest", {{"userId", annsId}})["code"], Value(1));
    playOn(ann);
    tap("toast/moving/plate/act");
    EXPECT_TRUE(waitFor([&] { return shows("friend_settled"); }));
    look("too late");
    tapText("okay");
    run(1);

    // One that she answers in her open list is not announced afterwards.
    tap("leftSide/profile");
    tapText("feature_friends");
    run(1);
    playOn(bob);
    FriendManager::Ask(annsId, [](bool) {});
    run(1);
    playOn(ann);
    waitFor([&] { return stored("friends", bobsId)["state"] == Value("Asked"); });
    run(1);
    look("he asks");
    tap("StateFriends/search");
    robot.type("bobby ");
    run(1);
    tap("accept");
    waitFor([&] { return stored("friends", bobsId)["state"] == Value("Friend"); });
    backToLobby();
    run(3);
    EXPECT_FALSE(shows(asks));

    // His list knows who plays, and by which name.
    pass(day);
    send("SetName", {{"name", "Anouk"}});
    run(1);
    playOn(bob);
    run(3);
    tap("leftSide/profile");
    tapText("feature_friends");
    waitFor([&] { return shows("Anouk"); });
    tap("StateFriends/search");
    robot.type("anouk ");
    run(1);
    look("here by her new name");
    EXPECT_TRUE(Scene::current().find("person/online"));
    backToLobby();

    // A letter comes into an open box, and is no news when the box is closed.
    playOn(ann);
    tap("knobs/letters");
    waitFor([&] { return dialog<ModalMessages>(); });
    run(1.5);
    playOn(bob);
    ModalMessageCompose::Make(annsId);
    run(1);
    write("letter", "The moon is in. ");
    tapText("button_send");
    waitFor([&] { return shows("message_sent"); });
    backToLobby();
    playOn(ann);
    EXPECT_TRUE(waitFor([&] { return shows("The moon is in."); }));
    look("it has come");
    backToLobby();
    run(3);
    EXPECT_FALSE(shows(StringLocalized("sent_you_a_message", {"Bobby"}).value()));
    playOn(bob);
    P2PListener::Tell(annsId, P2PListener::Message);  // his game has only heard now that it was sent
    playOn(ann);
    run(3);
    EXPECT_FALSE(shows(StringLocalized("sent_you_a_message", {"Bobby"}).value()));

    // Who writes to nobody is told so.
    ModalMessageCompose::Make(bobsId);
    run(1);
    write("letter", "Still there?");
    playOn(bob);
    EXPECT_EQ(send("DeleteAccount")["code"], Value(1));
    playOn(ann);
    tapText("button_send");
    EXPECT_TRUE(waitFor([&] { return shows("player_gone"); }));
    look("nobody there");
}

// What one of them ends leaves the other's screen at once.
TEST_F(TwoFriendsJourney, AnEveningOfSecondThoughts) {
    constexpr const char* noClub = R"({"users": {"": {"alliance": 0}}})";
    auto& ann = arrive("Annika", noClub);
    const std::string annsId = me().id;
    send("AlliancesCreate", {{"name", "Two Lamps"}, {"description", "Tea."}, {"joinRules", 1}, {"minLevel", 1}});
    inRooms(2);
    auto& bob = arrive("Bobby", noClub);
    const std::string bobsId = me().id;

    // A request that is taken back.
    playOn(ann);
    tap("leftSide/profile");
    tapText("feature_friends");
    playOn(bob);
    EXPECT_EQ(send("FriendsListAsk", {{"userId", annsId}})["code"], Value(1));
    playOn(ann);
    EXPECT_TRUE(waitFor([&] { return shows("Bobby"); }));
    playOn(bob);
    EXPECT_EQ(send("FriendsListCancelRequest", {{"userId", annsId}})["code"], Value(1));
    playOn(ann);
    EXPECT_TRUE(waitFor([&] { return !shows("Bobby"); }));
    backToLobby();

    // A friendship, while he looks at her profile.
    EXPECT_EQ(send("FriendsListAsk", {{"userId", bobsId}})["code"], Value(1));
    playOn(bob);
    EXPECT_EQ(send("FriendsListReply", {{"userId", annsId}, {"acceptValue", 1}})["code"], Value(1));
    ModalProfileV2::MakeOther(*TabulonAuthorityServer::Singleton().get<User>(annsId));
    run(2);
    EXPECT_FALSE(Scene::current().find("deeds/befriend"));
    playOn(ann);
    EXPECT_EQ(send("FriendsListUnfriend", {{"userId", bobsId}})["code"], Value(1));
    playOn(bob);
    EXPECT_TRUE(waitFor([&] { return Scene::current().find("deeds/befriend"); }));
    look("no friends any more");
    backToLobby();

    // An invitation into her club, while he reads it.
    playOn(ann);
    EXPECT_EQ(send("AlliancesInvite", {{"whoId", bobsId}})["code"], Value(1));
    playOn(bob);
    tap("knobs/letters");
    EXPECT_TRUE(waitFor([&] { return shows("button_join"); }));
    playOn(ann);
    EXPECT_EQ(send("AlliancesInviteCancel", {{"userid", bobsId}})["code"], Value(1));
    playOn(bob);
    EXPECT_TRUE(waitFor([&] { return !shows("button_join"); }));
    look("taken back");

    // What comes while he cannot hear of it.
    cutConnection();
    inRooms(0);
    playOn(ann);
    EXPECT_EQ(send("MessagesCompose", {{"userId", bobsId}, {"message", "Are you there?"}})["code"], Value(1));
    playOn(bob);
    restoreConnection();
    EXPECT_TRUE(waitFor([&] { return shows("Are you there?"); }));
    backToLobby();

    // Both want to be friends again.
    ModalProfileV2::MakeOther(*TabulonAuthorityServer::Singleton().get<User>(annsId));
    run(2);
    tap("deeds/befriend");
    playOn(ann);
    EXPECT_EQ(send("FriendsListAsk", {{"userId", bobsId}})["code"], Value(1));
    playOn(bob);
    tapText("button_yes");
    EXPECT_TRUE(waitFor([&] { return shows(StringLocalized("accepted_your_friend_request", {"Annika"}).value()); }));
    look("both have asked");
    backToLobby();

    // What somebody has said whom he blocks.
    playOn(ann);
    openChat();
    write("panel/writing/field", "I take it all back");
    tap("panel/writing/send");
    playOn(bob);
    openChat();
    EXPECT_TRUE(waitFor([&] { return shows("I take it all back"); }));
    EXPECT_EQ(send("FriendsListBlock2", {{"userId", annsId}})["code"], Value(1));
    EXPECT_TRUE(waitFor([&] { return !shows("I take it all back"); }));

    // And of somebody whose account goes.
    EXPECT_EQ(send("FriendsListUnblock2", {{"userId", annsId}})["code"], Value(1));
    EXPECT_TRUE(waitFor([&] { return shows("I take it all back"); }));
    playOn(ann);
    EXPECT_EQ(send("DeleteAccount")["code"], Value(1));
    playOn(bob);
    EXPECT_TRUE(waitFor([&] { return !shows("I take it all back"); }));
}

TEST_F(TwoFriendsJourney, TheFriendsListSaysInWhichClubAFriendIsNow) {
    auto& ann = arrive("Annika", R"({"users": {"": {"alliance": 9004}}})");
    const std::string annsId = me().id;
    auto& bob = arrive("Bobby");
    EXPECT_EQ(send("FriendsListAsk", {{"userId", annsId}})["code"], Value(1));
    const std::string bobsId = me().id;
    playOn(ann);
    EXPECT_EQ(send("FriendsListReply", {{"userId", bobsId}, {"acceptValue", 1}})["code"], Value(1));
    playOn(bob);
    auto showsHerClub = [&] {
        run(35);
        tap("leftSide/profile");
        run(1);
        tapText("feature_friends");
        run(2);
        bool shown = shows("Quiet Please");
        backToLobby();
        return shown;
    };
    EXPECT_TRUE(showsHerClub());
    playOn(ann);
    EXPECT_EQ(send("AlliancesLeave")["code"], Value(1));
    playOn(bob);
    EXPECT_FALSE(showsHerClub());
}

TEST_F(TwoFriendsJourney, AGuestWhomAnotherLeaderHasInvitedHasAName) {
    constexpr const char* noClub = R"({"users": {"": {"alliance": 0}}})";
    auto& ann = arrive("Annika", noClub);
    send("AlliancesCreate", {{"name", "Two Lamps"}, {"description", "Tea."}, {"joinRules", 0}, {"minLevel", 1}});
    const Value club = stored("users")["alliance"];
    arrive("Carlotta", noClub);
    const std::string guest = me().id;
    auto& bob = arrive("Bobby", noClub);
    EXPECT_EQ(send("AlliancesJoin", {{"allianceId", club}})["code"], Value(1));
    const std::string bobsId = me().id;
    playOn(ann);
    for (int rank = 2; rank <= 3; ++rank) send("AlliancesSetRank", {{"userid", bobsId}, {"allianceRank", rank}});
    playOn(bob);
    enterClub();
    openMembers();
    playOn(ann);
    EXPECT_EQ(send("AlliancesInvite", {{"whoId", guest}})["code"], Value(1));
    playOn(bob);
    run(5);
    tap("infoTab");
    tap("membersTab");
    run(1);
    EXPECT_TRUE(shows("Carlotta"));
}

TEST_F(TwoFriendsJourney, WhoLosesHisRankAndThenHisChairIsNotLeftBeforeWhatHeMayNotDo) {
    constexpr const char* noClub = R"({"users": {"": {"alliance": 0}}})";
    auto& ann = arrive("Annika", noClub);
    send("AlliancesCreate", {{"name", "Two Lamps"}, {"description", "Tea."}, {"joinRules", 0}, {"minLevel", 1}});
    const Value club = stored("users")["alliance"];
    auto& bob = arrive("Bobby", noClub);
    EXPECT_EQ(send("AlliancesJoin", {{"allianceId", club}})["code"], Value(1));
    const std::string bobsId = me().id;
    auto rankBob = [&](std::initializer_list<int> ranks) {
        playOn(ann);
        for (int rank : ranks)
            EXPECT_EQ(send("AlliancesSetRank", {{"userid", bobsId}, {"allianceRank", rank}})["code"], Value(1));
        playOn(bob);
        run(5);
    };
    rankBob({2, 3});
    enterClub();
    openMembers();
    tap("recruitTab");
    rankBob({2, 1});
    EXPECT_TRUE(Scene::current().find("StateMembers"));
    look("no leader any more");

    rankBob({2, 3});
    tap("infoTab");
    tap("editMessage");
    run(1);
    playOn(ann);
    EXPECT_EQ(send("AlliancesKick", {{"userid", bobsId}})["code"], Value(1));
    playOn(bob);
    EXPECT_TRUE(waitFor([&] { return !dialog(); })) << "nobody waits for his words";
}
