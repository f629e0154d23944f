#include "features/social/giving/modal_collection_quick_send.hpp"

#include "base/value/convert.hpp"
#include "common/format/durations.hpp"
#include "common/game/session.hpp"
#include "common/rules/gift_rules.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/settings.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "engine/text/rich_text.hpp"
#include "engine/ui/button.hpp"
#include "features/social/giving/chicklet_collection_quick_send.hpp"
#include "features/social/giving/gifting_manager.hpp"
#include "features/social/peer/p2p_listener.hpp"
#include "features/social/profile/modal_profile_v2.hpp"
#include "framework/buttons/rest_while_asked.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/dialogs/modal_confirm1.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/lists/mono_tray2.hpp"
#include "net/commands/social/messages.hpp"
#include "net/pipeline/server_time.hpp"

using Giving = ModalCollectionQuickSend;

class Giving::ParentState : public StateOf<Giving> {};
class Giving::StateLoading : public ParentState {};
class Giving::StateClubCollection : public ParentState {
    void exit() override { _m->empty(_m->_clubTray); }
};
class Giving::StateVovudiVevovItems : public ParentState {
    void exit() override {
        _m->empty(_m->_suppliesTray);
        _m->_countdown.dispose();
    }
};

const ClassInfo Giving::info(
    "ModalCollectionQuickSend", &MonoModalAnimated::info, makes<Giving>(),
    {field("_clubTray", &Giving::_clubTray), field("_suppliesTray", &Giving::_suppliesTray),
     field("_clubHost", &Giving::_clubHost), field("_suppliesHost", &Giving::_suppliesHost),
     field("_noItems", &Giving::_noItems), field("_suppliesInstead", &Giving::_suppliesInstead),
     field("_countdownArea", &Giving::_countdownArea), field("_designerPassBonus", &Giving::_designerPassBonus),
     field("_textNoItems", &Giving::_textNoItems), field("_textCountdown", &Giving::_textCountdown),
     field("_textDesignerPassBonus", &Giving::_textDesignerPassBonus), field("_sendButton", &Giving::_sendButton),
     field("_limitLabel", &Giving::_limitLabel)},
    {method("tapToClubItems", &Giving::tapToClubItems), method("tapToVovudiVevovItems", &Giving::tapToVovudiVevovItems),
     method("tapMultiSend", &Giving::tapMultiSend)});

namespace {
const DialogSample givingSample("modal_gifting", [] { Giving::Make(*Game::Me()); });
}  // namespace

void Giving::Make(User& recipient, Step<ModalCollectionQuickSend> initialization, const Text& prefabKey) {
    MonoModal::Make<ModalCollectionQuickSend>(
        [who = Ref(&recipient), initialization](ModalCollectionQuickSend& dialog) {
            if (who) dialog.initialize(*who);
            if (initialization) initialization(dialog);
        },
        prefabKey);
}

void Giving::ChooseAndMake() {
    ModalProfileV2::Make({.mode = ModalProfileV2::Mode::Select,
                          .selectCallback = [](User& who) { Make(who); },
                          .startTabId = ModalProfileV2::TabFriends,
                          .offers = GiftRules::areClose,
                          .staysOpen = true});
}

Giving& Giving::initialize(User& recipient) {
    _recipient = &recipient;
    return *this;
}

void Giving::make() {
    MonoModalAnimated::make();
    int32_t bonus = Helpers::settingInt(Constants::Settings::DesignerPassGiftingBonus);
    _designerPassBonus->setActive(bonus > 0);
    if (!User::hasDesignerPass())
        _textDesignerPassBonus.setKey("gift_salon_bonus_with_pass", StringLocalized::Change::Keep);
    _textDesignerPassBonus.apply({bonus});
    restWhileAsked(*_sendButton, "GiftingMultiSendAmount");
    toState<StateLoading>();
    const Value* group = data() ? data()->find("vovudi_vevov_group") : nullptr;
    _suppliesGroup = group ? TypeSelect::Select("gifting_groups", *group) : nullptr;
    tapToClubItems();
    // What he has given before may only leave him now. What he has chosen since stays chosen, as long as he has it.
    for (const char* rows : {"club_collection_items", "crafting_items"})
        (*Game::Me())[rows]->OnFrameAfterChange.add(this, [this] {
            if (_multiSend.empty() || !hasChosen())
                state<StateClubCollection>() ? tapToClubItems() : tapToVovudiVevovItems();
        });
}

