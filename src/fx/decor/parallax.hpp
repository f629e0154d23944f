#pragma once

#include "engine/draw/raw_image.hpp"
#include "engine/scene/object.hpp"

// Gives a backdrop depth: its children called "layer_250" move with a pan, by so many thousandths against it.
class Parallaxer : public Component {
    REGISTERED_CLASS
public:
    void pan(Vec2 way);
    void setPan(Vec2 place);  // from the backdrop's own

protected:
    void onStarted() override;

private:
    std::vector<std::pair<Ref<Object>, float>> _layers;
};

// One sheet of a backdrop that goes on for ever: its pattern flows, and it keeps count of where it has come to.
class ParallaxLayer : public Component {
    REGISTERED_CLASS
public:
    void updatePositionHorizontal(float x);
    float startingPosition = 0;

protected:
    void onStarted() override;

private:
    // Authored.
    float _parallaxSpeed = 1;  // the pattern's round in seconds, and the share of a movement that the sheet makes
    Ref<RawImage> _autoLoopPatternImage;

    float _boundSizeX = 0;
};
