#pragma once

#include "data/types/type_row.hpp"
#include "framework/dev/overlay/debug_menu_controller.hpp"

// What developers can have above every screen: statistics, and a small menu that four fingers or the back-quote key
// open and close. There is one at a time, and it stays through switches of screens. Nobody else's touches do anything.
class DeveloperOverlayController : public Component {
    REGISTERED_CLASS
public:
    static DeveloperOverlayController* current();
    // For a developer who has none yet: made from the row "dev_console" in "prefabs". Answers the one that is there.
    static DeveloperOverlayController* MakeForDeveloper();

    // `devConsoleRow` lists the menu's items.
    void initialize(const TypeRowPtr& devConsoleRow);
    void openStats();

private:
    void onCreated() override;
    void onStarted() override;
    void onFrame() override;
    void showStats(bool shown);

    Ref<Object> _statsDisplay;
    Ref<DebugMenuController> _debugMenu;
    bool _readOpenOrClose = false;  // a gesture was acted on and is not over yet
};
