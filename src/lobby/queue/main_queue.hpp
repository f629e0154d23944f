#pragma once

#include "base/life/world.hpp"
#include "framework/screens/context_queue.hpp"

// What a lobby does as it opens: it sets the alerts up, fires its roll-call locations, and gives each live operation
// that it shows a turn.
class MainQueue : public ContextQueue {
    REGISTERED_CLASS
public:
    // Silences the rest of the queue, and all roll calls while it runs.
    static inline const PerWorld<bool> DisablePops;
    static MainQueue* Running();  // that of the open screen until it has completed, or none

    // The steps that tell outside services of the player's arrival, and let their messages through again.
    static void initUserAnalytics();
    static void enableNotifications();

protected:
    void addSteps() override;
    void completeQueue() override;

private:
    void addAtOnce(const Text& step, void (*work)());
    void addRollCalls(const Text& step, int32_t locationId);
};
