#include "features/social/letters/modal_messages_settings.hpp"

#include "base/value/convert.hpp"
#include "common/game/session.hpp"
#include "data/user/user.hpp"
#include "framework/buttons/toggle_state_button.hpp"
#include "framework/dialogs/refusal.hpp"
#include "net/commands/social/messages.hpp"

using LetterRules = ModalMessagesSettings;

const ClassInfo LetterRules::info("ModalMessagesSettings", &MonoModalAnimated::info, makes<LetterRules>(),
                                  {field("_toggles", &LetterRules::_toggles)},
                                  {method("tapMessageSenderRules", &LetterRules::tapMessageSenderRules)});

namespace {
const EnumNames<SenderRules> ruleNames("SenderRules", {{"Default", SenderRules::Default},
                                                       {"All", SenderRules::All},
                                                       {"Relationship", SenderRules::Relationship},
                                                       {"None", SenderRules::None}});
}

void LetterRules::Make(Step<ModalMessagesSettings> initialization, const Text& prefabKey) {
    MonoModal::Make<ModalMessagesSettings>(std::move(initialization), prefabKey);
}

LetterRules& LetterRules::initFolderId(int32_t folderId) {
    _folderId = folderId;
    return *this;
}

void LetterRules::make() {
    MonoModalAnimated::make();
    _toggles->onToggleChanged.add(this, [this](ToggleStateButton&) { tapMessageSenderRules(); });
    showRules();
    // The last that he has chosen stands there while the server still hears of an earlier one.
    ServerRequest::OnAskedChange->add(this, [this] {
        if (!ServerRequest::IsAsked("MessagesSetSenderRules")) showRules();
    });
}

void LetterRules::showRules() {
    TabulonRowPtr folder = (*Game::Me())["message_folders"]->get(_folderId);
    updateCurrentMessageToggles(folder ? folder->getString("sender_rules") : Text("Default"));
}

void LetterRules::updateCurrentMessageToggles(const Text& rules) {
    _initialized = false;
    _toggles->setToggle(rules.empty() || rules == "Default" ? Text("All") : rules);
    _initialized = true;
}

void LetterRules::tapMessageSenderRules() {
    ToggleStateButton* on = _toggles->current();
    const int64_t* rule = on ? ruleNames.find(on->object().name()) : nullptr;
    if (!_initialized || !rule) return;
    ServerBase::MessageSetSenderRules(_folderId, static_cast<int32_t>(*rule), [](const ServerRequest& reply) {
        if (!reply.wasSuccessful()) explainRefusal(reply);
    });
}
