#include "server/commands/settling.hpp"

#include <algorithm>
#include <stdexcept>

#include "base/value/contents.hpp"
#include "base/value/json.hpp"
#include "server/commands/clock_set_back.hpp"
#include "server/commands/command.hpp"

namespace {
std::vector<Settling>& registeredSettlings() {
    static std::vector<Settling> settlings;
    return settlings;
}

int64_t dividedDown(int64_t number, int64_t by) {
    return number / by - (number % by < 0);
}
}  // namespace

int64_t Elapsed::times(int64_t every, int64_t first) const {
    return dividedDown(until - first, every) - dividedDown(from - first, every);
}

Elapsed Elapsed::lately() const {
    constexpr int64_t threeDays = 3 * 86400;
    return {std::max(from, until - threeDays), until};
}

Settling::Settling(std::string name, Body body) : _name(std::move(name)), _body(body) {
    std::vector<Settling>& all = registeredSettlings();
    auto place = std::find_if(all.begin(), all.end(), [&](auto& other) { return other._name >= _name; });
    if (place != all.end() && place->_name == _name) throw std::logic_error("two settlings are named " + _name);
    all.insert(place, *this);
}

const std::vector<Settling>& Settling::all() {
    return registeredSettlings();
}

void Settling::run(CommandCall& call, const std::vector<Settling>& settlings) {
    const StoredObjects::Name player{"user", std::to_string(call.player())};
    Map stamps = mapIn(call.store.objects.columns(player, "_settled"));
    bool moved = false, wasSetBack = false;
    for (const Settling& settling : settlings) {
        int64_t last = stamps[settling._name].integer(call.now - 1);
        if (last == call.now) continue;
        if (last > call.now && !std::exchange(wasSetBack, true)) comeBackFromTheFuture(call);
        bool isFirst = stamps[settling._name].none();
        settling._body(call, {isFirst ? call.now : std::min(last, call.now), call.now});
        stamps.set(settling._name, call.now);
        moved = true;
    }
    if (moved) call.store.objects.save(player, {"_settled", "", Json::write(stamps)});
}
