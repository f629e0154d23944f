#include "data/types/type_select.hpp"
#include "server/commands/command.hpp"
#include "server/definitions/schedule.hpp"

// Each row of "events" runs with its "thread" of the calendar, and an event bears the id of that occurrence. Whoever
// has joined, a player or a club, stands on the board "event/" and that id.
namespace {
struct TimedEvent {
    TypeRowPtr type;
    Value turn;  // of the Timetable

    int64_t id() const { return turn["id"].integer(); }
    int64_t start() const { return turn["start_time"].integer(); }
    int64_t end() const { return turn["end_time"].integer(); }
    bool forClubs() const { return type->getString("object") == "alliance"; }
    Scores::Board board() const { return {"event/" + std::to_string(id()), forClubs() ? "alliance" : "user"}; }
    int64_t entrant(CommandCall& call) const { return forClubs() ? call.me().getInt("alliance") : call.player(); }
};

// What runs, and what begins within a day.
std::vector<TimedEvent> listedEvents(CommandCall& call) {
    std::vector<TimedEvent> listed;
    for (TypeRow& type : TypeSelect::Select("events"))
        for (int64_t at : {call.now, call.now + 86400}) {
            TimedEvent event{type.shared(), Timetable::current(call.definitions, type.getInt("thread"), at)};
            if (!event.turn.none() && (listed.empty() || listed.back().id() != event.id())) listed.push_back(event);
        }
    return listed;
}

TimedEvent needEvent(CommandCall& call, std::string_view parameter) {
    std::vector<TimedEvent> listed = listedEvents(call);
    auto found = std::ranges::find(listed, call.number(parameter), &TimedEvent::id);
    call.need(found != listed.end());
    return *found;
}

Map describeEvent(CommandCall& call, const TimedEvent& event) {
    constexpr int scheduled = 0, live = 1;
    return {{"id", event.id()},
            {"type", event.type->id()},
            {"phase", call.now < event.start() ? scheduled : live},
            {"start_time", event.start()},
            {"end_time", event.end()},
            {"join_cutoff_time", event.end()},
            {"subtype", 0},
            {"scheduler_id", event.id()},
            {"theme", event.turn["type_id"]}};
}

Value joinOf(CommandCall& call, const TimedEvent& event) {
    std::optional<int64_t> score = call.store.scores.of(event.board(), event.entrant(call));
    return score ? Value(Map{{"event_id", event.id()}, {"score", *score}, {"room", 1}}) : Value();
}

void syncEvents(CommandCall& call) {
    List events, joins;
    for (const TimedEvent& event : listedEvents(call)) {
        events.add(describeEvent(call, event));
        if (Value join = joinOf(call, event); !join.none()) joins.add(join);
    }
    call.reply.set("events", events);
    call.reply.set("joins", joins);
}

void joinEvent(CommandCall& call) {
    TimedEvent event = needEvent(call, "eventId");
    TabulonObject* entrant = event.forClubs() ? call.world.club() : &call.me();
    call.need(event.start() <= call.now && entrant && event.type->getZML("join_req", 1, entrant)->canAfford());
    call.store.scores.add(event.board(), event.entrant(call), 0);
    call.reply.set("joined", "1");
    call.reply.set("join", joinOf(call, event));
}

// By the player's own rows. A club has what its members have brought it, each of them counted by himself.
void updateScore(CommandCall& call) {
    TimedEvent event = needEvent(call, "eventId");
    call.need(!joinOf(call, event).none());
    if (event.type->getString("scoring_method") == "ZML") {
        Scores& scores = call.store.scores;
        auto now = static_cast<int64_t>(event.type->getZML("scoring")->progress());
        Scores::Board own{event.board().name + "/for/" + std::to_string(event.entrant(call))};
        int64_t before = scores.of(own, call.player()).value_or(0);
        scores.set(own, call.player(), now);
        scores.add(event.board(), event.entrant(call), now - before);
    }
    call.reply.set("join", joinOf(call, event));
}

const Command eventCommands[] = {
    {"EventsSync", syncEvents},
    {"EventsJoin", joinEvent},
    {"EventsScoreUpdate", updateScore},
    {"EventsSingleUpdate",
     [](CommandCall& call) { call.reply.set("event", describeEvent(call, needEvent(call, "eventID"))); }},
};
}  // namespace
