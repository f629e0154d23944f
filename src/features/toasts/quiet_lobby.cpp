#include "features/toasts/quiet_lobby.hpp"

#include "common/game/deferred.hpp"
#include "common/game/screens.hpp"
#include "features/social/chat/shared_chat_client.hpp"
#include "features/tutorial/run/tutorial.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "framework/screens/context.hpp"
#include "framework/screens/context_queue.hpp"
#include "framework/screens/waiting_veil.hpp"
#include "lobby/postgame/queue/post_game_queue.hpp"

bool isPlayerBusy() {
    SharedChatClient* chat = SharedChatClient::Singleton();
    return !MonoModal::OpenModals().empty() || (chat && chat->isVisible()) ||
           !Zolvane::Tutorial::Tutorial::Running().empty();
}

// Results lead from tap to tap, up to the offer of the next round. On that alone a toast finds its place.
static bool isBusyAfterRound() {
    auto* starter = Context::Get<PostGameStarter>();
    PostGameQueue* results = starter ? starter->queue() : nullptr;
    return results && (!results->ended() || MonoModal::OpenModals().size() > 1);
}

bool isLobbyBusy() {
    return Game::inLobby() ? ContextQueue::Running() || WaitingVeil::isUp() || isPlayerBusy() : isBusyAfterRound();
}

void whenLobbyQuiet(Action call) {
    if (!isLobbyBusy()) return call();
    Game::DelayedCallback([call = std::move(call)] { whenLobbyQuiet(call); }, 1);
}
