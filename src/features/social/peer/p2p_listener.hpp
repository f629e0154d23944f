#pragma once

#include <deque>

#include "engine/scene/component.hpp"
#include "features/social/friends/friends_list.hpp"
#include "net/realtime/socket_manager.hpp"

// Hears what other players' games tell this one: somebody has come in, says hello, has written, sent a present or asked
// for friendship. In a lobby each becomes a toast, one at a time, and what it is about is fetched anew. Toasts wait
// until no dialog is open, but not for long. It also tells the player's friends that he has come in, once for each
// start of the game.
//
// Whoever has just done something for another player says so, when the server has confirmed it:
//     P2PListener::Tell(friendId, P2PListener::Gift);
class P2PListener : public Component {
    REGISTERED_CLASS
public:
    static constexpr const char *Online = "ONLINE", *Hi = "HI", *HiBack = "HIB", *Message = "MSG", *Gift = "GIFT",
                                *FriendRequest = "FREQ", *FriendAccept = "FACC";
    static void Tell(const Text& userId, const Text& cmd);

    static void PlayToast(const SocketManager::P2PMessage& message);
    static void PlayNextToast();
    static void AfterToast();
    static void PauseToasts();
    static void UnpauseToasts();

    static void onP2PMessage(const SocketManager::P2PMessage& message);
    static void gotFriends(const FriendsList::Relations& relations);
    static void sendOnlineMessage(const std::vector<Text>& userIds);
    static void StateChanged(SocketManager::ConnectionStateType state);
    static bool isLobbyContext();

private:
    void onCreated() override;
    static void changePlayer();
};
