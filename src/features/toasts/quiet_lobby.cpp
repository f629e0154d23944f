#include "features/toasts/quiet_lobby.hpp"

#include "common/game/deferred.hpp"
#include "common/game/screens.hpp"
#include "features/social/chat/shared_chat_client.hpp"
#include "features/tutorial/run/tutorial.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "framework/screens/context_queue.hpp"

bool isPlayerBusy() {
    SharedChatClient* chat = SharedChatClient::Singleton();
    return !MonoModal::OpenModals().empty() || (chat && chat->isVisible()) ||
           !Zolvane::Tutorial::Tutorial::Running().empty();
}

bool isLobbyBusy() {
    return Game::inLobby() && (ContextQueue::Running() || isPlayerBusy());
}

void whenLobbyQuiet(Action call) {
    if (!isLobbyBusy()) return call();
    Game::DelayedCallback([call = std::move(call)] { whenLobbyQuiet(call); }, 1);
}
