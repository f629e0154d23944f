/*
 * Chooses a lobby's dialogs by the name of the object it sits on and asks for them at the start.
 * Each one that arrives is marked as a part of the screen and remembered, and goes when the screen
 * goes. One frame after asking, onPrefabCreated is raised.
 */
#include "framework/builders/lobby_invoker.hpp"

#include "common/templates/templates.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "framework/root/game.hpp"

const ClassInfo LobbyInvoker::info("LobbyInvoker", &Component::info, makes<LobbyInvoker>(),
                                   {field("_lobbyUI", &LobbyInvoker::_lobbyUI),
                                    field("_lobbyBackground", &LobbyInvoker::_lobbyBackground)});

void LobbyInvoker::onStarted() {
    createLobby();
    Game::WaitOneFrame(whileAlive(this, [this] { onPrefabCreated(); }));
}

void LobbyInvoker::createLobby() {
    const Text& screen = object().name();
    if (screen == "contextProgressionLobby") openPart("modal_lobby_progression_base");
    if (screen != "contextWelcome") return;
    if (Helpers::GetPrefabRow("seasonal_welcome_background")) openPart("seasonal_welcome_background");
    if (!_welcome) openPart("prefab_welcome_progression");  // the season's may still be on its way
}

void LobbyInvoker::openPart(const Text& prefabKey) {
    // A Ref is captured instead of using whileAlive, because the callback has to run even without
    // the invoker: a part that comes too late must still be destroyed.
    MonoModal::Make(
        [invoker = Ref(this)](MonoModal& part) {
            part.setPartOfScreen();
            if (!invoker) return part.object().destroy();  // the screen has gone meanwhile
            invoker->_welcome = &part.object();
        },
        prefabKey);
}

void LobbyInvoker::onDestroyed() {
    // The loop goes over references to the members themselves; what was never set or has already
    // gone is skipped.
    for (Ref<Object>& part : {std::ref(_welcome), std::ref(_lobbyUI), std::ref(_lobbyBackground)})
        if (part) part->destroy();
}
