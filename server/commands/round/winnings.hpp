#pragma once

#include <map>

#include "server/commands/round/open_round.hpp"

// What a round gives, currency by currency. Ink is no currency that a player holds: it goes into the room's story.
class Winnings {
public:
    void add(int32_t currency, int64_t amount);
    void addRule(const Value& rule, int32_t level = 1, int32_t times = 1);  // the currencies that it names
    // What the cards have brought, but for what is in the chests. The round is told how much that is.
    void addCards(RoundOver& round, const Prizes& found);
    List openChests(CommandCall& call, int32_t count);  // a token for each
    void scale(double share);
    Map convertChests(CommandCall& call, int32_t count);  // the same, as a reply tells it

    int32_t operator[](int32_t currency) const;
    List tokens() const;
    void pay(CommandCall& call, const RoundPlace& place) const;

private:
    void addPrizes(const RoundPlace& place, const Prizes& found, int32_t doubling);

    std::map<int32_t, int64_t> _amounts;
};

// Closes a round that was left or cut off: pays what its last checkpoint had won, and gives back what the rest of it
// has cost.
List makeGood(CommandCall& call, const OpenRound& round);
// Tells the device what that would be, so that it asks for it at its next start.
void promiseToMakeGood(CommandCall& call, const OpenRound& round);
// What a round that was cut off has found for an event is paid before the next one, which began then, clears the finds.
void payEarlierFinds(CommandCall& call, int64_t eventBegan);
