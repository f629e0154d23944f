#include "server/chat/acquaintance.hpp"

#include "base/value/convert.hpp"
#include "base/value/json.hpp"

Value Acquaintance::columns(int64_t player, std::string_view rowSet, std::string_view key) const {
    return _objects.columns({"user", std::to_string(player)}, rowSet, key);
}

bool Acquaintance::apart(int64_t one, int64_t other) const {
    return columns(one, "blocked", std::to_string(other)).ifMap() ||
           columns(other, "blocked", std::to_string(one)).ifMap();
}

bool Acquaintance::close(int64_t one, int64_t other) const {
    if (columns(one, "friends", std::to_string(other))["state"] == Value("Friend")) return true;
    int64_t club = Convert::integer(columns(one, "users", "")["alliance"]).value_or(0);
    return club > 0 && club == Convert::integer(columns(other, "users", "")["alliance"]);
}

bool Acquaintance::hasWritten(int64_t from, int64_t to, int64_t since) const {
    for (const StoredObjects::Row& row : _objects.load({"user", std::to_string(to)})) {
        if (row.rowSet != "messages" || row.data.empty()) continue;
        Value letter = Json::read(row.data);
        if (Convert::integer(letter["sender"]) == from && Convert::integer(letter["send_time"]) >= since) return true;
    }
    return false;
}

bool Acquaintance::mayTell(int64_t from, int64_t to, std::string_view cmd, int64_t now) const {
    constexpr int64_t justNow = 60;
    if (from == to || apart(from, to)) return false;
    if (cmd == "ONLINE" || cmd == "HI" || cmd == "HIB") return close(from, to);
    if (cmd == "FREQ") return columns(to, "friends", std::to_string(from))["state"] == Value("Asked");
    if (cmd == "MSG" || cmd == "GIFT") return close(from, to) || hasWritten(from, to, now - justNow);
    return false;
}
