#pragma once

#include "base/life/event.hpp"

// The steps of the lobby's queue that need nothing of their screen. Those with a `queue` stop when it has gone.
namespace lobby {
void initUserAnalytics();
void enableNotifications();
void whenUncovered(const Tracked& queue, Action next);
void makeDevConsole();
bool storyWaitsToUnlock();  // its book will open on the shelf, and nothing shall cover that

void claimInstalments(Action next);
void recoverSales(const Tracked& queue, Action next);  // that were paid for and never arrived
void finishStory(const Tracked& queue, Action next);   // when a game was ended before its book had opened
void riseInLevel(Action next);
void claimLanternGift(Action next);  // the day's, of a pass that was paid for
void showNews(Action next);          // when there are some that want to be read at once
void openClubs(Action next);         // celebrates that the player may join one, once

// What the game was opened with; each looks only at the first visit.
void followBonusCode(Action next);
bool followOtherLinks();  // false when there was nothing to follow
}  // namespace lobby
