#include "engine/input/reach.hpp"

#include <algorithm>

#include "engine/input/pointers.hpp"
#include "engine/platform/profile.hpp"
#include "engine/scene/scene.hpp"

namespace {
void gatherAt(Object& object, std::string_view first, std::string_view rest, std::vector<Object*>& found) {
    if (!object.active()) return;
    if (object.name() == first)
        if (Object* end = rest.empty() ? &object : object.child(rest); end && end->active()) found.push_back(end);
    for (Object* child : object.liveChildren()) gatherAt(*child, first, rest, found);
}
}  // namespace

std::vector<Object*> Reach::objectsAt(std::string_view path) {
    size_t slash = path.find('/');
    std::vector<Object*> found;
    gatherAt(Scene::current().root(), path.substr(0, slash), slash == path.npos ? "" : path.substr(slash + 1), found);
    std::ranges::reverse(found);
    return found;
}

bool Reach::answers(Object& object) {
    const PlatformProfile& screen = PlatformProfile::current();
    Vec2 middle = object.toWorld(object.rect().centre());
    if (!Rect{0, 0, screen.width, screen.height}.contains(middle)) return false;
    std::vector<Object*> there = Pointers::objectsAt(middle);
    PointerHandler* handler = there.empty() ? nullptr : Pointers::handlerOf(there[0], PointerHandler::Press);
    return handler && (there[0]->isBelow(&object) || object.isBelow(&handler->object()));
}
