#pragma once

#include <functional>

#include "base/life/event.hpp"

// Brings in the definition tables: those of the cache file first, then, when there is a network, whatever the server
// has newer; then the cache is written anew. The start does this once, and again, with `Reload`, whenever the server
// says that tables have changed. Until the first load is complete, settings read as their defaults.
namespace TypeDataLoader {
enum class When { FirstTime, Reload };

void load(Action callback, When when = When::FirstTime);

bool Loaded();        // a load has begun
bool LoadComplete();  // the first load has ended; stays so during later ones
bool upToDate();      // the server has said what it has, and it is here
Event<>& OnTypeDataLoaded();
}  // namespace TypeDataLoader
