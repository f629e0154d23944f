#pragma once

#include "engine/scene/component.hpp"

struct ItemConversionDisplay;

// On a screen that shows the player what the server has turned his things into.
class ItemConversionSync : public Component {
    REGISTERED_CLASS
public:
    // In the dialog that its group names. Calls back when that closes, or at once when there is none.
    static void displayConversionResult(const ItemConversionDisplay& display, Action onClose);
};
