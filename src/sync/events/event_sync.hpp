#pragma once

#include "data/ml/tabulon_ml.hpp"
#include "data/types/type_row.hpp"
#include "framework/core/ticking_timer.hpp"
#include "framework/states/mono_state_machine.hpp"

class ServerRequest;

// The server's timed events, most of them for clubs, and the player's joins to them. The lists outlive screens; each
// screen that carries this builds its own events from them, refreshes them when they are stale, and joins the events
// that the player's club qualifies for.
class EventSync : public MonoStateMachine {
    REGISTERED_CLASS
public:
    class Event;
    class Join;

    static void BootStrap(Action done);  // fetches the lists, and builds nothing
    void updateEvents();
    void runAutoJoin() { processServerData(); }

    // Events live as long as this component, also when the server no longer lists them.
    std::vector<Event*> events() const;
    std::vector<Event*> getJoinedEvents() const;
    Event* findCurrentEventWithId(int32_t id) const;
    // Among those that run.
    Event* findCurrentEvent(int32_t typeId) const;
    Event* searchForEvent(int32_t typeId) const { return findCurrentEvent(typeId); }
    std::optional<std::vector<Event*>> findCurrentEvents(int32_t typeId) const;

    class StateIdle;
    class StateServerProcessing;

private:
    enum class WithoutLists { Refresh, Wait };
    void onCreated() override;
    void onDestroyed() override;
    void gotData(const ServerRequest& reply);
    void processServerData(WithoutLists withoutLists = WithoutLists::Refresh);
    void endThread();
    void detectState();

    int32_t _endThread = 0;  // events of this pass that have not finished
    std::vector<std::shared_ptr<Event>> _events;
};

class EventSync::Join : public Tracked {
public:
    Join(Value dictionary, Event& event);

    int32_t eventId() const;
    float score() const;
    int32_t room() const;
    int32_t allianceAtJoin() const { return _allianceAtJoin; }
    void dispose();

private:
    void zmlProgress(TabulonML& scoring);
    void updateProgress();

    Value _dictionary;
    Event& _event;
    TabulonMLPtr _zml;
    bool _busy = false;
    int32_t _allianceAtJoin;
};

class EventSync::Event : public Tracked {
public:
    Event(Value dictionary, EventSync& eventSync);

    ::Event<> onStarting, onStarted;  // around the fetch that makes a scheduled event a live one
    ::Event<> onEnding, onJoined;

    const Value& dictionary() const { return _dictionary; }
    const TypeRowPtr& type() const { return _type; }
    Join* join() const { return _join.get(); }
    bool hasJoin() const { return _join != nullptr; }

    int32_t id() const { return number("id"); }
    int32_t subType() const { return number("subtype"); }
    int32_t schedulerId() const { return number("scheduler_id"); }
    int32_t theme() const { return number("theme"); }

    int32_t phase() const { return number("phase"); }
    bool scheduled() const { return phase() == 0; }
    bool testing() const { return phase() == 3; }
    bool preview() const { return forceEvent() && phase() == 4; }
    bool forceEvent() const;  // for developers
    bool versionCheck() const;
    bool running() const;

    int32_t startTime() const { return number("start_time"); }
    int32_t endTime() const { return number("end_time"); }
    int32_t timeLeft() const;
    int32_t endedAgo() const;
    float progress() const;  // from 1 at the start to 0 at the end

    void dispose();

private:
    friend class EventSync;
    int32_t number(std::string_view key) const;
    void updateSingleEvent();
    void begin();
    bool wantsToJoin() const;
    void onJoin(const ServerRequest& reply);

    Value _dictionary;
    std::unique_ptr<Join> _join;
    TypeRowPtr _type;
    EventSync& _eventSync;
    TickingTimer _eventStart;
};
