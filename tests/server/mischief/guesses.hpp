#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "engine/files/folder.hpp"
#include "server/practice_game.hpp"

// Makes up what any command of the server could be told, sense and nonsense. Nobody lists it: a command's own source
// names its parameters, and the tables and row sets that their ids belong to. What a command has taken once is tried
// again, with changes; heard.json holds what real games have sent, so that short runs get somewhere too.
class Guesses {
public:
    Guesses(Folder& home, PracticeGame& game);

    // Those of the server's own sources.
    const std::vector<std::string>& commands() const { return _commands; }

    // What that player could send, with "c".
    Map any(int64_t player);
    // A few commands that may have to do with each other, since they stand in one folder or much hangs on them.
    List related(int64_t player);
    // The same command once more, as that player can send it now: a report fits the round that is open.
    Map again(const Map& command, int64_t player);
    // … and with a few other arguments.
    Map changed(const Map& command);
    void remember(const Map& accepted);
    const std::set<std::string>& taken() const { return _taken; }  // commands that were accepted

private:
    struct Source {
        std::vector<std::string> words, wordsOfOthers;  // its own, and those of the headers that it includes
    };
    void read(const std::string& file, const std::string& text);
    void readWithIncludes(const std::string& file);

    Map about(const std::string& command, int64_t player);
    bool mayBeParameter(const std::string& word) const;
    Value value(const Source& source, const std::string& name);
    Value meantBy(const std::string& word);
    Value idOf(std::string_view table);
    Value keyOfOwnRow(std::string_view rowSet);
    void lookAround(int64_t player);
    Value anybody();
    Value anyClub();
    Value occurrence();
    std::optional<Map> wellFormed(std::string_view command, int64_t player);
    Value rowOf(int64_t player, std::string_view rowSet);

    Folder& _home;
    PracticeGame& _game;
    std::map<std::string, Source> _sources;                   // by file
    std::map<std::string, std::string> _files;                // of commands
    std::map<std::string, std::string, std::less<>> _tables;  // of parameters; "" for players
    std::map<std::string, std::vector<std::string>> _near;    // words by words
    std::vector<std::string> _commands;
    std::map<std::string, std::vector<Map>> _accepted;
    std::set<std::string> _taken;
    std::map<std::string, std::vector<std::string>, std::less<>> _own;  // keys of the player's rows, by set
    List _running;                                                      // in the calendar
};
