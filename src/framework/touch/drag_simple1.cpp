#include "framework/touch/drag_simple1.hpp"

#include <cmath>

#include "engine/input/pointers.hpp"
#include "engine/ui/scroll_view.hpp"

const ClassInfo DragSimple1::info("DragSimple1", &BaseTouchManager::info, makes<DragSimple1>(),
                                  {field("_toLeft", &DragSimple1::_toLeft), field("_toRight", &DragSimple1::_toRight)});

namespace {
// In the design's units, so that a swipe is as long on every screen.
constexpr float firstWay = 100;  // after which it is no tap on a button any more
constexpr float leastWay = 200, leastSpeed = 500;
constexpr float flatness = 4;  // so many times wider than high

bool isFlat(Vec2 way) {
    return std::abs(way.x) > flatness * std::abs(way.y);
}
}  // namespace

void DragSimple1::onFrame() {
    BaseTouchManager::onFrame();
    TouchPtr current = currentTouch();
    if (_cachedTouch && _cachedTouch != current) {
        TouchPtr touch = std::exchange(_cachedTouch, nullptr);
        if (_beganHere && isSwipe(*touch)) return swiped(touch->delta().x < 0);
    }
    if (!current) return;
    if (!_cachedTouch) {
        _cachedTouch = current;
        _beganHere = beginsHere(_cachedTouch->origin());
        _takenOver = false;
    }
    Vec2 way = object().toLocal(_cachedTouch->position()) - object().toLocal(_cachedTouch->origin());
    if (_beganHere && !_takenOver && std::abs(way.x) > firstWay && isFlat(way)) {
        _takenOver = true;
        Pointers::current().cancelAll();
    }
}

// On this object, with nothing over it, and on nothing that moves sideways by itself.
bool DragSimple1::beginsHere(Vec2 point) const {
    if (!object().rect().contains(object().toLocal(point))) return false;
    std::vector<Object*> there = Pointers::objectsAt(point);
    if (there.empty() || !there[0]->isBelow(&object())) return false;
    PointerHandler* dragged = Pointers::handlerOf(there[0], PointerHandler::Drag);
    auto* list = dynamic_cast<ScrollView*>(dragged);
    return !dragged || !dragged->object().isBelow(&object()) || (list && !list->horizontal());
}

bool DragSimple1::isSwipe(const Touch& touch) const {
    Vec2 way = object().toLocal(touch.position()) - object().toLocal(touch.origin());
    if (std::abs(way.x) <= leastWay || !isFlat(way)) return false;
    float unitsPerPixel = std::abs(way.x / touch.delta().x);
    return touch.movementSpeed() * unitsPerPixel > leastSpeed;
}

void DragSimple1::swiped(bool left) {
    Ref<DragSimple1> self(this);
    call(left ? _toLeft : _toRight);
    if (self) OnDrag(left);
}
