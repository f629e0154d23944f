#pragma once

#include "engine/draw/image.hpp"
#include "engine/input/pointer_handler.hpp"

// A cover that a finger rubs away, so that what lies below it shows: for scratch cards. The cover is the object's own
// image, stretched over all of it. One rub goes on over all covers that it meets.
class ScratchSurface : public PointerHandler {
    REGISTERED_CLASS
public:
    ScratchSurface() : PointerHandler(Press | Drag) {}

    Event<float> onProgress;  // the share that is gone, whenever it has grown
    Event<> onComplete;       // nothing is left; the last crumbs go by themselves
    Event<Vec2> onRub;        // something has come off at this point of the screen

    float gone() const { return _whole > 0 ? static_cast<float>(1 - _left / _whole) : 0; }
    void rub(Vec2 worldFrom, Vec2 worldTo);
    void restore();  // whole again
    void uncover();  // all at once

    void onPress(const PointerEvent& event) override;
    void onDrag(const PointerEvent& event) override;

private:
    struct Cover;
    static std::shared_ptr<const Cover> coverOf(const SpritePtr& sprite);
    void onCreated() override { restore(); }
    bool erase(Vec2 from, Vec2 to, Vec2 radius);

    float _radius = 36;     // of the finger's trace, in the object's units
    float _enough = 0.96f;  // the share that completes it
    float _ragged = 0;      // how much of the trace's edge breaks off unevenly, as wax does: up to 1

    SpritePtr _cover;  // as it was authored
    std::shared_ptr<const Cover> _pixels;
    std::shared_ptr<Texture> _texture;
    double _whole = 0, _left = 0;  // sums of the pixels' opacity
    Vec2 _finger;
};
