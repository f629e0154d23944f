#pragma once

#include "engine/motion/sequence.hpp"

class Graphic;
class Material;
class Object;

// Covering pictures and puppets with a colour, and the pulse with which a counter greets a reward.
namespace TweenSequenceExtensions {
// The colour comes at once, its amount over the time: 0 shows the picture alone, 1 the colour alone.
Sequence DOFadeToColour(Graphic* graphic, const Colour& colour, float amount, double duration);
inline Sequence DOFadeToWhite(Graphic* graphic, float amount, double duration) {
    return DOFadeToColour(graphic, Colour::white, amount, duration);
}
// The same through a material of the caller's, which the graphic then wears: for all that share it.
Sequence DOFadeToColour(Graphic* graphic, const Colour& colour, float amount, double duration,
                        std::shared_ptr<Material> material);
inline Sequence DOFadeToWhite(Graphic* graphic, float amount, double duration, std::shared_ptr<Material> material) {
    return DOFadeToColour(graphic, Colour::white, amount, duration, std::move(material));
}

// All in that colour at once, and back to what it was.
Sequence DOFlashColor(Graphic* graphic, const Colour& colour, double duration);
inline Sequence DOFlashWhite(Graphic* graphic, double duration) {
    return DOFlashColor(graphic, Colour::white, duration);
}

// A pulse in each interval, as long as the duration lasts. White flashes come with the pulses, but never more than two
// a second, which some eyes could not bear.
Sequence DOPulseAndFlash(Graphic* graphic, double duration, double interval, float flashOpacity, float scale);

// Breathes between its own size and this scale until somebody stops it, or the object ends.
Sequence DOGrowAndShrink(Object* object, float scale, double duration);
}  // namespace TweenSequenceExtensions
