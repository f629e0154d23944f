#include "features/social/chat/connected_chat.hpp"

#include "base/text/strings.hpp"
#include "common/format/dates.hpp"
#include "common/game/deferred.hpp"
#include "common/game/session.hpp"
#include "common/localization/string_localized.hpp"
#include "common/rules/typed_words.hpp"
#include "common/settings/logging.hpp"
#include "common/settings/settings.hpp"
#include "data/user/user.hpp"
#include "engine/files/settings.hpp"
#include "engine/ui/input_field.hpp"
#include "engine/ui/scroll_view.hpp"
#include "features/social/chat/chicklet_chat_client_room.hpp"
#include "features/social/chat/chicklet_chat_message.hpp"
#include "features/social/friends/friend_manager.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/lists/mono_tray2.hpp"
#include "framework/pools/mono_pooler.hpp"
#include "framework/standard_dialogs/draft.hpp"
#include "net/pipeline/server_time.hpp"
#include "net/realtime/socket_manager.hpp"

using Connected = SharedChatClient::StateConnected;
using SocketManager::ChatRoom;
using SocketManager::ChatRoomPtr;
using SocketManager::Quote;

namespace {
constexpr int32_t forGood = -1;  // in place of the time when a mute ends

int32_t typeOf(const ChatRoom& room) {
    return room.type() ? room.type()->id() : 0;
}

// Where the device remembers when the player last looked at a room of that type.
std::string lastSeenKey(const ChatRoom& room) {
    return "chat_" + Game::Me()->id().string() + "_" + std::to_string(typeOf(room));
}

int32_t lastLine(const ChatRoom& room) {
    int32_t last = 0;
    for (const Quote& line : room.buffer()) last = std::max(last, line.time());
    return last;
}

// Whoever has written there, perhaps on another device, has read what stood above it.
bool isUnread(const ChatRoom& room) {
    int64_t seen = Settings::current().integer(lastSeenKey(room));
    for (const Quote& line : room.buffer())
        if (line.userId() == Game::Me()->id() && line.messageType() == Quote::MessageType::User)
            seen = std::max<int64_t>(seen, line.time());
    return seen < lastLine(room);
}

bool isForEverybody(const ChatRoom& room) {
    return room.info()["channel"] == Value("global");
}

// Until when the player may not write there, or `forGood`; none when he may.
std::optional<int64_t> mutedUntil(const ChatRoom& room) {
    int64_t until = Game::Me()->personal()->getLong(isForEverybody(room) ? "global_mute" : "club_mute");
    return until == forGood || until > ServerTime::Now() ? std::optional(until) : std::nullopt;
}

void say(ChatRoom& room, const Text& words) {
    room.send(words.view(), {{"message_id", 1}});
}

std::string localMoment(int64_t time) {
    DateTime local = Helpers::unixTimeStampToDateTime(time);
    return Helpers::formatDate(local, StringLocalized("date_medium").value()) + ", " +
           Helpers::formatDate(local, "H:mm");
}
}  // namespace

void Connected::enter() {
    int32_t most = Helpers::settingInt("chat_message_max", 0);
    _chatMax = most > 0 ? static_cast<size_t>(most) : 100;
    _m->_channels2->clear();
    for (const ChatRoomPtr& room : SocketManager::ChatRooms()) add(*room);
    SocketManager::OnChatRoomJoined->add(this, &Connected::add);
    SocketManager::OnChatRoomDeparted->add(this, &Connected::remove);
    _m->_textInput->onSubmit.add(this, [this](const std::string&) { tapSend(); });
    FriendManager::OnChange->add(this, [this, blocked = FriendManager::Blocked().size()]() mutable {
        if (std::exchange(blocked, FriendManager::Blocked().size()) != blocked) showLines();
    });
}

// Rooms

