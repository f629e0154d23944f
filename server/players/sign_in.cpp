#include "server/players/sign_in.hpp"

#include <set>

#include "base/codec/bytes.hpp"
#include "base/log/log.hpp"
#include "base/registry/enum_info.hpp"
#include "base/time/clock.hpp"
#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "common/rules/newcomer.hpp"
#include "net/wire/paid_out.hpp"
#include "server/players/given_name.hpp"
#include "server/players/player_world.hpp"
#include "server/players/prepared_players.hpp"
#include "server/store/secret.hpp"
#include "services/accounts/publishing_session.hpp"
#include "services/practice/practice_network.hpp"

// The accounts that are logged in, in the game's order: the one that counts most first, the device itself last.
std::vector<SignIn::Account> SignIn::readAccounts(const Value& credentials) {
    constexpr size_t longest = 2000;
    std::vector<Account> accounts;
    if (!credentials.ifMap()) return accounts;
    for (auto& [platform, entry] : *credentials.ifMap()) {
        std::string userId = Convert::text(entry["userId"]).string();
        if (Convert::integer(entry["isLoggedIn"]) != 1 || userId.empty() || userId.size() > longest) continue;
        if (EnumInfo::of<AuthenticationPlatform>()->find(platform))
            accounts.push_back({platform.string(), userId, Convert::text(entry["authKey"]).string()});
    }
    return accounts;
}

// An account that was first used on a new device has a newcomer there. He gives way to who has played already.
bool SignIn::givesWay(int64_t one, int64_t other) {
    auto isNewcomer = [this](int64_t player) {
        return Helpers::IsNewcomer(PlayerWorld(_definitions, _store.objects, player).me());
    };
    return one != other && isNewcomer(one) && !isNewcomer(other);
}

std::optional<int64_t> SignIn::whoPlays(const std::vector<Account>& accounts, bool connects) {
    std::optional<int64_t> player;
    for (const Account& account : accounts) {
        std::optional<int64_t> owner = _store.accounts.find(account.platform, account.userId);
        if (owner && (!player || (connects && givesWay(*player, *owner)))) player = owner;
    }
    return player;
}

// An account that has another player keeps him: it may be the only way to him. One whose player was deleted, perhaps on
// another device, opens nobody else's game until it is connected anew.
Map SignIn::connect(const Account& account, int64_t player, bool connects, bool deleted) {
    Accounts& known = _store.accounts;
    bool isDevice = account.platform == nameOf(AuthenticationPlatform::DeviceID);
    std::optional<int64_t> owner = known.find(account.platform, account.userId);
    if (owner && connects && !isDevice && givesWay(*owner, player)) {
        sendElsewhere(*owner);
        owner.reset();
    }
    if (owner && *owner != player) return {{"state", "cross_connected"}, {"foreignId", std::to_string(*owner)}};
    if (!owner && deleted && !isDevice) return {{"state", "deleted"}};
    if (!owner) known.link(account.platform, account.userId, player);
    // Who had a practice account before there were cards has one since then, which opens the same game.
    if (PracticeNetwork::isReader(account.key) && !known.find(account.platform, account.key))
        known.link(account.platform, account.key, player);
    return {{"state", "connected"}};
}

// As if he had gone on on another device: where he is played just now, nothing is begun that nobody would find again.
void SignIn::sendElsewhere(int64_t player) {
    PlayerWorld world(_definitions, _store.objects, player);
    world.me().personal()->set("chat_key", makeSecret());
    world.save();
    Accounts& known = _store.accounts;
    known.visit(player, known.session(known.open(player, _store.objects.lastChange()))->id);
    _pushes.push_back({player, "system", {{"cmd", "sessionExpired"}}});
}

Map SignIn::answer(std::string_view payload) {
    auto now = static_cast<int64_t>(Clock::current().utc());
    Value credentials = Json::read(Bytes::fromBase64(payload).value_or(""));
    std::vector<Account> accounts = readAccounts(credentials);
    if (accounts.empty()) return {{"code", 0}, {"time", now}};

    Map reply{{"code", 1}, {"time", now}};
    if (_definitions.setting("maintenance") == Value(1)) reply.set("maintenance", 1);
    _store.database.together([&] {
        // Who the accounts have opened here the last time stays who he is.
        int64_t before = Convert::integer(credentials["player"]).value_or(0);
        bool connects = before == 0;
        std::optional<int64_t> player = whoPlays(accounts, connects);
        if (!player) {
            player = makePlayer();
            Log::message("player " + std::to_string(*player) + " is new");
        } else if (lacksHimself(*player)) {
            Log::warning("player " + std::to_string(*player) + " has lost rows, and gets those of a new one");
            equip(*player);
        }

        reply.set("unseen", unseenPayout(*player));

        Map platforms;
        for (const std::string& name : _store.accounts.platforms(*player))
            platforms.set(name, Map{{"state", "connected"}});
        bool deleted = before != 0 && !_store.accounts.exists(before);
        for (const Account& account : accounts)
            platforms.set(account.platform, connect(account, *player, connects, deleted));
        reply.set("userId", std::to_string(*player));
        reply.set("auth", _store.accounts.open(*player, _store.objects.lastChange()));
        reply.set("platforms", platforms);
    });
    return reply;
}

// Of the last replies, back to one that has paid nothing: a game that is still there asks for something else soon
// after.
List SignIn::unseenPayout(int64_t player) {
    List unseen;
    for (int64_t before = 0; auto reply = _store.accounts.lastReply(player, before); ++before) {
        List paid = paidOut(Json::read(*reply));
        if (paid.empty()) break;
        for (const Value& token : paid) unseen.add(token);
    }
    return unseen;
}

int64_t SignIn::makePlayer() {
    int64_t id = _store.accounts.createPlayer();
    equip(id);
    return id;
}

// A damaged store can cost him the rows without which nobody can play.
bool SignIn::lacksHimself(int64_t player) {
    auto lacks = [&](const char* rowSet) {
        return _store.objects.row({"user", std::to_string(player)}, rowSet, "").empty();
    };
    return lacks("users") || lacks("personal");
}

void SignIn::equip(int64_t player) {
    auto now = static_cast<int64_t>(Clock::current().utc());
    Map start = PreparedPlayers::overlay(_definitions.newPlayer(), _definitions.preparedPlayer());

    std::set<std::string> has;
    for (const StoredObjects::Row& row : _store.objects.load({"user", std::to_string(player)})) has.insert(row.rowSet);
    PlayerWorld world(_definitions, _store.objects, player);
    for (auto& [set, rows] : *start["rows"].ifMap())
        if (TabulonRowSet* rowSet = has.contains(set.string()) ? nullptr : world.me()[set])
            rowSet->setNativeData(*rows.deepCopy().ifMap());
    if (!has.contains("users")) world.me().defaultRow()->set("name", GivenName::any(_definitions, player));
    if (!has.contains("personal")) world.me().personal()->set("creation_time", now);
    if (world.me().getInt("first_session") == 0) world.me().defaultRow()->set("first_session", now);
    world.save();
}
