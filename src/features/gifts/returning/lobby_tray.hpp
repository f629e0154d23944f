#pragma once

#include "base/life/callback.hpp"
#include "data/live/row.hpp"

// The Tea Tray: a small gift that fills up again every few hours.
namespace LobbyTray {
TabulonRowPtr row();  // none for a player who has none
bool isThere();       // full or not
bool isFull();
bool isOnItsWay();       // he has taken it, and the answer has not come
void take(Action done);  // and shows what was on it
}  // namespace LobbyTray
