/*
 * Plays a round in a real browser, with a broken download before it and a reload after it, and
 * compares what the page shows with what the server has stored. While a browser command waits,
 * serve() moves the server's clock and polls the listener. Requests end up in answer(), which
 * counts them and spoils a few on purpose. The test finds objects by their path in the running
 * program, taps those that answer, and repeats this until a condition holds.
 */
#include <gmock/gmock.h>

#include <chrono>
#include <filesystem>
#include <set>

#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "server/http/listener.hpp"
#include "server/regulars/regulars.hpp"
#include "tests/journeys/support/journey_server.hpp"
#include "tests/web/browser.hpp"

// The web build as a player has it: in a browser, from the practice server, over the network, in real time. Nothing
// here counts seconds: each step waits for what must come.
namespace {
constexpr double firstMoment = 1'799'920'800;  // that of journeys
constexpr int tokens = 27;
const char* const lobbyPlay = "interaction/playPlace/play";
const char* const purse = "tokens/body/amount";

struct WebJourney : testing::Test {
    std::vector<std::string> errors;
    // Whatever is logged as neither a message nor a warning makes the test fail in TearDown().
    JourneyServer server{firstMoment, [this](LogKind kind, std::string_view line) {
                             if (kind != LogKind::Message && kind != LogKind::Warning) errors.emplace_back(line);
                         }};
    DesktopFolder page{WEB_PAGE};
    int rounds = 0, daubs = 0;         // that the game has told the server of
    size_t travelled = 0;              // bytes of the page and the program, without what the game then asks for
    std::vector<std::string> content;  // the files that the first content has come in
    std::set<std::string> later;       // what the game has then asked for
    int again = 0;                     // and how often it asked for what the browser had
    std::string refused;               // the first of it, with an answer that the browser keeps
    // Port 0 lets the system choose a free one, which `place` then reads.
    Listener listener{0,
                      {[this](const Question& question) { return answer(question); },
                       [this](const std::shared_ptr<Peer>& peer) {
                           server.inside([&](PracticeGame& game) { game.welcome(peer); });
                       }}};
    std::string place = "127.0.0.1:" + std::to_string(listener.port());
    std::chrono::steady_clock::time_point start = std::chrono::steady_clock::now();
    // Must stay the last field: its constructor already calls serve(), which uses the server, the
    // listener and the start time. It is also the first to go, while these still exist.
    Browser browser{[this] { serve(); }};

    WebJourney() {
        server.inside([&](PracticeGame& game) {
            game.handOutPage(PageShelf(page));
            game.setAddress(place);
        });
        server.setSetting("post_game_unlocks", List());
    }
    // Errors that a test expects must have been taken by then, as any that are left count as
    // failures. The picture is taken only when something has failed.
    void TearDown() override {
        for (std::string& error : browser.takeErrors()) errors.push_back("browser: " + error);
        EXPECT_THAT(errors, testing::IsEmpty());
        if (HasFailure()) DesktopFolder(WEB_PAGE "/..").write("failure.png", browser.picture());
    }

    Answer answer(const Question& question) {
        // The line breaks in the middle of the first content, and once more when the page goes on.
        bool isContent = question.path.starts_with("/marigale.data");
        if (isContent) content.push_back(question.path);
        // The first request for content gets half of it, the second gets a refusal, and later ones
        // are answered in full.
        if (isContent && content.size() == 2) return {"", 503, "text/plain"};
        bool isLater = question.path.starts_with("/content/");  // a busy host refuses the first
        if (isLater && refused.empty()) {
            // Returns before the path is put into `later`, so finding it there afterwards proves
            // that the game asked a second time.
            refused = question.path;
            return {.body = "", .status = 503, .type = "text/plain", .lasts = true};
        }
        if (isLater && !later.insert(question.path).second) ++again;
        if (const Map& fields = question.form.fields; fields["c"].text() == "BingoGameEnd") {
            ++rounds;
            // A missing or unreadable number counts as none.
            daubs += Convert::integer32(fields["daubs"]).value_or(0);
        }
        Answer answer;
        server.inside([&](PracticeGame& game) { answer = game.answer(question); });
        if (isContent && content.size() == 1) answer.body.resize(answer.body.size() / 2);
        // Commands carry form fields, and so they are left out, as is the later content.
        if (question.form.fields.empty() && !question.path.starts_with("/content/")) travelled += answer.body.size();
        return answer;
    }
    void serve() {
        std::chrono::duration<double> passed = std::chrono::steady_clock::now() - start;
        // The game's clock runs at the pace of the real one, from the first moment on.
        server.setTime(firstMoment + passed.count());
        server.inside([&](PracticeGame&) { listener.poll(); });
    }

