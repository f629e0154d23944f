#pragma once

#include <vector>

#include "base/life/event.hpp"
#include "base/life/tracked.hpp"
#include "net/pipeline/server_request.hpp"

class Context;
class MonoModal;

// The one place that knows whether the player is free for what he has not asked for. Whether a round may go on is
// another question: see bingo/flow/going_on.hpp.
//
// A dialog that a reply opens asks by itself. When the player has gone on meanwhile, to his chat, to a letter that he
// writes or to another screen, it comes when he is free, and so does what ModalItemsReceived hands over.

// A pop-up: calls at once, or when he has closed his chat, the lobby's menu and all dialogs but these, which were open
// before. One that is on its way out counts as closed.
void whenNothingOpen(const Action& call, const std::vector<Ref<MonoModal>>& but = {});

// A toast: calls at once, or within a second after a busy lobby has become quiet or was left. Wrap what only touches
// its own object in `whileAlive`.
void whenLobbyQuiet(Action call);
// He looks at something in the lobby or after a round that a toast would cover, or is about to be shown something, such
// as a game that he has paid for and that is on its way.
bool isLobbyBusy();
// He looks at a dialog, at the lobby's menu, at his chat or at a lesson. For what the lobby's queue itself shows
// between pop-ups.
bool isPlayerBusy();
bool isChatOpen();

// A late reply, such as that of an account: made when he begins something, it knows where he was then.
class AskedFrom {
public:
    AskedFrom();

    bool left() const;  // that dialog, or else that screen, has gone or is on its way out
    // Who has left that place, or has opened something over it, plays on: what changes his screen waits until he is
    // back there, or is in the lobby, or still at the welcome, and has nothing before him.
    void whenFree(const Action& call) const;

private:
    bool stillThere() const;

    Ref<Context> _screen;
    std::vector<Ref<MonoModal>> _dialogs;  // the last is his
};

// The same for a reply that begins more than a dialog, such as a whole step of the lobby's queue:
//   Server::ClubUnlocked(whenFreeToSee([](const ServerRequest& reply) { … }));
ServerRequest::Callback whenFreeToSee(ServerRequest::Callback show);

// The same from where he is now, for what has just come, such as what he has bought: over the dialogs that he has open,
// but neither in place of his chat or the lobby's menu, nor in a round that he begins before he is free.
void whenFree(const Action& call);
