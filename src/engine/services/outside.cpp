#include "engine/services/outside.hpp"

#include "base/life/world.hpp"
#include "engine/run/later.hpp"
#include "engine/services/scripted_outside.hpp"

namespace {
struct Holder {
    std::unique_ptr<Outside> outside = std::make_unique<ScriptedOutside>();
};
PerWorld<Holder> holder;
}  // namespace

Outside& Outside::current() {
    return *holder->outside;
}
void Outside::use(std::unique_ptr<Outside> outside) {
    holder->outside = std::move(outside);
}

void Outside::ask(std::string_view service, std::string_view operation, const Map& arguments, Answer answer) {
    int id = ++_last;
    if (answer) _waiting[id] = std::move(answer);
    begin(id, service, operation, arguments);
}

void Outside::finish(int id, Value value, double seconds) {
    later(
        [id, value = std::move(value)] {
            auto& waiting = current()._waiting;
            auto found = waiting.find(id);
            if (found == waiting.end()) return;
            Answer answer = std::move(found->second);
            waiting.erase(found);
            answer(value);
        },
        seconds);
}

Event<const Value&>& Outside::event(std::string_view service, std::string_view name) {
    return _events[std::string(service) + '.' + std::string(name)];
}

void Outside::raise(std::string_view service, std::string_view name, Value value, double seconds) {
    later([event = std::string(service) + '.' + std::string(name),
           value = std::move(value)] { current()._events[event](value); },
          seconds);
}
