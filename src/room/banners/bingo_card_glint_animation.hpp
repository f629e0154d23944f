#pragma once

#include "engine/scene/object.hpp"

// A light that sweeps over a card's art, from where it stands to the opposite place, and stars that flash after it.
// A template or a clip starts it.
class BingoCardGlintAnimation : public Component {
    REGISTERED_CLASS
public:
    void animate();
    void animateSparkle();
    void loop();
    void resetAnim();

private:
    void onStarted() override;

    // Authored.
    double _delay = 1;  // between two sweeps
    Ref<Object> _glint;
    std::vector<Ref<Object>> _sparkles;
    bool _loop = false;

    float _glintPosX = 0, _glintPosY = 0;
};
