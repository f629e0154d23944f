#pragma once

#include "engine/scene/object.hpp"

// The screen's view of something larger than itself, such as a map. The scene is flat and measured in the screen's
// pixels, so nothing needs a camera to be seen: it stands on the object that holds the map, and where the camera moves
// to the right, the map moves to the left.
class Camera : public Component {
    REGISTERED_CLASS
public:
    Camera() : Component(Steps::None) {}
    void move(Vec2 pixels) { object().setWorldPosition(object().worldPosition() - pixels); }
};

class CameraFinder {
public:
    // The first one in the scene, looked up again when it has gone; none where everything fits the screen.
    static Camera* Main();
};
