#include "engine/run/app_events.hpp"

#include "base/life/world.hpp"

namespace {
PerWorld<AppEvents> events;
}

AppEvents& AppEvents::current() {
    return *events;
}

void AppEvents::quit() {
    onPause(true);
    onQuit();
}
