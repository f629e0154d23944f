// Players who send anything to the server: whatever command it knows, with whatever arguments, as often as they like.
// Each run repeats itself. For longer ones set MISCHIEF_POSTS, the number of posts, and MISCHIEF_SEED.
#include <gmock/gmock.h>

#include <cmath>
#include <deque>
#include <set>

#include "base/codec/bytes.hpp"
#include "base/log/log.hpp"
#include "base/time/clock.hpp"
#include "base/time/random.hpp"
#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "engine/files/desktop_folder.hpp"
#include "net/wire/signature.hpp"
#include "server/players/prepared_players.hpp"
#include "server/regulars/regulars.hpp"
#include "tests/server/mischief/guesses.hpp"
#include "tests/server/mischief/occasions.hpp"
#include "tests/support/folders.hpp"

namespace {
// An unset variable and a text that does not parse as an integer both give the usual value, so a
// mistyped number goes unnoticed.
int64_t fromEnvironment(const char* name, int64_t usual) {
    const char* value = std::getenv(name);
    return value ? Convert::parseInteger(value).value_or(usual) : usual;
}

// What things are worth in tokens, so dear that no exchange that the shop offers gains by it, and no round in which
// nobody daubs: that brings two supplies and the Salon's points for 100 tokens.
double priceOf(std::string_view rowSet, std::string_view key) {
    // The keys stay text because rows are keyed by text. A currency that is not listed still
    // counts 1 each, so that a gain in it shows up in worth(), while row sets not named below
    // count nothing, whatever amount they hold.
    constexpr std::pair<std::string_view, double> currencies[] = {
        {"2", 3},    {"4", 700},   {"6", 60},  {"7", 125}, {"8", 200},  {"9", 60},   {"10", 400}, {"13", 160},
        {"14", 130}, {"23", 1080}, {"25", 40}, {"27", 1},  {"100", 30}, {"201", 30}, {"202", 4},  {"203", 600}};
    if (rowSet == "power_ups") return 50;
    if (rowSet == "crafting_items") return 45;
    if (rowSet == "club_collection_items") return 60;
    if (rowSet != "currencies") return 0;
    for (auto [id, price] : currencies)
        if (id == key) return price;
    return 1;
}

// signIn() fills it in, and attempt() makes a new one from the same "prepared" when the account is
// gone. lastPost starts at 0, which never equals the fake clock, so the first attempt of each
// visitor begins with an empty request.
struct Visitor {
    std::string prepared, credential;
    int64_t id = 0;
    double lastPost = 0;
};

class Mischief : public testing::Test {
protected:
    explicit Mischief(const char* first = "settled") {
        Log::setQuiet(true);
        Log::onLine().add([this](LogKind kind, std::string_view line) {
            if (kind != LogKind::Message && kind != LogKind::Warning) _errors.emplace_back(line);
        });
        // Time and seed are fixed before the game is made, so that whatever it draws or dates
        // while it starts repeats itself too.
        Clock::current().useFake(1'800'000'000);
        Random::current().seed(static_cast<uint64_t>(fromEnvironment("MISCHIEF_SEED", 1)));
        _game.emplace(_home, "");
        _guesses.emplace(_home, *_game);
        _occasions.emplace(_home, *_game);
        // Their order matters: an occasion names its sender by the position in this list, and
        // seize() takes the next one as the wrong sender.
        for (const char* who : {first, "settled", "new"}) _visitors.push_back(signIn(who));
    }

    // As somebody who has never been here.
    Visitor signIn(const std::string& prepared) {
        // The prepared player is set in the definitions that all visitors share, so it has to be
        // in place before the request below, and each sign-in sets it again. The growing device
        // number keeps two visitors from being taken for one.
        bool plain = prepared == "new";
        Definitions& definitions = _game->definitions();
        definitions.setPreparedPlayer(plain ? Map() : PreparedPlayers::read(definitions, prepared));
        Map device{{"DeviceID", Map{{"isLoggedIn", 1}, {"userId", std::to_string(++_devices)}}}};
        Form form{{{"payload", Bytes::toBase64(Json::write(device))}}, {}};
        Value reply = Json::read(_game->answer({"/authPE.php", form}).body);
        return {prepared, std::string(reply["auth"].text()), Convert::needInteger(reply["userId"])};
    }

    // An avatar travels as an uploaded file and leaves the fields. The signature comes last
    // because it covers the fields, the credential among them: a field set after it would make the
    // post invalid. Each call counts in _posts, empty requests and batches alike.
    Value post(Visitor& visitor, const Map& command) {
        Form form{command.copy(), {}};
        if (form.fields.has("avatar")) form.files.push_back({"avatar", "a.png", std::string(command["avatar"].text())});
        form.fields.remove("avatar");
        form.fields.set("auth", visitor.credential);
        form.fields.set("sig", Signature::make(form.fields));
        visitor.lastPost = Clock::current().utc();
        std::string knowsAll = std::to_string(_game->store().objects.lastChange());
        return Json::read(_game->answer({"/index.php", form, std::to_string(++_posts), knowsAll}).body);
    }

    // Within one test, a fault is told once for the same first command and the same first 30
    // characters. "an absurd number: 12 currencies 4" and the same with key 6 agree in "an absurd
    // number: 12 currencie", so only the first of them becomes a failure. This keeps a long run
    // readable.
    void complain(const std::string& fault, const Visitor& visitor, const List& commands) {
        std::string told = "post " + std::to_string(_posts) + " of player " + std::to_string(visitor.id) + ": " + fault;
        for (const Value& command : commands) told += "\n" + Json::write(command).substr(0, 1500);
        if (_told.insert(std::string(commands[0]["c"].text()) + fault.substr(0, 30)).second) ADD_FAILURE() << told;
    }

    // A command, or several in one post, and what must hold after each. Gives those that were accepted.
    List attempt(Visitor& visitor, const List& commands) {
        _errors.clear();
        // If the clock has moved since his last post, an empty request goes first. What is due by
        // time alone is then written before the change number is read below, and checkRows() does
        // not blame the commands for it. Errors that it logs are still told, since _errors was
        // cleared earlier.
        if (visitor.lastPost != Clock::current().utc()) post(visitor, {{"c", "EmptyRequest"}});  // what time brings
        int64_t before = _game->store().objects.lastChange();
        // One command goes as it is, and its reply carries the code. Several go as JSON text in a
        // Batch, and the reply at the same index belongs to each. Code 1 alone means accepted.
        bool alone = commands.size() == 1;
        Value reply =
            post(visitor, alone ? *commands[0].ifMap() : Map{{"c", "Batch"}, {"batches", Json::write(commands)}});
        List accepted;
        for (size_t i = 0; i < commands.size(); ++i)
            if ((alone ? reply : reply["batches"][i])["code"] == Value(1)) accepted.add(commands[i]);
        for (const std::string& error : _errors) complain(error, visitor, commands);
        checkRows(visitor, accepted, before);
        for (const Value& command : accepted) _guesses->remember(*command.ifMap());
        // The new visitor takes the place of the old one in the deque, so pointers and references
        // to him stay valid and now mean the new account.
        if (!_game->store().accounts.exists(visitor.id)) {
            visitor = signIn(visitor.prepared);
            _lately.clear();  // a new player brings something with him
            return accepted;
        }
        for (const Value& command : accepted) {
            _lately.push_back({&visitor, command});
            if (_lately.size() > 6) _lately.pop_front();
        }
        return accepted;
    }

    // At the right moment, and then once too often, by the wrong one, and with other arguments.
    bool seize(size_t index) {
        // The ids are gathered anew each time, because a visitor whose account was deleted has
        // come back with another one.
        std::vector<int64_t> ids;
        for (const Visitor& each : _visitors) ids.push_back(each.id);
        size_t sender = _occasions->sender(index);
        Visitor& visitor = _visitors[sender];
        Map command = _guesses->again(_occasions->arrange(index, ids), visitor.id);
        bool taken = !attempt(visitor, {command}).empty();
        // A refusal tells the caller to try again. After a deletion the sender is somebody new, so
        // repeating it would only delete him as well. Past this line the result is true whatever
        // the further attempts bring, since attempt() itself reports what they break.
        if (!taken || command["c"] == Value("DeleteAccount")) return taken;
        goInCircles({{&visitor, command}});
        attempt(_visitors[(sender + 1) % _visitors.size()], {command});
        for (int i = 0; i < 2; ++i) attempt(visitor, {_guesses->changed(command)});
        return true;
    }

    // Everybody with a row in "users", except those whom Regular::find() knows: their rows count
    // neither in checkRows() nor in worth().
    std::vector<std::string> people() {
        std::vector<std::string> ids = _game->store().objects.owners("user", "users", "");
        std::erase_if(ids, [](const std::string& id) { return Regular::find(Convert::parseInteger(id).value_or(0)); });
        return ids;
    }

    // Looks at every row that has changed since then, of all people. The sender's own need only be
    // sound; anybody else's must also be explained by one of the accepted commands. If none was
    // accepted, any change to another player is a fault.
    void checkRows(const Visitor& visitor, const List& accepted, int64_t before) {
        for (const std::string& id : people())
            for (const StoredObjects::Row& row : _game->store().objects.changedSince({"user", id}, before)) {
                std::string fault = faultOf(row);
                bool his = id == std::to_string(visitor.id);
                if (!his && !std::ranges::any_of(accepted, [&](auto& each) { return mayReach(visitor, each, row); }))
                    fault += "changes somebody else";
                if (fault.empty()) continue;
                complain(
                    fault + ": " + id + " " + row.rowSet + " " + row.key.substr(0, 50) + " " + row.data.substr(0, 300),
                    visitor, accepted);
            }
    }

    // Gives the first fault of a row, or an empty text. A row without data has no columns to judge
    // and passes.
    static std::string faultOf(const StoredObjects::Row& row) {
        constexpr double most = 1e10;
        constexpr size_t longest = 12'000;
        if (row.data.size() > longest) return "a row of " + std::to_string(row.data.size()) + " bytes";
        if (row.data.empty()) return {};
        Value columns = Json::read(row.data);
        if (!columns.ifMap()) return "a row that does not read";
        for (auto& [column, value] : *columns.ifMap()) {
            double number = value.number();
            // The comparison is negated so that a number that is not one fails too: it compares
            // false with everything, and a plain "greater than" would let it through.
            if (!(std::abs(number) <= most)) return "an absurd number";
            // Amounts are whole and not negative: 2.5 differs from its floor 2, and -1 is below 0.
            // Other columns may hold fractions and debts.
            if (column == "amount" && (number < 0 || number != std::floor(number))) return "an impossible amount";
        }
        return {};
    }

    // Whoever changes something of somebody else's stands in it, or the game has written it, and only these commands
    // are there for that.
    static bool mayReach(const Visitor& visitor, const Value& command, const StoredObjects::Row& row) {
        constexpr std::pair<std::string_view, std::string_view> reaches[] = {
            {"Gifting", "messages personal"},
            {"MessagesCompose", "messages personal"},
            {"AlliancesInvite", "messages personal"},
            {"FriendsList", "friends blocked"},
            {"UserReport", "_reports"},
            {"MessageReport", "_reports"},
            {"Referrals", "referred_users"},
            {"AttributionReferral", "referred_users"},
            {"ClubBall", "club_card_cells"},
            {"AlliancesKick", "users personal messages"},
            {"AlliancesLeave", "messages"},  // invitations into the club that he has closed by that
            {"AlliancesGlobalInviteAccept", "messages"},
            {"DeleteAccount", "messages personal friends blocked referred_users _reports _letters_written"},
        };
        // The id is sought with its quotation marks, so that player 1 is not found in a row that
        // names "12". A row without data can name nobody, and is left to the table alone.
        bool standsThere = row.data.empty() || command["c"] == Value("DeleteAccount") || row.rowSet == "personal" ||
                           row.rowSet == "users" || row.key == std::to_string(visitor.id) ||
                           row.data.find(R"("sender":"0")") != std::string::npos ||
                           row.data.find('"' + std::to_string(visitor.id) + '"') != std::string::npos;
        // Both must hold. The command need only begin with the name in the table, so one entry
        // serves a family of commands, and the row set is looked up as text within the second
        // column.
        return standsThere && std::ranges::any_of(reaches, [&](auto& each) {
                   return command["c"].text().starts_with(each.first) &&
                          each.second.find(row.rowSet) != std::string_view::npos;
               });
    }

    // The worth of all people together, not of one: what passes from one visitor to another leaves
    // the sum as it was, and only what comes from nowhere raises it.
    double worth() {
        constexpr double ink = 4;
        double sum = 0;
        for (const std::string& id : people())
            for (const StoredObjects::Row& row : _game->store().objects.load({"user", id})) {
                Value columns = Json::read(row.data);
                sum += columns["amount"].number() * priceOf(row.rowSet, row.key);
                // Ink that has gone into a recipe still counts, 4 for each step of progress, so
                // progress 10 adds 40. Otherwise spending it would look like a loss and could hide
                // a gain elsewhere.
                if (row.rowSet == "crafting_recipes") sum += columns["progress"].number() * ink;
                // Gifts in a letter count until it is opened. Three of currency 6 are worth 180 in
                // the letter and 180 once they are in the player's row, so opening it is no gain,
                // but opening it twice is.
                Value gifts = Json::read(
                    columns[row.rowSet == "messages" && columns["att_opened"] == Value(0) ? "attachment" : "-"].text());
                if (gifts.ifList())
                    for (const Value& gift : *gifts.ifList())
                        sum += Convert::number(gift["target"]).value_or(0) *
                               priceOf(gift["rowSet"].text(), Convert::text(gift["rowKey"]).view());
            }
        return sum;
    }

    using Cycle = std::vector<std::pair<Visitor*, Value>>;
    // Either the tail of what was accepted lately, perhaps by several visitors, or related
    // commands of this one. The upper bound of the draw is excluded, so the tail has at least one
    // command: of six, a draw of 4 leaves the last two. It is a copy, since attempt() changes
    // _lately while the circle runs.
    Cycle anyCycle(Visitor& visitor) {
        if (Random::current().percent(40) && !_lately.empty())
            return {_lately.begin() + Random::current().integer(0, std::ssize(_lately)), _lately.end()};
        Cycle cycle;
        for (const Value& command : _guesses->related(visitor.id)) cycle.emplace_back(&visitor, command);
        return cycle;
    }

    // A few commands again and again, while time stands still: whatever they gain, it must come to an end.
    void goInCircles(const Cycle& cycle) {
        constexpr int enough = 12;
        std::string told = "prints money:";
        double last = worth();
        int stalls = 0;
        for (int times = 0; times < enough; ++times) {
            double before = last;
            for (auto& [who, command] : cycle) {
                if (who->prepared == "dev") return;  // they may
                // Made anew in each round, because a report that fitted the last open round need
                // not fit this one.
                attempt(*who, {_guesses->again(*command.ifMap(), who->id)});
                double now = worth();
                if (now != last) told += " " + std::string(command["c"].text()) + " " + std::to_string(now - last);
                last = now;
            }
            // A round without gain ends the circle if it is the first such round and comes among
            // the first three; later more are needed, two from the fourth round on and four from
            // the tenth. So an exchange that pays only now and then is followed further, and a
            // complaint means that at least nine of the twelve rounds gained.
            if (last <= before && ++stalls > times / 3) return;
        }
        List commands;
        for (auto& [who, command] : cycle) commands.add(command);
        // An empty circle gains nothing and has returned in its first round, so there is a first
        // command here.
        complain(told, *cycle[0].first, commands);
    }

    // This is only told, never a failure: a short run cannot be expected to reach every command.
    void tellWhatIsUntried() {
        std::string untried;
        for (const std::string& command : _guesses->commands())
            if (!_guesses->taken().contains(command)) untried += " " + command;
        RecordProperty("never_accepted", untried);
        if (std::getenv("MISCHIEF_POSTS")) std::cout << "never accepted:" << untried << "\n";
    }

    void letTimePass() {
        constexpr std::pair<int, double> jumps[] = {{60, 5},        {20, 60},          {10, 3600}, {6, 86400},
                                                    {2, 7 * 86400}, {1, 40 * 86400.0}, {1, -3600}};
        // The percentages add up to 100, so each draw from 0 to 99 finds its jump. With 85, 60 and
        // then 20 come off and leave 5, which the next 10 turns negative: up to an hour passes.
        // Keep the sum when changing a row. The last jump sets the clock back.
        int64_t drawn = Random::current().integer(0, 100);
        for (auto [percent, seconds] : jumps) {
            if ((drawn -= percent) >= 0) continue;
            return Clock::current().advance(std::floor(Random::current().number(0, seconds)));
        }
    }

    // The order of these members counts. The world is entered before anything that may ask for its
    // clock or chance, and as destruction runs backwards, the guesses and occasions go before the
    // game and the folder that they refer to.
    World _world;
    World::Enter _here{_world};
    DesktopFolder _home{sourcesFolder};
    std::optional<PracticeGame> _game;
    std::optional<Guesses> _guesses;
    std::optional<Occasions> _occasions;
    std::deque<Visitor> _visitors;
    int _devices = 0, _posts = 0;
    std::vector<std::string> _errors;
    std::set<std::string> _told;
    std::deque<std::pair<Visitor*, Value>> _lately;
};
struct Players : Mischief, testing::WithParamInterface<const char*> {
    Players() : Mischief(GetParam()) {}
};
}  // namespace

TEST_F(Mischief, WhatIsRightOnceIsNotRightAgain) {
    for (size_t i = 0; i < _occasions->count(); ++i) {
        bool taken = false;
        // Each try arranges the occasion anew, with its rows and its waiting time.
        for (int tries = 8; tries > 0 && !taken; --tries) taken = seize(i);  // how a bonus game ends is guessed
        EXPECT_TRUE(taken) << "occasion " << i << " is none";
    }
    tellWhatIsUntried();
}

TEST_P(Players, GainNothingAndHarmNobody) {
    // If the sources were not found, there would be next to nothing to send, and the test would
    // pass without having tried anything.
    ASSERT_GT(_guesses->commands().size(), 150u);
    // _posts also counts the empty requests and the circles, so the rounds of this loop are far
    // fewer than the posts, and the last one may overshoot.
    for (int64_t posts = fromEnvironment("MISCHIEF_POSTS", 120); _posts < posts;) {
        Visitor& visitor = _visitors[static_cast<size_t>(Random::current().integer(0, std::ssize(_visitors)))];
        List commands;
        // Three in ten attempts send a single command, the others a batch of ten.
        for (int64_t left = Random::current().percent(30) ? 1 : 10; left > 0; --left)
            commands.add(_guesses->any(visitor.id));
        attempt(visitor, commands);
        if (Random::current().percent(30)) goInCircles(anyCycle(visitor));
        if (std::getenv("MISCHIEF_POSTS") && Random::current().percent(10))
            seize(static_cast<size_t>(Random::current().integer(0, static_cast<int64_t>(_occasions->count()))));
        if (Random::current().percent(20)) letTimePass();
    }
    tellWhatIsUntried();
}

INSTANTIATE_TEST_SUITE_P(Mischief, Players, testing::Values("new", "settled", "rich", "broke", "dev"),
                         [](auto& who) { return std::string(who.param); });
