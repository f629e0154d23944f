#pragma once

#include "base/life/world.hpp"
#include "framework/screens/context.hpp"
#include "framework/screens/context_observers.hpp"

// Holds the lobby's pop-ups back for as long as it is there. Without a lobby it does nothing. A game that ends in the
// middle of it does not go on with them.
class LobbyPause {
public:
    LobbyPause() : _observers(Context::Get<ContextObservers>()) {
        if (_observers) _observers->pause();
    }
    ~LobbyPause() {
        if (_observers && !World::current().ending()) _observers->unpause();
    }
    LobbyPause(const LobbyPause&) = delete;

private:
    Ref<ContextObservers> _observers;
};
