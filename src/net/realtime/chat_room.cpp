#include "net/realtime/chat_room.hpp"

#include "base/text/strings.hpp"
#include "base/time/clock.hpp"
#include "common/settings/settings.hpp"
#include "data/live/authority_server.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "net/pipeline/server_time.hpp"
#include "net/realtime/frames.hpp"

namespace SocketManager {
namespace {
const EnumNames<Quote::MessageType> messageTypes("Quote.MessageType", {{"User", Quote::MessageType::User},
                                                                       {"System", Quote::MessageType::System}});
const EnumNames<ChatRoom::AlertType> alertTypes("ChatRoom.AlertType", {{"Never", ChatRoom::AlertType::Never},
                                                                       {"IfViewed", ChatRoom::AlertType::IfViewed},
                                                                       {"Always", ChatRoom::AlertType::Always}});

constexpr double shortestPause = 0.1;  // between two lines, in seconds

template <class E>
E member(const Value& value, E otherwise) {
    const int64_t* found = EnumInfo::of<E>()->find(Convert::text(value));
    return found ? static_cast<E>(*found) : otherwise;
}
}  // namespace

Text Quote::text(std::string_view member) const {
    return Convert::text(_info[member]);
}
int32_t Quote::time() const {
    return Convert::integer32(_info["time"]).value_or(0);
}
Quote::MessageType Quote::messageType() const {
    return member(_info["send_type"], MessageType::User);
}
int32_t Quote::messageTypeId() const {
    return _info.has("message_id") ? Convert::integer32(_info["message_id"]).value_or(1) : 1;
}
TypeRowPtr Quote::messageTypeRow() const {
    return TypeSelect::Select("chat_messages", messageTypeId());
}

ChatRoom::ChatRoom(Map info) : _name(Convert::text(info["full_name"])), _info(std::move(info)) {
    _type = TypeSelect::Select("chat_rooms", Convert::integer32(_info["id"]).value_or(0));
    if (_type && _type->hasColumn("alert")) _alertType = _type->get<AlertType>("alert");
}

void ChatRoom::send(std::string_view text, const Map& msg) {
    double now = Clock::current().realTime();
    if (Strings::trim(text).empty() || (_lastSend >= 0 && now - _lastSend < shortestPause)) return;
    _lastSend = now;
    Map frame = msg.copy();
    frame.set("room", _name);
    frame.set("body", text);
    sendFrame("speak", std::move(frame));
}

void ChatRoom::add(Map line, Tell tell) {
    _buffer.emplace_back(*this, std::move(line));
    auto most = static_cast<size_t>(std::max(Helpers::settingInt("chat_buffer_max", 25), 1));
    while (_buffer.size() > most) _buffer.pop_front();
    if (tell == Tell::Listeners) onQuote(Quote(_buffer.back()));  // a listener may leave the room
}

void ChatRoom::forget(const Text& userId) {
    if (std::erase_if(_buffer, [&](const Quote& line) { return line.userId() == userId; }) > 0) onForgotten();
}

P2PMessage::P2PMessage(const Map& frame)
    : _msg(frame.copy()),
      _cmd(Convert::text(frame["cmd"])),
      _from(Convert::text(frame["from"])),
      _fromDomain(Convert::text(frame["from_domain"])),
      _time(ServerTime::NowAccurate()) {
    for (const char* own : {"cmd", "from", "from_domain"}) _msg.remove(own);
}
User* P2PMessage::from() const {
    return TabulonAuthorityServer::Singleton().get<User>(_from);
}
double P2PMessage::age() const {
    return ServerTime::NowAccurate() - _time;
}

int32_t P2PResponse::sent() const {
    return Convert::integer32(obj["sent"]).value_or(0);
}
}  // namespace SocketManager
