#include "common/platform/navigation.hpp"
#include "data/user/user.hpp"
#include "display/connection/modal_connection_error.hpp"
#include "engine/files/settings.hpp"
#include "engine/run/app_events.hpp"
#include "engine/scene/scene.hpp"
#include "engine/ui/input_field.hpp"
#include "features/social/chat/chat_invoker.hpp"
#include "features/social/chat/shared_chat_client.hpp"
#include "features/social/people/modal_block_or_report.hpp"
#include "features/social/people/modal_user_search.hpp"
#include "features/social/profile/modal_profile_v2.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/root/game.hpp"
#include "lobby/pregame/dialogs/modal_progression_pre_game.hpp"
#include "net/realtime/frames.hpp"
#include "net/realtime/socket_manager.hpp"
#include "tests/journeys/support/round_journey.hpp"
#include "tests/journeys/support/sight.hpp"

class ChatJourney : public RoundJourney {
protected:
    static bool connected() { return !SocketManager::ChatRooms().empty(); }
    static bool isOpen() { return SharedChatClient::Singleton() && SharedChatClient::Singleton()->isVisible(); }
    void open(Where where = Where::current()) {
        waitFor(connected, minute, where);
        bool leadsToTheClub = Scene::current().find("knobs/chat/unread");
        tap("knobs/chat", where);
        waitFor(isOpen, 10, where);
        if (leadsToTheClub && waitFor(connected, minute, where)) toEverybody();
        run(0.6);
    }
    static void toEverybody() { SharedChatClient::Singleton()->openToTab(SharedChatClient::GlobalRoom); }
    void say(const std::string& text, Where where = Where::current()) {
        tap("panel/writing/field", where);
        robot.type(text);
        tap("panel/writing/send", where);
        run(0.5);
    }
    // In a line of the chat.
    void tapName(std::string_view name, Where where = Where::current()) {
        for (Label* label : SharedChatClient::Singleton()->object().getAllBelow<Label>()) {
            size_t at = label->links().empty() ? std::string::npos : Sight::textOf(*label).find(name);
            if (at == std::string::npos) continue;
            robot.tapAt(label->object().toWorld(label->layout().caret(at + 1).centre()));
            return;
        }
        ADD_FAILURE_AT(where.file_name(), static_cast<int>(where.line())) << "no such name";
    }
    static std::string written() {
        return SharedChatClient::Singleton()->object().getAllBelow<InputField>(true).front()->text();
    }
    // How often a line is shown.
    static size_t count(std::string_view words) {
        size_t found = 0;
        for (Label* label : SharedChatClient::Singleton()->object().getAllBelow<Label>())
            found += label->text().view().find(words) != std::string_view::npos;
        return found;
    }
};

TEST_F(ChatJourney, ALonePlayerHasCompany) {
    server.setSetting("disable_club_invite", 0);
    begin("settled");
    open();
    say("Good evening, all. 🍵🦩👩🏽‍🚀 مساء الخير");
    EXPECT_EQ(count("Good evening, all."), 1u);
    look("company");
    SocketManager::receiveFrame("said", {{"room", SocketManager::ChatRooms()[0]->name()},
                                         {"user_id", "7"},
                                         {"message", "Hello"},
                                         {"message_id", 2},
                                         {"club_name", "Tea <b>Before Numbers"}});
    EXPECT_EQ(count("Tea <"), 1u);
    tap("invites/invitesSwitch");
    waitFor([&] { return stored("personal")["enabled_club_invites"] == Value(1); });
    run(0.5);
    EXPECT_EQ(count("Tea <"), 0u);
    tap("panel/writing/emoji");
    waitFor([&] { return dialog<>(); });
    look("emojis");
    tap("emojis/emoji(Clone)");
    EXPECT_EQ(written(), "\U0001F642");
    back();
    run(0.5);
    EXPECT_TRUE(isOpen());
    back();
    robot.tapAt(Scene::current().find("panel/writing/emoji")->worldRect().centre());
    EXPECT_FALSE(dialog<>()) << "it slides out already";
    back();
    run(0.6);
    EXPECT_FALSE(isOpen());
    EXPECT_FALSE(dialog<>()) << "nobody has asked to leave the game";
    look("closed");
}

