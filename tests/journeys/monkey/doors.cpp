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
}  // namespace

std::optional<Doors::Door> Doors::choose(Random& chance) {
    std::map<std::string, std::vector<Object*>> doors;
    for (auto* handler : Scene::current().findComponents<PointerHandler>())
        if ((handler->wants() & PointerHandler::Press) && handler->running() && handler->answers())
            doors[nameOf(handler->object())].push_back(&handler->object());
    if (!chance.percent(3)) std::erase_if(doors, [](const auto& door) { return hurries(door.first); });

    while (!doors.empty()) {
        auto weight = [this](const auto& door) {  // of rounds it never tires
            double known = door.first.ends_with("/play") ? 0 : _pressed[door.first];
            return std::pow(1 + known, -1.2) * std::pow(1 + _pressedHere[door.first], -2);
        };
        double left = 0;
        for (auto& door : doors) left += weight(door);
        left = chance.number(0, left);
        auto chosen = doors.begin();
        while (std::next(chosen) != doors.end() && (left -= weight(*chosen)) > 0) ++chosen;

        auto& [name, objects] = *chosen;
        auto object = objects.begin() + chance.integer(0, static_cast<int64_t>(objects.size()));
        if (Reach::answers(**object)) {
            ++_pressed[name];
            ++_pressedHere[name];
            return Door{(*object)->path(), (*object)->toWorld((*object)->rect().centre())};
        }
        objects.erase(object);
        if (objects.empty()) doors.erase(chosen);
    }
    return {};
}
