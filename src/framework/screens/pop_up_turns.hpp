#pragma once

#include "base/life/event.hpp"

// What pops up without being asked for takes one of the visit's turns. However many rounds a visit has, there are only
// a few, among them one for an announcement and one for an offer.
enum class PopUpKind { Notice, Announcement, Offer };

namespace Game {
bool hasTurnFor(PopUpKind kind);
// It counts when a dialog has opened before `show` calls back. `next` is called at once when no turn is left.
void popUpInTurn(
    const Tracked& owner, PopUpKind kind, const std::function<void(Action next)>& show, Action next = [] {});
}  // namespace Game
