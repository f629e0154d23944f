#include "features/social/chat/chicklet_chat_client_room.hpp"

#include "common/content/content_slot.hpp"
#include "engine/text/label.hpp"
#include "features/social/chat/shared_chat_client.hpp"

using RoomTab = ChickletChatClientRoom;

class RoomTab::StateChickletChatClientRoom : public StateOf<RoomTab> {};
class RoomTab::StateInactive : public StateChickletChatClientRoom {};
class RoomTab::StateActive : public StateChickletChatClientRoom {
    void enter() override { _m->_counter->setActive(false); }
};

const ClassInfo RoomTab::info("ChickletChatClientRoom", &MonoChicklet::info, makes<RoomTab>(),
                              {field("_counter", &RoomTab::_counter), field("_activeName", &RoomTab::_activeName),
                               field("_inactiveName", &RoomTab::_inactiveName), field("_icons", &RoomTab::_icons)},
                              {method("tapActive", &RoomTab::tapActive), method("tapInactive", &RoomTab::tapInactive)});

void RoomTab::init(const SocketManager::ChatRoomPtr& room) {
    toState<StateInactive>();
    _chatRoom = room;
    _chatTypeRow = room->type();
    if (!_chatTypeRow) return;
    for (const Ref<Label>& name : {_activeName, _inactiveName}) name->setText(_chatTypeRow->getString("name"));
    for (const Ref<Image>& icon : _icons) Helpers::SetContent(icon.get(), _chatTypeRow->getString("sprite"));
}

void RoomTab::setActive(bool active) {
    if (active)
        toState<StateActive>();
    else
        toState<StateInactive>();
}

void RoomTab::turnOnAlert() {
    if (state<StateInactive>()) _counter->setActive(true);
}

void RoomTab::choose() {
    if (auto* chat = object().getAbove<SharedChatClient>()) chat->toChatRoom(_chatRoom);
}
