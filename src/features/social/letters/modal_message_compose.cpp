#include "features/social/letters/modal_message_compose.hpp"

#include "base/text/elements.hpp"
#include "base/text/strings.hpp"
#include "common/game/session.hpp"
#include "common/settings/settings.hpp"
#include "data/live/authority_server.hpp"
#include "data/user/user.hpp"
#include "engine/text/rich_text.hpp"
#include "engine/ui/button.hpp"
#include "engine/ui/input_field.hpp"
#include "features/social/avatar/shared_avatar.hpp"
#include "features/social/letters/chicklet_message.hpp"
#include "features/social/peer/p2p_listener.hpp"
#include "features/social/profile/modal_profile_v2.hpp"
#include "framework/buttons/rest_while_asked.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/dialogs/refusal.hpp"
#include "framework/standard_dialogs/draft.hpp"
#include "framework/standard_dialogs/modal_text_input.hpp"
#include "net/commands/social/messages.hpp"

using Compose = ModalMessageCompose;

const ClassInfo Compose::info("ModalMessageCompose", &MonoModalAnimated::info, makes<Compose>(),
                              {field("_replyPrefix", &Compose::_replyPrefix), field("_replyArea", &Compose::_replyArea),
                               field("_sendButton", &Compose::_sendButton),
                               field("_characterCount", &Compose::_characterCount), field("_name", &Compose::_name),
                               field("_input", &Compose::_input), field("_avatar", &Compose::_avatar)},
                              {method("updateLength", &Compose::updateLength), method("tapSelect", &Compose::tapSelect),
                               method("tapSend", &Compose::tapSend)});

void Compose::Make(const Text& recipientId, const Text& prefilledText, std::optional<int32_t> replyTo,
                   Step<ModalMessageCompose> initialization, const Text& prefabKey) {
    MonoModal::Make<ModalMessageCompose>(
        [=](ModalMessageCompose& dialog) {
            dialog.initialize(recipientId, prefilledText, replyTo);
            if (initialization) initialization(dialog);
        },
        prefabKey);
}

Compose& Compose::initialize(const Text& recipientId, const Text& prefilledText, std::optional<int32_t> replyTo) {
    _prefilledRecipient = recipientId;
    _prefilledText = prefilledText;
    _replyTo = replyTo;
    return *this;
}

// One to the same person that is open below makes way: it would go on with older words, and send them a second time.
void Compose::make() {
    for (const Ref<MonoModal>& open : OpenModals()) {
        auto* below = dynamic_cast<Compose*>(open.get());
        if (!below || below->draft() != draft()) continue;
        if (below->_choice) below->_choice->closeNoAnimation();
        below->closeNoAnimation();
    }
    MonoModalAnimated::make();
    _maxLength = Helpers::settingInt("message_p2p_max_length", 0);
    setRecipient(_prefilledRecipient);
    bool begun = false;
    if (_prefilledText.empty())
        begun = keepDraft(*_input, draft());
    else
        _input->setText(_prefilledText.string());
    _input->onChange.add(this, [this](const std::string&) { updateLength(); });
    updateLength();
    quoteAnswered();
    _sendButton->setInteractable(begun);
}

Text Compose::draft() const {
    return "letter to " + _prefilledRecipient.string();
}

void Compose::quoteAnswered() {
    constexpr size_t longest = 70;
    TabulonRowPtr answered = _replyTo ? (*Game::Me())["messages"]->get(*_replyTo) : nullptr;
    if (!answered) _replyTo.reset();
    _replyArea->setActive(answered != nullptr);
    if (!answered) return;
    std::string quote = ChickletMessage::RenderMessageBody(*answered).string();
    if (Elements::count(quote) >= longest) quote = std::string(Elements::first(quote, longest)) + "...";
    _replyPrefix.apply({Markup::literal(quote)});
}

void Compose::updateLength() {
    Helpers::updateInputLimit(*_input, _maxLength);
    _characterCount->setText(std::to_string(Elements::count(_input->text())) + "/" + std::to_string(_maxLength));
    _sendButton->setInteractable(true);
}

void Compose::setRecipient(const Text& userId) {
    _recipient = userId.empty() ? nullptr : TabulonAuthorityServer::Singleton().get<User>(userId);
    _avatar->object().setActive(_recipient != nullptr);
    if (_recipient) _avatar->init(_recipient.get());
    _name->setTypedText(_recipient ? _recipient->name() : StringLocalized("select_recipient").value());
    restWhileAsked(*_sendButton, "MessagesCompose", {{"userId", userId}});
}

void Compose::tapSelect() {
    ModalProfileV2::Make({.mode = ModalProfileV2::Mode::Select,
                          .selectCallback = whileAlive(this, [this](User& chosen) { onSelectFriend(chosen); })},
                         [this](ModalProfileV2& choice) { _choice = &choice; });
}

void Compose::onSelectFriend(User& chosen) {
    setRecipient(chosen.id());
}

void Compose::tapSend() {
    if (closing() || !_sendButton->interactable()) return;
    Text message = _input->trimmed();
    if (message.empty()) return ModalMessage::Make(StringLocalized("enter_message"));
    if (!_recipient) return ModalMessage::Make(StringLocalized("select_recipient"));
    ServerBase::MessagesCompose(_recipient->id(), message, _replyTo.value_or(-1),
                                [to = _recipient->id(), draft = draft(), message](const ServerRequest& reply) {
                                    tellWhetherSent(reply);
                                    if (!reply.wasSuccessful()) return;
                                    if (Strings::trim(draftOf(draft)) == message.view()) forgetDraft(draft);
                                    P2PListener::Tell(to, P2PListener::Message);
                                    closeSent(to, message);
                                });
}

// Also when he has left meanwhile and come back to it. What he has changed since, or sends to somebody else, stays.
void Compose::closeSent(const Text& to, const Text& message) {
    for (const Ref<MonoModal>& open : OpenModals()) {
        auto* letter = dynamic_cast<Compose*>(open.get());
        if (!letter || (letter->_choice && !letter->_choice->closing())) continue;
        bool isToHim = letter->_recipient && letter->_recipient->id() == to;
        if (isToHim && letter->_input->trimmed() == message.view()) letter->close();
    }
}

// What was refused can be changed, or sent to somebody else. He reads so also when he has closed the letter meanwhile.
void Compose::tellWhetherSent(const ServerRequest& reply) {
    constexpr int notTaken = -5, rude = -6, enough = -7;
    if (reply.wasSuccessful()) return ModalMessage::Make(StringLocalized("message_sent"));
    explainRefusal(reply,
                   {{notTaken, "letter_not_taken"}, {rude, "filtered_name_warning"}, {enough, "letter_enough_today"}});
}