TEST_F(ChatJourney, OpensOnTheSecondLevel) {
    begin();
    EXPECT_FALSE(Scene::current().root().getBelow<SharedChatButton>());
    server.setRow(me(), "users", "", {{"level", 2}});
    send("EmptyRequest");
    open();
    look("first visit");
}

TEST_F(ChatJourney, AClubHasARoomOfItsOwn) {
    begin("settled");
    waitFor([] { return SocketManager::ChatRooms().size() == 2; }, minute);
    tapText("button_play");
    waitFor([&] { return dialog<ModalProgressionPreGame>(); });
    run(1);
    look("before a round");
    tap("preGame/chat");
    waitFor(isOpen);
    run(0.6);
    look("everybody");
    tap("rooms/room(Clone)");
    run(0.5);
    say("Who brought cake?");
    EXPECT_EQ(count("Who brought cake?"), 1u);
    look("club");
    const Object& window = *Scene::current().find("body/window");
    EXPECT_NEAR(window.child("lines")->worldRect().y, window.worldRect().y, 1) << "a phone's keyboard hides the rest";
    SharedChatClient::InjectMessage(SharedChatClient::MessageType::System, SharedChatClient::ClubRoom,
                                    "Somebody finished a collection.");
    run(2.5);
    look("notice");
}

TEST_F(ChatJourney, ALineOfTheClubAndTheClubsRoomLeadToTheClubsChat) {
    server.setSetting("disable_club_invite", 0);
    begin("settled");
    auto isOfTheClub = [] {
        Object* invites = Scene::current().find("invites");
        return !invites || !invites->active();
    };
    waitFor([] { return SocketManager::ChatRooms().size() == 2; }, minute);
    open();
    EXPECT_FALSE(isOfTheClub());
    back();
    run(0.6);
    SharedChatClient::InjectMessage(SharedChatClient::MessageType::System, SharedChatClient::ClubRoom,
                                    StringLocalized("player_joined_club", {Game::Me()->name(), false}).value());
    waitFor([] { return Scene::current().find("knobs/chat/unread"); });
    tap("knobs/chat");
    waitFor(isOpen);
    EXPECT_TRUE(isOfTheClub());

    restart();
    waitFor([] { return SocketManager::ChatRooms().size() == 2; }, minute);
    tap("knobs/club");
    tap("buttons/chat");
    waitFor(isOpen);
    EXPECT_TRUE(isOfTheClub());

    say("Who brought cake?");
    Settings::current().removeAll("chat_");  // another device of his has not looked there
    run(0.1);
    restart();
    waitFor([] { return SocketManager::ChatRooms().size() == 2; }, minute);
    run(1);
    EXPECT_FALSE(Scene::current().find("knobs/chat/unread")) << "the last line is his own";
}

TEST_F(ChatJourney, ItsDotLeadsToTheClubAlsoWhileTheLineComesBack) {
    server.setSetting("disable_club_invite", 0);
    begin("settled");
    waitFor([] { return Scene::current().find("knobs/chat/unread"); });
    pass(2 * minute);
    tap("knobs/chat");
    EXPECT_FALSE(connected());
    waitFor(connected);
    run(1);
    look("the club");
    EXPECT_FALSE(Scene::current().find("invites")) << "that is where everybody reads";
}

TEST_F(ChatJourney, ARoomThatHeChoosesWhileTheLineComesBackOpensWithIt) {
    server.setSetting("disable_club_invite", 0);
    begin("settled");
    waitFor([] { return SocketManager::ChatRooms().size() == 2; }, minute);
    open();
    pass(2 * minute);
    tap("rooms/room(Clone)");
    EXPECT_FALSE(connected());
    waitFor(connected);
    run(1);
    EXPECT_FALSE(Scene::current().find("invites")) << "that is where everybody reads";
}