void Connected::add(ChatRoom& room) {
    auto all = SocketManager::ChatRooms();
    auto joined = std::ranges::find(all, &room, &ChatRoomPtr::get);
    if (joined == all.end()) return;
    _chatRooms.push_back(*joined);
    if (typeOf(room) == ClubRoom) _m->_clubsRoom = room.name();
    room.onQuote.add(this, &Connected::heard);
    room.onForgotten.add(this, [this] { showLines(); });
    auto* tab = _m->_channels2->addDefaultChicklet<ChickletChatClientRoom>([&](auto& made) { made.init(*joined); });
    _tabs.emplace_back(tab);
    if (isUnread(room)) tab->turnOnAlert();
    showUnread();
    if (_chatRooms.size() == 1 || room.name() == _m->_chosenRoom) toChatRoom(*joined);
    if (_chatRooms.size() > 1) sortTabs();
    sayAgain(*joined);
}

// What was on its way when the connection broke. Whoever said it may have closed the chat meanwhile.
void Connected::sayAgain(const ChatRoomPtr& room) {
    constexpr double aBreath = 0.2;  // a room drops what comes all at once
    constexpr int32_t clocksDiffer = 5;
    const Text& me = Game::Me()->id();
    std::erase_if(_m->_unanswered, [&](const Said& said) {
        bool heard = std::ranges::any_of(room->buffer(), [&](const Quote& line) {
            return line.userId() == said.speaker && line.message() == said.words &&
                   line.time() >= said.time - clocksDiffer;  // else he has said the same before
        });
        return said.speaker != me || (said.room == room->name() && (heard || mutedUntil(*room)));
    });
    double wait = 0;
    for (const Said& said : _m->_unanswered)
        if (said.room == room->name())
            Game::DelayedCallback([room, words = said.words] { say(*room, words); }, wait += aBreath);
}

void Connected::remove(ChatRoom& room) {
    auto left = std::ranges::find(_chatRooms, &room, &ChatRoomPtr::get);
    if (left == _chatRooms.end()) return;
    ChatRoomPtr held = *left;
    ChickletChatClientRoom* tab = tabOf(&room);
    std::erase_if(_tabs, [&](auto& each) { return !each || each.get() == tab; });
    if (held == _currentRoom && !_tabs.empty()) toChatRoom(_tabs.front()->chatRoom());
    if (tab) tab->object().destroy();
    room.onQuote.removeAll(this);
    room.onForgotten.removeAll(this);
    _chatRooms.erase(left);
    showUnread();
}

ChickletChatClientRoom* Connected::tabOf(const ChatRoom* room) const {
    for (auto& tab : _tabs)
        if (tab && tab->chatRoom().get() == room) return tab.get();
    return nullptr;
}

// Once for all that join in a frame.
void Connected::sortTabs() {
    if (std::exchange(_sorting, true)) return;
    Game::WaitOneFrame(whileHere([this] {
        _sorting = false;
        std::ranges::stable_sort(_tabs, {}, [](auto& tab) {
            return tab && tab->chatTypeRow() ? tab->chatTypeRow()->getInt("tab_sort_order") : 0;
        });
        for (size_t i = 0; i < _tabs.size(); ++i)
            if (_tabs[i] && _tabs[i]->object().siblingIndex() != i) _tabs[i]->object().setSiblingIndex(i);
    }));
}

void Connected::choose(const ChatRoomPtr& room) {
    _m->_chosenRoom = room->name();
    toChatRoom(room);
}

void Connected::toChatRoom(const ChatRoomPtr& room) {
    _currentRoom = room;
    writeTo(room->name());
    _m->_clubInvitesToggle->setActive(!Helpers::settingBool("disable_club_invite", false) &&
                                      typeOf(*room) == GlobalRoom);
    showLines();
    for (auto& tab : _tabs)
        if (tab) tab->setActive(tab->chatRoom() == room);
    markSeen();
}

void Connected::switchToRoomType(int32_t id) {
    for (const ChatRoomPtr& room : _chatRooms)
        if (typeOf(*room) == id) return choose(room);
}

// The game's clock is often a little behind the one that has stamped the lines.
void Connected::markSeen() {
    if (_currentRoom && _m->isVisible())
        Settings::current().set(lastSeenKey(*_currentRoom), std::max(ServerTime::Now(), lastLine(*_currentRoom)));
}

