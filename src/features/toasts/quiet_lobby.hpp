#pragma once

#include <vector>

#include "base/life/event.hpp"
#include "base/life/tracked.hpp"

class MonoModal;

bool isChatOpen();
// The player has the chat open, or a dialog that is not on its way out and none of these. What he has not asked for
// would take its place.
bool hasSomethingOpen(const std::vector<Ref<MonoModal>>& but = {});
// Calls at once, or when he has closed it.
void whenNothingOpen(const Action& call, const std::vector<Ref<MonoModal>>& but = {});

// The player looks at a dialog, at his chat or at a lesson. For what the lobby's queue itself shows between pop-ups.
bool isPlayerBusy();

// The player looks at something in the lobby or after a round that a toast would cover, or is about to be shown
// something, such as a game that he has paid for and that is on its way.
bool isLobbyBusy();

// Calls when a toast may come: at once, or within a second after a busy lobby has become quiet or was left. Wrap what
// only touches its own object in `whileAlive`.
void whenLobbyQuiet(Action call);
