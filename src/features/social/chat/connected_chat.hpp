#pragma once

#include "features/social/chat/shared_chat_client.hpp"

// The chat while the server hears it: the rooms that the player is in, of which one is shown.
class SharedChatClient::StateConnected : public StateOf<SharedChatClient> {
public:
    void enter() override;

    void choose(const SocketManager::ChatRoomPtr& room);  // the player does; it comes back after a lost connection
    void switchToRoomType(int32_t id);
    void showLines();  // those of the current room, anew
    void markSeen();   // all that has been said there until now
    void showUnread();
    void tapSend();

private:
    void add(SocketManager::ChatRoom& room);
    void remove(SocketManager::ChatRoom& room);
    void heard(const SocketManager::Quote& line);
    void show(const SocketManager::Quote& line);
    void sortTabs();
    void clearLines();
    void toChatRoom(const SocketManager::ChatRoomPtr& room);
    void writeTo(const Text& room);
    void sayAgain(const SocketManager::ChatRoomPtr& room);
    void answered(const SocketManager::Quote& line);
    void giveBack(const Said& refused);
    ChickletChatClientRoom* tabOf(const SocketManager::ChatRoom* room) const;
    bool mayWrite() const;

    std::vector<SocketManager::ChatRoomPtr> _chatRooms;  // in the order added
    std::vector<Ref<ChickletChatClientRoom>> _tabs;
    SocketManager::ChatRoomPtr _currentRoom;
    size_t _chatMax = 0;
    bool _sorting = false;
};
