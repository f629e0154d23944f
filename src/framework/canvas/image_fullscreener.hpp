#pragma once

#include "engine/draw/image.hpp"
#include "engine/scene/object.hpp"

// Makes a picture cover the whole screen, margins included, once its surroundings have their places.
class ImageFullscreener : public Component {
    REGISTERED_CLASS
public:
    void fixTheSize();  // may be called again when something has changed

private:
    void onStarted() override;

    Ref<Image> _referenceImage;       // the one on this object when none is named
    bool _useRectDimensions = false;  // covers with the proportions that the object has, not those of the picture
    bool _perserveAspect = false;
    bool _fixOnStart = true;
    bool _ignoreLayoutGroup = false;  // keeps its place in the layer's container
    Ref<Object> _animationLayer;      // grows by as much

    Vec2 _shift;  // what the last call moved, and scaled
    float _growth = 1;
};

// The same for a picture on which other things have their places: these move and grow along.
class ImageFullscreener2 : public Component {
    REGISTERED_CLASS
public:
    void setImageFullscreen();

private:
    void onStarted() override;

    bool _preserveAspect = true;
    bool _preserveAnchors = false;
    Ref<Image> _referenceImage;
    std::vector<Ref<Object>> _children, _dependantNonChildObjects, _childrenSizeWithScale;
};

// Lets a painted scene grow until it covers the screen, where that is squarer than the scene was painted for, also when
// a window changes its form. It is never smaller than it was painted.
class SceneCover : public Component {
    REGISTERED_CLASS
private:
    void onStarted() override;
    void onFrame() override;

    Vec2 _painted, _screen;
};
