/*
 * Lets a club call on every player to join it, with a pause between two calls. The time of the
 * last call, kept in the club's row, decides the state: on start and at each change of that row it
 * is chosen afresh, and the state switches the button on or off. A tap asks the server, perhaps
 * after a question to the player, and a successful reply sends the invitation into the chat.
 * Nothing here starts the countdown after a call; it follows when the row changes.
 */
#include "features/clubs/members/shared_global_club_invite.hpp"

#include "common/format/durations.hpp"
#include "common/game/session.hpp"
#include "common/settings/settings.hpp"
#include "common/templates/templates.hpp"
#include "data/user/alliance.hpp"
#include "data/user/user.hpp"
#include "engine/ui/button.hpp"
#include "features/clubs/joining/club_invitation.hpp"
#include "framework/buttons/rest_while_asked.hpp"
#include "framework/dialogs/modal_confirm1.hpp"
#include "framework/dialogs/refusal.hpp"
#include "net/commands/social/clubs.hpp"
#include "net/pipeline/server_time.hpp"
#include "net/realtime/chat_room.hpp"
#include "net/realtime/socket_manager.hpp"

using Invitation = SharedGlobalClubInvite;

const ClassInfo Invitation::info("SharedGlobalClubInvite", &MonoStateMachine::info, makes<Invitation>(),
                                 {field("timeLeft", &Invitation::timeLeft), field("_button", &Invitation::_button)},
                                 {method("tapRecruit", &Invitation::tapRecruit)});

class Invitation::ParentState : public StateOf<Invitation> {};
class Invitation::StateFull : public ParentState {
    void enter() override { _m->_button->setInteractable(false); }
};
class Invitation::StateReady : public ParentState {
    void enter() override { _m->_button->setInteractable(true); }
};
class Invitation::StateCoolDown : public ParentState {
    void enter() override {
        _m->_button->setInteractable(false);
        // The timer is set before the first update: should that update find the time already up,
        // it asks for the ready state, and exit() must have a timer to dispose of. Updating at
        // once also spares the label an old text until the first tick.
        _m->_timer = TickingTimer(_m, 1, [invitation = _m] { invitation->updateTimer(); });
        _m->updateTimer();
    }
    void exit() override { _m->_timer.dispose(); }
};

Invitation* Invitation::Make() {
    auto* made = Helpers::Create<Invitation>("shared/SharedGlobalClubInvite");
    return made ? &made->make() : nullptr;
}

void Invitation::onStarted() {
    MonoStateMachine::onStarted();
    restWhileAsked(*_button, "AlliancesGlobalInvite");
    detectState();
    Alliance* club = Game::Me() ? Game::Me()->alliance() : nullptr;
    if (club) club->defaultRow()->onUpdate.add(this, [this](TabulonRow*) { detectState(); });  // others may ask, too
}

void Invitation::readLastInvite() {
    Alliance* club = Game::Me() ? Game::Me()->alliance() : nullptr;
    lastGlobalInvite = club ? club->defaultRow()->getLong("last_global_invite") : 0;
}

int64_t Invitation::secondsLeft() const {
    // With a last call at 10000 and a pause of 3600, 1600 seconds are left at 12000. A stored 0
    // gives a number far below zero, so the button is ready at once.
    return lastGlobalInvite + Helpers::settingInt("global_invite_rollover", 0) - ServerTime::Now();
}

void Invitation::detectState() {
    readLastInvite();
    Alliance* club = Game::Me() ? Game::Me()->alliance() : nullptr;
    // Asked before the countdown, so a full club shows as full even while its pause still runs.
    // Having no club counts as full too. The comparison takes a signed and an unsigned number
    // without wrapping.
    if (!club || std::cmp_greater_equal(club->people().size(), Helpers::settingInt("alliance_size", 0)))
        toState<StateFull>();
    else if (secondsLeft() > 0)
        toState<StateCoolDown>();
    else
        toState<StateReady>();
}

void Invitation::updateTimer() {
    int64_t left = secondsLeft();
    timeLeft.apply({Helpers::TimeToHuman(static_cast<double>(std::max<int64_t>(0, left)))});
    if (left <= 0) toState<StateReady>();
}

// Nobody can take it back, and a club by invitation may want to stay among friends.
void Invitation::tapRecruit() {
    Alliance* club = Game::Me()->alliance();
    if (!club || !state<StateReady>() || !_button->interactable()) return;
    if (isOpenToAll(*club)) return ask();
    StringLocalized question("club_invite_strangers",
                             {Helpers::TimeToHuman(Helpers::settingInt("global_invite_rollover", 0))});
    ModalConfirm1::MakeParting(question, whileAlive(this, [this] { ask(); }));
}

void Invitation::ask() {
    // Asked again, because another member may have used the call while the question was open.
    if (!state<StateReady>()) return;
    // The reply handler captures nothing and calls a static method, so the line still goes out if
    // this object has gone by then.
    ServerBase::AlliancesGlobalInvite(
        [](const ServerRequest& reply) { reply.wasSuccessful() ? inviteEverybody() : explainRefusal(reply); });
}

// The server writes the club's name into the line, and everybody's game shows it as an invitation. After a lost
// connection the reply may be here before the chat is.
void Invitation::inviteEverybody() {
    constexpr int32_t everybodysRoom = 1;
    SocketManager::whenInRoom(everybodysRoom, [](SocketManager::ChatRoom& room) {
        constexpr int32_t clubInvitation = 2;
        room.send("Hello", {{"message_id", clubInvitation}, {"meta_data", Game::Me()->getInt("alliance")}});
    });
}
