#pragma once

#include "framework/buttons/shared_toggle.hpp"

// The switch of a recipe that makes a piece as often as the supplies allow. It stays as the player has left it.
class SharedCraftAllToggle : public SharedToggle {
    REGISTERED_CLASS
public:
    static SharedCraftAllToggle* Make();
    SharedCraftAllToggle* make() { return this; }

private:
    bool getServerState() override;
    void saveToServer() override;
};
