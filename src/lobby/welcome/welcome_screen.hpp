#pragma once

#include "engine/text/label.hpp"

// The screen behind which the game starts: whoever taps "Play" gets to the lobby.
class WelcomeScreen : public Component {
    REGISTERED_CLASS
public:
    void tapPlay();

private:
    void onStarted() override;
    void showTitles();

    std::vector<Ref<Label>> _titles;  // of the first stories
};
