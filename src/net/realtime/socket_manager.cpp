#include "net/realtime/socket_manager.hpp"

#include "base/value/json.hpp"
#include "common/game/deferred.hpp"
#include "common/game/session.hpp"
#include "common/localization/localizations.hpp"
#include "common/platform/player_switches.hpp"
#include "common/settings/config.hpp"
#include "common/settings/logging.hpp"
#include "common/settings/settings.hpp"
#include "data/user/user.hpp"
#include "engine/net/address.hpp"
#include "engine/run/app_events.hpp"
#include "net/commands/connection.hpp"
#include "net/pipeline/server_time.hpp"
#include "net/realtime/detail/socket_state.hpp"
#include "net/realtime/frames.hpp"

namespace {
using enum SocketManager::ConnectionStateType;

constexpr int32_t keyLife = 21601;  // seconds for which a chat key opens the server

PerWorld<SocketState> realtime;

void setConnection(SocketManager::ConnectionStateType now) {
    if (std::exchange(realtime->connection, now) != now && now != Connecting)
        (*SocketManager::OnConnectionStateChanged)(now);
}

void authenticate() {
    User* player = Game::Me();
    TabulonRowPtr personal = player ? player->personal() : nullptr;
    if (!personal) return;
    SocketManager::sendFrame("auth",
                             {{"userId", player->id()},
                              {"key", personal->getString("chat_key")},
                              {"namespace", Config::AppPackage},
                              {"host_name", (Helpers::DevMode() ? "dev-" : "") + std::string(Config::HostName)}});
    setConnection(Connected);
}

// Who shows a key that is over counts as thrown out. While one is on its way here, the server may have it already, and
// of two the first might reach it last: who comes back meanwhile waits for the same one.
void opened() {
    TabulonRowPtr personal = Game::Me() ? Game::Me()->personal() : nullptr;
    bool isFresh = personal && ServerTime::Now() - personal->getInt("chat_key_time") < keyLife;
    bool isAsked = ServerRequest::IsAsked("ChatKeyReset");
    if (isFresh && !isAsked) return authenticate();
    realtime->waitsForKey = realtime->socket;
    if (isAsked) return;
    ServerBase::ChatKeyReset([](const ServerRequest&) {
        auto waiting = realtime->waitsForKey.lock();
        if (waiting && waiting == realtime->socket) authenticate();
    });
}

void heard(const std::string& text) {
    ++realtime->heard;
    Value frame = Json::read(text);
    const Text* kind = frame["c"].ifText();
    if (!kind) return;
    Text name = *kind;
    Map message = *frame.ifMap();
    message.remove("c");
    SocketManager::receiveFrame(name, message);
}

void open();

void closed() {
    Helpers::Log("Received close signal");
    realtime->socket.reset();
    realtime->rooms.clear();
    realtime->sendCallbacks.clear();
    setConnection(NotConnected);
    Game::DelayedCallback(
        [] {
            if (!realtime->socket && !realtime->address.empty()) open();
        },
        1);
}

void open() {
    realtime->socket = WebSocket::connect(realtime->address);
    realtime->socket->onOpen.add(opened);
    realtime->socket->onText.add(heard);
    realtime->socket->onError.add([](const std::string& reason) { Helpers::Log("Socket Error: " + reason); });
    realtime->socket->onClose.add(closed);
}

// For a connection that has died without a word. It is not asked to close: nobody would answer that either.
void connectAnew() {
    if (realtime->socket) closed();
}

// Whoever says a line hears it himself, or why nobody else does.
void expectAnswer() {
    constexpr double patience = 10;
    Game::DelayedCallback(
        [asked = std::weak_ptr(realtime->socket), heard = realtime->heard] {
            if (!asked.expired() && realtime->heard == heard) connectAnew();
        },
        patience);
}

void rest(bool rests) {
    constexpr int32_t outlived = 60;
    if (rests)
        realtime->restsSince = ServerTime::Now();
    else if (ServerTime::Now() - realtime->restsSince >= outlived)
        connectAnew();
}

void reconnect() {
    if (realtime->connection == Connected) SocketManager::Close();
}

// The server knows the player by what he was when the connection was made.
void checkPlayer() {
    User* player = Game::Me();
    if (!player) return;
    TabulonRowPtr row = player->defaultRow();
    Text name = row ? row->getString("name") : Text();
    int32_t alliance = player->getInt("alliance");
    bool another = player->id() != realtime->meId;
    if (another && row) realtime->onMyRow = row->onUpdate.add([](TabulonRow*) { checkPlayer(); });
    if (!another && alliance == realtime->allianceId && name == realtime->name) return;
    if (another || alliance != realtime->allianceId) realtime->waiting.clear();
    realtime->meId = player->id();
    realtime->allianceId = alliance;
    realtime->name = name;
    reconnect();
}
}  // namespace

SocketState& SocketState::current() {
    return *realtime;
}
SocketManager::ChatRoomPtr SocketState::room(std::string_view fullName) const {
    for (auto& room : rooms)
        if (room->name() == fullName) return room;
    return {};
}

namespace SocketManager {
void StartSingleton() {
    if (!Game::Me() || !realtime->address.empty()) return;
    Text address = Helpers::settingString(Helpers::DevChat() ? "chat_dev_server" : "chat_server", {});
    auto read = NetAddress::read(address);
    if (!read || !read->scheme.starts_with("ws")) {
        if (!address.empty()) Log::error("Unsupported protocol: " + (read ? read->scheme : address.string()));
        return;
    }
    realtime->address = address.string();
    checkPlayer();
    realtime->onGetMe = ServerBase::OnAfterGetMe->add(checkPlayer);
    realtime->onLanguage = Localizations2::OnLanguageChanged->add([](int32_t) { reconnect(); });
    realtime->onPause = AppEvents::current().onPause.add(rest);
    Connect();
}

ConnectionStateType ConnectionState() {
    return realtime->connection;
}

void Connect() {
    if (realtime->address.empty() || realtime->connection != NotConnected) return;
    setConnection(Connecting);
    if (!realtime->socket) open();
}

void Close() {
    setConnection(NotConnected);
    if (realtime->socket) realtime->socket->close();
}

void Leave() {
    realtime->address.clear();
    Close();
}

void sendFrame(const Text& kind, Map message) {
    Helpers::Log("trying to send " + kind.string());
    message.set("c", kind);
    if (!realtime->socket) return;
    realtime->socket->send(Json::write(message));
    if (kind == "speak") expectAnswer();
}
}  // namespace SocketManager
