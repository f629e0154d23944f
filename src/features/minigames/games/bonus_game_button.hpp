#pragma once

#include "features/progression/widgets/feature_state_controller.hpp"

// A screen's door to the bonus games. It takes no taps while one waits for the lobby.
class BonusGameButton : public FeatureStateController {
    REGISTERED_CLASS
public:
    void tapPlayBonus();  // nothing while they are locked: then the button says when they open

private:
    void onStarted() override;
};
