#pragma once

#include <memory>
#include <vector>

#include "base/life/event.hpp"
#include "base/life/world.hpp"
#include "base/value/text.hpp"

// What rules see of an event that the server has scheduled.
class ScheduledOperation : public Tracked {
public:
    virtual bool active() const = 0;
    virtual bool ended() const = 0;
    virtual int32_t startTime() const = 0;  // by the server's clock
    virtual int32_t endTime() const = 0;
    virtual int32_t promoTime() const = 0;    // seconds before the start in which it is already shown
    virtual int32_t firstTypeId() const = 0;  // of the definition row that was added first

    Event<> onStarted, onEnded;
};

// What rules see of a track of rewards.
class MilestoneTrack : public Tracked {
public:
    virtual bool isAvailable() const = 0;
    virtual size_t claimableCount() const = 0;
    virtual float currentProgress() const { return 0; }
    virtual int32_t lastTarget() const { return 0; }  // which completes it

    Event<> onProgressUpdated;
};

// The data's way to the features above it that rules and players can ask about. These bring it when the game starts;
// without it there are no events, tracks, advertisements or rounds, and the answers say so.
class FeatureLink {
public:
    static FeatureLink& current();
    static void use(std::unique_ptr<FeatureLink> link);

    // After this all operations can be found.
    static inline const PerWorld<Event<>> OnOperationsCreated;

    using Operations = std::vector<ScheduledOperation*>;

    virtual ~FeatureLink() = default;
    virtual bool operationsCreated() { return false; }
    virtual Operations operationsOfThread(int32_t) { return {}; }  // running or not, in the registry's order
    virtual Operations operationsOfCategory(const Text&) { return {}; }
    virtual ScheduledOperation* operation(int32_t) { return nullptr; }  // by its scheduler id
    virtual MilestoneTrack* milestones(int32_t) { return nullptr; }
    virtual bool adAvailable(int32_t) { return false; }  // at a placement, now
    virtual int32_t cardBoostLevel() { return 0; }       // of the room in which a round is played
};
