#pragma once

#include "framework/tabs/tab_control.hpp"

// A tab without a name, such as the dot of a page.
class ChickletNavigationTab : public TabControl::Tab {
    REGISTERED_CLASS
public:
    class ParentState;
    class StateActive;
    class StateInactive;

    void setActive(bool active) override;
};
