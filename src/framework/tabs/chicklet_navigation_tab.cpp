/*
 * Besides changing its art as the base does, this tab enters one of two states whenever it is
 * switched on or off.
 */
#include "framework/tabs/chicklet_navigation_tab.hpp"

// All three are empty; only which one is entered tells them apart.
class ChickletNavigationTab::ParentState : public StateOf<ChickletNavigationTab> {};
class ChickletNavigationTab::StateActive : public ParentState {};
class ChickletNavigationTab::StateInactive : public ParentState {};

const ClassInfo ChickletNavigationTab::info("ChickletNavigationTab", &TabControl::Tab::info,
                                            makes<ChickletNavigationTab>());

void ChickletNavigationTab::setActive(bool active) {
    Tab::setActive(active);
    if (active)
        toState<StateActive>();
    else
        toState<StateInactive>();
}
