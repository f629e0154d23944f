/*
 * Turns messages from other players' games into toasts and tells friends that this player is here.
 * onP2PMessage() plays a message at once or queues it, PlayToast() picks text and answer by
 * command, and when the toast is gone SharedToast calls AfterToast(), which clears `toasting` and
 * turns to the queue. The greeting runs apart from this: onCreated() waits for the connection,
 * gotFriends() picks the recipients, and sendOnlineMessage() goes out once the player is past the
 * welcome screen. Both paths keep their state in `listening`.
 */
#include "features/social/peer/p2p_listener.hpp"

#include "common/game/screens.hpp"
#include "common/game/session.hpp"
#include "common/localization/string_localized.hpp"
#include "common/settings/settings.hpp"
#include "data/user/user.hpp"
#include "features/social/friends/friend_manager.hpp"
#include "features/social/letters/modal_messages.hpp"
#include "features/social/peer/shared_toast.hpp"
#include "features/toasts/quiet_lobby.hpp"
#include "framework/dialogs/find_dialog.hpp"
#include "net/commands/social/friends.hpp"
#include "net/commands/social/messages.hpp"
#include "net/pipeline/server_time.hpp"
#include "services/accounts/publishing_engine.hpp"

const ClassInfo P2PListener::info("P2PListener", &Component::info, makes<P2PListener>());

namespace {
using SocketManager::P2PMessage;

constexpr int32_t longestWait = 378;  // a setting
constexpr const char *wave = "ui/glyph-wave", *addFriend = "ui/glyph-friend-add";

// `toasting` holds from the start of a toast, including the fetch before it, until AfterToast();
// meanwhile new messages are queued. `waiting` says that a whenLobbyQuiet() callback is
// outstanding.
struct Listening {
    bool started = false, toasting = false, waiting = false;
    std::deque<P2PMessage> queue;
    int pauses = 0;
    ScopedConnection connecting, leavingWelcome;
};
PerWorld<Listening> listening;

// Empty for somebody whom the player does not know.
Text relationTo(const Text& userId) {
    TabulonRowPtr row = Game::Me() ? (*Game::Me())["friends"]->get(userId) : nullptr;
    return row ? row->getString("state") : Text();
}

void waitForQuiet() {
    // However many messages arrive while the lobby is busy, one callback is registered. It clears
    // the flag before playing, so that PlayNextToast() can wait again if a dialog has opened.
    if (std::exchange(listening->waiting, true)) return;
    whenLobbyQuiet([] {
        listening->waiting = false;
        P2PListener::PlayNextToast();
    });
}

// Whether what it tells has been settled while it waited: in a list, also when that answer is still on its way, or by a
// letter that was read.
bool isOldNews(const P2PMessage& message) {
    // A request is news while the state is "Asked" and no reply is on its way. An acceptance is
    // news once the state is "Friend", so the friends list has to be synced first. A letter or
    // gift is news while an unread letter from the sender exists. Greetings are never old news
    // here.
    const Text &cmd = message.cmd(), &from = message.fromId();
    if (cmd == P2PListener::FriendRequest)
        return relationTo(from) != "Asked" || ServerRequest::IsAsked("FriendsListReply", {{"userId", from}});
    if (cmd == P2PListener::FriendAccept) return relationTo(from) != "Friend";
    if (cmd != P2PListener::Message && cmd != P2PListener::Gift) return false;
    return (*Game::Me())["messages"]->where("sender", "=", from)->where("read_time", "=", 0)->count() == 0;
}

// An open letterbox or list shows it at once.
void fetchWhatItIsAbout(const Text& cmd) {
    if (cmd == P2PListener::Message || cmd == P2PListener::Gift) ServerBase::MessagesSync({}, -1, false);
    if (cmd == P2PListener::FriendRequest || cmd == P2PListener::FriendAccept) ServerBase::FriendsListSync();
}

bool wantsToasts() {
    // An `enabled_toast` of 0 means that toasts are wanted; any other value turns them off.
    return P2PListener::isLobbyContext() && Game::Me() && Game::Me()->personal()->getInt("enabled_toast") == 0;
}

void getFriends() {
    FriendsList::Get(P2PListener::gotFriends);
}

void openInbox() {
    if (!findDialog<ModalMessages>()) ModalMessages::Make();
}

const char* soundOf(const Text& cmd) {
    if (cmd == P2PListener::Message || cmd == P2PListener::Gift) return "effects/message-in";
    return cmd == P2PListener::Online ? "effects/friend-online" : "effects/toast";
}

void show(const P2PMessage& message, const char* text, Action onClose = {}, Action onTap = {}, const Text& icon = {}) {
    // SharedToast::Make() arranges for AfterToast() also when it can't make a toast, so the flag
    // doesn't stay set.
    listening->toasting = true;
    Text from = message.fromId() == "0" ? Text("Marigale") : message.from()->name();
    auto* toast = SharedToast::Make(message.fromId(), StringLocalized(text, {from}).value(), std::move(onClose),
                                    std::move(onTap), icon, P2PListener::AfterToast, soundOf(message.cmd()));
    if (toast) toast->comeBackOnlyWhile([message] { return !isOldNews(message); });
}

// The toast shows what has come, so that has to be here first.
void fetchMessages(const P2PMessage& message, const char* text) {
    // Claims the turn during the request, so that a message arriving meanwhile is queued instead
    // of shown beside this one.
    listening->toasting = true;
    ServerBase::MessagesSync(
        [message, text](const ServerRequest&) {
            if (isOldNews(message)) return P2PListener::AfterToast();
            if (P2PListener::isLobbyContext() && !isLobbyBusy()) return show(message, text, {}, openInbox);
            // When the lobby has become busy during the fetch, the message goes back to the front
            // to keep its turn, and AfterToast() leads on to waitForQuiet(). Otherwise the player
            // has left the lobby and the message is dropped.
            if (isLobbyBusy()) listening->queue.push_front(message);
            P2PListener::AfterToast();
        },
        -1, false);
}

void greet(const P2PMessage& message, const char* text, const char* answer) {
    show(message, text, {}, [to = message.fromId(), answer] { P2PListener::Tell(to, answer); }, wave);
}

void askForFriendship(const P2PMessage& message) {
    show(
        message, "sent_you_a_friend_request", {},
        [from = message.fromId()] { ServerBase::FriendsListReply(from, 1, FriendManager::ExplainRefusal); }, addFriend);
    ServerBase::FriendsListSync();
}
}  // namespace

