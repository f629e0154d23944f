#pragma once

#include "engine/scene/component.hpp"

// Android brings a running game to the front for a new link or notification and says nothing more: this one looks. The
// start-up makes it when it is complete, and it outlives the screens.
class RunParameterListener : public Component {
    REGISTERED_CLASS
private:
    void onStarted() override;
};
