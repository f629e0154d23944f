#pragma once

#include "base/life/found.hpp"
#include "framework/dialogs/mono_modal_animated.hpp"

class Button;
class MonoTray2;
class ServerRequest;
class TabulonRow;
class TabulonRowSet;

// The player's letterbox: what the game and other players have written, the newest first. It opens by its key:
//     MonoModal::Make(ModalMessages::usualKey);
// Opening it marks all letters as read.
class ModalMessages : public MonoModalAnimated {
    REGISTERED_CLASS
public:
    static constexpr const char* usualKey = "modal_messages";
    static void Make(Step<ModalMessages> initialization = {}, const Text& prefabKey = usualKey);

    void make() override;
    void init(int32_t folderId);

    void tapOpenAllAttachments();
    void tapRefreshMessages();
    void tapOpenMessagesSettings();

    Event<> onClaimAll;  // before the gifts are asked for

private:
    class ParentState;
    class StateLoading;
    class StateLoaded;
    Kept<TabulonRowSet> lettersHere() const;
    void sync();
    void doneSync();
    struct Shown;
    void showLetters(const std::vector<Shown>& letters);
    void showNew(const Kept<TabulonRow>& letter);
    void markRead();
    void createOptInMessage();
    void handleMessagesRowSetUpdated() { determineClaimAllButton(); }
    void determineClaimAllButton();
    void showWaiting(bool waiting);
    void resetRefresh();

    // Authored.
    Ref<MonoTray2> _messageTray;
    Ref<Button> _claimAllButton, _refreshButton;
    Ref<Object> _claimAllSpinner, _noMessages;

    int32_t _currentMessageFolderId = -1;
    Routine _waitingDue;
};
