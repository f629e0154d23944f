#pragma once

#include "net/realtime/chat_room.hpp"

// The one connection that stays open to the game's chat server: lines in chat rooms, messages from player to player,
// and what the server says unasked. It comes back when it breaks off, when a line has had no answer for ten seconds,
// when the game wakes after a minute or more, and with the player's new details when these have changed. The chat's
// screens and whoever listens to other players build on it.
namespace SocketManager {
// Connects, the first time it is called; the player must be signed in.
void StartSingleton();

enum class ConnectionStateType { NotConnected, Connected, Connecting };
ConnectionStateType ConnectionState();
inline const PerWorld<Event<ConnectionStateType>> OnConnectionStateChanged;

void Connect();
void Close();  // a new attempt follows after a second
void Leave();  // until it is started again

// Rooms that the player is in, in the order joined.
std::vector<ChatRoomPtr> ChatRooms();
inline const PerWorld<Event<ChatRoom&>> OnChatRoomJoined, OnChatRoomDeparted;

// The room of a row of "chat_rooms", which also names the channel unless another is given.
void ChatRoomJoin(int32_t typeId, const Text& channelNameOverride = {});
void ChatRoomDepart(int32_t typeId, const Text& channelNameOverride = {});
// At once, or when the connection is back. Whoever goes to another club meanwhile has nothing more to say.
void whenInRoom(int32_t typeId, std::function<void(ChatRoom&)> act);
// A line with a kind and data of its own, in a room of that type.
void InjectChatMessage(Quote::MessageType messageType, int32_t chatRoomType, const Text& body,
                       int32_t chatMessageTypeId, const Map& metaData);

// Messages from player to player, by a command word and whatever belongs to it.
using Delivered = std::function<void(const P2PResponse&)>;
enum class Sender { Anonymous, Introduced };  // the second brings name and picture along
void P2PSendMessage(const Text& recipientId, const Text& cmd, const Map& msg = {}, Sender sender = Sender::Anonymous,
                    Delivered delivered = {});
void P2PSendMessage(const std::vector<Text>& recipientIds, const Text& cmd, const Map& msg = {},
                    Sender sender = Sender::Anonymous, Delivered delivered = {});
inline const PerWorld<Event<const P2PMessage&>> OnP2PMessage;
std::vector<P2PMessage> P2PHistory();  // the newest first; the last hundred

// The server says that tournaments have changed.
inline const PerWorld<Event<>> OnTournamentSync;
}  // namespace SocketManager
