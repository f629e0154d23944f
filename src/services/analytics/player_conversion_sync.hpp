#pragma once

#include "base/value/text.hpp"
#include "engine/scene/component.hpp"

class ContextQueue;

// Watches the goals of the table "player_conversions" that the player has not reached as often as they count. It claims
// each from the server, once after each start, and tells the services that look for new players. The first screen with
// one sets it up, as soon as its queue has ended; from then on it needs no screen.
class PlayerConversionSync : public Component {
    REGISTERED_CLASS
public:
    class PlayerConversion;

    static void forceAttributionEvent(const Text& token);
    static void forceAppAnalyticsEvent(const Text& eventName);

private:
    void onCreated() override;
    void setup();

    Ref<ContextQueue> _queue;  // that it waits for
};
