#include "common/game/screens.hpp"

#include "common/game/session.hpp"
#include "common/settings/constants.hpp"

bool Game::atWelcome() {
    return CurrentContext() == "contextWelcome";
}
bool Game::inRound() {
    return CurrentContext() == Constants::General::GameContext;
}
bool Game::inLobby() {
    return onShelf() || CurrentContext() == "contextLobby";
}
bool Game::onShelf() {
    return CurrentContext() == Constants::General::LobbyContext;
}
