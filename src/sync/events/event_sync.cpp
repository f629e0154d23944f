#include "sync/events/event_sync.hpp"

#include "common/base/encodings.hpp"
#include "common/base/versions.hpp"
#include "common/settings/logging.hpp"
#include "data/user/alliance.hpp"
#include "framework/root/start_up.hpp"
#include "net/commands/live/contests.hpp"
#include "sync/detail/reading.hpp"

namespace {
struct StoredEvents {
    Text knownId;
    std::optional<List> events, joins;
    int32_t nextSync = 0;

    void take(const ServerRequest& reply, const Text& askedFor) {
        knownId = askedFor;
        events = Helpers::jsonArray(reply.parsed(), "events");
        joins = Helpers::jsonArray(reply.parsed(), "joins");
    }
};
const PerWorld<StoredEvents> storedEvents;

const StartUp::Step fetchEvents(StartUp::Operation::EventSync, [](const Action& done) {
    mirrors::hasRows("events") ? EventSync::BootStrap(done) : done();
});
}  // namespace

const ClassInfo EventSync::info("EventSync", &MonoStateMachine::info, makes<EventSync>());

class EventSync::StateIdle : public MonoState {};
class EventSync::StateServerProcessing : public MonoState {};

void EventSync::BootStrap(Action done) {
    constexpr int32_t freshFor = 30;
    ServerBase::EventsSync([done, player = mirrors::myId()](const ServerRequest& reply) {
        storedEvents->take(reply, player);
        storedEvents->nextSync = ServerTime::Now() + freshFor;
        if (done) done();
    });
}

void EventSync::onCreated() {
    MonoStateMachine::onCreated();
    toState<StateIdle>();
    // Another player's joins must not be built: an event keeps the first that it gets.
    if (storedEvents->events && !storedEvents->events->empty() && storedEvents->knownId == mirrors::myId()) {
        processServerData();
        if (ServerTime::Now() < storedEvents->nextSync) return;
    }
    updateEvents();
}

void EventSync::onDestroyed() {
    MonoStateMachine::onDestroyed();
    for (auto& event : _events) event->dispose();
}

void EventSync::updateEvents() {
    ServerBase::EventsSync(whileAlive(this, [this, player = mirrors::myId()](const ServerRequest& reply) {
        player == mirrors::myId() ? gotData(reply) : updateEvents();
    }));
}

void EventSync::gotData(const ServerRequest& reply) {
    int32_t freshFor = 600;
    for (auto& event : _events)
        if (event->running()) freshFor = std::min(freshFor, event->timeLeft());
    storedEvents->take(reply, mirrors::myId());
    storedEvents->nextSync = ServerTime::Now() + freshFor;
    processServerData(WithoutLists::Wait);  // asking again at once would get the same answer, for ever
}

void EventSync::processServerData(WithoutLists withoutLists) {
    if (!state<StateIdle>()) return;
    toState<StateServerProcessing>();
    if (!storedEvents->events || !storedEvents->joins) {
        Helpers::Log("Events or Joins was null");
        if (withoutLists == WithoutLists::Refresh) updateEvents();
    }
    for (const Value& listed : storedEvents->events.value_or(List()))
        if (!findCurrentEventWithId(mirrors::whole(listed["id"])))
            _events.push_back(std::make_shared<Event>(listed, *this));
    for (const Value& join : storedEvents->joins.value_or(List()))
        if (Event* event = findCurrentEventWithId(mirrors::whole(join["event_id"])); event && !event->hasJoin())
            event->_join = std::make_unique<Join>(join, *event);

    _endThread = static_cast<int32_t>(_events.size());
    detectState();
    for (Event* event : events()) event->begin();
}

void EventSync::endThread() {
    --_endThread;
    detectState();
}

void EventSync::detectState() {
    if (_endThread == 0 && state<StateServerProcessing>()) toState<StateIdle>();
}

std::vector<EventSync::Event*> EventSync::events() const {
    std::vector<Event*> all;
    for (auto& event : _events) all.push_back(event.get());
    return all;
}

std::vector<EventSync::Event*> EventSync::getJoinedEvents() const {
    std::vector<Event*> joined = events();
    std::erase_if(joined, [](Event* event) { return !event->hasJoin(); });
    return joined;
}

EventSync::Event* EventSync::findCurrentEventWithId(int32_t id) const {
    for (auto& event : _events)
        if (event->id() == id) return event.get();
    return nullptr;
}

EventSync::Event* EventSync::findCurrentEvent(int32_t typeId) const {
    auto found = findCurrentEvents(typeId);
    return found ? found->front() : nullptr;
}

std::optional<std::vector<EventSync::Event*>> EventSync::findCurrentEvents(int32_t typeId) const {
    std::vector<Event*> found = events();
    std::erase_if(found,
                  [=](Event* event) { return !event->running() || !event->type() || event->type()->id() != typeId; });
    return found.empty() ? std::nullopt : std::optional(found);
}

// An event

