/*
 * Keeps authored anchors, pivot, position, size, scale, tilt and rotation, and works out the size
 * and world matrix from them lazily. Setters write a value and call moved(), or sizeChanged() when
 * the size depends on it, which marks the object and what is below it as unsettled. The next
 * size() or world() calls settle(), which settles the parent first and then caches both results. A
 * new field that affects the place must therefore go through the same marking, or readers get old
 * results.
 */
#include "engine/scene/place.hpp"

#include <numbers>

#include "engine/scene/object.hpp"

namespace {
constexpr float radians(float degrees) {
    return degrees * std::numbers::pi_v<float> / 180;
}
}  // namespace

// An object is the only kind of place.
Object* Place::self() {
    return static_cast<Object*>(this);
}
const Object* Place::self() const {
    return static_cast<const Object*>(this);
}
const Place* Place::parentPlace() const {
    return self()->parent();
}

// settle() settles the parent first, so an unsettled object has no settled descendants and
// repeated writes walk the subtree once until something is read. The count still rises here on
// every call, while the counts below stay as they are.
void Place::moved() {
    ++_moves;
    if (!_settled) return;  // then nothing below is settled either
    _settled = false;
    for (Object* child : self()->liveChildren()) child->moved();
}

void Place::sizeChanged() {
    moved();
    tellLayouts();
}

// What is stretched has a new size with its parent, and a layout may work one out from it.
void Place::tellLayouts() {
    self()->layoutChanged();
    for (Object* child : self()->liveChildren())
        if (child->stretched() || (child->roles() & Component::Arranges)) child->tellLayouts();
}

// world() must come before parent->_size is read, because that call refreshes it. With anchors at
// 0.25 and 0.75 in a parent 400 wide and a size delta of -20, the width is 400 * 0.5 - 20 = 180.
void Place::settle() const {
    const Place* parent = parentPlace();
    if (parent) {
        const Affine& above = parent->world();
        Vec2 space = parent->_size * (_anchorMax - _anchorMin);
        _size = space + _sizeDelta;
        _world = above * localMatrix();
    } else {
        _size = _sizeDelta;
        _world = localMatrix();
    }
    _settled = true;
}

// Tilt is drawn flat as a shrunken axis: 60 degrees about x halves the height, and past 90 the
// cosine turns negative and mirrors it.
Affine Place::localMatrix() const {
    Vec2 at = localPosition();
    Vec2 scale = _scale;
    if (_tilt.x != 0) scale.y *= std::cos(radians(_tilt.x));
    if (_tilt.y != 0) scale.x *= std::cos(radians(_tilt.y));
    if (_rotation == 0) return {scale.x, 0, at.x, 0, scale.y, at.y};
    float c = std::cos(radians(_rotation)), s = std::sin(radians(_rotation));
    return {c * scale.x, -s * scale.y, at.x, s * scale.x, c * scale.y, at.y};
}

void Place::setAnchors(Vec2 min, Vec2 max) {
    if (_anchorMin == min && _anchorMax == max) return;
    _anchorMin = min;
    _anchorMax = max;
    sizeChanged();
}
void Place::setPivot(Vec2 pivot) {
    if (_pivot == pivot) return;
    _pivot = pivot;
    moved();
}
void Place::setPivotInPlace(Vec2 pivot) {
    Vec2 shift = (pivot - _pivot) * size();
    Affine turned = localMatrix();
    _pivot = pivot;
    _position += turned.applyToVector(shift);
    moved();
}
void Place::setAnchoredPosition(Vec2 position) {
    if (_position == position) return;
    _position = position;
    moved();
}
void Place::setSizeDelta(Vec2 size) {
    if (_sizeDelta == size) return;
    _sizeDelta = size;
    sizeChanged();
}

Vec2 Place::offsetMin() const {
    return _position - _pivot * _sizeDelta;
}
Vec2 Place::offsetMax() const {
    return _position + (Vec2{1, 1} - _pivot) * _sizeDelta;
}
// Moves only the lower left corner. With pivot 0.5, position 0 and size delta 100, changing the
// offset from -50 to -70 gives grow 20, position -10 and size delta 120, so offsetMax() stays 50.
void Place::setOffsetMin(Vec2 offset) {
    Vec2 grow = offsetMin() - offset;
    _position -= grow * (Vec2{1, 1} - _pivot);
    _sizeDelta += grow;
    sizeChanged();
}
void Place::setOffsetMax(Vec2 offset) {
    Vec2 grow = offset - offsetMax();
    _position += grow * _pivot;
    _sizeDelta += grow;
    sizeChanged();
}
void Place::stretch() {
    _anchorMin = {0, 0};
    _anchorMax = {1, 1};
    _position = _sizeDelta = {0, 0};
    sizeChanged();
}

Vec2 Place::size() const {
    if (!_settled) settle();
    return _size;
}
// Only the part beyond the anchors' space is stored, so a stretched object still changes with its
// parent later.
void Place::setSize(Vec2 size) {
    const Place* parent = parentPlace();
    Vec2 space = parent ? parent->size() * (_anchorMax - _anchorMin) : Vec2{};
    setSizeDelta(size - space);
}
Rect Place::rect() const {
    Vec2 now = size();
    return Rect::at(-_pivot * now, now);
}

Vec2 Place::anchorPoint() const {
    const Place* parent = parentPlace();
    if (!parent) return {};
    Vec2 between = _anchorMin + (_anchorMax - _anchorMin) * _pivot;
    return (between - parent->_pivot) * parent->size();
}
Vec2 Place::localPosition() const {
    return anchorPoint() + _position;
}
void Place::setLocalPosition(Vec2 position) {
    setAnchoredPosition(position - anchorPoint());
}

void Place::setScale(Vec2 scale) {
    if (_scale == scale) return;
    _scale = scale;
    moved();
}
void Place::setRotation(float degrees) {
    if (_rotation == degrees) return;
    _rotation = degrees;
    moved();
}
void Place::setTilt(Vec2 degrees) {
    if (_tilt == degrees) return;
    _tilt = degrees;
    moved();
}

const Affine& Place::world() const {
    if (!_settled) settle();
    return _world;
}
Vec2 Place::worldPosition() const {
    return {world().dx, world().dy};
}
void Place::setWorldPosition(Vec2 position) {
    const Place* parent = parentPlace();
    setLocalPosition(parent ? parent->toLocal(position) : position);
}
// Lies between -180 and 180, unlike rotation(): an unscaled object without a parent turned by 270
// reads -90.
float Place::worldRotation() const {
    return std::atan2(world().yx, world().xx) * 180 / std::numbers::pi_v<float>;
}

void Place::setWorld(const Affine& world) {
    const Place* parent = parentPlace();
    Affine local = parent ? parent->world().inverse() * world : world;
    setLocalPosition({local.dx, local.dy});
    float x = std::hypot(local.xx, local.yx);
    _rotation = std::atan2(local.yx, local.xx) * 180 / std::numbers::pi_v<float>;
    // Dividing the determinant by x keeps a mirroring as a negative y scale: a diagonal of 2 and
    // -3 gives -6 / 2 = -3. A zero x would divide by zero, so the y column's length serves
    // instead.
    _scale = {x, x == 0 ? std::hypot(local.xy, local.yy) : local.determinant() / x};
    _tilt = {};
    moved();
}

void Place::copyPlace(const Place& other) {
    _anchorMin = other._anchorMin;
    _anchorMax = other._anchorMax;
    _pivot = other._pivot;
    _position = other._position;
    _sizeDelta = other._sizeDelta;
    _scale = other._scale;
    _tilt = other._tilt;
    _rotation = other._rotation;
    moved();
}
