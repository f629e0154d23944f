#pragma once

#include "framework/lists/mono_chicklet.hpp"
#include "net/realtime/chat_room.hpp"

class Image;
class Label;

// The tab of one chat room, with a mark for unread lines.
class ChickletChatClientRoom : public MonoChicklet {
    REGISTERED_CLASS
public:
    void init(const SocketManager::ChatRoomPtr& room);
    void setActive(bool active);  // its room is the one that is shown
    void turnOnAlert();           // not while it is

    void tapActive() { choose(); }
    void tapInactive() { choose(); }

    const SocketManager::ChatRoomPtr& chatRoom() const { return _chatRoom; }
    const TypeRowPtr& chatTypeRow() const { return _chatTypeRow; }

private:
    class StateChickletChatClientRoom;
    class StateActive;
    class StateInactive;
    void choose();

    // Authored.
    Ref<Object> _counter;
    Ref<Label> _activeName, _inactiveName;
    std::vector<Ref<Image>> _icons;

    SocketManager::ChatRoomPtr _chatRoom;
    TypeRowPtr _chatTypeRow;
};
