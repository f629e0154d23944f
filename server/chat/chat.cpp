#include "server/chat/chat.hpp"

#include <set>

#include "base/text/strings.hpp"
#include "base/time/clock.hpp"
#include "base/value/contents.hpp"
#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "common/rules/typed_words.hpp"
#include "server/chat/game_lines.hpp"
#include "server/chat/rude_words.hpp"

namespace {
constexpr size_t mostLines = 25, mostRooms = 20, mostOpenRooms = 200, mostRecipients = 500;

int64_t now() {
    return static_cast<int64_t>(Clock::current().utc());
}

// A line as one reads it who speaks that language; what players type has only one.
Map inLanguage(const Map& line, const Text& language) {
    const Map* texts = line["message"].ifMap();
    if (!texts) return line;
    Map read = line.copy();
    read.set("message", texts->has(language) ? (*texts)[language] : (*texts)["en"]);
    return read;
}

// Each once, however often it is named.
std::set<int64_t> recipients(const Value& to) {
    Value ids = to.ifText() ? Json::read(to.text()) : to;
    if (!ids.ifList()) return {Convert::integer(to).value_or(0)};
    std::set<int64_t> players;
    for (const Value& id : *ids.ifList())
        if (players.size() < mostRecipients) players.insert(Convert::integer(id).value_or(0));
    return players;
}

std::string channelOf(const Map& message) {
    constexpr size_t longest = 60;
    return std::string(TypedWords::start(Convert::text(message["channel"]).view(), longest));
}

Map tablesChanged() {
    return {{"sc", "updateType"}, {"cmd", "tournamentSync"}};
}

int64_t speakerOf(const Value& line) {
    return Convert::integer(line["user_id"]).value_or(0);
}
}  // namespace

bool Chat::Pace::allows(double moment) {
    left = std::min(most, left + std::max(0.0, moment - at) * perSecond);  // the clock may be put back
    at = moment;
    if (left < 1) return false;
    left -= 1;
    return true;
}

void Chat::welcome(const std::shared_ptr<Peer>& peer) {
    Guest* guest = _guests.emplace_back(std::make_unique<Guest>(Guest{peer})).get();
    peer->onMessage = [this, guest](std::string_view text) { hear(*guest, text); };
    peer->onClose = [this, guest] { farewell(*guest); };
}

void Chat::tell(const Guest& guest, const Text& kind, const Map& message) const {
    Map frame{{"c", kind}};
    for (auto& [key, value] : message)
        if (key != "c") frame.set(key, value);
    guest.peer->send(Json::write(frame));
}

void Chat::announceTables() {
    announce(tablesChanged());
}

void Chat::announce(const Map& message) {
    for (auto& guest : _guests) tell(*guest, "system", message);
}

void Chat::deliver(const Push& push) {
    for (auto& guest : _guests)
        if (guest->player && guest->player == push.player) tell(*guest, push.kind, push.message);
}

void Chat::catchUp(int64_t player) {
    sayWhatIsDue();
    for (auto& guest : _guests)
        if (guest->player && guest->player == player)
            for (auto& room : guest->rooms) catchUp(*room);
}

void Chat::forget(int64_t player) {
    for (auto& guest : _guests) {
        if (guest->player != player) continue;
        while (!guest->rooms.empty()) leave(*guest, std::shared_ptr(guest->rooms.back()));
        guest->player = 0;
    }
    auto isHis = [player](const Value& line) { return speakerOf(line) == player; };
    for (auto& room : _rooms) std::erase_if(room->lines, isHis);
    std::string saidByHim = R"("user_id":")" + std::to_string(player) + '"';
    for (const std::string& room : _store.objects.ownersWith("chat_room", "_lines", saidByHim)) {
        List others;
        const Value kept = _store.objects.columns({"chat_room", room}, "_lines");
        for (const Value& line : *kept["lines"].ifList())
            if (!isHis(line)) others.add(line);
        _store.objects.save({"chat_room", room}, {"_lines", "", Json::write(Map{{"lines", others}})});
    }
    announce({{"cmd", "playerGone"}, {"player", std::to_string(player)}});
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
    return _store.objects.columns({"user", std::to_string(player)}, rowSet);
}

