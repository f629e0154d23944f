#include "engine/services/scripted_outside.hpp"

#include "base/value/contents.hpp"

namespace {
constexpr size_t mostCalls = 10'000;  // a desktop may play for days

Map merged(const Map& below, const Value& above) {
    Map result = below.copy();
    if (auto* map = above.ifMap())
        for (auto& [key, value] : *map) result.set(key, value);
    return result;
}
}  // namespace

ScriptedOutside* ScriptedOutside::current() {
    return dynamic_cast<ScriptedOutside*>(&Outside::current());
}

void ScriptedOutside::play(const Map& script) {
    for (auto& [service, operations] : script) {
        Map& known = _scripts[service.string()];
        known = merged(known, operations);
    }
}

void ScriptedOutside::answerNext(std::string_view service, std::string_view operation, Value answer) {
    _next[std::string(service) + '.' + std::string(operation)].push_back(std::move(answer));
}

void ScriptedOutside::setFact(std::string_view service, std::string_view name, Value value) {
    Map& script = _scripts[std::string(service)];
    script.set("facts", merged(mapIn(script["facts"]), Map{{name, value}}));
}

void ScriptedOutside::say(std::string_view service, std::string_view event, Value value) {
    raise(service, event, std::move(value));
}

std::vector<Map> ScriptedOutside::calls(std::string_view service, std::string_view operation) const {
    std::vector<Map> found;
    for (auto& call : _calls)
        if (call.service == service && call.operation == operation) found.push_back(call.arguments);
    return found;
}

Value ScriptedOutside::fact(std::string_view service, std::string_view name) {
    return _scripts[std::string(service)]["facts"][name];
}

bool ScriptedOutside::hasRule(std::string_view service, std::string_view operation) {
    auto next = _next.find(std::string(service) + '.' + std::string(operation));
    return _scripts[std::string(service)].has(operation) || (next != _next.end() && !next->second.empty());
}

void ScriptedOutside::writeDown(std::string_view service, std::string_view operation, const Map& arguments) {
    if (_calls.size() >= mostCalls) _calls.erase(_calls.begin(), _calls.begin() + mostCalls / 2);
    _calls.push_back({std::string(service), std::string(operation), arguments.copy()});
}

void ScriptedOutside::begin(int id, std::string_view service, std::string_view operation, const Map& arguments) {
    writeDown(service, operation, arguments);

    const Value rule = _scripts[std::string(service)][operation];
    double seconds = rule["seconds"].number();
    auto& next = _next[std::string(service) + '.' + std::string(operation)];
    if (next.empty()) {
        finish(id, rule["answer"], seconds);
        if (const Map* facts = rule["facts"].ifMap())
            for (auto& [name, value] : *facts) setFact(service, name, value);
    } else {
        finish(id, std::move(next.front()), seconds);
        next.pop_front();
    }
    if (auto* events = rule["events"].ifList())
        for (auto& event : *events) raise(service, event[0].text(), merged(arguments, event[1]), seconds);
}
