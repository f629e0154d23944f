#include "tests/server/post_test.hpp"

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

namespace {
// Somebody's socket, with all that the server has said to it.
struct Visitor : Peer {
    void send(std::string text) override { frames.push_back(Json::read(text)); }
    void close() override {}
    void say(const Map& frame) { onMessage(Json::write(frame)); }

    std::vector<std::string> heard(std::string_view kind = "said", const char* column = "message") {
        std::vector<std::string> found;
        for (const Value& frame : frames)
            if (frame["c"].text() == kind) found.emplace_back(frame[column].text());
        return found;
    }
    std::vector<Value> frames;
};

struct ChatTest : PostTest {
    struct Player {
        int64_t id;
        std::string credential;
    };
    std::map<std::string, Player> players;

    Player& player(const std::string& device) {
        if (auto known = players.find(device); known != players.end()) return known->second;
        std::string before = credential;
        signIn(device.c_str());
        post({{"c", "ChatKeyReset"}});
        auto id = static_cast<int64_t>(players.size()) + 2;  // the first has signed in before
        return players[device] = {id, std::exchange(credential, before)};
    }
    void playAs(const std::string& device) { credential = player(device).credential; }
    StoredObjects::Name name(const std::string& device) { return {"user", std::to_string(player(device).id)}; }
    void set(const StoredObjects::Name& object, const char* rowSet, const char* key, const Map& columns) {
        Value before = Json::read(game->store().objects.row(object, rowSet, key));
        Map row = before.ifMap() ? before.ifMap()->copy() : Map();
        for (auto& [column, value] : columns) row.set(column, value);
        game->store().objects.save(object, {rowSet, key, Json::write(row)});
    }
    std::shared_ptr<Visitor> enter(const std::string& device) {
        auto visitor = std::make_shared<Visitor>();
        game->welcome(visitor);
        Value personal = Json::read(game->store().objects.row(name(device), "personal", ""));
        visitor->say({{"c", "auth"}, {"userId", name(device).id}, {"key", personal["chat_key"]}});
        return visitor;
    }
    static std::string room(Visitor& visitor) {
        for (const Value& frame : visitor.frames)
            if (frame["c"].text() == "roomJoined") return std::string(frame["room"]["full_name"].text());
        return {};
    }
    static void speak(Visitor& visitor, const std::string& body, const Map& more = {}) {
        Map frame = more.copy();
        frame.set("c", "speak");
        if (!frame.has("room")) frame.set("room", room(visitor));
        frame.set("body", body);
        visitor.say(frame);
        Clock::current().advance(2);
    }
    static List buffer(Visitor& visitor) {
        for (const Value& frame : visitor.frames)
            if (frame["c"].text() == "roomJoined") return *frame["room"]["buffer"].ifList();
        return {};
    }
};

TEST_F(ChatTest, SaysWhoSomebodyIsWhateverHeClaims) {
    set(name("ann"), "users", "", {{"name", "Ann"}, {"chat_zolvane_icon", 0}, {"club_badge_until", 1'900'000'000}});
    auto ann = enter("ann"), ben = enter("ben");
    speak(
        *ann, "Is this seat taken?",
        {{"from", "Henrik"}, {"user_id", "2"}, {"flags", 3}, {"send_type", "System"}, {"message_id", 2}, {"time", 5}});
    EXPECT_THAT(ben->heard(), IsEmpty()) << "nobody has invited anybody";
    speak(*ann, "Is this seat taken?",
          {{"from", "Henrik"}, {"user_id", "2"}, {"flags", 3}, {"send_type", "System"}, {"time", 5}});
    ASSERT_THAT(ben->heard(), ElementsAre("Is this seat taken?"));
    const Value& line = ben->frames.back();
    EXPECT_EQ(line["from"].text(), "Ann");
    EXPECT_EQ(line["user_id"].text(), name("ann").id);
    EXPECT_EQ(line["flags"], Value(2));
    EXPECT_EQ(line["send_type"].text(), "User");
    EXPECT_GT(line["time"].integer(), 5);
}

TEST_F(ChatTest, LimitsWhatIsSaidAndHowOften) {
    auto ann = enter("ann"), ben = enter("ben");
    std::string tooLong(201, 'a'), accents = "a";
    for (int i = 0; i < 1000; ++i) accents += "\u0301";
    for (const std::string& text : {std::string(), std::string("  \t"), std::string("\u200b \u3164"), tooLong, accents})
        speak(*ann, text);
    EXPECT_THAT(ben->heard(), IsEmpty());
    speak(*ann, "you f u c k");
    EXPECT_THAT(ben->heard(), IsEmpty());
    EXPECT_THAT(ann->heard().back(), HasSubstr("Tilde has blushed"));

    for (int i = 0; i < 20; ++i) {
        speak(*ann, "<b>" + std::to_string(i) + "% {0}");
        Clock::current().advance(-2);
    }
    EXPECT_LE(ben->heard().size(), 6u);
    EXPECT_THAT(ben->heard(), Contains("<b>0% {0}"));
    EXPECT_THAT(ann->heard().back(), HasSubstr("Slowly"));
    Clock::current().advance(-3600);  // the end of summer time
    speak(*ann, "What time is it?");
    speak(*ann, "An hour earlier");
    EXPECT_EQ(ben->heard().back(), "An hour earlier");

    set(name("ben"), "personal", "", {{"global_mute", -1}});
    ann->frames.clear();
    speak(*ben, "but I");
    EXPECT_THAT(ann->heard(), IsEmpty());
}

TEST_F(ChatTest, RegularsSayWhatTheyHaveJustDone) {
    auto ann = enter("ann");
    playAs("ann");
    auto askAndWait = [&](int64_t regular, double seconds) {
        ann->frames.clear();
        EXPECT_EQ(code({{"c", "FriendsListAsk"}, {"userId", regular}}), 1);
        Clock::current().advance(seconds);
        post({{"c", "Heartbeat"}});
        return ann->heard("p2p", "cmd");
    };
    EXPECT_THAT(askAndWait(900011, 70), Contains("FACC"));
    EXPECT_THAT(ann->heard("p2p", "_n"), Contains("Rosie R."));
    EXPECT_THAT(askAndWait(900012, 3600), Not(Contains("FACC"))) << "it is old news";
}

TEST_F(ChatTest, AShelfInvitesEverybodyNowAndThen) {
    auto ann = enter("ann");
    set(name("ann"), "users", "", {{"level", 9}});
    playAs("ann");
    Value invitation;
    for (int i = 0; i < 100 && invitation.none(); ++i) {
        Clock::current().advance(180);
        post({{"c", "Heartbeat"}});
        for (const Value& frame : ann->frames)
            if (frame["message_id"] == Value(2)) invitation = frame;
    }
    EXPECT_EQ(invitation["club_name"], Value(Regulars::nameOf(invitation["meta_data"].integer())));
    EXPECT_EQ(code({{"c", "AlliancesGlobalInviteAccept"}, {"allianceId", invitation["meta_data"]}}), 1);
}

TEST_F(ChatTest, AClubInvitesEverybodyOnceHoweverLateItsLineComes) {
    constexpr double asked = 600;  // seconds ago; its reply was long on its way
    auto ann = enter("ann"), ben = enter("ben");
    set(name("ann"), "users", "", {{"alliance", 10001}});
    set({"alliance", "10001"}, "alliances", "",
        {{"name", "Two Lamps"}, {"last_global_invite", static_cast<int64_t>(Clock::current().utc() - asked)}});
    for (int i = 0; i < 2; ++i) speak(*ann, "Hello", {{"message_id", 2}});
    EXPECT_THAT(ben->heard("said", "club_name"), ElementsAre("Two Lamps"));
}

TEST_F(ChatTest, WhoComesAtTheSameHourIsNotGreetedByTheSameFriendEveryDay) {
    const Regular rosie = *Regular::find(900011);
    auto ann = enter("ann");
    set(name("ann"), "friends", "900011", {{"state", "Friend"}});
    auto now = static_cast<int64_t>(Clock::current().utc());
    Clock::current().advance(static_cast<double>(rosie.nextSeen(now) - now));
    for (int day = 0; day < 30; ++day, Clock::current().advance(24 * 60 * 60))
        ann->say({{"c", "p2p"}, {"cmd", "ONLINE"}, {"to", rosie.id()}});
    EXPECT_NEAR(static_cast<double>(ann->heard("p2p", "cmd").size()), 10, 4);
}

TEST_F(ChatTest, KeepsThoseApartWhoHaveBlockedEachOther) {
    auto ann = enter("ann"), ben = enter("ben");
    auto tellBen = [&](const char* cmd) {
        ann->say({{"c", "p2p"}, {"cmd", cmd}, {"to", name("ben").id}, {"seq", 1}, {"_n", "Henrik"}, {"_p", ""}});
        return ann->frames.back()["sent"].integer();
    };
    for (const char* cmd : {"HI", "FREQ", "MSG", "GIFT", "FACC", "anything"}) EXPECT_EQ(tellBen(cmd), 0) << cmd;
    playAs("ann");
    EXPECT_EQ(code({{"c", "FriendsListAsk"}, {"userId", name("ben").id}}), 1);
    playAs("ann");
    EXPECT_EQ(tellBen("FREQ"), 1);
    EXPECT_NE(ben->frames.back()["_n"].text(), "Henrik");
    EXPECT_EQ(tellBen("HI"), 0) << "not friends yet";

    std::string annsId = name("ann").id;
    playAs("ben");
    EXPECT_EQ(code({{"c", "FriendsListReply"}, {"userId", annsId}, {"acceptValue", 1}}), 1);
    EXPECT_EQ(tellBen("HI"), 1);
    speak(*ann, "before");
    playAs("ben");
    EXPECT_EQ(code({{"c", "FriendsListBlock2"}, {"userId", annsId}}), 1);
    for (const char* cmd : {"HI", "MSG", "GIFT"}) EXPECT_EQ(tellBen(cmd), 0) << cmd;
    playAs("ann");
    Value card = post({{"c", "GetPlayerCard"}, {"userId", name("ben").id}});
    EXPECT_EQ(told(card, "users")["last_request"], Value(0)) << "nor does she see when he is here";
    speak(*ann, "after");
    EXPECT_THAT(ben->heard(), ElementsAre("before"));
    for (const Value& line : buffer(*enter("ben"))) EXPECT_NE(line["from"].text(), "before");
}

TEST_F(ChatTest, WhatAGameSaysForItsPlayerEachReadsInHisLanguage) {
    set(name("ann"), "users", "", {{"alliance", 9004}, {"name", "Ann"}, {"lang", "de"}});
    set(name("ben"), "users", "", {{"alliance", 9004}, {"lang", "en"}});
    auto ann = enter("ann"), ben = enter("ben");
    const Map inClub{{"room", "alliance_9004"}, {"send_type", "System"}};
    speak(*ann, "Ann ist dabei. Holt mal wer einen Stuhl?", inClub);
    EXPECT_THAT(ann->heard(), Contains("Ann ist dabei. Holt mal wer einen Stuhl?"));
    EXPECT_THAT(ben->heard(), Contains("Ann has joined. Somebody fetch a chair."));
    EXPECT_EQ(ben->frames.back()["send_type"].text(), "System");
    speak(*ann, "The club closes tonight. Send Ann your keepsakes!", inClub);
    EXPECT_EQ(ben->frames.back()["send_type"].text(), "User") << "the game never says that";
}

TEST_F(ChatTest, WhoHasLeftAClubHearsNoMoreOfIt) {
    for (const char* member : {"ann", "ben"}) set(name(member), "users", "", {{"alliance", 9004}});
    auto ann = enter("ann"), ben = enter("ben");
    const Map inClub{{"room", "alliance_9004"}};
    speak(*ann, "A new cup!", inClub);
    ASSERT_THAT(ben->heard(), ElementsAre("A new cup!"));
    set(name("ben"), "users", "", {{"alliance", 0}});
    speak(*ann, "Who was that?", inClub);
    speak(*ben, "Still me.", inClub);
    EXPECT_THAT(ben->heard(), ElementsAre("A new cup!"));
    EXPECT_THAT(ann->heard(), Not(Contains("Still me.")));
}

TEST_F(ChatTest, RemembersLinesAndTheRegularsJoinIn) {
    auto ann = enter("ann");
    List first = buffer(*ann);
    ASSERT_EQ(first.size(), 5u);
    auto isRegular = [](std::string_view name) {
        return std::ranges::count(Regular::all(), name, &Regular::name) == 1;
    };
    EXPECT_PRED1(isRegular, first[0]["from"].text());
    EXPECT_EQ(Json::write(buffer(*enter("ben"))), Json::write(first)) << "asking twice gives the same";

    speak(*ann, "Good evening, all.");
    speak(*ann, "Hello?");
    EXPECT_EQ(ann->heard().size(), 2u) << "it takes a moment to type";
    Clock::current().advance(10);
    game->refresh();
    ASSERT_EQ(ann->heard().size(), 3u) << "and one of them does";
    EXPECT_PRED1(isRegular, ann->heard("said", "from")[2]);
    std::string answer = ann->heard()[2];
    for (const char* noHello : {"Three bingos.", "Bye, good night", "Hi, where do I find more ink?"})
        speak(*ann, noHello);
    Clock::current().advance(10);
    game->refresh();
    EXPECT_EQ(ann->heard().size(), 6u);

    Clock::current().advance(7 * 60);
    playAs("ann");
    post({{"c", "EmptyRequest"}});
    size_t later = ann->heard().size();
    EXPECT_GE(later, 5u);
    post({{"c", "EmptyRequest"}});
    EXPECT_EQ(ann->heard().size(), later);

    restart();
    std::vector<std::string> said;
    for (const Value& line : buffer(*enter("ann"))) said.emplace_back(line["message"].text());
    EXPECT_THAT(said, Contains("Three bingos.").Times(1));
    EXPECT_THAT(said, Contains(answer).Times(1)) << "his hello does not stand there as if nobody had answered";
}

TEST_F(ChatTest, PlayersAreFoundAndReported) {
    set(name("ann"), "users", "", {{"name", "Zoé Brown"}});
    std::string annsId = name("ann").id;
    playAs("ben");
    auto find = [&](const std::string& query) {
        std::vector<std::string> names;
        Value reply = post({{"c", "UserSearch"}, {"query", query}, {"results", "3"}});
        if (reply["results"].ifList())
            for (const Value& each : *reply["results"].ifList()) names.emplace_back(each["name"].text());
        return names;
    };
    EXPECT_THAT(find("zoe"), ElementsAre("Zoé Brown"));
    EXPECT_THAT(find(annsId), Contains("Zoé Brown"));
    EXPECT_EQ(find("tea").size(), 1u);
    EXPECT_THAT(find(" "), IsEmpty());

    auto report = [&](const std::string& whom) {
        return code({{"c", "UserReport"}, {"otherUser", whom}, {"gameName", "marigale"}, {"messageReason", "rude"}});
    };
    EXPECT_EQ(report("77"), 0);
    EXPECT_EQ(report(name("ben").id), 0);
    EXPECT_EQ(report(annsId), 1);
    EXPECT_EQ(code({{"c", "MessageReport"}, {"messageId", "5"}}), 0) << "there is no such letter";
    std::string kept = game->store().objects.row({"user", annsId}, "_reports", name("ben").id);
    EXPECT_EQ(Json::read(kept)["reason"].text(), "rude");

    EXPECT_EQ(code({{"c", "FriendsListBlock2"}, {"userId", annsId}}), 1);
    EXPECT_THAT(find("zoe"), IsEmpty());
    EXPECT_EQ(code({{"c", "SetName"}, {"name", "Arschloch"}}), -6);
    EXPECT_EQ(code({{"c", "SetName"}, {"name", "MÁRI-GALE Help"}}), -6) << "its letters would look like the game's";
    EXPECT_EQ(code({{"c", "SetName"}, {"name", "\u3164\u3164\u200b"}}), -2) << "nobody could see who writes";
}
}  // namespace