void Chat::identify(Guest& guest, const Map& message) {
    int64_t player = Convert::integer(message["userId"]).value_or(0);
    const Value personal = columns(player, "personal");
    Text key = Convert::text(personal["chat_key"]);
    if (key.empty() || key != Convert::text(message["key"])) {
        // Also a player whom this server no longer knows: the game has to begin anew.
        tell(guest, "system", {{"cmd", "sessionExpired"}});
        return;
    }
    guest.player = player;
    guest.language = Convert::text(columns(player, "users")["lang"]);
    for (auto& [id, room] : _definitions.rows("chat_rooms")) join(guest, *room.ifMap());
    // While nobody could tell him: the tables have, and his rows perhaps.
    if (personal["tables"] != Value(_definitions.digest())) tell(guest, "system", tablesChanged());
    tell(guest, "system", {{"cmd", "rowsChanged"}});
}

std::string Chat::nameRoom(const Guest& guest, const Map& message) const {
    const Map* type = _definitions.rows("chat_rooms")[Convert::text(message["id"])].ifMap();
    if (!type) return {};
    Value me = columns(guest.player, "users");
    std::string name = channelOf(message);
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
        if (room->name() == name) return;

    std::shared_ptr<Room> room = open(name, message);
    catchUp(*room);
    room->guests.push_back(&guest);
    guest.rooms.push_back(room);

    List lines;
    for (const Value& line : room->lines)
        if (!_acquaintance.apart(guest.player, speakerOf(line))) lines.add(inLanguage(*line.ifMap(), guest.language));
    Map info = room->info.copy();
    info.set("buffer", lines);
    tell(guest, "roomJoined", {{"room", info}});
}

// What players have said there and were answered is stored, what else the regulars say follows from the clock.
std::shared_ptr<Chat::Room> Chat::open(const std::string& name, const Map& message) {
    constexpr int64_t aWhile = 60 * 60;  // after it the regulars may say again what still stands in an empty room
    std::erase_if(_rooms, [](auto& room) { return room->guests.empty() && room->heardUntil + aWhile < now(); });
    for (auto& room : _rooms)
        if (room->name() == name) return room;
    if (_rooms.size() >= mostOpenRooms) std::erase_if(_rooms, [](auto& room) { return room->guests.empty(); });

    auto room = std::make_shared<Room>();
    const Value& type = _definitions.rows("chat_rooms")[Convert::text(message["id"])];
    for (const char* column : {"id", "max_size", "lingual", "auto_close"}) room->info.set(column, type[column]);
    room->info.set("channel", channelOf(message));
    room->info.set("full_name", name);
    if (Convert::integer(type["club_only"]) == 1)
        room->club = Convert::parseInteger(name.substr(name.rfind('_') + 1)).value_or(0);
    room->regulars = message["channel"] == type["channel"];

    List lines = listIn(_store.objects.columns({"chat_room", name}, "_lines")["lines"]);
    for (const Value& line : lines) room->answers = std::max(room->answers, line["answer"].integer());
    if (room->regulars)
        for (Map& line : _smallTalk.said(room->club, 0, now())) lines.add(std::move(line));
    room->lines.assign(lines.begin(), lines.end());
    // Whatever a clock that ran ahead has stamped is no newer than what is said now.
    std::ranges::stable_sort(room->lines, {},
                             [](const Value& line) { return std::min(line["time"].integer(), now()); });
    while (room->lines.size() > mostLines) room->lines.pop_front();
    room->heardUntil = now();
    _rooms.push_back(room);
    return room;
}

void Chat::depart(Guest& guest, const Map& message) {
    std::string name = nameRoom(guest, message);
    for (auto room : std::vector(guest.rooms))
        if (room->name() == name) {
            tell(guest, "roomDeparted", {{"room", name}});
            leave(guest, room);
        }
}

// Saying something

