#include "server/players/sign_in.hpp"

#include "base/codec/bytes.hpp"
#include "base/log/log.hpp"
#include "base/time/clock.hpp"
#include "base/time/random.hpp"
#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "server/players/player_world.hpp"
#include "server/players/prepared_players.hpp"

namespace {
struct Account {
    std::string platform, userId;
};

// The accounts that are connected. The device itself comes last: it follows the player of another service.
std::vector<Account> readAccounts(std::string_view payload) {
    constexpr size_t longest = 2000;
    std::vector<Account> accounts;
    Value credentials = Json::read(Bytes::fromBase64(payload).value_or(""));
    if (!credentials.ifMap()) return accounts;
    for (auto& [platform, entry] : *credentials.ifMap()) {
        std::string userId = Convert::text(entry["userId"]).string();
        if (Convert::integer(entry["isLoggedIn"]) != 1 || userId.empty() || userId.size() > longest) continue;
        accounts.insert(platform == "DeviceID" ? accounts.end() : accounts.begin(), {platform.string(), userId});
    }
    return accounts;
}
}  // namespace

Map SignIn::answer(std::string_view payload) {
    auto now = static_cast<int64_t>(Clock::current().utc());
    std::vector<Account> accounts = readAccounts(payload);
    if (accounts.empty()) return {{"code", 0}, {"time", now}};

    Map reply{{"code", 1}, {"time", now}};
    if (_definitions.setting("maintenance") == Value(1)) reply.set("maintenance", 1);
    _store.database.together([&] {
        std::optional<int64_t> player;
        for (const Account& account : accounts)
            if (!player) player = _store.accounts.find(account.platform, account.userId);
        if (!player) {
            player = makePlayer();
            Log::message("player " + std::to_string(*player) + " is new");
        }
        for (const Account& account : accounts) _store.accounts.link(account.platform, account.userId, *player);

        Map platforms;
        for (const std::string& name : _store.accounts.platforms(*player)) platforms.set(name, Map());
        for (const Account& account : accounts) platforms.set(account.platform, Map{{"state", "connected"}});
        reply.set("userId", std::to_string(*player));
        reply.set("auth", _store.accounts.open(*player, _store.objects.lastChange()));
        reply.set("platforms", platforms);
    });
    return reply;
}

int64_t SignIn::makePlayer() {
    int64_t id = _store.accounts.createPlayer();
    auto now = static_cast<int64_t>(Clock::current().utc());
    Map start = PreparedPlayers::overlay(_definitions.newPlayer(), _definitions.preparedPlayer());

    PlayerWorld world(_definitions, _store.objects, id);
    for (auto& [set, rows] : *start["rows"].ifMap())
        if (TabulonRowSet* rowSet = world.me()[set]) rowSet->setNativeData(*rows.deepCopy().ifMap());
    if (const List* names = start["names"].ifList(); names && !names->empty()) {
        auto any = static_cast<size_t>(Random::current().integer(0, static_cast<int64_t>(names->size())));
        world.me().defaultRow()->set("name", Convert::text((*names)[any]).string() + " " + std::to_string(id));
    }
    world.me().personal()->set("creation_time", now);
    world.save();
    return id;
}
