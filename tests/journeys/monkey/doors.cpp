#include "tests/journeys/monkey/doors.hpp"

#include <cmath>

#include "engine/input/pointer_handler.hpp"
#include "engine/input/reach.hpp"
#include "engine/scene/scene.hpp"

namespace {
// Entries of a list differ by their numbers.
std::string nameOf(const Object& object) {
    std::string path = object.path();
    std::erase_if(path, [](char c) { return c >= '0' && c <= '9'; });
    return path;
}

// Whoever always hurries on never sees what a round has brought.
bool hurries(std::string_view name) {
    return name.ends_with("/skip") || name.ends_with("/fastForward");
}

std::map<std::string, std::vector<Object*>> openDoors() {
    std::map<std::string, std::vector<Object*>> doors;
    for (auto* handler : Scene::current().findComponents<PointerHandler>())
        if ((handler->wants() & PointerHandler::Press) && handler->running() && handler->answers() &&
            Reach::answers(handler->object()))
            doors[nameOf(handler->object())].push_back(&handler->object());
    return doors;
}
}  // namespace

double Doors::temptation(const std::string& name) {
    constexpr double patienceWithRounds = 5;  // the game is about them
    double known = _pressed[name] / (name.ends_with("/play") ? patienceWithRounds : 1);
    return std::max(std::pow(1 + known, -1.2), _behind[name]);
}

// What can be reached now and could not before lies behind the last door.
void Doors::remember(const std::set<std::string>& names) {
    constexpr double lessForEachStep = 0.7;
    double best = 0;
    for (const std::string& name : names)
        if (!_reachable.contains(name)) best = std::max(best, temptation(name));
    if (best > 0) _behind[_last] = lessForEachStep * best;
    _reachable = names;
}

std::optional<Doors::Door> Doors::choose(Random& chance) {
    auto doors = openDoors();
    std::set<std::string> names;
    for (auto& door : doors) names.insert(door.first);
    remember(names);
    if (!chance.percent(3)) std::erase_if(doors, [](const auto& door) { return hurries(door.first); });
    if (doors.empty()) return {};

    auto weight = [this](const auto& door) {
        return temptation(door.first) * std::pow(1 + _pressedHere[door.first], -2);
    };
    double left = 0;
    for (auto& door : doors) left += weight(door);
    left = chance.number(0, left);
    auto chosen = doors.begin();
    while (std::next(chosen) != doors.end() && (left -= weight(*chosen)) > 0) ++chosen;

    auto& [name, objects] = *chosen;
    Object& object = *objects[static_cast<size_t>(chance.integer(0, std::ssize(objects)))];
    ++_pressed[name];
    ++_pressedHere[name];
    _last = name;
    return Door{object.path(), object.toWorld(object.rect().centre())};
}
