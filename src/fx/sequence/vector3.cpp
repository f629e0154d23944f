#include "fx/sequence/vector3.hpp"

Vector3 ConvertType<Vector3>::read(const Value& value, Resolver*) {
    const List* list = value.ifList();
    if (!list || list->size() < 2 || list->size() > 3) registry::wrongKind("[x, y] or [x, y, z]", value);
    auto part = [&](size_t i) { return i < list->size() ? static_cast<float>(registry::readNumber((*list)[i])) : 0; };
    return {part(0), part(1), part(2)};
}

Value ConvertType<Vector3>::write(const Vector3& vector) {
    return List{vector.x, vector.y, vector.z};
}
