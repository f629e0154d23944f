#include "features/social/chat/shared_chat_client.hpp"

#include <algorithm>

#include "common/audio/sound_player.hpp"
#include "common/game/deferred.hpp"
#include "common/game/screens.hpp"
#include "common/game/session.hpp"
#include "common/settings/settings.hpp"
#include "common/templates/templates.hpp"
#include "data/user/user.hpp"
#include "display/connection/modal_connection_error.hpp"
#include "engine/layout/groups.hpp"
#include "engine/layout/layout.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/ui/input_field.hpp"
#include "engine/ui/scroll_view.hpp"
#include "features/social/chat/connected_chat.hpp"
#include "features/social/emoji/emoji_placer.hpp"
#include "features/social/emoji/modal_pick_emoji.hpp"
#include "features/tutorial/unlock/feature_lead.hpp"
#include "framework/buttons/toggle_state_button.hpp"
#include "framework/lists/mono_tray2.hpp"
#include "framework/standard_dialogs/draft.hpp"
#include "fx/tween/named_eases.hpp"
#include "net/commands/social/clubs.hpp"
#include "net/pipeline/server_time.hpp"
#include "net/realtime/socket_manager.hpp"

using Chat = SharedChatClient;

class Chat::StateNotConnected : public StateOf<Chat> {};
class Chat::StateConnecting : public StateOf<Chat> {};

const ClassInfo chatTabMachine::info("chatTabMachine", &MonoStateMachine::info, makes<chatTabMachine>());
const EnumNames<Chat::ChatSlide> chatSlides("SharedChatClient.ChatSlide", {{"OutRight", Chat::ChatSlide::OutRight},
                                                                           {"OutBottom", Chat::ChatSlide::OutBottom}});
const ClassInfo Chat::info(
    "SharedChatClient", &MonoStateMachine::info, makes<Chat>(),
    {field("_container", &Chat::_container), field("_veil", &Chat::_veil),
     field("_animateSafeArea", &Chat::_animateSafeArea), field("_disableWhenHidden", &Chat::_disableWhenHidden),
     field("_buttonTab", &Chat::_buttonTab), field("_textInput", &Chat::_textInput),
     field("_sendIcon", &Chat::_sendIcon), field("_lineWaits", &Chat::_lineWaits), field("_body2", &Chat::_body2),
     field("_bodyScroll", &Chat::_bodyScroll), field("_channels2", &Chat::_channels2),
     field("_clubInvitesToggle", &Chat::_clubInvitesToggle),
     field("_clubInvitesToggleButton", &Chat::_clubInvitesToggleButton), field("_emojiPlacer", &Chat::_emojiPlacer),
     field("_showChatSfx", &Chat::_showChatSfx), field("_hideChatSfx", &Chat::_hideChatSfx),
     field("_slide", &Chat::_slide)},
    {method("tapTab", &Chat::tapTab), method("tapChatOpen", &Chat::tapChatOpen),
     method("tapChatClose", &Chat::tapChatClose), method("tapSend", &Chat::tapSend),
     method("tapEmoji", &Chat::tapEmoji)},
    {function("TutorialSwitchTab", Chat::TutorialSwitchTab), function("TutorialLockState", Chat::TutorialLockState)});

namespace {
PerWorld<Ref<Chat>> singleton;

Chat* panelOf(const MonoState& state) {
    return state.machine() ? state.machine()->object().getAbove<Chat>() : nullptr;
}
}  // namespace

// Any dialog takes the chat's place, but not the choice of emojis, nor the one that goes when the line is back.
class Chat::StateVisible : public MonoState {
    void enter() override {
        Chat* chat = panelOf(*this);
        chat->slide(true);
        chat->setGlobalIndicator(false);
        chat->showInvites();
        FeatureLead::found("firstChat");
        MonoModal::OnModalOpen->add(this, [chat](MonoModal& opened) {
            bool liesOver = dynamic_cast<ModalPickEmoji*>(&opened) || dynamic_cast<ModalConnectionError*>(&opened);
            if (!liesOver) chat->_buttonTab->toState<StateHidden>();
        });
    }
};

class Chat::StateHidden : public MonoState {
    void enter() override {
        Chat* chat = panelOf(*this);
        chat->slide(false);
        chat->_textInput->unfocus();
        if (auto* connected = chat->state<StateConnected>()) connected->showUnread();
        chat->onHidden();
    }
};

// Set-up

Chat* Chat::Singleton() {
    return singleton->get();
}

Chat* Chat::Make(const Text& templatePath) {
    Object* made =
        Helpers::CreateSceneObject(templatePath, CanvasManager::GetLayer(CanvasManager::Layer::DoNotDestroy));
    Chat* chat = made ? made->get<Chat>() : nullptr;
    if (chat) chat->make();
    return chat;
}

