#include "common/localization/string_localized.hpp"
#include "data/live/authority_server.hpp"
#include "data/user/alliance.hpp"
#include "data/user/user.hpp"
#include "engine/draw/image.hpp"
#include "engine/scene/scene.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/input_field.hpp"
#include "engine/ui/scroll_view.hpp"
#include "features/clubs/card/shared_bingo_card_club.hpp"
#include "features/clubs/hub/modal_club_view.hpp"
#include "features/clubs/joining/club_invitation.hpp"
#include "features/clubs/joining/modal_alliance_create.hpp"
#include "features/clubs/joining/modal_alliance_search.hpp"
#include "features/clubs/members/chicklet_alliance_info.hpp"
#include "features/clubs/members/modal_alliance_info.hpp"
#include "features/clubs/news/modal_club_news_updated.hpp"
#include "features/clubs/news/modal_club_unlocked.hpp"
#include "features/clubs/showing/modal_club_card.hpp"
#include "features/social/profile/modal_profile_v2.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/root/game.hpp"
#include "framework/screens/waiting_veil.hpp"
#include "net/realtime/socket_manager.hpp"
#include "tests/journeys/support/journey.hpp"
#include "tests/journeys/support/sight.hpp"

namespace {
constexpr const char* longest =
    "Cake on Sundays, cards on every other day. Newcomers get the good chair, the big cup and a spare sock. We answer "
    "each wish for a keepsake before tea.";
constexpr const char* alone = R"({"users": {"": {"alliance": 0}}})";

struct ClubPeopleJourney : Journey {
    int64_t clubId() { return stored("users")["alliance"].integer(); }
    StoredObjects::Name club() { return {"alliance", std::to_string(clubId())}; }
    int64_t rankOf(JourneyDevice& who) {
        JourneyDevice& before = device();
        playOn(who);
        StoredObjects::Name person = me();
        playOn(before);
        return server.row(club(), "members", person.id)["rank"].integer();
    }
    void write(std::string_view field, const std::string& text) {
        tap(field);
        InputField::current()->setText("");
        robot.type(text);
    }
    void openSearch() {
        tap("knobs/club");
        waitFor([&] { return dialog<ModalAllianceSearch>() && !shows("club_none_found"); });
        run(1);
    }
    void search(const std::string& query) {
        write("clubQuery", query);
        tap("searchClubs");
        run(1);
    }
    bool inHub() {
        return waitFor([] { return ModalClubView::Open() && ModalClubView::Open()->introAnimationDone(); }, 20);
    }
    void openMembers() {
        inHub();
        run(1);
        tap("buttonMembers");
        waitFor([&] { return dialog<ModalAllianceInfo>(); });
        run(1);
    }
    void message(const char* key) {
        EXPECT_TRUE(waitFor([&] { return dialog<ModalMessage>() && shows(key); })) << key;
        tapText("okay");
        run(0.5);
    }
    // Another player's club, without his screens.
    StoredObjects::Name foundFor(const char* name, int rules) {
        begin({.player = "settled", .rows = alone});
        EXPECT_EQ(send("AlliancesCreate",
                       {{"name", name}, {"description", longest}, {"joinRules", rules}, {"minLevel", 1}})["code"],
                  Value(1));
        return club();
    }
};
}  // namespace

TEST_F(ClubPeopleJourney, ItsPagesWaitForTheClubsOwnWords) {
    begin("rich");
    tap("knobs/club");
    inHub();
    server.delayNextReply("AlliancesSync", 4);
    tap("buttonMembers");
    run(1);
    EXPECT_TRUE(shows(Game::Me()->alliance()->name())) << "no other club";
    robot.tap("tabs/infoTab", 0);
    run(0.5);
    EXPECT_FALSE(Scene::current().find("aboutPlate"));
    run(5);
    tap("tabs/infoTab");
    look("information");
    EXPECT_TRUE(Scene::current().find("aboutPlate"));
}

