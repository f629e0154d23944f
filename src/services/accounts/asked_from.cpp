#include "services/accounts/asked_from.hpp"

#include "common/game/screens.hpp"
#include "features/toasts/quiet_lobby.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "framework/root/game.hpp"
#include "framework/screens/context.hpp"
#include "framework/screens/modal_screen_transition.hpp"

AskedFrom::AskedFrom() : _screen(Game::Context()) {
    auto dialogs = MonoModal::OpenModals();
    if (!dialogs.empty()) _dialog = dialogs.back();
}

bool AskedFrom::stillThere() const {
    return Game::Context() == _screen.get() && (!_dialog.assigned() || (_dialog && !_dialog->closing()));
}

void AskedFrom::whenFree(const Action& call) const {
    if (stillThere()) return call();
    whenLobbyQuiet([*this, call] {
        if (Game::inLobby() && ModalScreenTransition::isAway()) return call();
        Game::DelayedCallback([*this, call] { whenFree(call); }, 1);
    });
}
