#include "display/counters/mono_shared.hpp"

#include "framework/root/game.hpp"

const ClassInfo MonoShared::info("MonoShared", &Component::info, makes<MonoShared>(),
                                 {field("_isPausable", &MonoShared::_isPausable),
                                  field("_initializeOnAwake", &MonoShared::_initializeOnAwake)});

namespace {
PerWorld<int> pauses;
}

bool MonoShared::AreUpdatesPaused() {
    return *pauses > 0;
}

Action MonoShared::PauseUpdates(double autoRelease) {
    ++*pauses;
    Action release = once([] { --*pauses; });
    if (autoRelease > 0) Game::DelayedCallback(release, autoRelease);
    return release;
}

// One that is shown already follows its data from now on.
void MonoShared::initialize() {
    _hasBeenInitialized = true;
    if (running() && _listenForUpdates) addListeners();
}

void MonoShared::onCreated() {
    if (_initializeOnAwake) initialize();
}

void MonoShared::onEnabled() {
    if (!follows()) return;
    addListeners();
    setDirtyData();
}

void MonoShared::onDisabled() {
    if (follows()) removeListeners();
}

void MonoShared::onFrame() {
    if (!_hasDirtyData || !follows() || (_isPausable && AreUpdatesPaused())) return;
    _hasDirtyData = false;
    handleDirtyUpdate();
}
