#pragma once

#include "base/life/event.hpp"
#include "base/value/value.hpp"

class ServerRequest;

// Why the server may refuse something: a reply's code, and the text for it.
struct Refusal {
    int code;
    const char* text;
};

// Tells the player why the server has refused what he wanted: by the first that fits, or else `otherwise`. All of them
// get the same values.
void explainRefusal(const ServerRequest& reply, std::initializer_list<Refusal> reasons = {},
                    const char* otherwise = "game_error", const List& values = {});

// For who has not reached the level from which there is this feature at all. True when that was said.
bool opensLater(int32_t feature);

// What a search has found. It is none when the search itself has failed, which the player is told.
const List* foundBy(const ServerRequest& reply);

// Something went wrong, and nobody can say what.
void apologize();

// What he has claimed did not come. It goes on when he has read so.
void apologizeForReward(const Action& then = {});
