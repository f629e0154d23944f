#include "engine/input/pointers.hpp"

#include <algorithm>

#include "base/life/world.hpp"
#include "base/time/clock.hpp"
#include "engine/draw/graphic.hpp"
#include "engine/draw/paint/draw_order.hpp"
#include "engine/input/pointer_events.hpp"
#include "engine/scene/scene.hpp"

const ClassInfo PointerHandler::info("PointerHandler", &Component::info, nullptr);

namespace {
PerWorld<Pointers> pointers;

constexpr Vec2 around[] = {{1, 0},  {0.7f, 0.7f},   {0, 1},  {-0.7f, 0.7f},
                           {-1, 0}, {-0.7f, -0.7f}, {0, -1}, {0.7f, -0.7f}};

// The nearest that wants this, upwards from the object, whether it answers now or not.
PointerHandler* nearest(Object* object, PointerHandler::Wants wants) {
    for (; object; object = object->parent()) {
        if (!(object->roles() & Component::TakesPointer)) continue;
        PointerHandler* listener = nullptr;
        for (Component* component : object->liveComponents()) {
            auto* handler = dynamic_cast<PointerHandler*>(component);
            if (!handler || !handler->running() || !(handler->wants() & wants)) continue;
            if (!dynamic_cast<PointerEvents*>(handler)) return handler;
            listener = handler;
        }
        if (listener) return listener;
    }
    return nullptr;
}

// Also whoever listens beside it.
template <class Call>
void tell(const Ref<PointerHandler>& handler, Call call) {
    if (!handler) return;
    Ref<PointerHandler> listener = handler->object().get<PointerEvents>();
    guard("pointer handler", [&] { call(*handler); });
    if (listener && !(listener == handler)) guard("pointer handler", [&] { call(*listener); });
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
    PointerHandler* handler = nearest(object, wants);
    return handler && handler->answers() ? handler : nullptr;
}

// A finger is broad, and some buttons are small: one that comes down on nothing, as far beside a button as it trembles,
// means that button. Between two it means neither.
Object* Pointers::meantBy(int touch, Vec2 point) {
    std::vector<Object*> below = objectsAt(point);
    Object* met = below.empty() ? nullptr : below[0];
    if (touch == Touch::mouse || nearest(met, PointerHandler::Press)) return met;
    for (float share : {0.5f, 1.f}) {
        PointerHandler* button = nullptr;
        Object* beside = nullptr;
        for (Vec2 way : around) {
            std::vector<Graphic*> there = DrawOrder::current().at(point + way * (share * Input::trembling()));
            PointerHandler* next = there.empty() ? nullptr : handlerOf(&there[0]->object(), PointerHandler::Press);
            if (!next || next == button) continue;
            if (button) return met;
            button = next;
            beside = &there[0]->object();
        }
        if (beside) return beside;
    }
    return met;
}

PointerHandler* Pointers::meantToPress(int touch, Vec2 point) {
    return nearest(meantBy(touch, point), PointerHandler::Press);
}

bool Pointers::isNear(const Object& object, Vec2 point) {
    auto isThere = [&](Vec2 way) {
        std::vector<Object*> there = objectsAt(point + way * Input::trembling());
        return !there.empty() && there[0]->isBelow(&object);
    };
    return isThere({}) || std::ranges::any_of(around, isThere);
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
        auto finger = std::ranges::find(_fingers, touch.id, [](const Finger& each) { return each.event.id; });
        if (finger == _fingers.end()) continue;
        move(*finger, touch);
        if (touch.phase >= Touch::Phase::Ended) lift(touch.id, touch.phase == Touch::Phase::Cancelled);
    }
}

// Taps

void Pointers::begin(const Touch& touch) {
    lift(touch.id, true);                       // its end was never heard
    Vec2 start = touch.position - touch.moved;  // it may have moved on within the same frame
    Object* below = meantBy(touch.id, start);
    Finger finger;
    finger.event.id = touch.id;
    finger.event.position = finger.event.start = start;
    PointerHandler* button = nearest(below, PointerHandler::Press);
    finger.tap = {.finger = touch.id, .position = start, .on = button, .answered = button && button->answers()};
    if (below) {
        finger.event.target = below;
        finger.pressedAt = below->toLocal(start);
    }
    if (below && !_quickTaps.comesTooLate(finger.tap)) {
        finger.drag = movingAround(*below);
        if (!finger.drag) {
            if (finger.tap.answered) finger.press = button;
            finger.drag = handlerOf(below, PointerHandler::Drag);
        }
    }
    finger.tap.strayed = _quickTaps.strayed(finger.tap);
    double insists = Clock::current().gameTime() - finger.tap.strayed;
    if (finger.press && insists < finger.press->doubts()) finger.press = nullptr;
    _fingers.push_back(finger);
    tell(finger.press, [&](PointerHandler& handler) { handler.onPress(finger.event); });
}

