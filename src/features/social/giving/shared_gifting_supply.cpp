#include "features/social/giving/shared_gifting_supply.hpp"

#include "common/format/durations.hpp"
#include "common/game/session.hpp"
#include "common/templates/templates.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "engine/text/rich_text.hpp"
#include "engine/ui/selectable.hpp"
#include "features/social/giving/gifting_manager.hpp"
#include "features/social/profile/modal_profile_v2.hpp"
#include "framework/buttons/rest_while_asked.hpp"
#include "framework/dialogs/modal_confirm1.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "net/pipeline/server_time.hpp"

using SupplyGift = SharedGiftingSupply;

class SupplyGift::ParentState : public StateOf<SupplyGift> {};
class SupplyGift::StateUnavailable : public ParentState {};
class SupplyGift::StateNoSupply : public ParentState {};
class SupplyGift::StateGifting : public ParentState {};
class SupplyGift::StateLoading : public ParentState {};
class SupplyGift::StateCooldown : public ParentState {
    void enter() override {
        _m->_countdown = TickingTimer(_m, 1, [this] { _m->updateCountdown(); });
        _m->updateCountdown();
    }
    void exit() override { _m->_countdown.dispose(); }
};

const ClassInfo SupplyGift::info("SharedGiftingSupply", &MonoStateMachine::info, makes<SupplyGift>(),
                                 {field("_textCountdown", &SupplyGift::_textCountdown),
                                  field("_textConfirm", &SupplyGift::_textConfirm)},
                                 {method("tapGift", &SupplyGift::tapGift)});

SupplyGift* SupplyGift::Make(int32_t groupId, int32_t itemId) {
    auto* made = Helpers::Create<SharedGiftingSupply>("shared/sharedGiftingSupply");
    return made ? made->make(groupId, itemId) : nullptr;
}

SupplyGift* SupplyGift::make(int32_t groupId, int32_t itemId) {
    init(groupId, itemId);
    return this;
}

void SupplyGift::onStarted() {
    for (const char* rows : {"gifting", "crafting_items"})
        (*Game::Me())[rows]->OnFrameAfterChange.add(this, [this] {
            if (!state<StateLoading>()) detectState();
        });
}

void SupplyGift::init(int32_t groupId, int32_t itemId) {
    _groupId = groupId;
    _itemId = itemId;
    detectState();
}

void SupplyGift::detectState() {
    _group = TypeSelect::Select("gifting_groups", _groupId);
    _gifting = nullptr;
    for (TypeRow& type : TypeSelect::Select("gifting"))
        if (!_gifting && type.getInt("group") == _groupId && type.getInt("type_id") == _itemId &&
            type.getInt("active") == 1)
            _gifting = type.shared();
    if (!_gifting || !_group || !_group->getBool("active") || !_gifting->getZML("req_ml")->canAfford())
        return void(toState<StateUnavailable>());

    TabulonRowPtr stock = GiftRules::stockOf(*_gifting, 0);
    if (!stock || stock->getInt(_gifting->getString("amount_col")) <= _group->getZML("req_ml")->target())
        return void(toState<StateNoSupply>());
    if (!GiftRules::hasRoom(_group->getInt("max"), GiftRules::sentLately(*_group).size()))
        return void(toState<StateCooldown>());
    toState<StateGifting>();
    auto* give = activeStateObject()->childAt(0)->get<Selectable>();
    restWhileAsked(*give, "GiftingSendAmount", {{"giftingType", _gifting->id()}});
}

// A group that allows none at all has nothing to count down to.
void SupplyGift::updateCountdown() {
    std::vector<TabulonRowPtr> sent = GiftRules::sentLately(*_group);
    if (GiftRules::hasRoom(_group->getInt("max"), sent.size())) return detectState();
    if (sent.empty()) return _countdown.dispose();
    int64_t next = sent.front()->getLong("send_time") + _group->getInt("cooldown");
    _textCountdown.apply({Helpers::TimeToHuman(static_cast<double>(next - ServerTime::Now()))});
}

void SupplyGift::tapGift() {
    if (!state<StateGifting>()) return;
    ModalProfileV2::Make({.mode = ModalProfileV2::Mode::Select,
                          .selectCallback = whileAlive(this, [this](User& friendly) { sendGift(friendly); }),
                          .startTabId = ModalProfileV2::TabFriends,
                          .offers = GiftRules::areClose});
}

void SupplyGift::sendGift(User& recipient) {
    TypeRowPtr item = _gifting ? TypeSelect::Select(_gifting->getString("type_table"), _itemId) : nullptr;
    if (!item || !GiftingManager::MayGive(*_gifting, recipient)) return;
    _textConfirm.apply({item->getString("name"), Markup::literal(recipient.name())});
    ModalConfirm1::Make(_textConfirm, Action(whileAlive(this, [this, who = Ref(&recipient)] {
                            if (who) confirmSendGiftYes(*who);
                        })));
}

void SupplyGift::confirmSendGiftYes(User& recipient) {
    if (!state<StateGifting>()) return;
    toState<StateLoading>();
    auto refused = [self = Ref(this), group = _group](int32_t code) {
        GiftingManager::Explain(code, *group);
        if (self) self->detectState();
    };
    GiftingManager::GiftingSendAmount(
        _gifting->id(), recipient, 1, refused,
        [refused, self = Ref(this), who = Ref(&recipient),
         item = TypeSelect::Select(_gifting->getString("type_table"), _itemId)](const ServerRequest& reply) {
            if (!reply.wasSuccessful()) return refused(reply.code());
            ModalMessage::Make(StringLocalized("modal_collection_quick_send_item_sent_message",
                                               {item->getString("name"), Markup::literal(who->name())}));
            if (self) self->detectState();
        });
}
