#pragma once

#include "base/geometry/vec2.hpp"
#include "base/life/tracked.hpp"

class Object;

// Where an object lies and how large it is. An object hangs between two anchors in its parent's rectangle (0..1 on both
// axes); its pivot is the point that the position means and about which it turns and scales. y grows upwards. World
// coordinates are the screen's pixels, with the origin in the lower left corner.
// Everything is worked out when asked for: a size that was just written reads back at once.
class Place : public Tracked {
public:
    Vec2 anchorMin() const { return _anchorMin; }
    Vec2 anchorMax() const { return _anchorMax; }
    void setAnchors(Vec2 min, Vec2 max);
    void setAnchor(Vec2 both) { setAnchors(both, both); }
    Vec2 pivot() const { return _pivot; }
    void setPivot(Vec2 pivot);         // the art moves
    void setPivotInPlace(Vec2 pivot);  // the art stays

    // The pivot's distance from the anchors.
    Vec2 anchoredPosition() const { return _position; }
    void setAnchoredPosition(Vec2 position);
    // What the object is larger than the space between its anchors.
    Vec2 sizeDelta() const { return _sizeDelta; }
    void setSizeDelta(Vec2 size);
    // Distances of the lower left and upper right corners from their anchors.
    Vec2 offsetMin() const;
    Vec2 offsetMax() const;
    void setOffsetMin(Vec2 offset);
    void setOffsetMax(Vec2 offset);
    void stretch();  // fills the parent

    Vec2 size() const;
    float width() const { return size().x; }
    float height() const { return size().y; }
    void setSize(Vec2 size);
    void setWidth(float width) { setSize({width, size().y}); }
    void setHeight(float height) { setSize({size().x, height}); }
    // The rectangle about the pivot, in this object's own units.
    Rect rect() const;

    // The pivot's distance from the parent's pivot.
    Vec2 localPosition() const;
    void setLocalPosition(Vec2 position);
    Vec2 scale() const { return _scale; }
    void setScale(Vec2 scale);
    void setScale(float scale) { setScale({scale, scale}); }
    float rotation() const { return _rotation; }  // degrees, anticlockwise, never reduced to a full turn
    void setRotation(float degrees);
    // Degrees about the x and y axes: a card that turns over. Past a quarter turn one sees its back.
    Vec2 tilt() const { return _tilt; }
    void setTilt(Vec2 degrees);

    const Affine& world() const;
    Vec2 worldPosition() const;
    void setWorldPosition(Vec2 position);
    float worldRotation() const;
    Vec2 toWorld(Vec2 local) const { return world().apply(local); }
    Vec2 toLocal(Vec2 worldPoint) const { return world().inverse().apply(worldPoint); }
    Rect worldRect() const { return world().apply(rect()); }

    // Counts up whenever the world transform or the size may have changed.
    uint32_t moves() const { return _moves; }

protected:
    void copyPlace(const Place& other);
    void moved();  // this and everything below lies anew
    bool stretched() const { return _anchorMin != _anchorMax; }
    void tellLayouts();  // of a new size
    void setWorld(const Affine& world);

private:
    Object* self();
    const Object* self() const;
    const Place* parentPlace() const;
    Vec2 anchorPoint() const;  // of the pivot, from the parent's pivot
    Affine localMatrix() const;
    void settle() const;
    void sizeChanged();

    Vec2 _anchorMin{0.5f, 0.5f}, _anchorMax{0.5f, 0.5f}, _pivot{0.5f, 0.5f};
    Vec2 _position, _sizeDelta{100, 100};
    Vec2 _scale{1, 1}, _tilt;
    float _rotation = 0;
    uint32_t _moves = 0;

    mutable bool _settled = false;
    mutable Vec2 _size;
    mutable Affine _world;
};
