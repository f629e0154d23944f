#pragma once

#include "base/registry/convert_geometry.hpp"
#include "engine/draw/image.hpp"

// Fills pictures round, then empties them the other way about, without end.
class RadialWipeAnimation : public Component {
    REGISTERED_CLASS
protected:
    void onFrame() override;

private:
    float wipeSpeed = 1;  // rounds a second
    std::vector<Ref<Image>> timers;
    float t = 0, min = 0, max = 1;
};

// Throws out copies of a picture, until it is tapped.
class AnimatedWipeAnimation : public Component {
    REGISTERED_CLASS
public:
    void tapDestroy();

protected:
    void onFrame() override;

private:
    void emit();

    Ref<Object> emitObject;
    Vec2 emitDirMin, emitDirMax;  // how far, in pixels of the screen
    float emitLifetime = 1, emitForce = 0;
    float emitPerSecond = 10;  // at most one a frame
    bool emitting = true;
    float t = 0;
};
