#include "room/hall/room_top_bar.hpp"

const ClassInfo RoomTopBar::info("RoomTopBar", &Component::info, makes<RoomTopBar>(),
                                 {field("_columnWidth", &RoomTopBar::_columnWidth),
                                  field("_columnTop", &RoomTopBar::_columnTop),
                                  field("_columnStep", &RoomTopBar::_columnStep)});

void RoomTopBar::standInColumn(float right) {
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