void Chat::speak(Guest& guest, const Map& message) {
    auto room = std::ranges::find(guest.rooms, message["room"], [](auto& each) { return each->info["full_name"]; });
    if (room == guest.rooms.end() || !belongs(guest, **room)) return;
    catchUp(**room);
    std::optional<Map> line = write(guest, **room, message);
    if (!line) return;
    if (!guest.speaking.allows(Clock::current().utc())) return hint(guest, **room, "chat_too_fast");
    if (isRude(_definitions, (*line)["message"].text())) return hint(guest, **room, "filtered_name_warning");
    say(**room, *line);
    keep(**room);
    if ((*room)->regulars && !(*room)->answer) {
        (*room)->answer = _smallTalk.answer((*room)->club, message["body"].text(), now(), (*room)->answers);
        if ((*room)->answer) (*room)->answer->set("answer", ++(*room)->answers);
    }
}

void Chat::sayWhatIsDue() {
    for (auto& room : _rooms)
        if (room->answer && (*room->answer)["time"].integer() <= now()) {
            say(*room, *std::exchange(room->answer, {}));
            keep(*room);
        }
}

// The line as all will see it; none when it may not be said.
std::optional<Map> Chat::write(const Guest& guest, const Room& room, const Map& message) const {
    constexpr int64_t usual = 1, clubInvite = 2;
    std::string_view body = message["body"].text();
    auto longest = static_cast<size_t>(Convert::integer(_definitions.setting("chat_line_max")).value_or(200));
    if (TypedWords::blank(body) || !TypedWords::fit(body, longest) || isMuted(guest, room)) return {};

    Value me = columns(guest.player, "users");
    bool staff = Convert::integer(me["chat_zolvane_icon"]) == 1;
    bool ofGoodClub = Convert::integer(me["club_badge_until"]).value_or(0) > now();
    Map line{{"room", room.name()}, {"message", body},
             {"from", me["name"]},  {"user_id", std::to_string(guest.player)},
             {"time", now()},       {"flags", (staff ? 1 : 0) + (ofGoodClub ? 2 : 0)},
             {"send_type", "User"}, {"message_id", usual}};
    // Clubs write down what happens in them, in the game's own words. With all others each speaks for himself.
    if (room.club && message["send_type"] == Value("System"))
        if (Value all = inAllLanguages(body, me["name"].text(), Convert::text(me["lang"]), _definitions); all.ifMap()) {
            line.set("message", all);
            line.set("send_type", "System");
        }
    if (Convert::integer(message["message_id"]) != clubInvite) return line;

    StoredObjects::Name club{"alliance", Convert::text(me["alliance"]).string()};
    Value about = _store.objects.columns(club, "alliances");
    // Once each time that the club asks everybody, however late the line comes.
    int64_t asked = Convert::integer(about["last_global_invite"]).value_or(0);
    int64_t holds = Convert::integer(_definitions.setting("global_invite_rollover")).value_or(0);
    bool said = std::ranges::any_of(room.lines, [&](const Value& other) {
        return other["meta_data"] == me["alliance"] && other["time"].integer() >= asked;
    });
    if (room.club || said || now() >= asked + holds) return {};
    line.set("message_id", clubInvite);
    line.set("meta_data", me["alliance"]);
    line.set("club_name", about["name"]);
    return line;
}

// A game that has not noticed that its player has left the club is still there.
bool Chat::belongs(const Guest& guest, const Room& room) const {
    return !room.club || Convert::integer(columns(guest.player, "users")["alliance"]) == room.club;
}

bool Chat::isMuted(const Guest& guest, const Room& room) const {
    constexpr int64_t forGood = -1;
    int64_t until =
        Convert::integer(columns(guest.player, "personal")[room.club ? "club_mute" : "global_mute"]).value_or(0);
    return until == forGood || until > now();
}