void Pointers::letGo(Finger& finger) {
    Ref<PointerHandler> press = std::exchange(finger.press, nullptr);
    PointerEvent event = finger.event;
    tell(press, [&](PointerHandler& handler) { handler.onRelease(event); });
}

void Pointers::lift(int id, bool cancelled) {
    auto there = std::ranges::find(_fingers, id, [](const Finger& each) { return each.event.id; });
    if (there == _fingers.end()) return;
    Finger finger = *there;
    _fingers.erase(there);
    end(finger, cancelled);
}

void Pointers::end(Finger& finger, bool cancelled) {
    Ref<PointerHandler> press = finger.press;
    finger.tap.position = finger.event.position;
    finger.tap.time = Clock::current().gameTime();
    if (!finger.dragging) _quickTaps.lifted(finger.tap);
    letGo(finger);
    if (press && !cancelled) {
        // A button that slides in goes on while it is pressed, and one that gives way shrinks. The finger counts as
        // having gone along.
        Object* target = finger.event.dragged ? nullptr : finger.event.target.get();
        Vec2 slid = target ? target->toWorld(finger.pressedAt) - finger.event.start : Vec2{};
        if (press == handlerOf(meantBy(finger.event.id, finger.event.position + slid), PointerHandler::Press)) {
            _quickTaps.clicked(finger.tap);
            tell(press, [&](PointerHandler& handler) { handler.onClick(finger.event); });
        }
    }
    if (finger.dragging) tell(finger.drag, [&](PointerHandler& handler) { handler.onDragEnd(finger.event); });
}

// Drags

// What moves under the finger, by itself or by another finger: a list that glides stops here.
PointerHandler* Pointers::movingAround(Object& touched) {
    auto next = [](Object* object) { return handlerOf(object, PointerHandler::Drag); };
    for (PointerHandler* each = next(&touched); each; each = next(each->object().parent())) {
        bool isDragged =
            std::ranges::any_of(_fingers, [&](const Finger& finger) { return finger.dragging && finger.drag == each; });
        if (isDragged || each->halts()) return each;
    }
    return nullptr;
}

void Pointers::move(Finger& finger, const Touch& touch) {
    if (touch.moved == Vec2{}) return;
    PointerEvent& event = finger.event;
    event.moved = touch.moved;
    event.position = touch.position;
    float way = distance(event.position, event.start);
    if (!event.dragged && way > Input::trembling()) {
        PointerHandler* follower = finger.drag ? finger.drag->dragged(event) : nullptr;
        event.dragged = follower || !finger.drag || way > 4 * Input::trembling();
        if (follower) finger.drag = follower;
    }
    if (!event.dragged || !finger.drag || !finger.drag->running()) return;
    Finger now = finger;  // a handler may cancel all fingers
    if (!finger.dragging && !beginDrag(finger)) return;
    tell(now.drag, [&](PointerHandler& handler) { handler.onDrag(now.event); });
}

// It begins where the finger was before this movement. All that other fingers hold within goes away with it.
bool Pointers::beginDrag(Finger& finger) {
    Finger now = finger;
    for (Finger& other : _fingers) {
        if (!other.dragging || !(other.drag == now.drag)) continue;
        if (&other > &finger) return false;
        other.dragging = false;
    }
    finger.dragging = true;
    std::vector<Finger> losing;
    for (Finger& each : _fingers) {
        bool within = &each == &finger || (each.press && each.press->object().isBelow(&now.drag->object()));
        if (!within || each.press == now.drag) continue;
        losing.push_back(each);
        each.press = nullptr;
    }
    for (Finger& each : losing) letGo(each);
    now.event.position -= now.event.moved;
    tell(now.drag, [&](PointerHandler& handler) { handler.onDragBegin(now.event); });
    return true;
}

bool Pointers::over(int touch) const {
    for (const Finger& finger : _fingers)
        if (finger.event.id == touch) return finger.event.target.assigned();
    return false;
}

void Pointers::cancelAll() {
    for (Finger& finger : std::exchange(_fingers, {})) end(finger, true);
}
