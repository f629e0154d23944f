/*
 * Makes up commands for a player to send to the server, some sensible, some slightly wrong and
 * some absurd. The constructor reads the sources of the commands and takes the words quoted there
 * as hints for parameters, tables and values. any() and related() first look at what the player
 * has and what is running, and then let about() choose between a well-formed command, a changed
 * one that was accepted before, and one put together from those words. Commands handed to
 * remember() serve as patterns for later ones, and again() renews those that depend on the state
 * at the time of sending.
 */
#include "tests/server/mischief/guesses.hpp"

#include <algorithm>
#include <deque>
#include <regex>

#include "base/text/strings.hpp"
#include "base/time/clock.hpp"
#include "base/time/random.hpp"
#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "common/base/conversions.hpp"
#include "engine/assets/picture.hpp"
#include "server/commands/command.hpp"
#include "server/definitions/schedule.hpp"
#include "server/regulars/regulars.hpp"
#include "services/practice/practice_gift.hpp"
#include "services/practice/practice_receipt.hpp"

namespace {
bool chance(double percent) {
    return Random::current().number(0, 100) < percent;
}
// The list must not be empty. For a vector the result is a reference into it, so what is drawn
// from a temporary list has to be copied in the same expression.
template <class List>
decltype(auto) oneOf(const List& from) {
    return from[static_cast<size_t>(Random::current().integer(0, std::ssize(from)))];
}

// Each match of a pattern, by its groups.
void forEach(const std::string& text, const char* pattern, const std::function<void(const std::smatch&)>& call) {
    // Needs a name of its own, since the iterator only keeps a pointer to it.
    const std::regex regex(pattern);
    for (std::sregex_iterator match(text.begin(), text.end(), regex), end; match != end; ++match) call(*match);
}

// Callers leave out the first letter, so that "cheduler" fits both "schedulerId" and "Scheduler".
bool isAbout(const Text& parameter, std::string_view part) {
    return parameter.view().find(part) != std::string_view::npos;
}

std::vector<std::string> quotedIn(std::string_view line) {
    std::vector<std::string> words;
    // Splitting at the quotes puts what was quoted at the odd places: {"c", "ShopBuy"} gives c at
    // 1 and ShopBuy at 3. An opening quote that is never closed leaves the last part without a
    // successor, and the loop skips it.
    std::vector<std::string_view> parts = Strings::split(line, "\"");
    for (size_t i = 1; i + 1 < parts.size(); i += 2)
        if (!parts[i].empty() && std::ranges::all_of(parts[i], [](char c) {
                // A negative char would be undefined behaviour in isalnum, hence the cast.
                return c == '_' || std::isalnum(static_cast<unsigned char>(c));
            }))
            words.emplace_back(parts[i]);
    return words;
}

// Numbers at and beyond the limits of integers, text that is JSON, markup or a path, and bytes
// that are not valid UTF-8. 4294967297, for example, is 2^32 + 1 and turns into 1 where only 32
// bits are kept.
Value hostile() {
    static const std::string values[] = {
        "",
        "-1",
        "0",
        "-9223372036854775808",
        "9223372036854775807",
        "4294967297",
        "2147483647",
        "-2147483648",
        "0.5",
        "1e99",
        "nan",
        "NaN",
        "-0",
        " 7 ",
        "01",
        "1,1",
        "true",
        "null",
        "[]",
        "{}",
        "[[[]]]",
        R"({"id":{"id":-1}})",
        "' OR 1=1 --",
        "\"}],\"code\":1",
        "<b>%name%</b>{0}",
        "../../../etc/passwd",
        "https://pictures.example/a.png",
        "ada@pictures.example",
        std::string("a\0b", 3),
        "\xff\xfe",
        "\xed\xa0\x80",
        "Ada\xcc\x81\xcc\x81\xcc\x81",
        "\xe2\x80\xae gnihtemos",
        std::string(300, 'x'),
        std::string(20'000, 'y'),
    };
    if (chance(1)) {  // one letter, as people count
        std::string tower = "a";
        // Each accent takes two bytes, so the text has 100,001 bytes and is still one letter.
        for (int i = 0; i < 50'000; ++i) tower += "\xcc\x81";
        return tower;
    }
    return oneOf(values);
}
std::string numberIn(const Value& row, const char* column) {
    return std::to_string(row[column].integer());
}

Map endOfBonusGame(const Value& open) {
    Value offer = Json::read(open["offer"].text());
    std::string won;
    // Either just the first id on offer or each with a chance of 60 percent. Of 4, 7 and 9 that
    // makes "4" or, say, "4,9", and at times nothing at all.
    bool onlyOne = chance(30);
    for (const char* part : {"payout", "payout_id", "typeIds"})
        if (Value ids = Json::read(offer[part].text()); ids.ifList())
            for (const Value& id : *ids.ifList())
                if (onlyOne ? won.empty() : chance(60)) won += (won.empty() ? "" : ",") + Convert::text(id).string();
    return {{"gameId", numberIn(open, "type")}, {"payoutIds", won}};
}

// The best that a round could have brought.
Map bestReport(const Value& round) {
    int64_t cards = round["cards"].integer();
    List bingos, items;
    // One entry of 0 to 5 for each card, so that the list is as long as cardAmount says.
    for (int64_t card = 0; card < cards; ++card) bingos.add(Random::current().integer(0, 6));
    for (auto [id, column] : {std::pair(1, "laid_ink_drops"), {2, "laid_event_items"}})
        items.add(Map{{"id", id}, {"rowSet", "lo_item_generation"}, {"amount", round[column].integer()}});
    // What was laid out for the round is reported as collected in full. The daubs are 4 to 24
    // times the number of cards, which makes 8 to 48 for two.
    return {{"bingosPerCard", Json::write(bingos)},
            {"bingoRoom", numberIn(round, "room")},
            {"cardAmount", std::to_string(cards)},
            {"ballsCalled", numberIn(round, "balls")},
            {"daubs", std::to_string(Random::current().integer(4, 25) * cards)},
            {"daubsMissed", "0"},
            {"numBingos", std::to_string(cards)},
            {"xpBeforeMods", "700"},
            {"numXp", "900"},
            {"numChests", numberIn(round, "laid_chests")},
            {"clubBalls", numberIn(round, "laid_club_balls")},
            {"puzzleCount", numberIn(round, "laid_puzzle_pieces")},
            {"bonusGames", numberIn(round, "laid_bonus_games")},
            {"itemsCollected", Json::write(items)}};
}

Map checkpoint(const Value& round) {
    Map items{{"1", round["laid_ink_drops"].integer()}, {"2", round["laid_event_items"].integer()}};
    // Up to four for each card, at 50 points each: three cards bring at most 12 bingos and 600
    // points.
    int64_t bingos = round["cards"].integer() * Random::current().integer(0, 5);
    return {{"bingosCalled", std::to_string(bingos)},
            {"activeGame", numberIn(round, "number")},
            {"tournamentPoints", std::to_string(bingos * 50)},
            {"cardItems", chance(70) ? Text("{}") : Text(Json::write(Map{{"lo_item_generation", items}}))}};
}

// What they can say depends on what is open now.
constexpr std::string_view reports[] = {"BingoGameEnd", "BingoGameDataLog", "PowerUpsUse", "MiniGameEnd"};

// Much else only happens around these.
const std::vector<std::string> hubs = {
    "BingoGameBegin", "BingoGameEnd", "BingoGameDataLog",      "PowerUpsUse",   "MiniGameStart",
    "MiniGameEnd",    "IAPProcess2",  "AlliancesJoin",         "MissionsSync",  "BingoGameReimburse",
    "ShopBuy",        "LevelUp2",     "RewardMilestonesClaim", "DailySpinBegin"};
}  // namespace

Guesses::Guesses(Folder& home, PracticeGame& game) : _home(home), _game(game) {
    std::vector<std::string> known = Command::names(), files = home.list("server/commands");
    // All files are read before the loop below, since readWithIncludes() looks up the words of
    // other files.
    for (const std::string& file : files) read(file, home.read(file).value_or(""));
    for (auto& [file, source] : _sources) {
        if (!file.ends_with(".cpp")) continue;
        readWithIncludes(file);
        // A command belongs to the first source that quotes its name, as emplace() keeps what is
        // there. One that no .cpp file quotes is never tried.
        for (const std::string& word : source.words)
            if (std::ranges::count(known, word)) _files.emplace(word, file);
    }
    for (auto& [command, file] : _files) _commands.push_back(command);
    const Value heard = Json::read(home.read("tests/server/mischief/heard.json").value_or(""));
    // Commands without a known source are left out, because changed() looks up their file with
    // at(), which throws if there is none.
    for (const Value& each : *heard.ifList())
        if (_files.contains(std::string(each["c"].text()))) remember(*each.ifMap());
    // remember() has marked the recorded commands as taken, but none of them has worked in this
    // run yet.
    _taken.clear();
}

// Words that stand close together have to do with each other: a parameter, its table, and what it may say.
void Guesses::read(const std::string& file, const std::string& text) {
    constexpr size_t close = 3;  // lines
    Source& source = _sources[file];
    std::deque<std::vector<std::string>> lines;
    for (std::string_view line : Strings::split(text, "\n")) {
        lines.emplace_back();
        // Keeps the current line and the two before it.
        if (lines.size() > close) lines.pop_front();
        for (const std::string& word : quotedIn(line)) {
            if (!std::ranges::count(source.words, word)) source.words.push_back(word);
            for (const std::vector<std::string>& near : lines)
                for (const std::string& other : near) {
                    // Repetitions are kept on purpose of the draw: words that often stand together
                    // are also drawn together more often.
                    _near[word].push_back(other);
                    _near[other].push_back(word);
                }
            // Added only after the pairing, so that a word is not paired with itself.
            lines.back().push_back(word);
        }
    }
    // A call like needRow("missions", "missionType") notes that missionType is an id from
    // missions. needPlayer() notes an empty table, which value() takes to mean a player.
    forEach(text, R"re(needRow\("(\w+)",\s*"(\w+)"\))re", [&](auto& match) { _tables[match[2]] = match[1]; });
    forEach(text, R"re(needPlayer\("(\w+)"\))re", [&](auto& match) { _tables[match[1]] = ""; });
}

void Guesses::readWithIncludes(const std::string& file) {
    // Cuts off ".cpp", so only such files may be passed in.
    std::string text = _home.read(file).value_or(""), own = file.substr(0, file.size() - 4);
    forEach(text, R"re(#include "(server/commands/[\w/]+)\.hpp")re", [&](auto& match) {
        // The file's own header and the one common to the commands are passed over.
        if (match[1] == own || match[1] == "server/commands/command") return;
        // Takes the words of the included header and of its .cpp file, but does not follow their
        // includes. The entry for this file exists already, so nothing is inserted while the
        // constructor walks over the sources.
        for (const char* part : {".hpp", ".cpp"})
            if (auto found = _sources.find(match[1].str() + part); found != _sources.end())
                for (const std::string& word : found->second.words) _sources[file].wordsOfOthers.push_back(word);
    });
}

// Names of commands, of tables in the definitions and of a player's row sets are quoted in the
// sources too, but are not sent as fields.
bool Guesses::mayBeParameter(const std::string& word) const {
    return !_files.contains(word) && _game.definitions().rows(word).empty() &&
           !_game.definitions().rowSets()["user"].ifMap()->has(word);
}

void Guesses::remember(const Map& accepted) {
    // Once a command has this many patterns, a new one replaces one of them at random, so the
    // latest is always kept.
    constexpr size_t most = 12;
    _taken.emplace(accepted["c"].text());
    std::vector<Map>& all = _accepted[std::string(accepted["c"].text())];
    if (all.size() < most)
        all.push_back(accepted);
    else
        all[static_cast<size_t>(Random::current().integer(0, most))] = accepted;
}

Map Guesses::any(int64_t player) {
    // Has to come first, since the guesses below draw from the rows and events that it gathers.
    lookAround(player);
    std::string command = chance(20) ? oneOf(hubs) : oneOf(_commands);
    if (_taken.contains(command) && chance(50)) command = oneOf(_commands);    // rather one that has not worked yet
    if (command == "DeleteAccount" && chance(95)) command = oneOf(_commands);  // the life of others shall be longer
    return about(command, player);
}

List Guesses::related(int64_t player) {
    lookAround(player);
    auto folderOf = [&](const std::string& command) {
        const std::string& file = _files.at(command);
        return file.substr(0, file.rfind('/'));
    };
    std::vector<std::string> family = hubs;
    if (chance(40)) {
        family = _commands;
        // The folder is drawn once, when the lambda is made. Drawn inside it, each command would
        // be compared with a different one.
        std::erase_if(family,
                      [&, folder = folderOf(oneOf(_commands))](auto& command) { return folderOf(command) != folder; });
    }
    std::erase(family, "DeleteAccount");  // a new player brings something with him
    List commands;
    // One to four commands. A folder that held nothing but DeleteAccount leaves the family empty,
    // and then there are none.
    for (int64_t left = family.empty() ? 0 : Random::current().integer(1, 5); left > 0; --left) {
        const std::string& command = oneOf(family);
        // Reports go out as a bare name, because the commands before them may change what is open.
        // again() fills them in.
        commands.add(std::ranges::count(reports, command) ? Map{{"c", command}} : about(command, player));
    }
    return commands;
}

Map Guesses::about(const std::string& command, int64_t player) {
    // at() throws for a command that no source quotes, so each of the hubs has to be found in the
    // sources too.
    const Source& source = _sources.at(_files.at(command));
    if (chance(70))
        if (std::optional<Map> sense = wellFormed(command, player)) {
            // wellFormed() may have chosen another command, such as BingoGameBegin when no round
            // is open, and then that name stays.
            if (!sense->has("c")) sense->set("c", command);
            // One in ten gets a first field that does not fit, unless that field is the command's
            // name.
            if (chance(10) && sense->at(0).key != "c") sense->set(sense->at(0).key, value(source, ""));
            return *sense;
        }
    if (const std::vector<Map>& known = _accepted[command]; !known.empty() && chance(65)) return changed(oneOf(known));
    Map fields{{"c", command}};
    // Each field is left out in one of five cases, so commands with missing parameters occur as
    // well.
    for (const std::string& name : source.words)
        if (mayBeParameter(name) && chance(80)) fields.set(name, value(source, name));
    for (const std::string& name : source.wordsOfOthers)
        if (mayBeParameter(name) && chance(80)) fields.set(name, value(source, name));
    // Set again, since a source that quotes the word "c" may have put some value in its place.
    fields.set("c", command);
    return fields;
}

Map Guesses::changed(const Map& command) {
    const Source& source = _sources.at(_files.at(std::string(command["c"].text())));
    // A copy, so that the remembered pattern stays as it was accepted.
    Map again = command.copy();
    for (int64_t changes = Random::current().integer(0, 2); changes > 0; --changes) {
        // Draws from all fields, and a draw of "c" changes nothing, so the command itself stays
        // the same.
        const Text& name = again.at(static_cast<size_t>(Random::current().integer(0, std::ssize(again)))).key;
        if (name != "c") again.set(name, value(source, name.string()));
    }
    for (const Map::Entry& field : again.copy())  // who was there then may have gone
        if (bool person = isAbout(field.key, "ser"), event = isAbout(field.key, "cheduler");
            (person || event) && chance(60))
            again.set(field.key, person ? anybody() : occurrence());
    return again;
}

// To be called right before sending. A bare name or a report is made anew from the player's
// current state, and all else is returned as it is.
Map Guesses::again(const Map& command, int64_t player) {
    bool saysNothing = command.size() == 1;
    if (!saysNothing && !std::ranges::count(reports, command["c"].text())) return command;
    // May come back as a different command, for instance one that begins a round because none is
    // open.
    Map fresh = wellFormed(command["c"].text(), player).value_or(Map());
    if (!fresh.has("c")) fresh.set("c", command["c"]);
    return fresh;
}

Value Guesses::value(const Source& source, const std::string& name) {
    // The hints are tried from the surest to the vaguest, and each may be passed over by chance,
    // so that even a well-known parameter sometimes gets a value of the wrong kind.
    if (auto table = _tables.find(name); table != _tables.end() && chance(75))
        return table->second.empty() ? anybody() : idOf(table->second);
    if (isAbout(name, "cheduler") && chance(75)) return occurrence();
    if ((isAbout(name, "club") || isAbout(name, "lliance")) && chance(50)) return anyClub();
    if (const std::vector<std::string>& near = _near[name]; !near.empty() && chance(30)) return meantBy(oneOf(near));
    // Of 100 draws about 35 are numbers from 0 to 5, 5 are larger numbers, 7 people, 10 events, 8
    // nested values, 10 hostile ones and 25 words of the source.
    int64_t kind = Random::current().integer(0, 100);
    if (kind < 35) return std::to_string(Random::current().integer(0, 6));
    if (kind < 40) return std::to_string(Random::current().integer(1, 1000));
    if (kind < 47) return anybody();
    if (kind < 57) return occurrence();
    // Nesting ends by chance: at most 8 in 100 draws lead to two more values each, so a value
    // brings 0.16 others on average.
    if (kind < 61) return Json::write(List{value(source, name), value(source, name)});
    if (kind < 65) return Json::write(Map{{Convert::text(value(source, "")), value(source, name)}});
    // Without any words there is nothing for oneOf() to draw from below.
    if (kind < 75 || source.words.empty()) return hostile();
    return meantBy(oneOf(source.words));
}

// An id, something that stands in that table, or the word itself.
Value Guesses::meantBy(const std::string& word) {
    // For a table in which the player has rows of his own too, this gives some value of a row in
    // 30 of 100 cases, the key of an own row in 35 and an id in the other 35.
    if (const Map& rows = _game.definitions().rows(word); !rows.empty() && chance(30)) {
        const Map& row = *rows.at(static_cast<size_t>(Random::current().integer(0, std::ssize(rows)))).value.ifMap();
        return Convert::text(row.at(static_cast<size_t>(Random::current().integer(0, std::ssize(row)))).value);
    }
    if (Value key = keyOfOwnRow(word); !key.none() && chance(50)) return key;
    if (Value id = idOf(word); !id.none()) return id;
    return word;
}

Value Guesses::idOf(std::string_view table) {
    const Map& rows = _game.definitions().rows(table);
    // An unknown or empty table gives an empty value, by which meantBy() knows to fall back on the
    // word.
    if (rows.empty()) return {};
    return rows.at(static_cast<size_t>(Random::current().integer(0, std::ssize(rows)))).key;
}

Value Guesses::keyOfOwnRow(std::string_view rowSet) {
    // An entry is only made together with its first key, so a list that is found here is not
    // empty.
    auto keys = _own.find(rowSet);
    return keys == _own.end() ? Value() : Value(oneOf(keys->second));
}

// A snapshot of this player's keys and of the events running now. It ages with each command that
// is sent, so any() and related() take a new one each time.
void Guesses::lookAround(int64_t player) {
    _own.clear();
    for (const StoredObjects::Row& row : _game.store().objects.load({"user", std::to_string(player)}))
        _own[row.rowSet].push_back(row.key);
    auto now = static_cast<int64_t>(Clock::current().utc());
    _running = Timetable::between(_game.definitions(), now, now);
}

Value Guesses::anybody() {
    // At least one player must be stored, since the draw below needs somebody.
    std::vector<std::string> people = _game.store().objects.owners("user", "users", "");
    if (chance(30)) return std::to_string(oneOf(Regular::all()).id());
    return oneOf(people);
}

Value Guesses::anyClub() {
    std::vector<std::string> founded = _game.store().objects.owners("alliance", "alliances", "");
    if (!founded.empty() && chance(60)) return oneOf(founded);
    // The upper bound is not drawn, so one is added to let the last club take part.
    return std::to_string(Random::current().integer(Regulars::firstClub, Regulars::lastClub + 1));
}

Value Guesses::occurrence() {
    // Empty when nothing is running.
    return _running.empty() ? Value() : Value(Convert::text(oneOf(_running)["id"]));
}

// What chance would hardly find: things that are signed, or must fit the round.
std::optional<Map> Guesses::wellFormed(std::string_view command, int64_t player) {
    if (command == "IAPProcess2" || command == "IAPRestore" || command == "IAPRestoreNative" ||
        command == "WebstoreOrder") {
        // Only 40 transaction numbers exist, so the same one soon turns up again and repeated
        // purchases are tried as well.
        Text product(idOf("iaps").text()), transaction(std::to_string(Random::current().integer(0, 40)));
        return Map{
            {"payload", PracticeReceipt{product, transaction}.write()}, {"typeId", product}, {"distro", "Practice"}};
    }
    if (command == "FacebookGiftsAccept") {
        // Days since 1970. The gift is dated between today and eight days ago.
        auto today = static_cast<int64_t>(Clock::current().utc()) / 86400;
        Text sender(idOf("practice_friends").text());
        return Map{{"requestId", PracticeGift{today - Random::current().integer(0, 9), sender}.write()}};
    }
    if (command == "AvatarUpload") {
        int64_t side = oneOf(std::vector{1, 64, 256, 300});
        return Map{{"avatar", Picture(static_cast<int>(side), static_cast<int>(side)).png()}};
    }
    if (command == "CloudSave")
        return Map{{"sequence", "5"}, {"blob", Helpers::CompressString(R"({"user": {"1": {}}})")}};
    if (command == "MiniGameEnd") {
        // Without an open bonus game there is nothing to end, so one is started instead.
        Value game = rowOf(player, "_bonus_game");
        return game["type"].integer() == 0 ? Map{{"c", "MiniGameStart"}} : endOfBonusGame(game);
    }
    bool report = std::ranges::count(reports, command) > 0;
    // No special knowledge of any other command: about() then goes on to its other ways.
    if (!report && command != "BingoGameBegin") return {};
    Value round = rowOf(player, "_round");
    // A report without an open round becomes the beginning of one. BingoGameBegin itself comes
    // here even when a round is open.
    if (!report || round["room"].integer() == 0) {
        // The room is the sum of both: story 120 and light 3 give "123".
        int64_t light = Random::current().integer(1, 6), story = oneOf(std::vector<int64_t>{0, 10, 20, 120, 20500});
        return Map{{"bingoRoom", std::to_string(story + light)},
                   {"cardAmount", std::to_string(Random::current().integer(1, 5))},
                   {"c", "BingoGameBegin"}};
    }
    if (command == "PowerUpsUse")
        return Map{
            {"powerupTypeId", idOf("power_ups")}, {"bingoRoomType", numberIn(round, "room")}, {"useInGameCost", "1"}};
    // MiniGameEnd and PowerUpsUse have returned above, so the checkpoint is for BingoGameDataLog.
    return command == "BingoGameEnd" ? bestReport(round) : checkpoint(round);
}

// Reads from the store each time, so that it shows the state of this moment and works without
// lookAround(), which again() does not call.
Value Guesses::rowOf(int64_t player, std::string_view rowSet) {
    return Json::read(_game.store().objects.row({"user", std::to_string(player)}, rowSet, ""));
}