void Chat::make() {
    *singleton = this;
    setGlobalIndicator(false);
    object().toBack();
    _clubInvitesToggleButton->onToggleStateChanged.add(this,
                                                       [this](bool on, ToggleStateButton&) { toggleClubInvites(on); });
    _textInput->onChange.add(this, [this](const std::string& words) { setDraft(draftIn(_writingTo), words); });
    SocketManager::OnConnectionStateChanged->add(this,
                                                 [this](SocketManager::ConnectionStateType) { followConnection(); });
    SocketManager::OnChatRoomJoined->add(this, [this](SocketManager::ChatRoom&) {
        if (!state<StateConnected>()) followConnection();
    });
    followConnection();
    _buttonTab->toState<StateHidden>();
    _sliding.complete();
    _buttonTab->object().setActive(false);
    Game::OnContextChange->add(this, &Chat::tabSwitch);
}

void Chat::onDestroyed() {
    MonoStateMachine::onDestroyed();
    if (Singleton() == this) *singleton = nullptr;
}

// Before the server has led him into a room nobody would hear him.
void Chat::followConnection() {
    using enum SocketManager::ConnectionStateType;
    switch (SocketManager::ConnectionState()) {
        case NotConnected:
            return void(toState<StateNotConnected>());
        case Connected:
            if (!SocketManager::ChatRooms().empty()) return void(toState<StateConnected>());
            [[fallthrough]];
        case Connecting:
            return void(toState<StateConnecting>());
    }
}

bool Chat::isProgressionLobby() const {
    return Game::onShelf();
}

void Chat::tabSwitch(Object* from, Object* to) {
    auto isNamed = [](Object* screen, std::string_view name) { return screen && screen->name() == name; };
    bool toGame = isNamed(to, "contextBingo"), hides = toGame && Helpers::settingBool("hide_chat_in_game", false);
    if (hides && isVisible()) _buttonTab->toState<StateHidden>();
    _buttonTab->object().setActive(toGame && !hides);  // the lobby has a button of its own
    bool otherLobby = (isNamed(from, "contextLobby") && isNamed(to, "contextProgressionLobby")) ||
                      (isNamed(from, "contextProgressionLobby") && isNamed(to, "contextLobby"));
    if (otherLobby) object().setActive(false);  // that lobby brings its own, or wakes this one
}

// What he says appears when the server repeats it. On a slow line he sees that it comes.
void Chat::onFrame() {
    MonoStateMachine::onFrame();
    constexpr int32_t aWhile = 2;
    auto waits = [this](const Said& said) {
        return said.room == _writingTo && ServerTime::Now() >= said.time + aWhile;
    };
    bool lineWaits = std::ranges::any_of(_unanswered, waits);
    _lineWaits->setActive(lineWaits);
    _sendIcon->setActive(!lineWaits);
}

// In and out

bool Chat::isVisible() const {
    return _buttonTab && _buttonTab->state<StateVisible>();
}

void Chat::tapTab() {
    if (_tutorialLock) return;
    isVisible() ? tapChatClose() : tapChatOpen();
}

void Chat::tapChatOpen() {
    if (_tutorialLock || isVisible()) return;
    if (_unread) {  // the dot tells of the club, whose room may be on its way back
        _chosenRoom = _clubsRoom;
        if (auto* connected = state<StateConnected>()) connected->switchToRoomType(ClubRoom);
    }
    _bodyScroll->moveTo({});
    comeBack();
}

void Chat::comeBack() {
    if (_tutorialLock || isVisible()) return;
    if (!_showChatSfx.empty()) SoundPlayer::PlaySound(_showChatSfx);
    _buttonTab->toState<StateVisible>();
}

void Chat::tapChatClose() {
    if (_tutorialLock || !isVisible()) return;
    if (!_hideChatSfx.empty()) SoundPlayer::PlaySound(_hideChatSfx);
    _buttonTab->toState<StateHidden>();
}

void Chat::processBackInput() {
    isVisible() ? tapChatClose() : MonoModal::PassBackKeyOn();
}

void Chat::hideChat() {
    _buttonTab->object().setActive(false);
    tapChatClose();
}

void Chat::slide(bool in) {
    const Easing& ease = AnimationCurveLibrary::GetCurve(AnimationEase::EaseInOut1);
    double seconds = in ? 0.25 : 0.5;
    Vec2 pivot = _container->pivot();
    _sliding.kill();
    _sliding = Sequence(this);
    if (in) _container->setActive(true);
    if (_slide == ChatSlide::OutRight) {
        _sliding.append(tween::pivotTo(_container, {in ? 1.f : 0, pivot.y}, seconds).ease(ease));
        // The layer ends where the screen's notches begin; out of sight lies beyond them.
        float beyond = in ? 0 : CanvasManager::Padding().right;
        if (_animateSafeArea) _sliding.join(tween::moveXTo(_container, beyond, 0.5).ease(ease));
    } else
        _sliding.append(tween::pivotTo(_container, {pivot.x, in ? 0 : 1.f}, seconds).ease(ease));
    if (_veil) {
        _veil->setActive(true);
        _sliding.join(tween::fadeTo(_veil, in ? 1 : 0, seconds));
    }
    if (!in)
        _sliding.call([this] {
            if (_veil) _veil->setActive(false);
            if (_disableWhenHidden) _container->setActive(false);
        });
}

