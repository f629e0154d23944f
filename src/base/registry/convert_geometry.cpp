#include "base/registry/convert_geometry.hpp"

namespace {
float number(const Value& value) {
    return static_cast<float>(registry::readNumber(value));
}
const List& numbers(const Value& value, size_t count, const char* wanted) {
    const List* list = value.ifList();
    if (!list || list->size() != count) registry::wrongKind(wanted, value);
    return *list;
}
}  // namespace

Vec2 ConvertType<Vec2>::read(const Value& value, Resolver*) {
    if (!value.ifList()) return {number(value), number(value)};
    const List& parts = numbers(value, 2, "a point [x, y]");
    return {number(parts[0]), number(parts[1])};
}
Value ConvertType<Vec2>::write(Vec2 point) {
    return List{point.x, point.y};
}

Rect ConvertType<Rect>::read(const Value& value, Resolver*) {
    const List& parts = numbers(value, 4, "a rectangle [x, y, width, height]");
    return {number(parts[0]), number(parts[1]), number(parts[2]), number(parts[3])};
}
Value ConvertType<Rect>::write(const Rect& rect) {
    return List{rect.x, rect.y, rect.width, rect.height};
}

Colour ConvertType<Colour>::read(const Value& value, Resolver*) {
    const Text* text = value.ifText();
    std::optional<Colour> colour = text ? Colour::parse(*text) : std::nullopt;
    if (!colour) registry::wrongKind("a colour like \"#ffb52e\"", value);
    return *colour;
}
Value ConvertType<Colour>::write(const Colour& colour) {
    return Text(colour.html());
}
