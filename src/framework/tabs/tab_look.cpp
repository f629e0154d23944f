/*
 * Swaps the two looks of a tab and stretches the active one from 0.86 of its height to full.
 */
#include "framework/tabs/tab_look.hpp"

#include "engine/motion/move.hpp"
#include "engine/motion/tweens.hpp"

void showTab(Object* active, Object* inactive, bool isActive) {
    if (inactive) inactive->setActive(!isActive);
    if (!active || active->activeSelf() == isActive) return;
    active->setActive(isActive);
    // A stretch still running would go on changing the scale.
    Tweens::current().kill(active);
    active->setScale(1);
    if (!isActive || !active->active()) return;
    active->setScale({1, 0.86f});
    tween::scaleYTo(active, 1, 0.14).target(active);
}
