#pragma once

#include "base/life/world.hpp"
#include "engine/motion/sequence.hpp"
#include "framework/input/back_receiver.hpp"
#include "framework/states/mono_state_machine.hpp"
#include "net/realtime/chat_room.hpp"

class ChickletChatClientRoom;
class EmojiPlacer;
class InputField;
class MonoTray2;
class ScrollView;
class ToggleStateButton;

// The button tab that slides the chat in and out; it holds the panel's two moods.
class chatTabMachine : public MonoStateMachine {
    REGISTERED_CLASS
};

// The chat: one panel above every screen, with a tab for each room that the server has let the player into. It shows
// and sends lines, marks what is unread, and makes way for any dialog that opens. Each screen's ChatInvoker sees to it
// that there is one; everybody else reaches it by Singleton(), which may be none.
class SharedChatClient : public MonoStateMachine, public IBackReceiver {
    REGISTERED_CLASS
public:
    using MessageType = SocketManager::Quote::MessageType;
    enum class ChatSlide : uint8_t { OutRight, OutBottom };
    static constexpr int32_t GlobalRoom = 1, ClubRoom = 2;  // rows of "chat_rooms"

    class StateConnected;

    static SharedChatClient* Singleton();
    static SharedChatClient* Make(const Text& templatePath);

    // Says a line in the room of that type, in the look of a row of "chat_messages". The server tells everybody in it,
    // this player too.
    static void InjectMessage(MessageType messageType, int32_t roomTypeId, const Text& body,
                              int32_t chatMessageTypeId = 1, bool openToTab = false);

    void tapTab();       // in or out
    void tapChatOpen();  // shows what is new
    void comeBack();     // as he has left it
    void tapChatClose();
    void hideChat();  // with its tab
    void openToTab(int32_t roomTypeId);
    void toChatRoom(const SocketManager::ChatRoomPtr& room);
    void updateChat();  // after somebody was blocked
    void tapSend();
    void tapEmoji(bool isChat);
    bool isVisible() const;
    Event<> onHidden;

    void setGlobalIndicator(bool on);
    void SetChatNotifInProgress(Object& dot);  // lobby and rooms have a chat button each, with a dot
    void setToTopLayer();
    void resetToDoNotDestroyLayer();
    static void TutorialSwitchTab();
    static void TutorialLockState(int32_t set);

    bool clubInvites() const;
    bool isProgressionLobby() const;
    bool takesBackKey() const override { return isVisible() || _sliding.playing(); }
    void processBackInput() override;  // while it slides out, the key is for the next dialog, never for the screen

private:
    class StateNotConnected;
    class StateConnecting;
    class StateVisible;
    class StateHidden;

    static Text draftIn(const Text& room) { return "chat/" + room.string(); }

    void make();
    void onDestroyed() override;
    void onFrame() override;
    void followConnection();
    void tabSwitch(Object* from, Object* to);
    void toggleClubInvites(bool on);
    void showInvites();
    void slide(bool in);
    void keepPlace(const Object& newest);

    // Authored.
    Ref<Object> _container, _veil;
    bool _animateSafeArea = false, _disableWhenHidden = false;
    Ref<chatTabMachine> _buttonTab;
    Ref<InputField> _textInput;
    Ref<Object> _sendIcon, _lineWaits;
    Ref<MonoTray2> _body2, _channels2;
    Ref<ScrollView> _bodyScroll;
    Ref<Object> _clubInvitesToggle;
    Ref<ToggleStateButton> _clubInvitesToggleButton;
    Ref<EmojiPlacer> _emojiPlacer;
    Text _showChatSfx, _hideChatSfx;
    ChatSlide _slide = ChatSlide::OutRight;

    std::vector<Ref<Object>> _dots;  // one on each button that opens the chat
    Sequence _sliding;
    // Rooms by their full names; they outlast a lost connection.
    Text _chosenRoom, _clubsRoom, _writingTo;
    struct Said {
        Text speaker, room, words;
        int32_t time;
    };
    std::vector<Said> _unanswered;  // not heard back yet, in their order
    size_t _siblingIndex = 0;
    bool _tutorialLock = false, _unread = false;
};
