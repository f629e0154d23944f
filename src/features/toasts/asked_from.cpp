#include "features/toasts/asked_from.hpp"

#include "common/game/screens.hpp"
#include "features/toasts/quiet_lobby.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "framework/root/game.hpp"
#include "framework/screens/context.hpp"
#include "framework/screens/modal_screen_transition.hpp"

AskedFrom::AskedFrom() : _screen(Game::Context()) {
    for (auto& dialog : MonoModal::OpenModals())
        if (!dialog->closing()) _dialog = dialog;
}

// Another dialog over his own, such as the question that an earlier account has led to, comes first.
bool AskedFrom::stillThere() const {
    if (Game::Context() != _screen.get() || isChatOpen()) return false;
    auto dialogs = MonoModal::OpenModals();
    return dialogs.empty() ? !_dialog.assigned() : dialogs.back() == _dialog && !_dialog->closing();
}

void AskedFrom::whenFree(const Action& call) const {
    bool nothingToDo = (Game::inLobby() || Game::atWelcome()) && !isLobbyBusy() && !isPlayerBusy();
    if (ModalScreenTransition::isAway() && (stillThere() || nothingToDo)) return call();
    Game::DelayedCallback([*this, call] { whenFree(call); }, 1);
}
