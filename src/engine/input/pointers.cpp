#include "engine/input/pointers.hpp"

#include "base/life/world.hpp"
#include "base/time/clock.hpp"
#include "engine/draw/graphic.hpp"
#include "engine/draw/paint/draw_order.hpp"
#include "engine/input/pointer_events.hpp"
#include "engine/scene/scene.hpp"

const ClassInfo PointerHandler::info("PointerHandler", &Component::info, nullptr);

namespace {
PerWorld<Pointers> pointers;

// Also whoever listens beside it.
template <class Call>
void tell(const Ref<PointerHandler>& handler, Call call) {
    if (!handler) return;
    Ref<PointerHandler> listener = handler->object().get<PointerEvents>();
    guard("pointer handler", [&] { call(*handler); });
    if (listener && listener->running() && !(listener == handler)) guard("pointer handler", [&] { call(*listener); });
}
}  // namespace

Pointers& Pointers::current() {
    return *pointers;
}

std::vector<Object*> Pointers::objectsAt(Vec2 worldPoint) {
    DrawOrder& order = DrawOrder::current();
    order.collect(Scene::current().root());
    std::vector<Object*> found;
    for (Graphic* graphic : order.at(worldPoint)) found.push_back(&graphic->object());
    return found;
}

PointerHandler* Pointers::handlerOf(Object* object, PointerHandler::Wants wants) {
    for (; object; object = object->parent()) {
        if (!(object->roles() & Component::TakesPointer)) continue;
        PointerHandler* listener = nullptr;
        for (Component* component : object->liveComponents()) {
            auto* handler = dynamic_cast<PointerHandler*>(component);
            if (!handler || !handler->running() || !(handler->wants() & wants)) continue;
            if (!dynamic_cast<PointerEvents*>(handler)) return handler->answers() ? handler : nullptr;
            listener = handler;
        }
        if (listener) return listener;
    }
    return nullptr;
}

void Pointers::dispatch() {
    if (!std::exchange(_listening, true))
        Input::current().onAct.add([](const InputAct& act) {
            if (act.kind != InputAct::Kind::Wheel) return;
            std::vector<Object*> below = objectsAt(act.touch.position);
            if (below.empty()) return;
            PointerEvent event;
            event.position = event.start = act.touch.position;
            event.wheel = act.touch.moved;
            event.target = below[0];
            tell(handlerOf(below[0], PointerHandler::Wheel), [&](PointerHandler& handler) { handler.onWheel(event); });
        });
    std::vector<Touch> touches = Input::current().touches();
    for (const Touch& touch : touches) {
        if (touch.phase == Touch::Phase::Began) begin(touch);
        for (size_t i = 0; i < _fingers.size(); ++i) {
            if (_fingers[i].event.id != touch.id) continue;
            if (touch.phase != Touch::Phase::Began) move(_fingers[i], touch);
            if (touch.phase < Touch::Phase::Ended) break;
            Finger finger = _fingers[i];
            _fingers.erase(_fingers.begin() + static_cast<ptrdiff_t>(i));
            end(finger, touch.phase == Touch::Phase::Cancelled);
            break;
        }
    }
}

// The second of two quick taps, when the first has closed what both were meant for. What lay behind it shall not
// answer.
bool Pointers::comesTooLate(Vec2 tap) const {
    constexpr double quick = 0.3;
    constexpr float near = 48;
    return _lastClick.on.assigned() && !_lastClick.on && distance(tap, _lastClick.position) < near &&
           Clock::current().gameTime() - _lastClick.time < quick;
}

void Pointers::begin(const Touch& touch) {
    std::vector<Object*> below = objectsAt(touch.position);
    Finger finger;
    finger.event.id = touch.id;
    finger.event.position = finger.event.start = touch.position;
    if (!below.empty()) finger.event.target = below[0];
    if (!below.empty() && !comesTooLate(touch.position)) {
        finger.press = handlerOf(below[0], PointerHandler::Press);
        finger.drag = handlerOf(below[0], PointerHandler::Drag);
    }
    if (finger.press) finger.pressedAt = finger.press->object().worldPosition();
    std::erase_if(_fingers, [&](const Finger& old) { return old.event.id == touch.id; });
    _fingers.push_back(finger);
    tell(finger.press, [&](PointerHandler& handler) { handler.onPress(finger.event); });
}

void Pointers::move(Finger& finger, const Touch& touch) {
    if (touch.moved == Vec2{}) return;
    PointerEvent& event = finger.event;
    event.moved = touch.moved;
    event.position = touch.position;
    if (!event.dragged && distance(event.position, event.start) > trembling) event.dragged = true;
    if (!event.dragged || !finger.drag) return;
    Finger now = finger;  // a handler may cancel all fingers
    if (!std::exchange(finger.dragging, true)) {
        if (finger.press && !(finger.press == finger.drag)) letGo(finger);
        tell(now.drag, [&](PointerHandler& handler) { handler.onDragBegin(now.event); });
    }
    tell(now.drag, [&](PointerHandler& handler) { handler.onDrag(now.event); });
}

void Pointers::letGo(Finger& finger) {
    Ref<PointerHandler> press = std::exchange(finger.press, nullptr);
    PointerEvent event = finger.event;
    tell(press, [&](PointerHandler& handler) { handler.onRelease(event); });
}

void Pointers::end(Finger& finger, bool cancelled) {
    Ref<PointerHandler> press = finger.press;
    letGo(finger);
    if (press && !cancelled) {
        // A button that slides in goes on while it is pressed. The finger counts as having gone along.
        Vec2 slid = finger.event.dragged ? Vec2{} : press->object().worldPosition() - finger.pressedAt;
        std::vector<Object*> below = objectsAt(finger.event.position + slid);
        if (!below.empty() && press == handlerOf(below[0], PointerHandler::Press)) {
            _lastClick = {press, finger.event.position, Clock::current().gameTime()};
            tell(press, [&](PointerHandler& handler) { handler.onClick(finger.event); });
        }
    }
    if (finger.dragging) tell(finger.drag, [&](PointerHandler& handler) { handler.onDragEnd(finger.event); });
}

bool Pointers::over(int touch) const {
    for (const Finger& finger : _fingers)
        if (finger.event.id == touch) return finger.event.target.assigned();
    return false;
}

void Pointers::cancelAll() {
    for (Finger& finger : std::exchange(_fingers, {})) end(finger, true);
}
