#pragma once

#include "framework/dialogs/mono_modal.hpp"

// Says that the server is being looked after, over everything and for good: nothing closes it.
class ModalMaintenance : public MonoModal {
    REGISTERED_CLASS
public:
    static ModalMaintenance* Make();
    void processInput() override {}
};
