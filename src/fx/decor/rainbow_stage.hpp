#pragma once

#include "engine/motion/sequence.hpp"
#include "engine/scene/object.hpp"

class Image;
class Particles;

// The scenery of a celebration ("shared/rainbowStage"): a rainbow between two clouds, a ribbon with its title, rays and
// sparkles. All is hidden until its dialog plays these steps; what is celebrated in its middle is the dialog's own.
class RainbowStage : public Component {
    REGISTERED_CLASS
public:
    Sequence intro();  // the rainbow is drawn and the ribbon swings in; confetti begins to fall
    Sequence clouds();
    Sequence burst();

private:
    void onCreated() override;
    void sparkle();

    // Authored.
    Ref<Object> _confettiHolder;
    std::vector<Colour> _confettiColours;
    Ref<Image> _rainbow, _rays, _whitering;
    Ref<Object> _ribbon;
    Ref<Image> _cloudOne, _cloudTwo, _sparkleOne, _sparkleTwo;
    Ref<Particles> _burstStars;
};