void Chat::say(Room& room, const Map& said) {
    Map line = said.copy();
    line.set("room", room.name());
    room.lines.push_back(line);
    if (room.lines.size() > mostLines) room.lines.pop_front();
    for (Guest* listener : room.guests)
        if (belongs(*listener, room) && !_acquaintance.apart(listener->player, speakerOf(line)))
            tell(*listener, "said", inLanguage(line, listener->language));
}

void Chat::catchUp(Room& room) {
    int64_t from = std::exchange(room.heardUntil, now());
    if (!room.regulars || from >= room.heardUntil) return;
    for (const Map& line : _smallTalk.said(room.club, from, room.heardUntil)) say(room, line);
}

void Chat::keep(const Room& room) {
    List lines;
    for (const Value& line : room.lines)
        if (!Regular::find(speakerOf(line)) || !line["answer"].none()) lines.add(line);
    _store.objects.save({"chat_room", room.name().string()}, {"_lines", "", Json::write(Map{{"lines", lines}})});
}

void Chat::hint(Guest& guest, const Room& room, std::string_view textKey) const {
    for (auto& [id, text] : _definitions.rows("localizations_2"))
        if (text["key"] == Value(textKey))
            return tell(guest, "said",
                        inLanguage({{"room", room.name()},
                                    {"message", text},
                                    {"user_id", "0"},
                                    {"time", now()},
                                    {"send_type", "System"},
                                    {"message_id", 1}},
                                   guest.language));
}

// From player to player

void Chat::passOn(Guest& guest, const Map& message) {
    std::string_view cmd = message["cmd"].text();
    int64_t sent = 0;
    std::vector<Regular> regulars;
    Value me = columns(guest.player, "users");
    Map told = message.copy();
    for (const char* ofTheWay : {"c", "to", "seq", "from_domain", "_n", "_p"}) told.remove(ofTheWay);
    told.set("from", std::to_string(guest.player));
    if (message.has("_n")) {
        told.set("_n", me["name"]);
        told.set("_p", me["image"].none() ? Value("") : me["image"]);
    }
    if (guest.telling.allows(Clock::current().utc()))
        for (int64_t id : recipients(message["to"])) {
            if (!_acquaintance.mayTell(guest.player, id, cmd, now())) continue;
            if (auto regular = Regular::find(id)) regulars.push_back(*regular);
            for (auto& other : _guests)
                if (other->player == id) {
                    tell(*other, "p2p", told);
                    ++sent;
                }
        }
    if (!message["seq"].none()) tell(guest, "reply", {{"seq", message["seq"]}, {"sent", sent}});
    if (cmd == "ONLINE") welcome(guest, regulars);
    if (cmd == "HI") waveBack(guest, regulars, "HIB");
}

// Who only goes over to another of his devices, or comes back from a moment away, has been welcomed. At the same hour
// he meets the same regulars, and each of them says hello on one day in three.
void Chat::welcome(Guest& guest, std::vector<Regular> friends) {
    constexpr int64_t aWhile = 3 * 60 * 60, aDay = 24 * 60 * 60;
    std::erase_if(friends, [](const Regular& regular) { return 3 * regular.chance(now() / aDay, "hello") > 1; });
    auto last = _welcomed.find(guest.player);
    if (last != _welcomed.end() && now() < last->second + aWhile) return;
    if (waveBack(guest, friends, "HI")) _welcomed[guest.player] = now();
}

// One of the regulars who are in: a whole shelf of them would be too much.
bool Chat::waveBack(Guest& guest, const std::vector<Regular>& greeted, const char* cmd) {
    auto present = std::ranges::find_if(greeted, [](const Regular& regular) { return regular.present(now()); });
    if (present == greeted.end()) return false;
    tell(guest, "p2p", present->notice(cmd));
    return true;
}

// Going

void Chat::leave(Guest& guest, const std::shared_ptr<Room>& room) {
    std::erase(room->guests, &guest);
    std::erase(guest.rooms, room);
}

void Chat::farewell(Guest& guest) {
    while (!guest.rooms.empty()) leave(guest, std::shared_ptr(guest.rooms.back()));
    std::erase_if(_guests, [&](auto& each) { return each.get() == &guest; });
}
