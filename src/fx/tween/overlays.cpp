#include "fx/tween/overlays.hpp"

#include "engine/draw/graphic.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"

namespace {
// Seconds between two white flashes of one picture.
constexpr float flashPause = 0.5f;

Action cover(Graphic* graphic, const Colour& colour, float amount) {
    return [graphic = Ref(graphic), colour, amount] {
        if (graphic) graphic->setOverlay(colour.withAlpha(amount));
    };
}
}  // namespace

Sequence TweenSequenceExtensions::DOFadeToColour(Graphic* graphic, const Colour& colour, float amount,
                                                 double duration) {
    Sequence sequence;
    return duration > 0 ? sequence.append(tween::overlayTo(graphic, colour, amount, duration))
                        : sequence.call(cover(graphic, colour, amount));
}

Sequence TweenSequenceExtensions::DOFadeToColour(Graphic* graphic, const Colour& colour, float amount, double duration,
                                                 std::shared_ptr<Material> material) {
    if (!material) return DOFadeToColour(graphic, colour, amount, duration);
    Sequence sequence;
    sequence.call([graphic = Ref(graphic), material, colour] {
        if (graphic) graphic->setMaterial(material);
        material->setColour("_FadeColor", colour);
    });
    return sequence.append(tween::to(
        graphic, [material] { return material->number("_FadeAmount"); },
        [material](float now) { material->setNumber("_FadeAmount", now); }, amount, duration));
}

Sequence TweenSequenceExtensions::DOFlashColor(Graphic* graphic, const Colour& colour, double duration) {
    Sequence sequence;
    return sequence.call(cover(graphic, colour, 1)).append(DOFadeToColour(graphic, colour, 0, duration));
}

Sequence TweenSequenceExtensions::DOPulseAndFlash(Graphic* graphic, double duration, double interval,
                                                  float flashOpacity, float scale) {
    Sequence sequence;
    if (!graphic || interval <= 0) return sequence;
    Object& object = graphic->object();
    float nextFlash = 0;
    // In single precision: a second has ten tenths, not eleven.
    for (float time = 0; time < static_cast<float>(duration); time += static_cast<float>(interval)) {
        bool flashes = time >= nextFlash;
        if (flashes) nextFlash = time + flashPause;
        sequence.append(tween::scaleTo(object, scale, 0.3 * interval));
        if (flashes) sequence.join(DOFadeToWhite(graphic, flashOpacity, 0.3 * interval));
        sequence.append(tween::scaleTo(object, 1, 0.6 * interval));
        if (flashes) sequence.join(DOFadeToWhite(graphic, 0, 0.6 * interval));
    }
    return sequence;
}

Sequence TweenSequenceExtensions::DOGrowAndShrink(Object* object, float scale, double duration) {
    Sequence sequence(object);
    return sequence.append(tween::scaleTo(object, scale, duration).ease(Ease::Linear)).loops(-1, Loop::Yoyo);
}
