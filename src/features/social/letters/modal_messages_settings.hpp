#pragma once

#include "framework/dialogs/mono_modal_animated.hpp"

class ServerRequest;
class ToggleStateGroup;

// Whose letters come into a folder.
enum class SenderRules : int32_t { Default, All, Relationship, None };

// Lets the player say who may write to him. Its switches are named after the rules.
class ModalMessagesSettings : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static constexpr const char* usualKey = "modal_messages_settings";
    static void Make(Step<ModalMessagesSettings> initialization = {}, const Text& prefabKey = usualKey);
    ModalMessagesSettings& initFolderId(int32_t folderId);

    void make() override;
    void tapMessageSenderRules();

private:
    void showRules();
    void updateCurrentMessageToggles(const Text& rules);

    Ref<ToggleStateGroup> _toggles;  // authored
    int32_t _folderId = 1;
    bool _initialized = false;
};
