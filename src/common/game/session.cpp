#include "common/game/session.hpp"

namespace {
struct Session {
    Ref<User> me, deviceMe;
    int32_t players = 0;
    Text screen;
    bool sessionExpired = false, maintenanceMode = false;
};
PerWorld<Session> session;
}  // namespace

Text Game::CurrentContext() {
    return session->screen;
}
void Game::setCurrentContext(const Text& name) {
    session->screen = name;
}

Found<User> Game::Me() {
    return session->me.get();
}
void Game::setMe(Ref<User> player) {
    if (session->me != player) ++session->players;
    session->me = std::move(player);
}
int32_t Game::playersSoFar() {
    return session->players;
}
User* Game::DeviceMe() {
    return session->deviceMe.get();
}
void Game::setDeviceMe(Ref<User> player) {
    session->deviceMe = std::move(player);
}
User* Game::PreferredMe() {
    User* device = DeviceMe();
    return device ? device : Me().get();
}

bool Game::sessionExpired() {
    return session->sessionExpired;
}
void Game::expireSession(Action goOn) {
    session->sessionExpired = true;
    (*onSessionExpired)(std::move(goOn));
}
bool Game::maintenanceMode() {
    return session->maintenanceMode;
}
void Game::enterMaintenance() {
    session->maintenanceMode = true;
    (*onMaintenanceMode)();
}
void Game::leaveMaintenance() {
    if (std::exchange(session->maintenanceMode, false)) (*onMaintenanceLeft)();
}
