/*
 * Moves the sheets of a backdrop by different amounts. Parallaxer gathers its layers once, at the
 * start, from the names of its children, and then shifts them with pan or places them with setPan.
 * ParallaxLayer lets its pattern flow by itself and moves its own object when told to.
 */
#include "fx/decor/parallax.hpp"

#include "base/registry/convert_geometry.hpp"
#include "base/text/strings.hpp"
#include "base/value/convert.hpp"
#include "engine/motion/tween.hpp"

const ClassInfo Parallaxer::info("Parallaxer", &Component::info, makes<Parallaxer>(), {},
                                 {method("pan", &Parallaxer::pan), method("setPan", &Parallaxer::setPan)});
const ClassInfo ParallaxLayer::info("ParallaxLayer", &Component::info, makes<ParallaxLayer>(),
                                    {field("_parallaxSpeed", &ParallaxLayer::_parallaxSpeed),
                                     field("_autoLoopPatternImage", &ParallaxLayer::_autoLoopPatternImage)},
                                    {method("updatePositionHorizontal", &ParallaxLayer::updatePositionHorizontal)});

void Parallaxer::onStarted() {
    for (Object* child : object().children()) {
        auto parts = Strings::split(child->name(), "_");
        if (parts.size() < 2 || !parts[0].starts_with("layer")) continue;
        // "layer_250" gives -0.25, so a pan of 100 moves that layer by -25. A number that cannot
        // be read gives 0, and the layer stands still under pan.
        _layers.emplace_back(child, static_cast<float>(Convert::number(Text(parts[1])).value_or(0) / -1000));
    }
}

void Parallaxer::pan(Vec2 way) {
    for (auto& [layer, factor] : _layers)
        if (layer) layer->setWorldPosition(layer->worldPosition() + way * factor);
}
void Parallaxer::setPan(Vec2 place) {
    // Counts from the backdrop's position and not from the layer's, so repeated calls do not add
    // up, and a place of zero puts the layers right on the backdrop.
    for (auto& [layer, factor] : _layers)
        if (layer) layer->setWorldPosition(object().worldPosition() + place * factor);
}

void ParallaxLayer::onStarted() {
    _boundSizeX = object().width();
    startingPosition = object().localPosition().x;
    RawImage* pattern = _autoLoopPatternImage.get();
    if (!pattern) return;
    auto flow = [pattern](float y) {
        Rect part = pattern->part();
        part.y = y;
        pattern->setPart(part);
    };
    // From 0 to -1 is one whole height of the picture, so with a repeating picture the jump back
    // at each loop does not show.
    tween::between(pattern, pattern->part().y, -1, _parallaxSpeed, flow).ease(Ease::Linear).loops(-1);
}

void ParallaxLayer::updatePositionHorizontal(float x) {
    Vec2 place = object().localPosition();
    object().setLocalPosition({place.x + _parallaxSpeed * x, place.y});
    // Uses the position from before this move. At 100 with speed 0.25 this is 75; with a start of
    // 0 and a width of 50 that is past the edge, and the start moves on to 50. One call shifts it
    // by one width at most, and only the count changes, not the sheet.
    float behind = place.x * (1 - _parallaxSpeed);
    if (behind > startingPosition + _boundSizeX)
        startingPosition += _boundSizeX;
    else if (behind < startingPosition - _boundSizeX)
        startingPosition -= _boundSizeX;
}
