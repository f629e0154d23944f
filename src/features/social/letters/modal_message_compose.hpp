#pragma once

#include <optional>

#include "common/localization/text_localized.hpp"
#include "framework/dialogs/mono_modal_animated.hpp"

class Button;
class InputField;
class ModalProfileV2;
class ServerRequest;
class SharedAvatarRound;
class User;

// Writes a letter to another player, or an answer to one of his:
//     ModalMessageCompose::Make(user.id());
//     ModalMessageCompose::Make(sender, {}, letterId);
// Without a recipient the player chooses one. What he has written stays until it has been sent.
class ModalMessageCompose : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static constexpr const char* usualKey = "modal_message_compose";
    static void Make(const Text& recipientId, const Text& prefilledText = {}, std::optional<int32_t> replyTo = {},
                     Step<ModalMessageCompose> initialization = {}, const Text& prefabKey = usualKey);
    ModalMessageCompose& initialize(const Text& recipientId, const Text& prefilledText, std::optional<int32_t> replyTo);

    void make() override;
    void setRecipient(const Text& userId);

    void updateLength();
    void tapSelect();
    void tapSend();

private:
    void onSelectFriend(User& chosen);
    void quoteAnswered();
    Text draft() const;
    static void closeSent(const Text& to, const Text& message);
    static void tellWhetherSent(const ServerRequest& reply);

    // Authored.
    TextLocalized _replyPrefix;
    Ref<Object> _replyArea;
    Ref<Button> _sendButton;
    Ref<Label> _characterCount, _name;
    Ref<InputField> _input;
    Ref<SharedAvatarRound> _avatar;

    Text _prefilledText, _prefilledRecipient;
    Ref<User> _recipient;
    Ref<ModalProfileV2> _choice;  // of another one
    int32_t _maxLength = 0;
    std::optional<int32_t> _replyTo;
};
