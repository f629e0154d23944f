#pragma once

#include "framework/dialogs/mono_modal.hpp"

// Says that the server is being looked after, over everything. Nothing closes it but trying again.
class ModalMaintenance : public MonoModal {
    REGISTERED_CLASS
public:
    static ModalMaintenance* Make();
    void tapRetry();
    void processInput() override {}
};
