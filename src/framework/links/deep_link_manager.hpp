#pragma once

#include <unordered_map>

#include "base/value/value.hpp"
#include "engine/scene/component.hpp"
#include "framework/core/threader.hpp"

// Turns links and notifications into actions. There is one, which outlives screens. What it has just handled it leaves
// alone for a moment, since a device may tell of one link twice. What links can do is up to the class derived from it.
class DeepLinkManager : public Component {
    REGISTERED_CLASS
public:
    static Found<DeepLinkManager> Instance();

    // Acts on these names and values; at most one action each time.
    void invokeParams(const Map& parameters);
    Event<> onRunParamsClear;  // once after each call, when nothing of it waits for the server or the player any more

    int64_t lastDeepLinkFrame() const { return _lastDeepLinkFrame; }  // -1 before the first

    // Around an action that takes its time.
    void claimWorkingThread() { _runningParameters.claim(); }
    void releaseWorkingThread() { _runningParameters.release(); }

protected:
    // It has been acted on: it goes, also when the device tells of it again at once.
    void used(const Text& name, const Value& value);
    void onCreated() override;
    void onStarted() override;
    // Whoever overrides it calls this one at its end.
    virtual void onRunParameters(const Map& parameters);
    virtual void onRecievedParameters(const Map& parameters) { (void)parameters; }

private:
    struct Handled {
        double time = 0;
        bool used = false;
    };
    static Text getHandleKey(const Text& name, const Value& value);
    const Handled* recentlyHandled(const Text& name, const Value& value);

    Threader _runningParameters;
    std::unordered_map<Text, Handled> _recentlyHandledNotifs;
    int64_t _lastDeepLinkFrame = -1;
};
