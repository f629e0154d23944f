#include "features/toasts/quiet_lobby.hpp"

#include <algorithm>

#include "common/game/deferred.hpp"
#include "common/game/screens.hpp"
#include "features/social/chat/shared_chat_client.hpp"
#include "features/tutorial/run/tutorial.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "framework/screens/context.hpp"
#include "framework/screens/context_queue.hpp"
#include "framework/screens/waiting_veil.hpp"
#include "lobby/postgame/queue/post_game_queue.hpp"

bool isChatOpen() {
    SharedChatClient* chat = SharedChatClient::Singleton();
    return chat && chat->isVisible();
}

bool hasSomethingOpen(const std::vector<Ref<MonoModal>>& but) {
    auto stays = [&](auto& dialog) { return !dialog->closing() && std::ranges::count(but, dialog) == 0; };
    return isChatOpen() || std::ranges::any_of(MonoModal::OpenModals(), stays);
}

void whenNothingOpen(const Action& call, const std::vector<Ref<MonoModal>>& but) {
    if (!hasSomethingOpen(but)) return call();
    auto waiting = std::make_shared<std::vector<Connection>>();
    Action again = [=] {
        for (Connection& each : *waiting) each.disconnect();
        Game::WaitOneFrame([=] { whenNothingOpen(call, but); });  // one dialog often opens the next as it closes
    };
    waiting->push_back(MonoModal::OnModalClose->add([again](MonoModal&) { again(); }));
    if (isChatOpen()) waiting->push_back(SharedChatClient::Singleton()->onHidden.add(again));
}

bool isPlayerBusy() {
    return !MonoModal::OpenModals().empty() || isChatOpen() || !Zolvane::Tutorial::Tutorial::Running().empty();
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
