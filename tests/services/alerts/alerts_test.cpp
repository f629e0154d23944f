/*
 * Checks how alerts count what waits for a player and how badges and message counters show it. The
 * fixture signs a player in and writes rows into his sets; alerts take their counts from these
 * rows, sums add up other alerts, and the widgets turn a count into text.
 * AlertManager::InitAlerts() has to run after each sign-in before the built-in alerts can be
 * looked up.
 */
#include "engine/draw/image.hpp"
#include "engine/template/template.hpp"
#include "engine/text/label.hpp"
#include "net/pipeline/server_time.hpp"
#include "services/alerts/alert_manager.hpp"
#include "services/alerts/red_dot.hpp"
#include "tests/common/common_test.hpp"

namespace {
class AlertsTest : public CommonTest {
protected:
    AlertsTest() {
        table("feature_unlocks", R"({"4": {"active": 1, "req_ml": "0"}})");
        signIn("1");
    }
    static void signIn(const char* id) {
        TabulonAuthority& server = Tabulon::GetAuthority(Tabulon::AuthorityType::Server);
        server.addDef("user", *Json::read(R"({"users": [], "personal": [], "currencies": ["type"], "messages": ["id"],
            "friends": ["id"], "tournament_prizes": ["id"], "club_card_cells": ["id"], "referred_users": ["id"],
            "feature_unlocks": ["type"]})")
                                   .ifMap());
        Game::setMe(server.get<User>(id));
        // The spin is 100 seconds away, so that it does not count until a test moves the time into
        // the past.
        Game::Me()->personal()->set("daily_spin_reset", ServerTime::Now() + 100);
    }
    static void row(const char* set, int key, const Map& columns) {
        (*Game::Me())[set]->update({{"key", std::to_string(key)}}, columns);
    }
    static void have(int currency, int amount) {
        row("currencies", currency, {{"type", currency}, {"amount", amount}});
    }
    // GetAlert() gives null until InitAlerts() has run for the current player, so this is for use
    // after it.
    static int32_t count(const char* key) { return AlertManager::GetAlert(key)->count(); }

    static Object& dot(const std::string& fields) {
        return Template::read("dot", R"({"name": "dot", "Image": {}, "children": [{"name": "count", "Label": {}}],
            "RedDot": {"_count": "count", )" +
                                         fields + "}}")
            ->copy();
    }
    static std::string shown(Object& dot) {
        std::string label = dot.getBelow<Label>()->text().string();
        EXPECT_EQ(dot.get<Image>()->alpha(), label.empty() ? 0 : 1);
        return label;
    }
};
}  // namespace

TEST_F(AlertsTest, EachKindCountsWhatWaits) {
    AlertManager::InitAlerts();
    int32_t now = ServerTime::Now();
    // Two of the five count: 1, unread and sent before now, and 4, read but with an attachment not
    // yet opened. The others just miss: 2 is sent at this very second, 3 has an empty attachment,
    // and that of 5 was opened.
    row("messages", 1, {{"read_time", 0}, {"send_time", now - 1}});
    row("messages", 2, {{"read_time", 0}, {"send_time", now}});
    row("messages", 3, {{"read_time", 5}, {"attachment", "[]"}});
    row("messages", 4, {{"read_time", 5}, {"attachment", "[1]"}});
    row("messages", 5, {{"read_time", 5}, {"attachment", "[1]"}, {"att_opened", 1}});
    EXPECT_EQ(count("Messages"), 2);

    row("tournament_prizes", 1, {{"tier_id", 0}});
    row("tournament_prizes", 2, {{"tier_id", 2}});
    row("tournament_prizes", 3, {{"tier_id", 2}, {"claimed", 1}});
    have(23, 3);
    EXPECT_EQ(count("Spin"), 3);
    Game::Me()->personal()->set("daily_spin_reset", now - 1);
    have(4, 10);
    // Two messages, one prize, four spins and ten tickets. The prize is row 2, since row 1 has
    // tier 0 and row 3 is claimed; the spins are the 3 held and the daily one now due.
    EXPECT_EQ(count("ProgressionMenu"), 2 + 1 + 4 + 10);

    row("referred_users", 1, {{"rewards", "[1,2]"}});
    EXPECT_EQ(count("Settings"), 2);
    EXPECT_EQ(count("ProgressionMenu"), 2 + 1 + 4 + 10 + 2);

    row("club_card_cells", 1, {{"status", "Daubed"}});
    row("club_card_cells", 2, {{"status", "Open"}});
    have(13, 5);
    EXPECT_EQ(count("Club"), 6);

    row("friends", 1, {{"state", "Asked"}});
    row("friends", 2, {{"state", "Friends"}});
    EXPECT_EQ(count("Friends"), 1);
    (*Game::Me())["friends"]->delete_(Map{{"key", "1"}});
    EXPECT_EQ(count("Friends"), 0);
}