    // The objects at a path, as journeys name them; see page_reach.cpp. None while the game is not there yet.
    Value find(std::string_view path) {
        // Gives an empty list until the program runs, so a waiting loop may ask from the start.
        // The path goes in as JSON, which is also a valid script literal, and its copy in the
        // program's memory has to be freed.
        return browser.run(
            "typeof Module === 'object' && Module.calledRun ? (path => {"
            "    const at = stringToNewUTF8(path), found = JSON.parse(UTF8ToString(_pageFind(at)));"
            "    _free(at);"
            "    return found;"
            "})(" +
            Json::write(path) + ") : []");
    }
    std::string textAt(std::string_view path) { return std::string(find(path)[0]["text"].text()); }

    // The upper limit is only there to end a test that has failed.
    template <class Condition>
    void until(const std::string& what, Condition condition) {
        constexpr auto longest = std::chrono::minutes(5);
        // There is no pause in the loop. The condition must talk to the browser, since serve()
        // runs only during such a call and nothing would move on without it.
        for (auto end = std::chrono::steady_clock::now() + longest; !condition();)
            if (std::chrono::steady_clock::now() > end) throw std::runtime_error("waited in vain for " + what);
    }
    // Taps the first object at the path that takes taps at this moment. False means that there was
    // none and nothing was tapped.
    bool tapIfThere(std::string_view path) {
        Value found = find(path);
        for (const Value& each : found.ifList() ? *found.ifList() : List())
            if (each["answers"].flag()) {
                browser.tap(each["x"].number(), each["y"].number());
                return true;
            }
        return false;
    }
    void tap(const std::string& path) {
        until(path, [&] { return tapIfThere(path); });
    }
    // What a second page says when the player opens one.
    void openAnotherPage() { browser.run("new BroadcastChannel('marigale').postMessage('plays')"); }
    // A page without that element says nothing, which is no error.
    bool pageSays(std::string_view words) {
        Value said = browser.run("(document.getElementById('words') || {}).textContent || ''");
        return said.text().find(words) != std::string_view::npos;
    }
    void reachLobby() {
        // Works from the first visit, from the story and from the lobby itself: each turn taps at
        // most one thing that stands in the way and then looks again.
        until("the lobby", [&] {
            tapIfThere("choices/guest") || tapIfThere("openingStory/advance");
            return find(lobbyPlay)[0]["answers"].flag();
        });
    }

