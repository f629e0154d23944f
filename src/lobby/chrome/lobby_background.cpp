#include "lobby/chrome/lobby_background.hpp"

#include "engine/puppet/animator.hpp"

const ClassInfo LobbyBackground::info("LobbyBackground", &Component::info, makes<LobbyBackground>(),
                                      {field("_anim", &LobbyBackground::_anim)},
                                      {method("playLobbyAnim", &LobbyBackground::playLobbyAnim)});
