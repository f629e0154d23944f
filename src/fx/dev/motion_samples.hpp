#pragma once

#include "engine/scene/object.hpp"
#include "engine/template/template.hpp"

// Starts the effects that only code starts: for the panels of the developer menu.
class MotionSamples : public Component {
    REGISTERED_CLASS
public:
    void pop(int times);
    void playTag(const Text& tag);
    void fillTray();

    void confetti();
    void colouredConfetti();
    void sprinkle();

    void scenes();
    void stars();
    void popcorn();
    void collect();
    void loseChance();
    void firework();
    void pull();
    void present();

private:
    Ref<Object> _stage;  // where they show
    Ref<Object> _goal;   // where they fly
    TemplateRef _sample;
};