    Value stored(std::string_view rowSet, std::string_view key) {
        std::string player;
        server.inside([&](PracticeGame& game) {
            auto players = game.store().objects.owners("user", "users", "");
            // The regulars are stored as users too. Without them exactly one player must be left;
            // a second would mean that the browser came back as somebody new.
            std::erase_if(players, [](const std::string& id) { return Regular::find(std::stoll(id)).has_value(); });
            EXPECT_EQ(players.size(), 1u) << "the browser has forgotten who plays";
            if (!players.empty()) player = players[0];
        });
        return server.row({"user", player}, rowSet, key);
    }
    int64_t storedTokens() {
        return Convert::integer(stored("currencies", std::to_string(tokens))["amount"]).value_or(0);
    }
    // Keeps only the digits, so 1,250 becomes 1250. Without any it gives -1, which cannot be taken
    // for the 0 of a missing row.
    int64_t shownTokens() {
        std::string digits = textAt(purse);
        std::erase_if(digits, [](char c) { return c < '0' || c > '9'; });
        return Convert::parseInteger(digits).value_or(-1);
    }
};

TEST_F(WebJourney, ARoundIsPlayedToItsEndAndKeptOverAReload) {
    server.beginNewPlayersAs("settled", {{"users", Map{{"", Map{{"skip_main_queue_pops", 1}}}}}});
    for (int group = 1; group <= 3; ++group)
        server.setDefinition("bingo_room_groups", group, {{"ball_timer_per_card", "set/1/1/1/1"}});
    browser.open("http://" + place + "/");
    until("the broken connection", [&] { return pageSays("The connection has broken off"); });
    // Taking the expected error here also keeps it out of TearDown(). Only the refusal counts as
    // one; the halved answer leaves no error.
    EXPECT_THAT(browser.takeErrors(), testing::ElementsAre(testing::HasSubstr("/marigale.data")));
    // A device without any network still reaches itself.
    browser.run("Object.defineProperty(Navigator.prototype, 'onLine', {get: () => false}), 0");
    until("the program", [&] { return browser.run("typeof Module === 'object' && !!Module.calledRun").flag(); });
    EXPECT_LT(travelled, 8u << 20) << "before the loading screen moves";
    // The first file may go by either name, but there must be a single request for it in spite of
    // both breaks.
    EXPECT_EQ(std::ranges::count(content, "/marigale.data") + std::ranges::count(content, "/marigale.data.0"), 1)
        << "what has come is kept";
    reachLobby();
    // The one refused file is the only complaint allowed on the way to the lobby.
    EXPECT_THAT(browser.takeErrors(), testing::ElementsAre(testing::HasSubstr(refused)));
    EXPECT_TRUE(later.contains(refused)) << "it never came, nor on any later visit";
    int64_t before = storedTokens();
    until("the purse", [&] { return shownTokens() == before; });

    tap(lobbyPlay);
    until("the choice of cards", [&] { return find("cards1")[0]["answers"].flag(); });
    // The second step back is made as soon as the first has arrived, and the game must still end
    // up in the lobby.
    browser.run("addEventListener('popstate', () => history.back(), {once: true}), history.back()");  // two quick taps
    reachLobby();
    EXPECT_GT(browser.run("history.state").number(), 0) << "a browser skips places that were made without a touch";
    tap(lobbyPlay);
    tap("cards1");
    tap("light1/StateUnlocked/playPlace/play");
    until("the first ball", [&] { return !textAt("ball/number").empty(); });
    EXPECT_LT(storedTokens(), before) << "the round has cost nothing";
    // The 0 at the end is what run() gets back, so it does not wait for the promise.
    browser.run("Module.awake.then(lock => lock.release()), 0");  // as when the page was hidden

    // From the number on a cell to its path, B/0 to O/4, so that a called ball leads straight to
    // the cell to tap.
    std::map<std::string, std::string> cells;
    for (char column : std::string("BINGO"))
        for (char row : std::string("01234")) {
            std::string cell = std::string{column, '/', row};
            cells[textAt(cell)] = cell;
        }
    until("the end of the round", [&] {
        Value balls = find("ball/number");
        // A cell is forgotten only once it has been tapped. One that does not answer yet stays and
        // is tried again in the next turn.
        for (const Value& ball : *balls.ifList())
            if (auto cell = cells.find(std::string(ball["text"].text()));
                cell != cells.end() && tapIfThere(cell->second))
                cells.erase(cell);
        // Set by answer() when the game reports its end, so the wait is for the server's knowledge
        // and not for a picture.
        return rounds > 0;
    });
    EXPECT_GT(daubs, 0);
    EXPECT_TRUE(browser.run("!!Module.awake").flag()) << "the screen goes dark in the middle of a round";

    until("the lobby", [&] {
        // Which of these appear, and in which order, is left open: each turn taps whatever is
        // there.
        for (const char* way : {"buttons/skip", "wayOn/continue", "buttons/leave", "playAgain/leave"}) tapIfThere(way);
        return find(lobbyPlay)[0]["answers"].flag();
    });
    int64_t after = storedTokens();
    until("the purse", [&] { return shownTokens() == after; });

    openAnotherPage();
    until("the older page", [&] { return pageSays("on another page"); });
    browser.run("document.getElementById('again').click()");
    reachLobby();
    // Loaded anew, the page must show the same amount, and the finished round must not be reported
    // a second time.
    EXPECT_EQ(shownTokens(), after);
    EXPECT_EQ(storedTokens(), after);
    EXPECT_EQ(rounds, 1);
    EXPECT_LE(again, 3) << "not only what was on its way when he loaded the page anew";
}
}  // namespace
