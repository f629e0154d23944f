#pragma once

#include "engine/scene/component.hpp"

// Gives the label beside it its text in the device's language: for what must be said before the game has its tables.
class DeviceText : public Component {
    REGISTERED_CLASS
private:
    void onCreated() override;

    Map _texts;  // by language, as "de"; "en" for all others
};
