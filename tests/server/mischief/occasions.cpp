/*
 * Brings a player into the state that a command needs and then builds that command, both from
 * JSON. arrange() notes people and sender, moves the clock, saves rows straight into the store,
 * and resolves the command last. Rows and command share resolve(), which has meant() replace each
 * mark; since marks may ask for the time or the calendar, the clock has to move first. _first
 * outlives the calls, so that a later occasion can name what ran during an earlier one.
 */
#include "tests/server/mischief/occasions.hpp"

#include <regex>

#include "base/text/strings.hpp"
#include "base/time/clock.hpp"
#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "server/definitions/schedule.hpp"
#include "server/players/prepared_players.hpp"

Occasions::Occasions(Folder& home, PracticeGame& game)
    : _game(game), _all(*Json::read(home.read("tests/server/mischief/occasions.json").value_or("")).ifList()) {}

Map Occasions::arrange(size_t index, const std::vector<int64_t>& people) {
    const Map& occasion = *_all[index].ifMap();
    _people = people;
    _sender = {"user", std::to_string(people[sender(index)])};
    Clock::current().advance(static_cast<double>(occasion["after"].integer()));
    if (const Map* rowSets = occasion["with"].ifMap())
        for (auto& [rowSet, rows] : *rowSets)
            for (auto& [key, columns] : *rows.ifMap()) give(rowSet.string(), resolve(key.view()), *columns.ifMap());
    if (const Map* rowSets = occasion["every"].ifMap())
        for (auto& [rowSet, what] : *rowSets) giveEvery(rowSet.string(), what);

    // Only texts become arguments; the instructions beside them are numbers and maps and so stay
    // out. A number meant for the command must therefore be written as text.
    Map command;
    for (auto& [name, value] : occasion)
        if (value.ifText()) command.set(name, resolve(value.text()));
    return command;
}

void Occasions::give(const std::string& rowSet, const std::string& key, const Map& columns) {
    auto known = [](const std::string& text) {
        std::optional<int64_t> number = Convert::parseInteger(text);
        return number ? Value(*number) : Value(text);
    };
    // The parts of the key fill the key columns in the order of the definitions, as numbers where
    // they parse: "7|1200" gives 7 and 1200. Columns given by name come later and win. Their texts
    // are resolved only if they begin with "@", so a plain "5" remains text.
    Map given;
    std::vector<std::string_view> parts = Strings::split(key, "|");
    if (const List* names = _game.definitions().rowSets()["user"][rowSet].ifList())
        for (size_t i = 0; i < names->size() && i < parts.size(); ++i)
            given.set((*names)[i].text(), known(std::string(parts[i])));
    for (auto& [column, value] : columns)
        given.set(column, value.text().starts_with("@") ? known(resolve(value.text())) : value);
    Value before = Json::read(_game.store().objects.row(_sender, rowSet, key));
    Map after = PreparedPlayers::overlay(before.ifMap() ? *before.ifMap() : Map(), given);
    _game.store().objects.save(_sender, {rowSet, key, Json::write(after)});
}

void Occasions::giveEvery(const std::string& rowSet, const Value& what) {
    std::string week = resolve(what["week"].text());
    for (auto& [id, row] : _game.definitions().rows(what["from"].text(rowSet)))
        give(rowSet, week.empty() ? id.string() : id.string() + "|" + week, *what["columns"].ifMap());
}

std::string Occasions::resolve(std::string_view text) {
    // The empty alternative looks ahead for a digit, which makes "@1" a mark without a word. With
    // people 11 and 12 at time 1000, "@1|@now+60" becomes "12|1060"; what lies between marks is
    // copied.
    static const std::regex pattern(R"(@(now|type|run|first|keepsake|letter|(?=\d))[/+]?(\d*))");
    std::string all(text), resolved;
    std::sregex_iterator match(all.begin(), all.end(), pattern), end;
    size_t done = 0;
    for (; match != end; ++match) {
        resolved += all.substr(done, static_cast<size_t>(match->position()) - done) + meant((*match)[1], (*match)[2]);
        done = static_cast<size_t>(match->position() + match->length());
    }
    return resolved + all.substr(done);
}

std::string Occasions::meant(const std::string& word, const std::string& detail) {
    int64_t number = Convert::parseInteger(detail).value_or(0);
    if (word.empty()) return std::to_string(_people.at(static_cast<size_t>(number)));
    if (word == "now") return std::to_string(static_cast<int64_t>(Clock::current().utc()) + number);
    if (word == "type") return std::to_string(turn(number)["type_id"].integer());
    if (word == "first") return _first[detail];  // empty when a random run has not had that one yet
    if (word == "run") {
        std::string id = std::to_string(turn(number)["id"].integer());
        // emplace keeps an id that is already there, so "@first/5" goes on naming the earliest one
        // while "@run/5" follows the calendar.
        _first.emplace(detail, id);
        return id;
    }
    if (word == "keepsake") {
        for (auto& [id, item] : _game.definitions().rows("club_collection_items"))
            if (item["collection"] == turn(5)["type_id"]) return id.string();
    }
    std::string newest;
    for (const StoredObjects::Row& row : _game.store().objects.load(_sender))
        if (row.rowSet == "messages" && (row.key.size() > newest.size() || row.key > newest)) newest = row.key;
    return newest;
}

Value Occasions::turn(int64_t thread) const {
    return Timetable::current(_game.definitions(), thread, static_cast<int64_t>(Clock::current().utc()));
}
