#include "data/live/tabulon.hpp"

#include "base/life/world.hpp"
#include "data/device/authority_device.hpp"
#include "data/live/authority_server.hpp"
#include "engine/run/app_events.hpp"

namespace {
struct Authorities {
    Tabulon::AuthorityType current = Tabulon::AuthorityType::Server;
    std::unique_ptr<TabulonAuthority> byType[2];
    ScopedConnection onPause, onQuit;

    Authorities() {
        onPause = AppEvents::current().onPause.add([](bool) { Tabulon::OnApplicationPause(); });
        onQuit = AppEvents::current().onQuit.add([] { Tabulon::OnApplicationQuit(); });
    }
};
const PerWorld<Authorities> authorities;
}  // namespace

Tabulon::AuthorityType Tabulon::Authority() {
    return authorities->current;
}
void Tabulon::setAuthority(AuthorityType type) {
    authorities->current = type;
}

TabulonAuthority& Tabulon::GetAuthority(AuthorityType type) {
    std::unique_ptr<TabulonAuthority>& authority = authorities->byType[static_cast<int>(type)];
    if (!authority) {
        if (type == AuthorityType::Server)
            authority = std::make_unique<TabulonAuthorityServer>();
        else
            authority = std::make_unique<TabulonAuthorityDevice>();
    }
    return *authority;
}
bool Tabulon::UsesAuthority(AuthorityType type) {
    return authorities->byType[static_cast<int>(type)] != nullptr;
}

void Tabulon::OnApplicationPause() {
    for (auto& authority : authorities->byType)
        if (authority) authority->OnApplicationPause();
}
void Tabulon::OnApplicationQuit() {
    for (auto& authority : authorities->byType)
        if (authority) authority->OnApplicationQuit();
}
