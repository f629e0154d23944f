#pragma once

#include "engine/scene/component.hpp"

// On a screen that has a chat: makes the panel, or takes the one that is there when it is of the same template.
class ChatInvoker : public Component {
    REGISTERED_CLASS
public:
    // For tutorials.
    static void beginTutorial();  // the chat lies above everything …
    static void endTutorial();    // … and no longer
    static void seenChat();

private:
    void onStarted() override;
    Text _template{"chat/chatPanel"};
};

// A button anywhere on a screen that opens the chat. Its dot, if it has one, marks unread lines. It hides until its
// feature is open to the player.
class SharedChatButton : public Component {
    REGISTERED_CLASS
public:
    void tapChat();

private:
    void onStarted() override;
    void showIfOpen();

    Ref<Object> _dot;
    int32_t _featureUnlockId = 0;
};
