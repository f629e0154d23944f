#include "data/live/authority_server.hpp"

#include "base/codec/bytes.hpp"
#include "base/log/log.hpp"
#include "base/value/json.hpp"
#include "common/game/maintenance.hpp"
#include "common/game/session.hpp"
#include "data/live/server_link.hpp"
#include "data/live/tabulon.hpp"
#include "data/user/user.hpp"
#include "net/pipeline/posting.hpp"

TabulonAuthorityServer& TabulonAuthorityServer::Singleton() {
    return static_cast<TabulonAuthorityServer&>(Tabulon::GetAuthority(Tabulon::AuthorityType::Server));
}

void TabulonAuthorityServer::becomePlayer(const Credential& credential) {
    _userId = credential.userId;
    auth = credential.auth;
    Game::setMe(me());
}

User* TabulonAuthorityServer::me() {
    return _userId.empty() ? nullptr : get<User>(_userId);
}

void TabulonAuthorityServer::authenticate(const Map& credentials, Authenticated callback) {
    ServerLink* link = ServerLink::current();
    if (!link) return Log::error("There is no server to sign in to");
    link->signIn(Bytes::toBase64(Json::write(credentials)), [=, this](const Value& reply) {
        Action again = [=, this] { authenticate(credentials, callback); };
        if (Convert::integer(reply["maintenance"]) == 1) return Game::waitOutMaintenance(again);
        if (Convert::text(reply["userId"]).empty() || Convert::text(reply["auth"]).empty()) {
            Log::error("The server's answer to the sign-in names no player");
            return Posting::leaveToPlayer(again);
        }
        if (callback) callback(*reply.ifMap());
    });
}
