#include "features/social/chat/chat_invoker.hpp"

#include "common/game/deferred.hpp"
#include "common/game/session.hpp"
#include "common/rules/feature_unlocks.hpp"
#include "data/user/user.hpp"
#include "features/social/chat/shared_chat_client.hpp"
#include "net/commands/progress/tutorials.hpp"

const ClassInfo ChatInvoker::info("ChatInvoker", &Component::info, makes<ChatInvoker>(),
                                  {field("_template", &ChatInvoker::_template)}, {},
                                  {function("beginTutorial", ChatInvoker::beginTutorial),
                                   function("endTutorial", ChatInvoker::endTutorial),
                                   function("seenChat", ChatInvoker::seenChat)});
const ClassInfo SharedChatButton::info("SharedChatButton", &Component::info, makes<SharedChatButton>(),
                                       {field("_dot", &SharedChatButton::_dot),
                                        field("_featureUnlockId", &SharedChatButton::_featureUnlockId)},
                                       {method("tapChat", &SharedChatButton::tapChat)});

namespace {
struct BuiltPanel {
    Text from;
    int32_t player = 0;  // what he has heard and written stays his
    Ref<SharedChatClient> panel;
};
PerWorld<BuiltPanel> built;
}  // namespace

void ChatInvoker::onStarted() {
    bool his = built->player == Game::playersSoFar();
    if (built->panel && his && built->from == _template) return built->panel->object().setActive(true);
    if (built->panel) built->panel->object().destroy();
    built->from = _template;
    built->player = Game::playersSoFar();
    built->panel = SharedChatClient::Make(_template);
}

void ChatInvoker::beginTutorial() {
    if (built->panel) built->panel->setToTopLayer();
}
void ChatInvoker::endTutorial() {
    if (built->panel) built->panel->resetToDoNotDestroyLayer();
}
void ChatInvoker::seenChat() {
    ServerBase::TutorialSeen2("seen_chat", "");
}

void SharedChatButton::onStarted() {
    if (_featureUnlockId && Game::Me()->defaultRow()) {
        Game::Me()->defaultRow()->onUpdate.add(this, [this](TabulonRow*) { showIfOpen(); });
        showIfOpen();
    }
    if (!_dot) return;
    _dot->setActive(false);
    // A button that its feature still hides gets its dot as well, since it may open on this very screen.
    Game::WaitOneFrame(whileAlive(this, [this] {
        auto* chat = SharedChatClient::Singleton();
        if (chat && _dot) chat->SetChatNotifInProgress(*_dot);
    }));
}

void SharedChatButton::showIfOpen() {
    object().setActive(Helpers::IsFeatureUnlocked(_featureUnlockId));
}

void SharedChatButton::tapChat() {
    if (auto* chat = SharedChatClient::Singleton()) chat->tapChatOpen();
}