void P2PListener::Tell(const Text& userId, const Text& cmd) {
    SocketManager::P2PSendMessage(userId, cmd, {}, SocketManager::Sender::Introduced);
}

bool P2PListener::isLobbyContext() {
    return Game::inLobby();
}

// Coming in

void P2PListener::onCreated() {
    // The flag is kept outside the component, so another P2PListener in the same world doesn't
    // subscribe again.
    if (std::exchange(listening->started, true)) return;
    SocketManager::OnP2PMessage->add(onP2PMessage);
    PublishingEngine::OnOtherPlayer->add(changePlayer);
    if (SocketManager::ConnectionState() == SocketManager::ConnectionStateType::Connected) return getFriends();
    listening->connecting = SocketManager::OnConnectionStateChanged->add(StateChanged);
}

// What friends told the former player is none of this one's business, and his own have not heard of him.
void P2PListener::changePlayer() {
    listening->queue.clear();
    listening->leavingWelcome.disconnect();
    listening->connecting = SocketManager::OnConnectionStateChanged->add(StateChanged);
}

void P2PListener::StateChanged(SocketManager::ConnectionStateType state) {
    if (state != SocketManager::ConnectionStateType::Connected) return;
    // Reconnecting later must not greet the friends again.
    listening->connecting.disconnect();
    getFriends();
}

void P2PListener::gotFriends(const FriendsList::Relations& relations) {
    std::vector<Text> ids;
    // Takes friends and those without a known state; somebody whose state is "Asked", for
    // instance, is left out.
    for (auto& [id, relation] : relations)
        if (Text state = relationTo(id); state.empty() || state == "Friend") ids.emplace_back(id);
    if (ids.empty()) return;
    // With no context yet, or at the welcome screen, the greeting waits for the next context
    // change.
    if (!Game::CurrentContext().empty() && !Game::atWelcome()) return sendOnlineMessage(ids);
    listening->leavingWelcome = Game::OnContextChange->add([ids](Object*, Object*) {
        listening->leavingWelcome.disconnect();
        sendOnlineMessage(ids);
    });
}

void P2PListener::sendOnlineMessage(const std::vector<Text>& userIds) {
    SocketManager::P2PSendMessage(userIds, Online, {}, SocketManager::Sender::Introduced);
}

// Toasts

// A toast can wait until the player has closed his dialogs. What it is about can't.
void P2PListener::onP2PMessage(const P2PMessage& message) {
    if (!isLobbyContext()) return;
    // PlayToast() starts the sync that a shown message needs, so fetchWhatItIsAbout() is left to
    // messages that are queued or get no toast.
    if (wantsToasts() && !listening->toasting && !isLobbyBusy()) return PlayToast(message);
    fetchWhatItIsAbout(message.cmd());
    if (!wantsToasts()) return;
    // One toast tells of several presents that somebody has sent meanwhile.
    std::erase_if(listening->queue, [&](const P2PMessage& other) {
        return other.cmd() == message.cmd() && other.fromId() == message.fromId();
    });
    listening->queue.push_back(message);
    if (isLobbyBusy()) waitForQuiet();
}

void P2PListener::PlayToast(const P2PMessage& message) {
    bool tooLate = message.age() > Helpers::settingInt(longestWait);
    // Leaves through AfterToast() and not by a bare return, so that one skipped message doesn't
    // hold up those behind it.
    if (!wantsToasts() || FriendManager::isBlocked(message.fromId()) || tooLate) return AfterToast();

    const Text& cmd = message.cmd();
    if (cmd == Message) return fetchMessages(message, "sent_you_a_message");
    if (cmd == Gift) return fetchMessages(message, "received_gift");
    if (cmd == FriendRequest) return askForFriendship(message);
    if (cmd == Hi) return greet(message, "says_hi", HiBack);
    if (cmd == HiBack) return show(message, "says_hi_back");
    if (cmd == FriendAccept) {
        show(message, "accepted_your_friend_request");
        ServerBase::FriendsListSync();
    }
    if (cmd == Online) {
        greet(message, "is_online", Hi);
        if (TabulonRowPtr row = message.from()->defaultRow()) row->set("last_request", ServerTime::Now());
    }
}

void P2PListener::AfterToast() {
    listening->toasting = false;
    PlayNextToast();
}

void P2PListener::PlayNextToast() {
    if (listening->toasting || listening->queue.empty()) return;
    // The check comes before the pop, so a message stays queued while the lobby is busy.
    if (isLobbyBusy()) return waitForQuiet();
    P2PMessage next = std::move(listening->queue.front());
    listening->queue.pop_front();
    isOldNews(next) ? PlayNextToast() : PlayToast(next);
}

void P2PListener::PauseToasts() {
    ++listening->pauses;
}

void P2PListener::UnpauseToasts() {
    if (listening->pauses > 0 && --listening->pauses == 0) PlayNextToast();
}
