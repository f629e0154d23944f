#pragma once

#include <deque>

#include "base/life/event.hpp"
#include "base/life/world.hpp"
#include "data/types/type_row.hpp"

class User;

namespace SocketManager {
class ChatRoom;

// One line said in a chat room.
class Quote {
public:
    enum class MessageType { User, System };

    Quote(ChatRoom& room, Map info) : _chatRoom(&room), _info(std::move(info)) {}

    ChatRoom* chatRoom() const { return _chatRoom.get(); }  // none once the player has left it
    Text room() const { return text("room"); }
    Text from() const { return text("from"); }
    Text message() const { return text("message"); }
    Text userId() const { return text("user_id"); }
    int32_t time() const;
    MessageType messageType() const;
    int32_t messageTypeId() const;  // a row of "chat_messages"
    TypeRowPtr messageTypeRow() const;
    const Map& info() const { return _info; }

private:
    Text text(std::string_view member) const;

    Ref<ChatRoom> _chatRoom;
    Map _info;
};

// A chat room that the player is in, with its last lines.
class ChatRoom : public Tracked {
public:
    enum class AlertType { Never, IfViewed, Always };

    explicit ChatRoom(Map info);

    Event<const Quote&> onQuote;
    Event<> onForgotten;  // lines have gone

    const Text& name() const { return _name; }  // its full name, which no other room has
    const Map& info() const { return _info; }
    const TypeRowPtr& type() const { return _type; }  // of "chat_rooms"
    AlertType alertType() const { return _alertType; }
    const std::deque<Quote>& buffer() const { return _buffer; }  // the oldest first

    // Says a line, with whatever `msg` adds to it. Nothing happens for a blank one, or within a tenth of a second.
    void send(std::string_view text, const Map& msg = {});

    enum class Tell { Listeners, Nobody };
    void add(Map line, Tell tell);
    void forget(const Text& userId);  // all that he has said

private:
    Text _name;
    Map _info;
    std::deque<Quote> _buffer;
    TypeRowPtr _type;
    AlertType _alertType = AlertType::Never;
    double _lastSend = -1;
};
using ChatRoomPtr = std::shared_ptr<ChatRoom>;

// What another player's game has sent to this one.
class P2PMessage {
public:
    explicit P2PMessage(const Map& frame);

    const Text& cmd() const { return _cmd; }
    const Map& msg() const { return _msg; }
    const Text& fromId() const { return _from; }
    const Text& fromDomain() const { return _fromDomain; }
    User* from() const;
    double time() const { return _time; }  // by the server's clock
    double age() const;

private:
    Map _msg;
    Text _cmd, _from, _fromDomain;
    double _time;
};

// Tells the sender of a message what became of it.
struct P2PResponse {
    Map obj;
    int32_t sent() const;  // how many players it has reached
};
}  // namespace SocketManager
