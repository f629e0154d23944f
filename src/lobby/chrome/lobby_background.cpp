#include "lobby/chrome/lobby_background.hpp"

#include "common/templates/templates.hpp"
#include "engine/puppet/animator.hpp"
#include "engine/scene/scene.hpp"
#include "framework/dev/menu/dialog_samples.hpp"

const ClassInfo LobbyBackground::info("LobbyBackground", &Component::info, makes<LobbyBackground>(),
                                      {field("_anim", &LobbyBackground::_anim)},
                                      {method("playLobbyAnim", &LobbyBackground::playLobbyAnim)});
const ClassInfo SharedWinterLobbyBackground::info("SharedWinterLobbyBackground", &LobbyBackground::info,
                                                  makes<SharedWinterLobbyBackground>(), {},
                                                  {method("make", &SharedWinterLobbyBackground::make)});

namespace {
const DialogSample winterSample("the lobby in winter", [] { SharedWinterLobbyBackground::Make(); });
}  // namespace

SharedWinterLobbyBackground* SharedWinterLobbyBackground::Make() {
    auto* winter = Helpers::Create<SharedWinterLobbyBackground>("shared/sharedWinterLobbyBackground");
    if (winter) winter->make();
    return winter;
}

void SharedWinterLobbyBackground::make() {
    for (LobbyBackground* library : Scene::current().findComponents<LobbyBackground>())
        if (library != this) object().setParent(&library->object());
    object().stretch();
}
