#pragma once

#include "common/localization/text_localized.hpp"
#include "framework/dialogs/mono_modal.hpp"

class SharedProgressionLobbyBookShelf;

// The lobby itself: the shelf of stories in the middle, and around it the player's level and wallet and the doors to
// everything else. It is part of its screen and no open dialog; it hides while a full-screen dialog covers it, and the
// back key asks whether to quit.
class ModalLobbyProgressionBase : public MonoModal {
    REGISTERED_CLASS
public:
    void make() override;
    bool takesBackKey() const override { return true; }
    void processInput() override;

    void tapPlayStory();
    void openModal(const Text& prefabKey) { MonoModal::Make(prefabKey); }

private:
    void onStarted() override;
    void onDestroyed() override;
    void queueCompleted();
    void showPlayer();
    void showUnlessCovered();

    // Authored.
    Ref<SharedProgressionLobbyBookShelf> _sharedBookshelf;
    Ref<Object> _storyInteractionParent;
    Ref<Label> _starLevel;
    TextLocalized _exitMarigale;

    bool _queueCompleted = false;
};
