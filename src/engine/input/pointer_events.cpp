#include "engine/input/pointer_events.hpp"

const ClassInfo PointerEvents::info("PointerEvents", &PointerHandler::info, makes<PointerEvents>());

Event<const PointerEvent&>& PointerEvents::on(Kind kind) {
    int wanted = kind <= Kind::Click ? Press : kind <= Kind::DragEnd ? Drag : Wheel;
    setWants(wants() | wanted);
    return _events[static_cast<size_t>(kind)];
}

void PointerEvents::clear() {
    for (auto& event : _events) event.clear();
    setWants(0);
}