// The line stands, but the server's answer takes its time.
TEST_F(ChatJourney, NapsUntilItHasARoomToShow) {
    begin("settled");
    waitFor([] { return SocketManager::ChatRooms().size() == 2; }, minute);
    open();
    pass(2 * minute);
    waitFor([&] {
        device().stallSocket();
        return SocketManager::ConnectionState() == SocketManager::ConnectionStateType::Connected;
    });
    run(1);
    look("not yet");
    EXPECT_FALSE(connected());
    EXPECT_TRUE(shows("chat_offline")) << "nobody would hear him";
    EXPECT_TRUE(Scene::current().find("rooms/room(Clone)"));
    cutConnection();
    restoreConnection();
    waitFor(connected);
    run(1);
    look("awake");
    EXPECT_FALSE(shows("chat_offline"));
}

TEST_F(ChatJourney, StaysOpenForWhoHasNoLineForAWhile) {
    begin("settled");
    open();
    tap("panel/writing/field");
    robot.type("Good evening");
    cutConnection();
    AppEvents::current().onFocus(true);  // as he comes back to the game
    waitFor([&] { return dialog<ModalConnectionError>(); });
    look("no line");
    restoreConnection();
    waitFor([&] { return MonoModal::OpenModals().empty(); });
    EXPECT_TRUE(isOpen());
    robot.type(", all");
    EXPECT_EQ(written(), "Good evening, all");
}

TEST_F(ChatJourney, KeepsItsHandleInARoundUnlessItIsHidden) {
    server.setSetting("hide_chat_in_game", 0);
    begin("settled");
    waitFor(connected, minute);
    playStory({.cards = 4});
    look("handle");
    tap("chatPanel/handle");
    waitFor(isOpen);
    toEverybody();
    run(0.6);
    say("  Has anybody seen my tea?  ");
    look("open");
    EXPECT_EQ(SocketManager::ChatRooms()[0]->buffer().back().message(), "Has anybody seen my tea?");
    back();
    run(0.6);
    EXPECT_FALSE(isOpen());
    EXPECT_TRUE(Scene::current().find("chatPanel/handle"));
}

TEST_F(ChatJourney, WhatPlayersTypeIsShownAsItStands) {
    begin("settled");
    open();
    const char* lines[] = {"<size=400><color=#FF0000>BIG</color> <link=\"1\">me</link>", "{%s} %n {{{", "a\\nb",
                           "\u202egnirts\u202c \u0645\u0631\u062d\u0628\u0627"};
    for (const char* line : lines) {
        say(line);
        run(2);
    }
    look("typed");
    say("fils de pute");
    EXPECT_TRUE(shows("filtered_name_warning"));
    EXPECT_EQ(written(), "fils de pute") << "he may choose other words";
    restart(minute);  // he has looked something up elsewhere, and the device needed room
    open();
    EXPECT_EQ(written(), "fils de pute");
}

TEST_F(ChatJourney, WhoHasReadFurtherUpSeesWhatHeSaysAndLaterWhatIsNew) {
    begin("settled");
    open();
    auto hear = [](const std::string& words) {
        SocketManager::receiveFrame(
            "said", {{"room", SocketManager::ChatRooms()[0]->name()}, {"user_id", "7"}, {"message", words}});
    };
    auto isSeen = [](std::string_view words) {
        Rect window = Scene::current().find("body/window")->worldRect();
        for (Label* label : SharedChatClient::Singleton()->object().getAllBelow<Label>())
            if (label->text().view().find(words) != std::string_view::npos)
                return window.contains(label->object().worldRect().centre());
        return false;
    };
    for (int i = 0; i < 10; ++i) hear("A long story");
    run(1);
    robot.drag("body/window", {0, -200});
    run(5);  // it glides on
    const Object& read = *Scene::current().find("body/window/lines")->childAt(3);
    float place = read.worldPosition().y;
    hear("The end");
    run(1);
    EXPECT_FALSE(isSeen("The end")) << "he reads something else";
    EXPECT_NEAR(read.worldPosition().y, place, 1);
    say("How lovely");
    EXPECT_TRUE(isSeen("How lovely"));

    robot.drag("body/window", {0, -200});
    run(1);
    back();
    run(1);
    hear("Good night");
    tap("knobs/chat");
    waitFor(isOpen);
    run(1);
    look("what is new");
    EXPECT_TRUE(isSeen("Good night"));
}

