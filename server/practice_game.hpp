#pragma once

#include <string>

#include "server/http/listener.hpp"
#include "server/store/players.hpp"

// The practice server behind its door: answers posts by its commands.
class PracticeGame {
public:
    explicit PracticeGame(const std::string& database) : _players(database) {}

    Answer answer(const Question& question);

private:
    Players _players;
};
