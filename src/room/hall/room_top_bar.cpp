/*
 * Moves the counters between their authored row and a column, and works out the space left over.
 * The column stands as long as _moved is filled: standInColumn() notes the row places there and
 * lieInRow() takes them out again.
 */
#include "room/hall/room_top_bar.hpp"

const ClassInfo RoomTopBar::info("RoomTopBar", &Component::info, makes<RoomTopBar>(),
                                 {field("_columnWidth", &RoomTopBar::_columnWidth),
                                  field("_columnTop", &RoomTopBar::_columnTop),
                                  field("_columnStep", &RoomTopBar::_columnStep),
                                  field("_rowEnd", &RoomTopBar::_rowEnd)});

void RoomTopBar::standInColumn(float right) {
    // Back to the row first; otherwise a second call would note column places as row places.
    lieInRow();
    Vec2 next{right - _columnWidth / 2, _columnTop};
    for (Object* counter : object().children()) {
        _moved.push_back({counter, counter->anchoredPosition()});
        counter->setAnchoredPosition(next);
        next.y -= _columnStep;
    }
}

void RoomTopBar::lieInRow() {
    for (const Place& place : std::exchange(_moved, {}))
        if (place.counter) place.counter->setAnchoredPosition(place.inRow);
}

float RoomTopBar::placeInGap(float height) const {
    // With _rowEnd 122, a gap of 200 and a height of 100 this gives 122 + 50 = 172.
    return _gap > height ? _rowEnd + (_gap - height) / 2 : 0;
}

std::optional<Rect> RoomTopBar::freeBelow() const {
    if (_moved.empty()) return std::nullopt;
    Object* room = object().parent();
    Rect area = room->worldRect();
    // The world size of one room unit, since the authored widths are in room units and the result
    // is in the world.
    float unit = area.width / room->width(), top = area.endY(), middle = area.endX() - unit * _columnWidth / 2;
    for (const Place& place : _moved)
        if (place.counter && place.counter->active()) {
            top = std::min(top, place.counter->worldRect().y);
            middle = place.counter->worldPosition().x;
        }
    return Rect{middle - unit * _columnWidth / 2, area.y, unit * _columnWidth, top - area.y};
}