// What can be given

std::vector<Giving::GiftBlock> Giving::keepsakes() {
    std::vector<GiftBlock> gifts;
    int64_t week = GiftingManager::Week();
    for (TabulonRow& keepsake : (*Game::Me())["club_collection_items"])
        if (week != 0 && keepsake.getLong("schedule_id") == week && keepsake.getInt("amount") > 0 && keepsake.type())
            gifts.push_back({keepsake.shared_from_this(), keepsake.type(), GiftRules::keepsakes});
    return gifts;
}

// Of each kind the player keeps as many as its group's "req_ml" says.
std::vector<Giving::GiftBlock> Giving::supplies() {
    std::vector<GiftBlock> gifts;
    for (TypeRow& type : TypeSelect::Select("gifting")) {
        TypeRowPtr group = TypeSelect::Select("gifting_groups", type.getInt("group"));
        if (!type.getBool("active") || !group || !group->getBool("active") || group->id() == GiftRules::keepsakes)
            continue;
        if (!type.getZML("req_ml")->canAfford()) continue;
        TabulonRowPtr stock = GiftRules::stockOf(type, 0);
        if (stock && stock->type() && stock->getInt(type.getString("amount_col")) > group->getZML("req_ml")->target())
            gifts.push_back({stock, stock->type(), group->id()});
    }
    return gifts;
}

void Giving::fill(MonoTray2& tray, std::vector<GiftBlock> gifts, const StringLocalized& nothing) {
    std::ranges::stable_sort(gifts, {}, [](const GiftBlock& gift) {
        return gift.tRow->hasColumn("rarity") ? gift.tRow->getInt("rarity") : 0;
    });
    _noItems->setActive(gifts.empty());
    _textNoItems.setText(nothing);
    _sendButton->object().setActive(!gifts.empty());
    tray.object().setAnchoredPosition({});
    tray.fillWithLazy<ChickletCollectionQuickSend>(
        gifts, {}, [this](ChickletCollectionQuickSend& row, const GiftBlock& gift) { row.init(gift, *this); });
}

// A tray may have gone before its dialog.
void Giving::empty(const Ref<MonoTray2>& tray) {
    if (tray) tray->clear();
}

void Giving::tapToClubItems() {
    if (closing()) return;
    _multiSend = Map();
    toState<StateClubCollection>();
    _clubHost->setActive(true);
    _suppliesHost->setActive(false);
    if (_recipient && !GiftRules::canUse(*_recipient, GiftRules::keepsakes))
        fill(*_clubTray, {}, StringLocalized("user_no_club", {Markup::literal(_recipient->name())}));
    else
        fill(*_clubTray, keepsakes(), StringLocalized("gift_nothing_keepsakes"));
    _suppliesInstead->setActive(_noItems->activeSelf() && !supplies().empty());
    updateSendButton();
    _countdown.dispose();
    _countdown = TickingTimer(this, 1, [this, week = GiftingManager::Week()] {
        if (GiftingManager::Week() != week) tapToClubItems();  // nobody has a use for last week's
    });
}

void Giving::tapToVovudiVevovItems() {
    if (closing()) return;
    toState<StateVovudiVevovItems>();
    _clubHost->setActive(false);
    _suppliesHost->setActive(true);
    fill(*_suppliesTray, supplies(), StringLocalized("gift_nothing_supplies"));
    showGiftsLeft();
}

