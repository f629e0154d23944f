#include "framework/canvas/image_fullscreener.hpp"

#include <algorithm>
#include <cmath>

#include "base/log/log.hpp"
#include "framework/canvas/canvas_manager.hpp"

const ClassInfo ImageFullscreener::info("ImageFullscreener", &Component::info, makes<ImageFullscreener>(),
                                        {field("_referenceImage", &ImageFullscreener::_referenceImage),
                                         field("_useRectDimensions", &ImageFullscreener::_useRectDimensions),
                                         field("_perserveAspect", &ImageFullscreener::_perserveAspect),
                                         field("_fixOnStart", &ImageFullscreener::_fixOnStart),
                                         field("_ignoreLayoutGroup", &ImageFullscreener::_ignoreLayoutGroup),
                                         field("_animationLayer", &ImageFullscreener::_animationLayer)});
const ClassInfo ImageFullscreener2::info(
    "ImageFullscreener2", &Component::info, makes<ImageFullscreener2>(),
    {field("_preserveAspect", &ImageFullscreener2::_preserveAspect),
     field("_preserveAnchors", &ImageFullscreener2::_preserveAnchors),
     field("_referenceImage", &ImageFullscreener2::_referenceImage), field("_children", &ImageFullscreener2::_children),
     field("_dependantNonChildObjects", &ImageFullscreener2::_dependantNonChildObjects),
     field("_childrenSizeWithScale", &ImageFullscreener2::_childrenSizeWithScale)});
const ClassInfo SceneCover::info("SceneCover", &Component::info, makes<SceneCover>());

namespace {
// How much larger a picture has to be so that nothing of the screen is left.
float coverBy(Vec2 screen, Vec2 picture) {
    return picture.x > 0 && picture.y > 0 ? std::max(screen.x / picture.x, screen.y / picture.y) : 1;
}

Vec2 sizeOf(const Image* image, Vec2 otherwise) {
    return image && image->sprite() ? image->sprite()->size : otherwise;
}
}  // namespace

void ImageFullscreener::onStarted() {
    if (_fixOnStart) endOfFrame([this] { fixTheSize(); });
}

void ImageFullscreener::fixTheSize() {
    auto* layer = object().getAbove<CanvasLayer>();
    if (!layer) return Log::error("Image Fullscreener found no canvases.");
    Image* image = _referenceImage ? _referenceImage.get() : object().get<Image>();
    Vec2 screen = layer->object().size();
    Vec2 size = _useRectDimensions && !_perserveAspect ? object().size() : sizeOf(image, object().size());
    if (_perserveAspect || (image && image->keepsAspect())) {
        float by = coverBy(screen, size);
        object().setSize(size * by);
        if (_animationLayer) _animationLayer->setScale(_animationLayer->scale() * (by / std::exchange(_growth, by)));
    } else
        object().setSize(screen);
    if (_ignoreLayoutGroup) return;
    const Padding& margins = layer->padding();
    Vec2 pivot = object().pivot();
    Vec2 shift{pivot.x * margins.right - (1 - pivot.x) * margins.left,
               pivot.y * margins.top - (1 - pivot.y) * margins.bottom};
    object().setAnchoredPosition(object().anchoredPosition() + shift - std::exchange(_shift, shift));
}

void ImageFullscreener2::onStarted() {
    endOfFrame([this] { setImageFullscreen(); });
}

void ImageFullscreener2::setImageFullscreen() {
    auto* layer = object().getAbove<CanvasLayer>();
    if (!layer) return;
    Vec2 screen = layer->object().size();
    const Padding& margins = layer->padding();
    Vec2 centre{(margins.right - margins.left) / 2, (margins.top - margins.bottom) / 2};

    Image* image = _referenceImage ? _referenceImage.get() : object().get<Image>();
    Object& target = image && image->sprite() ? image->object() : object();
    Vec2 before = target.size(), picture = sizeOf(image, before);
    Vec2 size = _preserveAspect ? picture * coverBy(screen, picture) : screen;
    if (!_preserveAnchors) {
        target.setAnchor({0.5f, 0.5f});
        target.setPivot({0.5f, 0.5f});
    }
    target.setSize(size);
    target.setAnchoredPosition(centre);
    if (before.x <= 0 || before.y <= 0) return;

    Vec2 by{size.x / before.x, size.y / before.y};
    for (auto& child : _children)
        if (child) {
            child->setAnchoredPosition(child->anchoredPosition() * by);
            child->setSize(child->size() * by);
        }
    for (auto& other : _dependantNonChildObjects)
        if (other) {
            other->setAnchoredPosition(centre + other->anchoredPosition() * by);
            other->setSize(other->size() * by);
        }
    Vec2 evenly = _preserveAspect ? Vec2{std::max(by.x, by.y), std::max(by.x, by.y)} : by;
    for (auto& child : _childrenSizeWithScale)
        if (child) child->setScale(child->scale() * evenly);
}

void SceneCover::onStarted() {
    _painted = object().size();
    onFrame();
}

void SceneCover::onFrame() {
    auto* layer = object().getAbove<CanvasLayer>();
    if (!layer || layer->object().size() == _screen) return;
    _screen = layer->object().size();
    const Padding& margins = layer->padding();
    Vec2 offCentre{std::abs(margins.right - margins.left), std::abs(margins.top - margins.bottom)};
    object().setSize(_painted * std::max(1.0f, coverBy(_screen + offCentre, _painted)));
}
