/*
 * Feeds a drag to a panner: the camera's is made anew for each drag, while the object's is kept
 * from the first, since its addPoint() must stop a glide that still runs.
 */
#include "framework/touch/map_sample.hpp"

const ClassInfo MapSample::info("MapSample", &PointerHandler::info, makes<MapSample>(),
                                {field("_thing", &MapSample::_thing)});

void MapSample::onDragBegin(const PointerEvent& event) {
    if (!_thing)
        _camera.emplace(-1, event.start);
    else if (!_object)
        _object.emplace(-1, *_thing, event.start);
    else
        _object->addPoint(event.start);
}

void MapSample::onDrag(const PointerEvent& event) {
    if (_thing)
        _object->panTo(event.position);
    else
        _camera->panTo(event.position);
}

void MapSample::onDragEnd(const PointerEvent&) {
    if (_object) _object->applyMoment();
}
