#pragma once

#include "engine/scene/component.hpp"

// Base of widgets that show the player's data. A change only marks the widget; it draws anew at most once in a frame.
// While somebody else owns the numbers on the screen, such as rewards on their way to a counter, those that can be
// paused wait.
class MonoShared : public Component {
    REGISTERED_CLASS
public:
    static bool AreUpdatesPaused();
    // Until the given action is called, or so many seconds have passed. Calling it again does nothing.
    static Action PauseUpdates(double autoRelease = 0);

    bool hasBeenInitialized() const { return _hasBeenInitialized; }
    virtual void initialize();
    virtual void setDirtyData() { _hasDirtyData = true; }
    virtual void addListeners() {}
    virtual void removeListeners() {}
    virtual void handleDirtyUpdate() {}

protected:
    void onCreated() override;
    void onEnabled() override;
    void onDisabled() override;
    void onFrame() override;
    bool follows() const { return _hasBeenInitialized && _listenForUpdates; }

    bool _listenForUpdates = true;
    // Authored.
    bool _isPausable = false, _initializeOnAwake = false;

private:
    bool _hasDirtyData = false, _hasBeenInitialized = false;
};
