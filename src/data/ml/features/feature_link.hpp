#pragma once

#include <vector>

#include "base/life/event.hpp"
#include "base/life/link.hpp"
#include "base/life/world.hpp"
#include "base/value/text.hpp"

// What rules see of an event that the server has scheduled.
class ScheduledOperation : public Tracked {
public:
    virtual int32_t id() const = 0;
    virtual int32_t series() const = 0;  // what all its occurrences share, when it comes again and again; else 0
    virtual bool active() const = 0;
    virtual bool ended() const = 0;
    virtual int32_t startTime() const = 0;  // by the server's clock
    virtual int32_t endTime() const = 0;
    virtual int32_t promoTime() const = 0;    // seconds before the start in which it is already shown
    virtual int32_t firstTypeId() const = 0;  // of the definition row that was added first

    Event<> onStarted, onEnded;

    // The one that a "scheduler_id" means: that with this id, else of that series the first that is not over, else the
    // last that was. None when there is neither.
    static ScheduledOperation* Named(int32_t id, const std::vector<ScheduledOperation*>& among);
};

// What rules see of a track of rewards.
class MilestoneTrack : public Tracked {
public:
    virtual bool isAvailable() const = 0;
    virtual size_t claimableCount() const = 0;

    Event<> onProgressUpdated;
};

// How rules find the operations of the calendar.
class OperationLink : public Link<OperationLink> {
public:
    static constexpr const char* about = "live operations";
    using Operations = std::vector<ScheduledOperation*>;

    // After this all operations can be found.
    static inline const PerWorld<Event<>> OnOperationsCreated;

    virtual bool operationsCreated() { return false; }
    virtual Operations operationsOfThread(int32_t) { return {}; }  // running or not, in the registry's order
    virtual Operations operationsOfCategory(const Text&) { return {}; }
    virtual ScheduledOperation* operation(int32_t) { return nullptr; }  // by its scheduler id
};

// How they find a track of rewards by its id.
class TrackLink : public Link<TrackLink> {
public:
    static constexpr const char* about = "tracks of rewards";
    virtual MilestoneTrack* milestones(int32_t) { return nullptr; }
};

// Whether a placement has a film to show, now.
class AdLink : public Link<AdLink> {
public:
    static constexpr const char* about = "advertisements";
    virtual bool adAvailable(int32_t) { return false; }
};

// How bright the room is in which a round is played.
class RoundLink : public Link<RoundLink> {
public:
    static constexpr const char* about = "the round";
    virtual int32_t cardBoostLevel() { return 0; }
};
