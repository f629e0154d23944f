#pragma once

#include "framework/dialogs/mono_modal.hpp"

// The developer tools, which the settings open.
class ModalDevTools : public MonoModal {
    REGISTERED_CLASS
public:
    static ModalDevTools* Make();

    void tapDevConsole();  // the overlay: there, or gone
    void tapAdDebugger();
    void tapAddPoints();
    void tapClearPreferences();  // all that this device remembers
};
