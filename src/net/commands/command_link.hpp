#pragma once

#include "base/life/event.hpp"
#include "data/ml/tabulon_ml.hpp"

class User;

// The commands' way to the features above them: these bring it when the game starts. Without it the player is asked
// nothing and offered nothing.
class CommandLink {
public:
    static CommandLink& current();
    static void use(std::unique_ptr<CommandLink> link);

    virtual ~CommandLink() = default;

    // Offers the player a way to get what he lacks for a cost; calls the one or the other, once.
    virtual void resolveCost(const TabulonMLPtr&, Action /*success*/, Action fail) {
        if (fail) fail();
    }
    // Asks yes or no, by the key of a text. No calls nothing.
    virtual void confirm(const Text& /*question*/, Action /*yes*/) {}

    virtual void recheckBucketTests() {}                                   // the player's record has come
    virtual Text launchParameter(std::string_view /*key*/) { return {}; }  // what the game was opened with
    virtual void preloadPicture(User&) {}                                  // into memory only
};

// Sends something that costs: at once when the cost is not to be checked or can be paid, else when the player has got
// what he lacked.
void payFirst(const TabulonMLPtr& cost, bool checkAfford, Action send, Action fail = {});
