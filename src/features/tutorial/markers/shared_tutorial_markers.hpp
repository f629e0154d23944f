#pragma once

#include "engine/scene/object.hpp"

// An arrow and a hand that a tutorial puts up by calling `Make`, and that point at something above every dialog. Their
// templates say how they move. To lead from tap to tap, a Tapigator has a hand of its own.
class SharedTutorialArrow : public Component {
    REGISTERED_CLASS
public:
    static SharedTutorialArrow* Make();
    SharedTutorialArrow* make() { return this; }

private:
    void onStarted() override;
};

class SharedTutorialPointer : public Component {
    REGISTERED_CLASS
public:
    static SharedTutorialPointer* Make();
    SharedTutorialPointer* make() { return this; }

private:
    void onStarted() override;
};
