#pragma once

#include "engine/scene/object.hpp"

// For developers: a button above everything that ends the tutorial and marks the main one as seen.
class SharedSkipTutorialButton : public Component {
    REGISTERED_CLASS
public:
    static SharedSkipTutorialButton* Make();  // none for players
    static void destroyButton();

    void tapKillTutorial();

private:
    void onStarted() override;
};
