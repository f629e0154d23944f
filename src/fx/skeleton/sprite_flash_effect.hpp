#pragma once

#include "engine/draw/image.hpp"

// Flashes a picture white and lets it fall back.
class SpriteFlashEffect : public Component {
    REGISTERED_CLASS
public:
    void Flash();

protected:
    void onFrame() override;

private:
    // Authored.
    float _flashDuration = 0.4f;  // up and down again
    float _flashOpacity = 0.8f;   // at its peak
    Ref<Image> _target;

    bool flashing = false;
    float t = 0;
};