// While none is left it says when there will be one again.
void Giving::showGiftsLeft() {
    if (!_suppliesGroup || !state<StateVovudiVevovItems>()) return;
    std::vector<TabulonRowPtr> sent = GiftRules::sentLately(*_suppliesGroup);
    auto max = _suppliesGroup->getInt("max");
    auto left = std::max(0, max - static_cast<int32_t>(sent.size()));
    _limitLabel->setText(max == -1 ? "∞" : std::to_string(left) + "/" + std::to_string(max));
    bool comesBack = max != -1 && !sent.empty();
    _countdownArea->setActive(comesBack && left == 0);
    _countdown.dispose();
    if (!comesBack) return;
    int64_t next = sent.front()->getLong("send_time") + _suppliesGroup->getInt("cooldown");
    auto tick = [this, next] {
        int64_t seconds = next - ServerTime::Now();
        seconds < 1 ? showGiftsLeft() : _textCountdown.apply({Helpers::TimeToHuman(static_cast<double>(seconds))});
    };
    _countdown = TickingTimer(this, 1, tick);
    tick();
}

// One

void Giving::send(const GiftBlock& gift) {
    if (closing() || !_recipient) return;
    TypeRowPtr type = GiftRules::typeOf(gift.tRow->table()->name(), gift.id(), gift.groupId);
    if (!type || !GiftingManager::MayGive(*type, *_recipient)) return;
    ModalConfirm1::Make(
        StringLocalized("gift_confirm", {gift.tRow->getString("name"), Markup::literal(_recipient->name())}),
        Action(whileAlive(this, [this, gift] { sendConfirm(gift); })));
}

void Giving::sendConfirm(const GiftBlock& gift) {
    TypeRowPtr group = TypeSelect::Select("gifting_groups", gift.groupId);
    TypeRowPtr type = GiftRules::typeOf(gift.tRow->table()->name(), gift.id(), gift.groupId);
    if (closing() || !_recipient || !type || !group) return;
    auto refused = [group](int32_t code) { GiftingManager::Explain(code, *group); };
    GiftingManager::GiftingSendAmount(
        type->id(), *_recipient, 1, refused,
        [refused, self = Ref(this), who = _recipient, name = gift.tRow->getString("name")](const ServerRequest& reply) {
            if (!reply.wasSuccessful()) return refused(reply.code());
            ModalMessage::Make(
                StringLocalized("modal_collection_quick_send_item_sent_message", {name, Markup::literal(who->name())}));
            if (self) self->close();
        });
}

// Several

void Giving::updateCachedValues(int32_t typeId, int32_t amount) {
    Text key = std::to_string(typeId);
    amount > 0 ? _multiSend.set(key, amount) : void(_multiSend.remove(key));
    updateSendButton();
}

bool Giving::hasChosen() const {
    std::vector<GiftBlock> held = keepsakes();
    return std::ranges::all_of(_multiSend, [&](const Map::Entry& chosen) {
        return std::ranges::any_of(held, [&](const GiftBlock& gift) {
            return chosen.key == std::to_string(gift.id()) && gift.pRow->getInt("amount") >= chosen.value.integer();
        });
    });
}

void Giving::updateSendButton() {
    _sendButton->setInteractable(!_multiSend.empty());
}

void Giving::tapMultiSend() {
    if (closing() || !_recipient || !_sendButton->interactable()) return;
    Map parcel = _multiSend.copy();
    Server::GiftingMultiSendAmount(
        Convert::needInteger32(_recipient->id()), parcel, GiftRules::keepsakes,
        [self = Ref(this), who = _recipient, parcel](const ServerRequest& reply) {
            if (!reply.wasSuccessful())
                return GiftingManager::Explain(reply.code(),
                                               *TypeSelect::Select("gifting_groups", GiftRules::keepsakes));
            P2PListener::Tell(who->id(), P2PListener::Gift);
            ModalMessage::Make(StringLocalized("gift_keepsakes_sent", {Markup::literal(who->name())}));
            if (!self) return;
            Value(parcel) == Value(self->_multiSend) ? self->close() : self->tapToClubItems();  // else there is more
        });
}
