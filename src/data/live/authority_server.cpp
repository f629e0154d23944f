#include "data/live/authority_server.hpp"

#include "data/live/tabulon.hpp"
#include "data/user/user.hpp"

TabulonAuthorityServer& TabulonAuthorityServer::Singleton() {
    return static_cast<TabulonAuthorityServer&>(Tabulon::GetAuthority(Tabulon::AuthorityType::Server));
}

User* TabulonAuthorityServer::me() {
    return get<User>(userId);
}

void TabulonAuthorityServer::authenticate(const Map&, Authenticated) {}
