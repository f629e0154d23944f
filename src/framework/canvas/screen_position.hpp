#pragma once

#include <optional>

#include "base/value/value.hpp"
#include "engine/scene/object.hpp"

// A place on the screen as tables, tutorials and animations name it: an object, which it then follows, a fixed point of
// the world, or the first that exists of some objects' names. What cannot be found is the place to which rewards
// usually fly.
class ScreenPosition {
public:
    ScreenPosition() = default;
    ScreenPosition(const Object* object) : _transform(const_cast<Object*>(object)) {}
    ScreenPosition(Vec2 worldPoint) : _raw(worldPoint) {}
    ScreenPosition(const Text& names);  // one name, or a JSON list of them
    static ScreenPosition Create(const Value& value);
    static std::vector<Text> namesIn(const Text& text);  // in such a text

    Vec2 position() const;                               // in the world, now
    Object* object() const { return _transform.get(); }  // none for a point and for what was not found

private:
    Ref<Object> _transform;
    std::optional<Vec2> _raw;
};
