#include "server/chat/chat.hpp"

#include <set>

#include "base/text/strings.hpp"
#include "base/time/clock.hpp"
#include "base/value/convert.hpp"
#include "base/value/json.hpp"

namespace {
constexpr size_t longestLine = 2000, largestLine = 6000, mostLines = 25, mostRooms = 20, mostRecipients = 500;

void tell(Peer& peer, const Text& kind, const Map& message) {
    Map frame{{"c", kind}};
    for (auto& [key, value] : message)
        if (key != "c") frame.set(key, value);
    peer.send(Json::write(frame));
}

// Players may send more with a line than the server knows of.
Map extras(const Map& message) {
    Map rest = message.copy();
    for (const char* own : {"c", "body", "from", "from_domain", "user_id", "time", "message"}) rest.remove(own);
    return rest;
}

// Each once, however often it is named.
std::set<std::string> recipients(const Value& to) {
    Value ids = to.ifText() ? Json::read(to.text()) : to;
    if (!ids.ifList()) return {Convert::text(to).string()};
    std::set<std::string> names;
    for (const Value& id : *ids.ifList())
        if (names.size() < mostRecipients) names.insert(Convert::text(id).string());
    return names;
}
}  // namespace

void Chat::welcome(const std::shared_ptr<Peer>& peer) {
    Guest* guest = _guests.emplace_back(std::make_unique<Guest>(Guest{peer})).get();
    peer->onMessage = [this, guest](std::string_view text) { hear(*guest, text); };
    peer->onClose = [this, guest] { farewell(*guest); };
}

void Chat::announce(const Map& message) {
    for (auto& guest : _guests) tell(*guest->peer, "system", message);
}

void Chat::deliver(const Push& push) {
    for (auto& guest : _guests)
        if (guest->player && guest->player == push.player) tell(*guest->peer, push.kind, push.message);
}

void Chat::hear(Guest& guest, std::string_view text) {
    Value message = Json::read(text);
    if (!message.ifMap()) return;
    std::string_view kind = message["c"].text();
    if (kind == "auth") return identify(guest, *message.ifMap());
    if (!guest.player) return;
    if (kind == "chatJoin") return join(guest, *message.ifMap());
    if (kind == "chatDepart") return depart(guest, *message.ifMap());
    if (kind == "speak") return speak(guest, *message.ifMap());
    if (kind == "p2p") return passOn(guest, *message.ifMap());
}

Value Chat::columns(int64_t player, const char* rowSet) const {
    return Json::read(_store.objects.row({"user", std::to_string(player)}, rowSet, ""));
}

void Chat::identify(Guest& guest, const Map& message) {
    int64_t player = Convert::integer(message["userId"]).value_or(0);
    Text key = Convert::text(columns(player, "personal")["chat_key"]);
    if (key.empty() || key != Convert::text(message["key"])) {
        // Also a player whom this server no longer knows: the game has to begin anew.
        tell(*guest.peer, "system", {{"cmd", "sessionExpired"}});
        return;
    }
    guest.player = player;
    for (auto& [id, room] : _definitions.rows("chat_rooms")) join(guest, *room.ifMap());
}

std::string Chat::nameRoom(const Guest& guest, const Map& message) const {
    const Map* type = _definitions.rows("chat_rooms")[Convert::text(message["id"])].ifMap();
    if (!type) return {};
    Value me = columns(guest.player, "users");
    std::string name = Convert::text(message["channel"]).string().substr(0, 60);
    if (Convert::integer((*type)["club_only"]) == 1) {
        int64_t club = Convert::integer(me["alliance"]).value_or(0);
        return club > 0 ? Convert::text((*type)["channel"]).string() + "_" + std::to_string(club) : std::string();
    }
    if (Convert::integer((*type)["lingual"]) == 1) name += "_" + Convert::text(me["lang"]).string();
    return name;
}

void Chat::join(Guest& guest, const Map& message) {
    std::string name = nameRoom(guest, message);
    if (name.empty() || guest.rooms.size() >= mostRooms) return;
    for (auto& room : guest.rooms)
        if (room->info["full_name"].text() == name) return;

    std::shared_ptr<Room> room;
    std::erase_if(_rooms, [](auto& each) { return each.expired(); });
    for (auto& each : _rooms)
        if (auto open = each.lock(); open->info["full_name"].text() == name) room = open;
    if (!room) {
        room = std::make_shared<Room>();
        for (const char* column : {"id", "channel", "max_size", "lingual", "auto_close"})
            room->info.set(column, message[column]);
        room->info.set("full_name", name);
        _rooms.push_back(room);
    }
    room->guests.push_back(&guest);
    guest.rooms.push_back(room);

    List lines;
    for (const Value& line : room->lines) lines.add(line);
    Map info = room->info.copy();
    info.set("buffer", lines);
    tell(*guest.peer, "roomJoined", {{"room", info}});
}

void Chat::depart(Guest& guest, const Map& message) {
    std::string name = nameRoom(guest, message);
    for (auto room : std::vector(guest.rooms))
        if (room->info["full_name"].text() == name) {
            tell(*guest.peer, "roomDeparted", {{"room", name}});
            leave(guest, room);
        }
}

void Chat::speak(Guest& guest, const Map& message) {
    std::string_view body = message["body"].text();
    if (Strings::trim(body).empty() || body.size() > longestLine) return;
    for (auto& room : guest.rooms) {
        if (room->info["full_name"] != message["room"]) continue;
        Map line = extras(message);
        line.set("message", body);
        line.set("from", columns(guest.player, "users")["name"]);
        line.set("user_id", std::to_string(guest.player));
        line.set("time", static_cast<int64_t>(Clock::current().utc()));
        if (Json::write(line).size() > largestLine) return;  // with all that came with it, since it is kept
        room->lines.push_back(line);
        if (room->lines.size() > mostLines) room->lines.pop_front();
        for (Guest* listener : room->guests) tell(*listener->peer, "said", line);
        return;
    }
}

void Chat::passOn(Guest& guest, const Map& message) {
    Map told = extras(message);
    told.remove("to");
    told.remove("seq");
    told.set("from", std::to_string(guest.player));
    int64_t sent = 0;
    std::set<std::string> ids = recipients(message["to"]);
    for (auto& other : _guests)
        if (other->player && ids.contains(std::to_string(other->player))) {
            tell(*other->peer, "p2p", told);
            ++sent;
        }
    if (!message["seq"].none()) tell(*guest.peer, "reply", {{"seq", message["seq"]}, {"sent", sent}});
}

void Chat::leave(Guest& guest, const std::shared_ptr<Room>& room) {
    std::erase(room->guests, &guest);
    std::erase(guest.rooms, room);
}

void Chat::farewell(Guest& guest) {
    while (!guest.rooms.empty()) leave(guest, std::shared_ptr(guest.rooms.back()));
    std::erase_if(_guests, [&](auto& each) { return each.get() == &guest; });
}
