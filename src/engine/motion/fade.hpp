#pragma once

#include "engine/draw/canvas_group.hpp"
#include "engine/draw/image.hpp"
#include "engine/draw/raw_image.hpp"
#include "engine/motion/sequence.hpp"
#include "engine/sound/source.hpp"

// Ready-made tweens for how things look and sound.
namespace tween {
using OnGraphic = On<Graphic>;

Tween fadeTo(OnGraphic graphic, float alpha, double seconds);
Tween fadeTo(On<CanvasGroup> group, float alpha, double seconds);
// The object's canvas group if it has one, else its graphic.
Tween fadeTo(On<Object> object, float alpha, double seconds);
// It takes no taps any more, and is destroyed when nobody can see it.
Tween fadeAway(Object& object, double seconds);
Tween colourTo(OnGraphic graphic, const Colour& colour, double seconds);

// Covers the graphic with a colour; an amount of 1 shows nothing else.
Tween overlayTo(OnGraphic graphic, float amount, double seconds);
Tween overlayTo(OnGraphic graphic, const Colour& colour, float amount, double seconds);
// All white at once, then back.
Tween flash(OnGraphic graphic, double seconds, const Colour& colour = Colour::white);
Tween greyTo(OnGraphic graphic, float amount, double seconds);

Tween fillTo(On<Image> image, float amount, double seconds);

Tween volumeTo(On<SoundSource> source, float volume, double seconds);
}  // namespace tween