// Somebody always talks to everybody; what the club says may be meant for the player.
void Connected::showUnread() {
    bool unread = std::ranges::any_of(
        _chatRooms, [](const ChatRoomPtr& room) { return typeOf(*room) == ClubRoom && isUnread(*room); });
    _m->setGlobalIndicator(unread && !_m->isVisible());
}

// Lines

void Connected::clearLines() {
    for (Object* row : _m->_body2->object().children()) MonoPooler::Return(row);
}

void Connected::showLines() {
    if (!_currentRoom) return;
    clearLines();
    for (const Quote& line : _currentRoom->buffer()) show(line);
    _m->_bodyScroll->moveTo({});
}

void Connected::heard(const Quote& line) {
    bool byMe = line.userId() == Game::Me()->id(), byServer = line.userId() == "0";
    if (byMe || byServer) answered(line);
    if (line.chatRoom() == _currentRoom.get()) {
        show(line);
        markSeen();
    } else if (auto* tab = tabOf(line.chatRoom()))
        tab->turnOnAlert();
    showUnread();
}

void Connected::show(const Quote& line) {
    if (FriendManager::isBlocked(line.userId())) return;
    Object& body = _m->_body2->object();
    while (body.childCount() >= _chatMax) MonoPooler::Return(body.childAt(0));

    Text look = "chicklet/ChickletChatMessage";
    if (line.info().has("message_id") && line.messageTypeId() > 0) {
        TypeRowPtr kind = line.messageTypeRow();
        if (!kind) return;
        look = kind->getString("prefab");
    }
    Object* row = MonoPooler::Get(look);
    if (!row) return;
    _m->_body2->addChickletObject<ChickletChatMessage>(*row, [&](auto& chicklet) { chicklet.setData(line); });
    _m->keepPlace(*row);
}

// Writing

// What is written belongs to the room for which it was begun, and waits there.
void Connected::writeTo(const Text& room) {
    if (std::exchange(_m->_writingTo, room) != room) _m->_textInput->setText(draftOf(draftIn(room)));
}

// The server answers in the order in which it was told: by the line itself, or by why nobody has heard it.
void Connected::answered(const Quote& line) {
    bool refused = line.userId() == "0";
    auto& waiting = _m->_unanswered;
    auto said = std::ranges::find_if(waiting, [&](const Said& each) {
        return each.room == line.chatRoom()->name() && (refused || each.words == line.message());
    });
    if (said == waiting.end()) return;
    if (refused) giveBack(*said);
    waiting.erase(waiting.begin(), said + 1);
}

// To where it was written, unless another line was begun there.
void Connected::giveBack(const Said& refused) {
    if (refused.room != _m->_writingTo) {
        if (Text begun = draftIn(refused.room); draftOf(begun).empty()) setDraft(begun, refused.words.string());
    } else if (_m->_textInput->text().empty())
        _m->_textInput->setText(refused.words.string());
}

void Connected::tapSend() {
    if (_m->_textInput->text().empty() || !_currentRoom) return;
    std::string text(Strings::trim(_m->_textInput->text()));
    if (!TypedWords::blank(text) && mayWrite()) {
        Helpers::BigDataLog(Helpers::Log_type::Client, "SendChatMessage", "",
                            {{"isGlobal", isForEverybody(*_currentRoom)}});
        say(*_currentRoom, text);
        _m->_unanswered.push_back({Game::Me()->id(), _currentRoom->name(), text, ServerTime::Now()});
        _m->_bodyScroll->moveTo({});  // where it will appear
    }
    _m->_textInput->setText("");
}

bool Connected::mayWrite() const {
    auto until = mutedUntil(*_currentRoom);
    if (!until) return true;
    bool toEverybody = isForEverybody(*_currentRoom);
    if (*until == forGood)
        ModalMessage::Make(StringLocalized(toEverybody ? "mute_global_permanent" : "club_mute_permanent"));
    else
        ModalMessage::Make(StringLocalized(toEverybody ? "mute_global" : "mute_club", {localMoment(*until)}));
    return false;
}