TEST_F(ChatJourney, TwoPlayersTalkUntilOneHasEnough) {
    auto& ann = begin("settled");
    send("SetName", {{"name", "Annika"}});
    std::string annsId = me().id;
    auto& bob = begin("settled");
    send("SetName", {{"name", "Bob"}});
    run(2);  // the chat asks anew who he is
    std::string bobsId = me().id;
    open();
    say("Is the moon in?");

    playOn(ann);
    open();
    waitFor([] { return count("Is the moon in?") == 1; });
    say("Only on Thursdays.");
    playOn(bob);
    run(0.5);
    EXPECT_EQ(count("Only on Thursdays."), 1u);
    SharedChatClient::InjectMessage(SharedChatClient::MessageType::System, SharedChatClient::ClubRoom,
                                    StringLocalized("player_joined_club", {"Bob", false}).value());
    tapName("Annika");
    waitFor([&] { return dialog<ModalProfileV2>() && !isOpen(); });
    EXPECT_EQ(dialog<ModalProfileV2>()->who()->id(), annsId);
    run(1);
    back();
    waitFor(isOpen);
    EXPECT_EQ(count("Only on Thursdays."), 1u) << "he is where he was, whatever his club has said meanwhile";

    tap("chatPanel/panel/close");
    ModalUserSearch::Make();
    waitFor([&] { return dialog<ModalUserSearch>(); });
    run(0.5);
    tap("modalUserSearch/panel/query");
    robot.type("annika");
    tap("modalUserSearch/panel/search");
    waitFor([&] { return shows("button_add_friend"); });
    look("found");
    tapText("button_add_friend");
    waitFor([&] { return shows("user_search_asked"); });

    playOn(ann);
    tap("chatPanel/panel/close");
    waitFor([&] { return shows(StringLocalized("sent_you_a_friend_request", {"Bob"}).value()); });
    look("asked", 1);
    tap("toast/moving/plate/act");
    waitFor([&] { return stored("friends", bobsId)["state"] == Value("Friend"); });

    open();
    EXPECT_EQ(count("Is the moon in?"), 1u);
    tapName("Bob");
    waitFor([&] { return dialog<ModalProfileV2>(); });
    run(1);
    tap("reader/StateOther/block");
    waitFor([&] { return dialog<ModalBlockOrReport>(); });
    look("block");
    tap("modalBlockOrReport/panel/StateDefault/block");
    look("a friend");
    tapText("button_yes");
    waitFor([&] { return shows("block_done"); });
    while (!isOpen() && dialog<>()) {
        back();
        run(1);
    }
    EXPECT_TRUE(isOpen()) << "where she came from";
    EXPECT_EQ(count("Is the moon in?"), 0u);
    EXPECT_EQ(send("UserReport", {{"otherUser", bobsId}, {"messageReason", "the moon"}})["code"], Value(1));
    playOn(bob);
    back();
    run(0.5);
    open();
    say("Hello?");
    playOn(ann);
    run(0.5);
    EXPECT_EQ(count("Hello?"), 0u);
}

TEST_F(ChatJourney, ComesBackByItself) {
    begin("settled");
    open();
    say("One.");
    device().stallSocket();
    say("Two.");
    say("Three.");
    EXPECT_EQ(count("Two."), 0u);
    cutConnection();
    waitFor([] { return !connected(); });
    look("nap");
    restoreConnection();
    waitFor(connected, minute);
    run(1);
    for (const char* line : {"One.", "Two.", "Three."}) EXPECT_EQ(count(line), 1u) << line;

    tap("chatPanel/panel/close");
    run(1);
    cutConnection();
    waitFor([] { return !connected(); });
    restoreConnection();
    open();
    EXPECT_EQ(count("Two."), 1u) << "also when it was hidden meanwhile";
    look("back");
    restart(minute);
    open();
    EXPECT_EQ(count("Two."), 1u);
}

TEST_F(ChatJourney, ALineThatNobodyAnswersIsSaidAgain) {
    begin("settled");
    open();
    device().stallSocket();
    say("Anybody?");
    run(2);
    look("on its way");
    const Object* waits = Scene::current().find("send/lineWaits");
    ASSERT_TRUE(waits);
    EXPECT_EQ(waits->scale().x, waits->scale().y) << "a small drop is no thin one";
    run(13);
    EXPECT_FALSE(Scene::current().find("send/lineWaits"));
    EXPECT_EQ(count("Anybody?"), 1u);
}