TEST_F(AlertsTest, SumsLeaveOutWhatIsBelowItsThresholdAndTellOnlyOfChanges) {
    AlertManager::InitAlerts();
    AlertPtr inner = AlertManager::GetOrCreateAlert("inner", {AlertManager::GetAlert("MinigamesLimited"), nullptr});
    AlertPtr outer = AlertManager::GetOrCreateAlert("outer", {inner, AlertManager::GetAlert("ClubBalls")});
    outer->onUpdate.add([&] { tell(std::to_string(outer->count())); });
    // 99 is below the limit of MinigamesLimited and leaves the sum at 0, so nothing is told. 100
    // is told once although it is set twice, then 0; the two balls count without such a limit.
    for (int tickets : {99, 100, 100, 0}) have(4, tickets);
    have(13, 2);
    EXPECT_EQ(take(), "100 0 2 ");
    // A key that exists gives back its alert, whatever class is asked for; 7 is no alert, so the
    // odd list stays at 0.
    EXPECT_EQ(AlertManager::GetOrCreateAlert("outer", "AlertFriends"), outer);
    EXPECT_EQ(AlertManager::GetOrCreateAlert("odd", "AlertList", {7})->count(), 0);
}

TEST_F(AlertsTest, AnotherPlayerHasAlertsOfHisOwn) {
    AlertManager::onInitialized->add([&] { tell("ready"); });
    have(13, 5);
    AlertManager::InitAlerts();
    AlertManager::InitAlerts();
    EXPECT_EQ(take(), "ready ");

    // The alerts go with the first player, and so does the listener: nothing is told when those of
    // the second are set up.
    signIn("2");
    EXPECT_FALSE(AlertManager::Initialized());
    EXPECT_EQ(AlertManager::GetAlert("Club"), nullptr);
    have(13, 1);
    AlertManager::InitAlerts();
    EXPECT_EQ(count("Club"), 1);
    EXPECT_EQ(take(), "");
}

TEST_F(AlertsTest, ABadgeWaitsForTheAlertsAndFollowsItsOwn) {
    Object &plain = dot(R"("_alertKey": "Minigames")"), &limited = dot(R"("_alertKey": "MinigamesLimited")"),
           &sum = dot(R"("_alertKeys": ["Minigames", "none", "ClubBalls"], "_useExclamationForOneAlert": false)"),
           &locked = dot(R"("_alertKey": "Minigames", "_featureUnlockId": 4)");
    have(4, 7);
    frames();
    EXPECT_EQ(shown(plain), "");
    AlertManager::InitAlerts();
    // The texts are those of plain, limited, sum and locked. One alert shows as an exclamation
    // mark unless the badge turns that off, and more than 99 show as 99+. The sum leaves out the
    // unknown key, and the locked badge stays blank until feature 4 is unlocked below.
    for (auto [tickets, all] :
         {std::pair{7, "7||7|"}, {1, "!|!|1|"}, {99, "99||99|"}, {100, "99+|99+|99+|"}, {-2, "|||"}}) {
        have(4, tickets);
        EXPECT_EQ(shown(plain) + "|" + shown(limited) + "|" + shown(sum) + "|" + shown(locked), all);
    }

    row("feature_unlocks", 4, {{"type", 4}, {"unlocked", 1}});
    plain.get<RedDot>()->setupCustom(nullptr);
    have(4, 3);
    EXPECT_EQ(shown(locked), "3");
    EXPECT_EQ(shown(plain), "");
}

TEST_F(AlertsTest, ABadgeOfASumHasEachOfItsAlertsLookAnew) {
    // The count is 0 until refreshAlert() runs, so a 5 on the badge proves that setting up the
    // list refreshed its members.
    struct Late : Alert {
        void refreshAlert() override { letters = 5, updateCount(); }
        int32_t tabulateCount() override { return letters; }
        int32_t letters = 0;
    };
    Object& badge = dot(R"("_alertKey": "none")");
    badge.get<RedDot>()->setupCustom(std::make_shared<AlertList>(std::vector<AlertPtr>{std::make_shared<Late>()}));
    EXPECT_EQ(shown(badge), "5");
}

TEST_F(AlertsTest, ACounterOfLettersKeepsToItsFolders) {
    // The fields bring their own comma, unlike those of dot(), so that they can be left out.
    auto counter = [](const std::string& fields) -> Object& {
        return Template::read("counter", R"({"name": "counter", "children": [{"name": "unread", "Label": {}}],
            "MessageCounter": {"_counter": "unread")" +
                                             fields + "}}")
            ->copy();
    };
    Object &all = counter(""), &second = counter(R"(, "_folders": [2])"), &fifth = counter(R"(, "_folders": [5])");
    auto shown = [](Object& counter) {
        Object& unread = *counter.child("unread");
        return unread.activeSelf() ? unread.get<Label>()->text().string() : "";
    };
    // Letter 3 alone lies in folder 2, so the counter without folders shows 3, that of folder 2
    // shows 1, and that of folder 5 hides its label.
    for (int letter : {1, 2, 3}) row("messages", letter, {{"read_time", 0}, {"folder", letter == 3 ? 2 : 1}});
    EXPECT_EQ(shown(all) + "|" + shown(second) + "|" + shown(fifth), "3|1|");
    for (int letter : {1, 2, 3}) row("messages", letter, {{"read_time", 5}});
    EXPECT_EQ(shown(all) + shown(second), "");
}
