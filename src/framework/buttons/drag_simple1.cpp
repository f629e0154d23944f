#include "framework/buttons/drag_simple1.hpp"

#include <cmath>

#include "base/time/clock.hpp"

const ClassInfo DragSimple1::info("DragSimple1", &PointerHandler::info, makes<DragSimple1>(),
                                  {field("_toLeft", &DragSimple1::_toLeft), field("_toRight", &DragSimple1::_toRight)});

namespace {
// In the design's units, so that a swipe is as long on every screen.
constexpr float leastWay = 200, leastSpeed = 500;
constexpr float flatness = 4;  // so many times wider than high
}  // namespace

void DragSimple1::onDragBegin(const PointerEvent&) {
    _began = Clock::current().gameTime();
}

void DragSimple1::onDragEnd(const PointerEvent& event) {
    Vec2 way = object().toLocal(event.position) - object().toLocal(event.start);
    float across = std::abs(way.x);
    auto seconds = static_cast<float>(Clock::current().gameTime() - _began);
    if (across <= leastWay || across <= flatness * std::abs(way.y) || across <= leastSpeed * seconds) return;
    bool left = way.x < 0;
    Ref<DragSimple1> self(this);
    call(left ? _toLeft : _toRight);
    if (self) OnDrag(left);
}
