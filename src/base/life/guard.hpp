#pragma once

#include <stdexcept>
#include <string>

// What cannot go on says so with this. It ends the step, callback, handler or reply that threw it, and nothing else.
class GameError : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

void logCaught(const char* where, const char* what);

// Runs one entry into the game's code: an error in it is logged, and the caller goes on.
template <class Call>
bool guard(const char* where, Call&& call) {
    try {
        call();
        return true;
    } catch (const std::exception& error) {
        logCaught(where, error.what());
        return false;
    }
}
