#pragma once

#include "engine/scene/component.hpp"

// Where the player stands in a calendar of daily bonuses, by his personal row. The Daily Gift is no such calendar: it
// is one of the LoginRewardGroups.
class DailyLoginBonusSync : public Component {
    REGISTERED_CLASS
public:
    static bool bonusReady();
    static bool missedYesterday();
    static int32_t timeToNext();
    static int32_t streak();
    static bool resetOnMiss();
    static bool resetOnEnd();
    static int32_t nextBonus();  // a row of "daily_login_bonus"

    // A step for a screen's queue: opens "ModalDailyLoginBonus" when the bonus is ready, and goes on when that closes.
    static void mainQueue(Action callback);
};
