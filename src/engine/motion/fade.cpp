/*
 * Builds tweens that move one property of a graphic, canvas group, image or sound source. The
 * public functions choose a target and its accessors; the helper on wraps these into the reading
 * and writing functions that tween::to takes.
 */
#include "engine/motion/fade.hpp"

#include "engine/motion/tweens.hpp"
#include "engine/scene/object.hpp"

namespace {
// A tween on a property with these accessors; the target is there whenever they are called.
template <class Target, class T, class Read, class Write>
Tween on(Target* target, Read read, Write write, const T& end, double seconds) {
    // std::invoke takes member functions and lambdas alike, so a property without a plain getter,
    // such as the overlay's alpha, can bring its own.
    return tween::to(
        target, [target, read]() -> T { return std::invoke(read, *target); },
        [target, write](const T& value) { std::invoke(write, *target, value); }, end, seconds);
}
}  // namespace

namespace tween {

Tween fadeTo(OnGraphic graphic, float alpha, double seconds) {
    return on(graphic.get(), &Graphic::alpha, &Graphic::setAlpha, alpha, seconds);
}
Tween fadeTo(On<CanvasGroup> group, float alpha, double seconds) {
    return on(group.get(), &CanvasGroup::alpha, &CanvasGroup::setAlpha, alpha, seconds);
}
Tween fadeTo(On<Object> object, float alpha, double seconds) {
    // An object without a group, or no object at all, falls through to the graphic, which may then
    // be null.
    if (CanvasGroup* group = object.get() ? object.get()->get<CanvasGroup>() : nullptr)
        return fadeTo(group, alpha, seconds);
    return fadeTo(object.get() ? object.get()->get<Graphic>() : nullptr, alpha, seconds);
}
Tween fadeAway(Object& object, double seconds) {
    auto* group = object.get<CanvasGroup>();
    if (!group) group = &object.add<CanvasGroup>();
    // Must come before the new fade starts, or that would be killed as well.
    Tweens::current().kill(group);  // it may still be on its way in
    group->setTakesTaps(false);
    // Destroying hangs on completion alone: if the fade is killed first, the object stays and
    // still takes no taps.
    return fadeTo(group, 0, seconds).onComplete([&object] { object.destroy(); });
}
Tween colourTo(OnGraphic graphic, const Colour& colour, double seconds) {
    return on(graphic.get(), &Graphic::colour, &Graphic::setColour, colour, seconds);
}

Tween overlayTo(OnGraphic graphic, float amount, double seconds) {
    return on(graphic.get(), [](Graphic& g) { return g.overlay().a; }, &Graphic::setOverlayAmount, amount, seconds);
}
Tween overlayTo(OnGraphic graphic, const Colour& colour, float amount, double seconds) {
    // Only the alpha moves. The new colour is written whole at each step, so an earlier overlay
    // colour is replaced, not blended.
    return on(
        graphic.get(), [](Graphic& g) { return g.overlay().a; },
        [colour](Graphic& g, float now) { g.setOverlay(colour.withAlpha(now)); }, amount, seconds);
}
Tween flash(OnGraphic graphic, double seconds, const Colour& colour) {
    // The end is 0 and the start is set to full cover, so the colour only fades out.
    return overlayTo(graphic, colour, 0, seconds).from(1.f);
}
Tween greyTo(OnGraphic graphic, float amount, double seconds) {
    return on(graphic.get(), &Graphic::grey, &Graphic::setGrey, amount, seconds);
}

Tween fillTo(On<Image> image, float amount, double seconds) {
    return on(image.get(), &Image::fillAmount, &Image::setFillAmount, amount, seconds);
}

Tween volumeTo(On<SoundSource> source, float volume, double seconds) {
    return on(source.get(), &SoundSource::volume, &SoundSource::setVolume, volume, seconds);
}

}  // namespace tween
