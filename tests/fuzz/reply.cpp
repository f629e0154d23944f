/*
 * Sets up a player with a fixed server reply, then hears the input twice: as it is, and as JSON
 * values that Babble makes from the same bytes. Each text that can be opened is applied as a reply
 * and, if it is a map, also received as a realtime frame. At the end the player's rows are written
 * as JSON to show that they can still be read.
 */
#include <cstdint>

#include "base/log/log.hpp"
#include "base/value/json.hpp"
#include "data/live/authority_server.hpp"
#include "data/user/user.hpp"
#include "framework/root/game.hpp"
#include "net/realtime/frames.hpp"
#include "net/wire/envelope.hpp"
#include "net/wire/secrets.hpp"

namespace {
// Makes values out of what a server might say, in every wrong order: plain bytes are seldom even JSON.
class Babble {
public:
    Babble(const uint8_t* data, size_t size) : _next(data), _end(data + size) {}

    // Below depth 6 three cases in twelve make lists and three make maps; from there on just the
    // six plain cases are left, so the recursion ends.
    Value value(int depth = 0) {
        switch (byte() % (depth < 6 ? 12 : 6)) {
            case 0:
                return {};
            case 1:
                return byte() % 2 == 0;
            case 2:
                // A shift of at most 55 keeps even 255 << 55 below 2^63.
                return int64_t{byte()} << byte() % 56;
            case 3:
                return byte() / 7.0;
            case 4:
            case 5:
                return word();
            case 6:
            case 7:
            case 8: {
                List list;
                for (int count = byte() % 5; count > 0; --count) list.add(value(depth + 1));
                return list;
            }
            default: {
                Map map;
                for (int count = byte() % 8; count > 0; --count) {
                    // Taken before the value in a statement of its own: both use up bytes, and the
                    // order in which arguments are evaluated is not fixed.
                    Text key = word();
                    map.set(key, value(depth + 1));
                }
                return map;
            }
        }
    }
    bool empty() const { return _next == _end; }

private:
    // Once the input is used up this gives 0, which means an empty value or a count of none, so a
    // value begun near the end still gets finished.
    uint8_t byte() { return empty() ? 0 : *_next++; }
    Text word() {
        constexpr const char* words[] = {
            "0",        "1",          "7",        "",           "a|b",     "ins",        "rowSets",  "time",
            "code",     "batches",    "update",   "delete",     "ObjDef",  "TypeSet",    "meta",     "TypeAppend",
            "data",     "object",     "user",     "object_id",  "row_set", "key",        "users",    "items",
            "type",     "currencies", "personal", "amount",     "name",    "id",         "alliance", "table",
            "settings", "value",      "c",        "roomJoined", "room",    "buffer",     "said",     "full_name",
            "p2p",      "_n",         "_p",       "from",       "system",  "updateType", "sc",       "{\"a\":1}",
            "1e999",    "chat_rooms"};
        return words[byte() % std::size(words)];
    }

    const uint8_t *_next, *_end;
};

void hear(const std::string& text) {
    Secrets::hide(text);
    auto reply = Envelope::open(text, "Fuzz", {});
    if (!reply) return;
    Envelope::apply(*reply, "Fuzz", {});
    if (const Map* frame = reply->ifMap())
        guard("frame", [&] { SocketManager::receiveFrame(Convert::text((*frame)["c"]), *frame); });
}
}  // namespace

// Whatever a server answers or says unasked, the game goes on, and its data can be read.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    World world;
    World::Enter entered(world);
    Log::setQuiet(true);
    // Has to come first: it defines the user object and its row sets, which the player fetched
    // below is built on.
    hear(R"({"ins":[
        {"0":"ObjDef","object":"user","rowSets":{"users":[],"personal":[],"currencies":["type"],"items":["a","b"]}},
        {"0":"TypeSet","table":"currencies","data":{"1":{"name":"coins"}}}]})");
    User* player = TabulonAuthorityServer::Singleton().get<User>("1");
    Game::setMe(player);

    hear(std::string(reinterpret_cast<const char*>(data), size));
    // Each value uses up at least one byte, so the loop ends.
    for (Babble babble(data, size); !babble.empty();) hear(Json::write(babble.value()));
    for (auto& [name, rows] : player->rowSets()) Json::write(rows->nativeData());
    return 0;
}
