#pragma once

#include "base/life/event.hpp"
#include "base/life/link.hpp"
#include "data/ml/tabulon_ml.hpp"

class User;

// Offers the player a way to get what he lacks for a cost; calls the one or the other, once.
class CostLink : public Link<CostLink> {
public:
    static constexpr const char* about = "what cannot be afforded";
    virtual void resolveCost(const TabulonMLPtr&, Action /*success*/, Action fail) {
        if (fail) fail();
    }
};

// What commands need of the framework, which stands above them.
class CommandLink : public Link<CommandLink> {
public:
    static constexpr const char* about = "the screen, for commands";
    // Asks yes or no, by the key of a text. No calls nothing.
    virtual void confirm(const Text& /*question*/, Action /*yes*/) {}
    virtual Text launchParameter(std::string_view /*key*/) { return {}; }  // what the game was opened with
    virtual int32_t launchNotifType() { return 0; }                        // … and by which kind of notification
    virtual void preloadPicture(User&) {}                                  // into memory only
    virtual Map machines() { return {}; }                                  // what each state machine is doing
};

// Sends something that costs: at once when the cost is not to be checked or can be paid, else when the player has got
// what he lacked.
void payFirst(const TabulonMLPtr& cost, bool checkAfford, Action send, Action fail = {});