TEST_F(ChatJourney, AFriendSaysHelloOnceAndNotEachTimeThatHeChangesHisDevice) {
    auto isGreeted = [&] {
        std::string words = StringLocalized("says_hi", {"|"}).value().string();
        return robot.waitFor([&] { return shows(words.substr(words.find('|') + 1)); }, 20);
    };
    pass(12 * hour);  // in the evening friends are in
    begin("settled");
    EXPECT_TRUE(isGreeted());
    restart(10 * minute);
    EXPECT_FALSE(isGreeted());
    restart(day);
    EXPECT_TRUE(isGreeted());
}

TEST_F(ChatJourney, NoticesComeOneAfterAnother) {
    begin("settled");
    auto hear = [from = 1](const char* cmd, const char* name) mutable {
        SocketManager::receiveFrame("p2p", {{"cmd", cmd}, {"from", std::to_string(++from)}, {"_n", name}, {"_p", ""}});
    };
    auto says = [&](const char* text, const char* name) { return shows(StringLocalized(text, {name}).value()); };
    run(8);  // a friend who is in says hello
    hear("HIB", "One");
    hear("HIB", "<b>Two");
    hear("HIB", "Three");
    run(1.5);
    EXPECT_TRUE(says("says_hi_back", "One") && !says("says_hi_back", "<b>Two"));
    run(5);
    EXPECT_TRUE(says("says_hi_back", "<b>Two"));
    look("a toast", 0);

    Helpers::reloadContext();  // takes the toast along, but not those that wait
    waitFor([&] { return says("says_hi_back", "Three"); });
    send("ToastsSet", {{"auto", 1}});
    run(6);
    hear("HIB", "Four");
    run(1.5);
    EXPECT_FALSE(says("says_hi_back", "Four"));
}

TEST_F(ChatJourney, NoticesWaitUntilNoDialogIsOpen) {
    begin("settled");
    run(8);  // a friend who is in says hello
    auto hear = [from = 1](const char* cmd, const char* name) mutable {
        SocketManager::receiveFrame("p2p", {{"cmd", cmd}, {"from", std::to_string(++from)}, {"_n", name}, {"_p", ""}});
    };
    auto says = [&](const char* name) { return shows(StringLocalized("says_hi_back", {name}).value()); };
    ModalUserSearch::Make();
    waitFor([&] { return dialog<ModalUserSearch>(); });
    hear("HIB", "One");
    size_t before = server.commands("MessagesSync").size();
    hear("MSG", "Two");
    run(3);
    EXPECT_FALSE(says("One"));
    EXPECT_GT(server.commands("MessagesSync").size(), before) << "an open letterbox would show it";
    back();
    waitFor([&] { return says("One"); });
    run(1.2);
    ModalUserSearch::Make();
    run(1.5);
    EXPECT_FALSE(says("One")) << "it makes way";

    hear("HIB", "Three");
    run(50);
    back();
    run(4);
    EXPECT_FALSE(says("Three")) << "it is old news";
}

TEST_F(ChatJourney, AMutedPlayerIsToldForHowLong) {
    begin("settled");
    server.setRow(me(), "personal", "", {{"global_mute", static_cast<int64_t>(firstMoment + day)}});
    send("EmptyRequest");
    open();
    say("Hm?");
    waitFor([&] { return dialog<ModalMessage>(); });
    look("muted");
    EXPECT_EQ(count("Hm?"), 0u);
    EXPECT_EQ(written(), "");
}

// The rooms have a button of their own for it.
TEST_F(ChatJourney, ItsDotInTheLobbyIsTrueAlsoAfterAVisitToTheRooms) {
    auto isLit = [] { return Scene::current().find("knobs/chat/unread") != nullptr; };
    begin("settled");
    waitFor(isLit);
    tapText("feature_rooms");
    waitFor([&] { return dialog(); });
    run(3);
    while (dialog()) back(), run(2);
    EXPECT_TRUE(isLit()) << "not read yet";
    tap("knobs/chat");
    waitFor(isOpen);
    run(1);
    back();
    run(1);
    EXPECT_FALSE(isLit()) << "he has read it";
}