TEST_F(ClubPeopleJourney, AClubIsFoundAndJoined) {
    StoredObjects::Name high = foundFor("High Table", 0), full = foundFor("Full House", 0),
                        secret = foundFor("Secret Garden", 1);
    server.setRow(high, "alliances", "", {{"min_level", 99}});
    for (int chair = 0; chair < 12; ++chair) {
        std::string id = std::to_string(700'000 + chair);
        server.setRow(full, "members", id, {{"userid", id}, {"name", "Somebody"}, {"rank", 1}, {"last_active", now()}});
    }
    std::string word(server.row(secret, "alliances")["passcode"].text());

    begin({.player = "settled", .rows = alone});
    openSearch();
    for (bool founds : {false, true}) {
        if (founds) tap("window/create");
        Helpers::OpenClub();
        run(1);
        EXPECT_EQ(MonoModal::OpenModals().size(), 1u) << "one at a time";
    }
    look("search");
    robot.drag("inset/window", {0, 250});
    run(1);
    EXPECT_NE(Scene::current().find("window/found")->anchoredPosition().y, 0);
    search("e");
    EXPECT_NEAR(Scene::current().find("window/found")->anchoredPosition().y, 0, 1) << "the first that he finds";
    search("no such club");
    look("nothing found");
    server.refuseNext("AlliancesSearch");
    search("high table");
    message("game_error");
    EXPECT_FALSE(shows("club_none_found"));
    search("high table");
    look("one found");
    tap("joinFirst");
    message("club_join_failed_level");
    EXPECT_TRUE(waitFor([&] { return Scene::current().find("joinFirst"); })) << "others have a chair for him";
    search("full house");
    tap("joinFirst");
    message("club_accept_invite_fail_9");
    search("high table");
    server.setRow(high, "alliances", "", {{"min_level", 1}, {"join_rules", 2}});
    tap("joinFirst");
    message("club_join_failed_closed");
    search("secret garden");
    EXPECT_TRUE(shows("club_none_found")) << "its name opens nothing";
    search(word);
    server.refuseNext("AlliancesJoin");
    tap("joinFirst");
    message("game_error");
    search(word);
    server.loseNextReply("AlliancesJoin");
    tap("joinFirst");
    tap("searchClubs");  // before the answer has come
    EXPECT_TRUE(inHub());
    EXPECT_EQ(club().id, secret.id);
    tap("buttons/chat");  // before he is in the club's own
    EXPECT_TRUE(
        waitFor([&] { return shows(StringLocalized("player_joined_club", {Game::Me()->name(), false}).value()); }));
    back();
    run(1);
    look("in the club");
    openMembers();
    look("as a member");
    tap("infoTab");
    look("what a member sees of it");
    server.refuseNext("AlliancesLeave");
    tap("leave");
    tapText("button_yes");
    message("game_error");
    openMembers();
    tap("infoTab");
    tap("leave");
    tapText("button_yes");
    EXPECT_TRUE(waitFor([] { return !ModalClubView::IsClubOpen(); }));
    EXPECT_EQ(clubId(), 0);
}

TEST_F(ClubPeopleJourney, WhoLeavesWhileHisClubIsBeingFoundedIsLedThere) {
    begin({.player = "settled", .rows = alone});
    auto openFounding = [&] {
        openSearch();
        tap("create");
        run(1);
    };
    auto foundAndLeave = [&](double seconds) {
        server.delayNextReply("AlliancesCreate", seconds);
        tap("found");
        back();
    };
    server.refuseNext("AlliancesCreate");
    openFounding();
    write("clubName", "Two Lamps");
    robot.press(Key::Enter);
    foundAndLeave(2);
    message("game_error");
    openFounding();  // where its name still stands
    foundAndLeave(6);
    waitFor([&] { return !dialog(); });
    EXPECT_EQ(server.row(club(), "alliances")["name"], Value("Two Lamps"));
    tap("knobs/club");
    EXPECT_TRUE(inHub());
}

TEST_F(ClubPeopleJourney, WhoIsInvitedWhileHisClubIsBeingFoundedIsAskedWhetherToLeaveIt) {
    foundFor("Night Owls", 1);
    const int64_t owls = clubId();
    EXPECT_EQ(send("AlliancesGlobalInvite")["code"], Value(1));
    begin({.player = "settled", .rows = alone});
    openSearch();
    tap("create");
    run(1);
    write("clubName", "Two Lamps");
    robot.press(Key::Enter);
    server.delayNextReply("AlliancesCreate", 6);
    tap("found");
    back();
    followClubInvitation(static_cast<int32_t>(owls), "Night Owls");
    tapText("button_yes");
    EXPECT_TRUE(waitFor([&] { return shows("club_leave_last"); }));
    look("his own club");
    EXPECT_EQ(server.row(club(), "alliances")["name"], Value("Two Lamps"));
    tapText("button_yes");
    EXPECT_TRUE(waitFor([&] { return clubId() == owls; }));
}

TEST_F(ClubPeopleJourney, AClubIsFoundedAndLed) {
    auto& ann = begin({.player = "settled", .rows = alone});
    openSearch();
    tap("create");
    waitFor([&] { return dialog<ModalAllianceCreate>(); });
    look("founding");
    tap("found");
    run(1);
    EXPECT_TRUE(dialog<ModalMessage>()) << "without a name";
    look("without a name");
    tapText("okay");
    write("aboutClub", "Tea at six. %s");
    write("clubName", "The fucking Moose");
    tap("found");
    message("filtered_name_warning");
    tap("aboutClub");
    EXPECT_EQ(InputField::current()->text(), "Tea at six. %s") << "what was refused is still there";
    write("clubName", "Moose <b>%s</b> MMWW");
    tap("inviteOnly");
    robot.tap("inviteOnly");
    restart(minute);
    openSearch();
    tap("create");
    look("written");
    int64_t before = storedAmount(27);
    auto own = [&](int64_t tokens) {
        server.setRow(me(), "currencies", "27", {{"amount", tokens}});
        send("Heartbeat");
    };
    own(100);
    tap("found");
    run(1);
    EXPECT_FALSE(dialog<ModalAllianceCreate>()) << "he is offered tokens";
    for (int closed = 0; closed < 3 && !dialog<ModalAllianceCreate>(); ++closed) {
        back();
        run(1);
    }
    own(before);
    server.loseNextReply("AlliancesCreate");
    tap("found");
    ASSERT_TRUE(inHub());
    EXPECT_EQ(storedAmount(27), before - 2000);
    openMembers();
    look("all alone");

    tap("infoTab");
    look("info");
    std::string word = textAt("passcode");
    EXPECT_EQ(word, server.row(club(), "alliances")["passcode"].text());
    Value rules = server.row(club(), "alliances")["join_rules"];
    tap("newCode");
    run(1);
    Vec2 yes = Scene::current().find("answers/yes")->worldPosition();
    for (int taps = 0; taps < 3; ++taps, robot.run(0.2)) robot.tapAt(yes);
    EXPECT_TRUE(waitFor([&] { return textAt("passcode") != word; }));
    run(1);
    EXPECT_EQ(server.row(club(), "alliances")["join_rules"], rules) << "his last tap opened the club to everybody";
    server.delayNextReply("AlliancesUpdateInfo", 3);
    tap("openRule");
    tap("membersTab");
    run(4);
    EXPECT_EQ(server.row(club(), "alliances")["join_rules"], Value(0));
    EXPECT_TRUE(Scene::current().find("StateMembers")) << "he had turned to another page meanwhile";
    tap("infoTab");
    for (auto [edit, field] : {std::pair("editName", "single"), {"editAbout", "multi"}}) {
        tap(edit);
        run(1);
        write(field, "The fucking Moose");
        tap("save");
        message("filtered_name_warning");
        tap(field);
        EXPECT_EQ(InputField::current()->text(), "The fucking Moose") << "he need not write it all again";
        dialog()->close();
        run(1);
    }
    tap("editMessage");
    write("multi", "Bring a spoon.");
    server.refuseNext("AlliancesUpdateInfo");
    tap("save");
    message("game_error");
    tap("multi");
    EXPECT_EQ(InputField::current()->text(), "Bring a spoon.") << "what was refused is still there";
    write("multi", "Bring a ladle.");
    run(1);
    restart();
    tap("knobs/club");
    openMembers();
    tap("infoTab");
    tap("editMessage");
    tap("multi");
    EXPECT_EQ(InputField::current()->text(), "Bring a ladle.") << "the device had ended the game";
    write("multi", longest);
    tap("save");
    run(1);
    look("with a message");
    EXPECT_EQ(server.row(club(), "personal")["description_private"], Value(longest));
    tap("editMessage");
    server.setRow(club(), "personal", "", {{"description_private", "Bring a fork."}});
    tap("save");
    run(1);
    EXPECT_EQ(server.row(club(), "personal")["description_private"], Value("Bring a fork."))
        << "another leader has written that meanwhile";

    auto& bob = begin({.player = "settled", .rows = alone});
    const Text bobsId = me().id;
    openSearch();
    search("moose");
    tap("joinFirst");
    EXPECT_TRUE(waitFor([&] { return dialog<ModalClubNewsUpdated>(); }, 20));
    look("news");
    tap("accept");

    playOn(ann);
    back();
    pass(30);
    openMembers();
    tap("recruitTab");
    write("readerQuery", "sock");
    tap("find");
    run(1);
    look("recruiting");
    tap("inviteAll");
    run(1);
    look("everybody is asked");
    tap("infoTab");
    tap("closed");
    waitFor([&] { return server.row(club(), "alliances")["join_rules"] == Value(2); });
    run(1);
    tap("recruitTab");
    look("a closed door");
    tap("membersTab");
    run(1);
    look("members");
    tap("promote");
    tapText("button_yes");
    EXPECT_TRUE(waitFor([&] { return rankOf(bob) == 2; }));
    run(1);
    tap("demote");
    cutConnection();
    tapText("button_yes");
    run(1);
    restoreConnection();
    EXPECT_TRUE(waitFor([&] { return rankOf(bob) == 1; }, 20));
    run(1);
    tap("kick");
    look("really");
    tapText("button_yes");
    EXPECT_TRUE(waitFor([&] { return rankOf(bob) == 0; }));
    tap("logTab");
    run(1);
    look("minutes");
    ModalProfileV2::MakeOther(*TabulonAuthorityServer::Singleton().get<User>(bobsId));
    EXPECT_TRUE(waitFor([] { return Scene::current().find("deeds/befriend"); }));
    EXPECT_FALSE(Scene::current().find("deeds/recruit")) << "nobody can be invited through a closed door";
    playOn(bob);
    EXPECT_EQ(clubId(), 0);
    EXPECT_TRUE(waitFor([] { return !ModalClubView::IsClubOpen(); }, 90)) << "he has no place there any more";
    look("back in the lobby");
}

TEST_F(ClubPeopleJourney, WhoAsksAMemberToLeaveStaysWhereHeIsInTheList) {
    foundFor("Moose Lodge", 0);
    for (int i = 0; i < 20; ++i) {
        std::string id = std::to_string(900 + i);
        server.setRow(club(), "members", id,
                      {{"userid", id}, {"name", "Somebody"}, {"rank", 1}, {"last_active", 1000 - i}});
    }
    tap("knobs/club");
    openMembers();
    tap("membersTab");
    run(2);
    auto* list =
        dialog<ModalAllianceInfo>()->object().getBelow<ChickletAllianceInfo>()->object().getAbove<ScrollView>();
    list->setNormalised({0, 0.3f});
    run(1);
    float before = list->content()->anchoredPosition().y;
    EXPECT_EQ(send("AlliancesKick", {{"userid", "903"}})["code"], Value(1));
    run(2);
    EXPECT_NEAR(list->content()->anchoredPosition().y, before, 1);
}

TEST_F(ClubPeopleJourney, NobodyIsBotheredByALeaderWhomHeHasBlocked) {
    StoredObjects::Name lodge = foundFor("Moose Lodge", 0), ann = me();
    EXPECT_EQ(send("AlliancesUpdateInfo", {{"descriptionPrivate", "Where have you been?"}})["code"], Value(1));
    begin({.player = "settled", .rows = alone});
    EXPECT_EQ(send("AlliancesJoin", {{"allianceId", lodge.id}})["code"], Value(1));
    EXPECT_EQ(send("FriendsListBlock2", {{"userId", ann.id}})["code"], Value(1));
    tap("knobs/club");
    inHub();
    run(3);
    EXPECT_FALSE(dialog<ModalClubNewsUpdated>());
    openMembers();
    look("nor told when she was there");
    EXPECT_EQ(
        std::ranges::count_if(Sight().labels(), [](Label* label) { return label->object().name() == Text("hereNow"); }),
        1)
        << "but for himself";
}

TEST_F(ClubPeopleJourney, InvitationsComeByLetterAndInTheChat) {
    auto& bob = begin({.player = "settled", .rows = alone});
    std::string bobsName(stored("users")["name"].text());
    foundFor("Early Birds", 0);
    auto& carl = device();
    foundFor("Night Owls", 1);
    auto& hosts = device();
    Text host = stored("users")["name"].text();
    int64_t owls = clubId();
    tap("knobs/club");
    openMembers();
    tap("recruitTab");
    write("readerQuery", bobsName);
    tap("find");
    run(1);
    tap("recruits/recruit(Clone)");
    run(1.5);
    look("whom to invite");
    tap("deeds/recruit");
    tapText("button_yes");
    message("club_invite_sent");
    back();
    run(1);
    tap("membersTab");
    run(1);
    look("invited");
    tap("clubMember(Clone)/cancel");
    look("taking it back has a price");
    back();
    tap("recruitTab");
    tap("inviteAll");
    look("strangers too");
    tapText("button_yes");
    SocketManager::Close();  // the reply is here before the chat comes back
    back();
    run(4);

    playOn(bob);
    waitFor([&] { return shows(StringLocalized("sent_you_a_message", {host}).value()); });
    tap("knobs/letters");
    run(2);
    look("the letter");
    server.delayNextReply("AlliancesInviteAccept", 5);
    tapText("button_join");
    back();
    openSearch();  // nothing has happened yet
    EXPECT_TRUE(inHub());
    EXPECT_EQ(clubId(), owls);
    back();
    EXPECT_TRUE(waitFor([] { return MonoModal::OpenModals().empty(); })) << "he looks for no club any more";
    look("accepted");

    playOn(carl);
    pass(90);  // a regular has come meanwhile
    tap("knobs/club");
    inHub();
    auto tapInvitation = [&] {
        tap("buttons/chat");
        run(2);
        tapText("chat_tab_global");
        run(1);
        Text invitation = StringLocalized("club_chat_invite", {"Night Owls"}).value();
        ASSERT_TRUE(waitFor([&] { return shows(invitation); }));
        for (Label* line : Sight().labels())
            if (Sight::textOf(*line) == invitation.view()) {
                Vec2 there = line->object().worldRect().centre();
                for (int tap = 0; tap < 2; ++tap) robot.tapAt(there);  // the chat is still sliding out at the second
                break;
            }
    };
    tapInvitation();
    EXPECT_TRUE(waitFor([&] { return shows("club_leave_last"); })) << "nobody would be left in his own club";
    EXPECT_EQ(MonoModal::OpenModals().size(), 2) << "he is asked once, over his club";
    look("a free chair");
    server.delayNextReply("AlliancesGlobalInviteAccept", 4);
    tapText("button_yes");
    run(2);
    look("on his way there");
    EXPECT_TRUE(WaitingVeil::isUp());
    EXPECT_TRUE(waitFor([&] { return clubId() == owls; }));
    EXPECT_TRUE(inHub());
    run(2);
    look("the new club");
    back();
    EXPECT_TRUE(waitFor([] { return MonoModal::OpenModals().empty(); })) << "there is one club at a time";

    playOn(hosts);
    ModalClubView* room = ModalClubView::Open();
    tapInvitation();
    run(2);
    look("the host is there already");
    EXPECT_EQ(ModalClubView::Open(), room);
    openMembers();
    tap("infoTab");
    tap("leave");
    look("what leaving costs the host");
    EXPECT_TRUE(shows(StringLocalized("club_leave_rank", {StringLocalized("club_rank_1").value()}).value()));
    EXPECT_TRUE(shows("club_leave_door")) << "it is a club by invitation";
}

TEST_F(ClubPeopleJourney, AClubIsShownToAnybody) {
    begin("settled");
    server.delayNextReply("ClubCollection", 4);
    tap("leftSide/profile");
    run(2);
    look("own profile");
    EXPECT_TRUE(shows(Game::Me()->alliance()->name())) << "only its place is on its way";
    tap("details");
    waitFor([&] { return dialog<ModalClubCard>(); });
    look("own club");
    EXPECT_EQ(Game::Me()->val("lang"), stored("users")["lang"]) << "the game still knows all of its player";
    back();
    run(1);
    back();
    server.delayNextReply("ClubQuickView", 3);
    ModalClubCard::Show("9005");
    run(1);
    EXPECT_TRUE(shows("The Overdue Few")) << "before the answer, too";
    look("another club");
    tap("reward1");
    EXPECT_TRUE(waitFor([&] { return dialog<ModalMessage>(); }));
    tapText("okay");
    tap("members/member(Clone)");
    run(2);
    look("one of its members");
}

TEST_F(ClubPeopleJourney, AProfileLeadsToAClub) {
    begin();
    tap("leftSide/profile");
    run(2);
    look("too early");
    begin({.player = "settled", .rows = alone});
    tap("leftSide/profile");
    run(2);
    look("without a club");
    Vec2 findClub = Scene::current().find("findClub")->worldRect().centre();
    for (int tap = 0; tap < 5; ++tap) robot.tapAt(findClub), robot.run(0.3);
    EXPECT_TRUE(dialog<ModalAllianceSearch>()) << "he joins none that comes up under his finger";
    run(1);
    tap("joinFirst");
    EXPECT_TRUE(inHub());
    run(1);
    for (ActiveClubCardCell* cell : Scene::current().findComponent<SharedBingoCardClub>()->cells())
        if (Object* caller = cell->avatar())
            EXPECT_NE(caller->getBelow<Image>()->sprite()->name, "frames/avatar-none") << "from his club before";
    back();
    EXPECT_TRUE(waitFor([&] { return shows(Game::Me()->alliance()->name()); })) << "the profile has followed";
    look("with a club");
}

TEST_F(ClubPeopleJourney, ClubsOpenWithFirstBalls) {
    auto beginAt = [&](const char* level) {
        begin({.player = "settled",
               .rows = R"({"personal": {"": {"club_unlocked": 0}}, "users": {"": {"alliance": 0, "level": )" +
                       std::string(level) + "}}}",
               .popUps = true,
               .dailyGift = false});
        return waitFor([&] { return dialog<ModalClubUnlocked>(); }, 20);
    };
    ASSERT_TRUE(beginAt("12"));
    int64_t balls = storedAmount(13);
    look("clubs are open", 2);
    back();
    tapText("button_collect");
    EXPECT_EQ(balls, 24 + 5);
    run(3);
    look("afterwards");

    server.setDefinition("settings", 482, {{"value", 1}});
    EXPECT_TRUE(beginAt("5")) << "without the tutorial room at any level";
}

// The line is slow: he joins one, sees nothing happen, and founds his own.
TEST_F(ClubPeopleJourney, WhoFoundsAClubWhileAnotherTakesHimInNeedsNoApology) {
    begin({.player = "settled", .rows = alone});
    openSearch();
    server.delayNextReply("AlliancesJoin", 9);
    tapText("button_join");
    tap("create");
    run(1);
    write("clubName", "Two Lamps");
    robot.press(Key::Enter);
    tap("found");
    EXPECT_TRUE(waitFor([] { return ModalClubView::IsClubOpen(); }, 20));
    run(2);
    EXPECT_EQ(server.commands("AlliancesCreate").size(), 1u);
    EXPECT_EQ(MonoModal::OpenModals().size(), 1u);
}

TEST_F(ClubPeopleJourney, WhomAClubTurnsAwayWhileHeWritesTheNextNameWritesOn) {
    server.setRow(foundFor("High Table", 0), "alliances", "", {{"min_level", 99}});
    begin({.player = "settled", .rows = alone});
    openSearch();
    search("high table");
    server.delayNextReply("AlliancesJoin", 4);
    tap("joinFirst");
    write("clubQuery", "moose");
    run(5);
    EXPECT_EQ(Scene::current().find("clubQuery")->get<InputField>()->text(), "moose");
    robot.press(Key::Enter);
    message("club_join_failed_level");
}

TEST_F(ClubPeopleJourney, AnInvitationThatIsTakenBackLeavesTheListAlsoWhenHeHasLookedElsewhere) {
    begin({.player = "settled", .rows = alone});
    const std::string guest = me().id;
    foundFor("Night Owls", 1);
    EXPECT_EQ(send("AlliancesInvite", {{"whoId", guest}})["code"], Value(1));
    tap("knobs/club");
    tap("buttonMembers");
    run(2);
    server.delayNextReply("AlliancesInviteCancel", 6);
    tapText("button_take_back");
    tapText("button_yes");
    tap("infoTab");
    tap("membersTab");
    run(1);
    EXPECT_TRUE(shows("button_take_back"));
    run(7);
    EXPECT_FALSE(shows("button_take_back"));
}
