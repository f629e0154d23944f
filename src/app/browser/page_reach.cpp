#include "base/value/json.hpp"
#include "engine/draw/renderer.hpp"
#include "engine/input/reach.hpp"
#include "engine/text/label.hpp"

// For tests in a browser, which play by what is on the screen: the objects at a path as JSON, the topmost first. Each
// has its place, as 0 to 1 from the canvas's upper left corner, its text, and whether it answers a finger.
extern "C" const char* pageFind(const char* path) {
    const Renderer& renderer = *Renderer::current();
    Vec2 corner = renderer.toScreen({0, 0}), size = renderer.toScreen({1, 1}) - corner;
    List found;
    for (Object* object : Reach::objectsAt(path)) {
        Vec2 place = object->toWorld(object->rect().centre()) - corner;
        auto* label = object->getBelow<Label>();
        found.add(Map{{"x", place.x / size.x},
                      {"y", place.y / size.y},
                      {"text", label ? label->text() : Text()},
                      {"answers", Reach::answers(*object)}});
    }
    static std::string json;
    json = Json::write(found);
    return json.c_str();
}