EventSync::Event::Event(Value dictionary, EventSync& eventSync)
    : _dictionary(std::move(dictionary)), _type(TypeSelect::Select("events", number("type"))), _eventSync(eventSync) {
    if (scheduled()) _eventStart = TickingTimer(this, 1, [this] { updateSingleEvent(); });
}

int32_t EventSync::Event::number(std::string_view key) const {
    return mirrors::whole(_dictionary[key]);
}

bool EventSync::Event::forceEvent() const {
    return Game::Me() && Game::Me()->getInt("dev") > 0;
}

bool EventSync::Event::versionCheck() const {
    Text least = _type ? mirrors::optionalText(*_type, "min_version") : Text();
    return least.empty() || Helpers::IsAtLeastVersion(least);
}

bool EventSync::Event::running() const {
    int32_t now = ServerTime::Now();
    return (testing() && forceEvent()) || (phase() == 1 && startTime() <= now && now <= endTime());
}

int32_t EventSync::Event::timeLeft() const {
    return std::max(0, endTime() - ServerTime::Now());
}

int32_t EventSync::Event::endedAgo() const {
    return std::max(0, ServerTime::Now() - endTime());
}

float EventSync::Event::progress() const {
    int32_t length = endTime() - startTime();
    return length > 0 ? static_cast<float>(timeLeft()) / static_cast<float>(length) : 0;
}

void EventSync::Event::dispose() {
    _eventStart.dispose();
    if (_join) _join->dispose();
}

void EventSync::Event::updateSingleEvent() {
    constexpr int32_t serversHeadStart = 60;
    if (ServerTime::Now() - serversHeadStart < startTime()) return;
    onStarting();
    _eventStart.dispose();
    ServerBase::EventsSingleUpdate(id(), whileAlive(this, [this](const ServerRequest& reply) {
                                       if (reply["event"].ifMap()) _dictionary = reply["event"];
                                       onStarted();
                                   }));
}

bool EventSync::Event::wantsToJoin() const {
    int32_t club = mirrors::myClubId(), now = ServerTime::Now();
    bool changed = club != 0 && _join && _join->allianceAtJoin() != club;
    if ((_join && !changed) || !_type || !versionCheck()) return false;
    if (mirrors::optionalText(*_type, "join_method") != "Auto" || now >= number("join_cutoff_time")) return false;
    if (mirrors::optionalText(*_type, "object") != "alliance" || club < 1 || startTime() > now) return false;
    return changed || (running() && _type->getZML("join_req", 1, Game::Me()->alliance())->canAfford());
}

void EventSync::Event::begin() {
    if (!wantsToJoin()) return _eventSync.endThread();
    ServerBase::EventsJoin(id(), [self = Ref<Event>(this), sync = Ref<EventSync>(&_eventSync),
                                  player = mirrors::myId()](const ServerRequest& reply) {
        bool joined = reply.wasSuccessful() && Convert::text(reply["joined"]) == "1" && reply["join"].ifMap();
        if (joined && player == storedEvents->knownId) {  // also for the next screen, should this one have gone
            if (!storedEvents->joins) storedEvents->joins.emplace();
            std::erase_if(storedEvents->joins->items(), [&](const Value& earlier) {
                return mirrors::whole(earlier["event_id"]) == mirrors::whole(reply["join"]["event_id"]);
            });
            storedEvents->joins->add(reply["join"]);
        }
        if (joined && self && sync) self->onJoin(reply);
        if (sync) sync->endThread();
    });
}

void EventSync::Event::onJoin(const ServerRequest& reply) {
    _join = std::make_unique<Join>(reply["join"], *this);
    onJoined();
}

// A join

EventSync::Join::Join(Value dictionary, Event& event)
    : _dictionary(std::move(dictionary)), _event(event), _allianceAtJoin(mirrors::myClubId()) {
    constexpr float secondsBetweenReports = 30;
    if (!event.type() || mirrors::optionalText(*event.type(), "scoring_method") != "ZML" || !event.running()) return;
    _zml = event.type()->getZML("scoring");
    _zml->activateEvents(secondsBetweenReports);
    _zml->onProgress.add(this, &Join::zmlProgress);
    zmlProgress(*_zml);
}

int32_t EventSync::Join::eventId() const {
    return mirrors::whole(_dictionary["event_id"]);
}

float EventSync::Join::score() const {
    return static_cast<float>(Convert::number(_dictionary["score"]).value_or(0));
}

int32_t EventSync::Join::room() const {
    return mirrors::whole(_dictionary["room"]);
}

void EventSync::Join::dispose() {
    if (TabulonMLPtr scoring = std::exchange(_zml, nullptr)) scoring->dispose();
}

void EventSync::Join::zmlProgress(TabulonML& scoring) {
    if (!_event.running()) return dispose();
    if (!_busy && static_cast<float>(scoring.progress()) != score()) updateProgress();
}

void EventSync::Join::updateProgress() {
    _busy = true;
    ServerBase::EventsScoreUpdate(eventId(), whileAlive(this, [this](const ServerRequest& reply) {
                                      _busy = false;
                                      if (reply["join"].ifMap()) _dictionary = reply["join"];
                                  }));
}