void Chat::openToTab(int32_t roomTypeId) {
    auto* connected = state<StateConnected>();
    if (!connected) return;
    if (isVisible()) return connected->switchToRoomType(roomTypeId);
    _buttonTab->toState<StateVisible>();
    Game::DelayedCallback(whileAlive(this,
                                     [this, roomTypeId] {
                                         if (auto* now = state<StateConnected>()) now->switchToRoomType(roomTypeId);
                                     }),
                          0.1);
}

void Chat::setToTopLayer() {
    _siblingIndex = object().siblingIndex();
    object().setParent(CanvasManager::GetLayer(CanvasManager::Layer::TopMost));
}

void Chat::resetToDoNotDestroyLayer() {
    object().setParent(CanvasManager::GetLayer(CanvasManager::Layer::DoNotDestroy));
    object().setSiblingIndex(_siblingIndex);
}

void Chat::TutorialSwitchTab() {
    if (Singleton()) Singleton()->openToTab(ClubRoom);
}

void Chat::TutorialLockState(int32_t set) {
    if (!Singleton()) return;
    Singleton()->_tutorialLock = set == 1;
    Singleton()->_textInput->setReadOnly(set == 1);
}

// The dot on the button that opens the chat

void Chat::setGlobalIndicator(bool on) {
    _unread = on;
    std::erase_if(_dots, [](const Ref<Object>& dot) { return !dot; });
    for (const Ref<Object>& dot : _dots) dot->setActive(on);
}

void Chat::SetChatNotifInProgress(Object& dot) {
    if (!isProgressionLobby()) return;
    _dots.emplace_back(&dot);
    dot.setActive(_unread);
}

// What happens inside

void Chat::InjectMessage(MessageType messageType, int32_t roomTypeId, const Text& body, int32_t chatMessageTypeId,
                         bool openToTab) {
    SocketManager::InjectChatMessage(messageType, roomTypeId, body, chatMessageTypeId, {});
    if (openToTab && Singleton()) Singleton()->openToTab(roomTypeId);
}

void Chat::toChatRoom(const SocketManager::ChatRoomPtr& room) {
    if (_tutorialLock) return;
    _chosenRoom = room->name();  // which may be on its way back
    if (auto* connected = state<StateConnected>()) connected->choose(room);
}

void Chat::tapSend() {
    if (auto* connected = state<StateConnected>()) connected->tapSend();
}

void Chat::updateChat() {
    if (auto* connected = state<StateConnected>()) connected->showLines();
}

void Chat::tapEmoji(bool isChat) {
    if (!isVisible()) return;  // it slides out already, and would leave the choice behind
    _bodyScroll->setEnabled(false);
    _emojiPlacer->tapEmoji(isChat);
    if (ModalPickEmoji* picker = _emojiPlacer->modalEmoji())
        picker->onClose.add(this, [this] { _bodyScroll->setEnabled(true); });
    else
        _bodyScroll->setEnabled(true);
}

// Who reads further up is not carried away by what is new.
void Chat::keepPlace(const Object& newest) {
    constexpr float atTheEnd = 4;
    Object* lines = _bodyScroll->content();
    if (!lines || lines->anchoredPosition().y > -atTheEnd) return;
    Layout::rebuild(*lines);
    float added = newest.height() + lines->get<Column>()->spacing();
    lines->setAnchoredPosition(lines->anchoredPosition() - Vec2{0, added});
}

// Invitations to clubs

bool Chat::clubInvites() const {
    return Game::Me() && Game::Me()->personal()->getInt("enabled_club_invites") == 0;  // in spite of its name
}

void Chat::showInvites() {
    if (_clubInvitesToggleButton->on() != clubInvites()) updateChat();  // he has switched them in the settings
    _clubInvitesToggleButton->toggleStateSilent(clubInvites());
    if (auto* connected = state<StateConnected>()) connected->markSeen();
}

void Chat::toggleClubInvites(bool on) {
    ServerBase::AlliancesInviteToggle(on ? 0 : 1, whileAlive(this, [this](const ServerRequest&) {
                                          if (ServerRequest::IsAsked("AlliancesInviteToggle"))
                                              return;  // he has switched again
                                          _clubInvitesToggleButton->toggleStateSilent(clubInvites());
                                          updateChat();
                                      }));
}
