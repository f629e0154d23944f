#include "base/value/json.hpp"
#include "common/game/session.hpp"
#include "common/platform/navigation.hpp"
#include "common/settings/logging.hpp"
#include "data/types/type_data_loader.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "engine/net/address.hpp"
#include "net/commands/connection.hpp"
#include "net/realtime/detail/socket_state.hpp"
#include "net/realtime/frames.hpp"
#include "net/wire/secrets.hpp"

namespace SocketManager {
namespace {
constexpr size_t longestHistory = 100;

SocketState& state() {
    return SocketState::current();
}

// What the frames for joining and leaving a room have in common; the room's type, or none.
TypeRowPtr nameChannel(Map& frame, int32_t typeId, const Text& channelNameOverride) {
    TypeRowPtr type = TypeSelect::Select("chat_rooms", typeId);
    if (!type) return {};
    frame.set("id", typeId);
    frame.set("channel", channelNameOverride.empty() ? type->getString("channel") : channelNameOverride);
    return type;
}

void p2p(const Map& frame) {
    P2PMessage message(frame);
    const Value &name = frame["_n"], &picture = frame["_p"];
    if (!name.none() && !picture.none())
        if (TabulonRowPtr sender = message.from()->defaultRow()) {
            sender->set("name", Convert::text(name));
            auto address = NetAddress::read(Convert::text(picture));
            bool ofServer = !picture.text().empty() && picture.text().find(':') == std::string_view::npos;
            if (ofServer || (address && address->scheme.starts_with("http")))
                sender->set("image", Convert::text(picture));
        }
    state().history.push_front(message);
    if (state().history.size() > longestHistory) state().history.pop_back();
    (*OnP2PMessage)(message);
}

void roomJoined(const Map& frame) {
    if (!frame["room"].ifMap()) return;
    Map info = frame["room"].ifMap()->copy();
    Value lines = info["buffer"];
    info.remove("buffer");
    auto room = std::make_shared<ChatRoom>(info);
    std::erase_if(state().rooms, [&](auto& each) { return each->name() == room->name(); });
    state().rooms.push_back(room);
    if (lines.ifList())
        for (const Value& line : *lines.ifList())
            if (line.ifMap()) room->add(*line.ifMap(), ChatRoom::Tell::Nobody);
    (*OnChatRoomJoined)(*room);
    for (auto& [roomType, act] : std::exchange(state().waiting, {})) whenInRoom(roomType, std::move(act));
}

void said(const Map& frame) {
    if (ChatRoomPtr room = state().room(Convert::text(frame["room"]))) room->add(frame, ChatRoom::Tell::Listeners);
}

void roomDeparted(const Map& frame) {
    ChatRoomPtr room = state().room(Convert::text(frame["room"]));
    if (!room) return;
    (*OnChatRoomDeparted)(*room);
    std::erase(state().rooms, room);
}

void reply(const Map& frame) {
    auto seq = Convert::integer32(frame["seq"]);
    if (!seq || frame["seq"].none()) return;
    auto callback = state().sendCallbacks.extract(*seq);
    if (callback) callback.mapped()({frame});
}

void system(const Map& frame) {
    if (frame["sc"] == Value("updateType")) TypeDataLoader::load({}, TypeDataLoader::When::Reload);
    const Value& command = frame["cmd"];
    if (command == Value("tournamentSync")) (*OnTournamentSync)();
    if (command == Value("rowsChanged")) ServerBase::send(ServerBase::Way::InPassing, "EmptyRequest", {});
    if (command == Value("playerGone"))
        for (const ChatRoomPtr& room : ChatRooms()) room->forget(Convert::text(frame["player"]));
    bool developer = Game::Me() && Game::Me()->getInt("dev") == 1;
    bool expired = command == Value("sessionExpired") || (developer && command == Value("sessionExpiredDev"));
    if (expired && !Game::sessionExpired()) Game::expireSession();  // it is said again with every new connection
}
}  // namespace

void receiveFrame(const Text& kind, const Map& message) {
    static const std::unordered_map<std::string_view, void (*)(const Map&)> kinds{
        {"p2p", p2p},     {"roomJoined", roomJoined}, {"said", said}, {"roomDeparted", roomDeparted},
        {"reply", reply}, {"system", system}};
    if (auto known = kinds.find(kind); known != kinds.end()) return known->second(message);
    Helpers::Log("Unknown Socket Message " + kind.string() + " " + Secrets::hide(Json::write(message)));
}

std::vector<ChatRoomPtr> ChatRooms() {
    return state().rooms;
}

void ChatRoomJoin(int32_t typeId, const Text& channelNameOverride) {
    Map frame;
    TypeRowPtr type = nameChannel(frame, typeId, channelNameOverride);
    if (!type) return;
    frame.set("max_size", type->getInt("max_size"));
    frame.set("lingual", type->getInt("lingual"));
    frame.set("auto_close", type->hasColumn("auto_close") ? type->getInt("auto_close") : 0);
    sendFrame("chatJoin", frame);
}

void ChatRoomDepart(int32_t typeId, const Text& channelNameOverride) {
    Map frame;
    if (nameChannel(frame, typeId, channelNameOverride)) sendFrame("chatDepart", frame);
}

void whenInRoom(int32_t typeId, std::function<void(ChatRoom&)> act) {
    for (const ChatRoomPtr& room : ChatRooms())
        if (room->type() && room->type()->id() == typeId) return act(*room);
    state().waiting.push_back({typeId, std::move(act)});
}

void InjectChatMessage(Quote::MessageType messageType, int32_t chatRoomType, const Text& body,
                       int32_t chatMessageTypeId, const Map& metaData) {
    whenInRoom(chatRoomType, [=](ChatRoom& room) {
        sendFrame("speak", {{"room", room.name()},
                            {"send_type", messageType == Quote::MessageType::User ? "User" : "System"},
                            {"body", body},
                            {"message_id", chatMessageTypeId},
                            {"meta_data", metaData}});
    });
}

void P2PSendMessage(const Text& recipientId, const Text& cmd, const Map& msg, Sender sender, Delivered delivered) {
    Map frame = msg.copy();
    frame.set("cmd", cmd);
    frame.set("seq", state().msgSeq);
    frame.set("to", recipientId);
    User* player = Game::Me();
    if (TabulonRowPtr row = sender == Sender::Introduced && player ? player->defaultRow() : nullptr) {
        frame.set("_n", row->getString("name"));
        frame.set("_p", Helpers::imageURL(player));
    }
    if (delivered && state().socket) state().sendCallbacks[state().msgSeq] = std::move(delivered);
    ++state().msgSeq;
    sendFrame("p2p", frame);
}

void P2PSendMessage(const std::vector<Text>& recipientIds, const Text& cmd, const Map& msg, Sender sender,
                    Delivered delivered) {
    List ids;
    for (const Text& id : recipientIds) ids.add(id);
    P2PSendMessage(Text(Json::write(ids)), cmd, msg, sender, std::move(delivered));
}

std::vector<P2PMessage> P2PHistory() {
    return {state().history.begin(), state().history.end()};
}
}  // namespace SocketManager
