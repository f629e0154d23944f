#pragma once

#include "engine/scene/component.hpp"

// Hands the device's back key to exactly one receiver: the one that lies on top. Stands in the scene beside the
// InputManager. What must not be interrupted suspends it, across screens.
class EventMediator : public Component {
    REGISTERED_CLASS
public:
    // Suspends the key until the action is called; calling it again changes nothing.
    static Action EscapeEventPause();
    static void EscapeEventResume();
    static bool EscapeEventPaused();

    // By the canvas: the objects below which receivers are looked for, the highest first. Without them it is the whole
    // scene.
    static void setLayers(std::function<std::vector<Object*>()> layers);

    // Whether the key does anything now, has just done so, or is suspended. Else a browser's Back may leave the page.
    static bool takesEscape();
    static bool justTaken();  // who taps it twice does not want to leave

private:
    void onCreated() override;
    void escape();
};
