#pragma once

#include <string_view>
#include <vector>

#include "server/chat/push.hpp"
#include "server/definitions/definitions.hpp"
#include "server/store/store.hpp"

// Finds the player that belongs to a device or to an account of another service, or makes a new one, and opens a
// session. Accounts that it has not met are linked to that player. Other services are believed: this server has no way
// to ask them.
class SignIn {
public:
    SignIn(Definitions& definitions, Store& store) : _definitions(definitions), _store(store) {}

    // `payload` is the Base64 of the platforms' credentials, and perhaps of the "player" whom accounts have opened
    // there the last time. The reply has no "userId" when there is none that counts.
    Map answer(std::string_view payload);
    const std::vector<Push>& pushes() const { return _pushes; }

private:
    struct Account {
        std::string platform, userId, key;
    };
    static std::vector<Account> readAccounts(const Value& credentials);
    std::optional<int64_t> whoPlays(const std::vector<Account>& accounts, bool connects);
    Map connect(const Account& account, int64_t player, bool connects, bool deleted);
    bool givesWay(int64_t one, int64_t other);
    void sendElsewhere(int64_t player);
    List unseenPayout(int64_t player);
    int64_t makePlayer();
    bool lacksHimself(int64_t player);
    void equip(int64_t player);  // with all that a new one has and he lacks

    Definitions& _definitions;
    Store& _store;
    std::vector<Push> _pushes;
};
