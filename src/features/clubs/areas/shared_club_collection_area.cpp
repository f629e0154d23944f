#include "features/clubs/areas/shared_club_collection_area.hpp"

#include "base/text/format.hpp"
#include "common/audio/sound_player.hpp"
#include "common/content/content_slot.hpp"
#include "common/format/durations.hpp"
#include "common/game/session.hpp"
#include "common/settings/logging.hpp"
#include "common/settings/settings.hpp"
#include "data/types/type_select.hpp"
#include "data/user/alliance.hpp"
#include "data/user/user.hpp"
#include "engine/motion/move.hpp"
#include "engine/text/label.hpp"
#include "engine/text/rich_text.hpp"
#include "engine/ui/button.hpp"
#include "features/clubs/calling/shared_club_card_area.hpp"
#include "features/clubs/contest/modal_club_prize.hpp"
#include "features/clubs/contest/modal_club_vs_club.hpp"
#include "features/clubs/hub/modal_club_view.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/progression/restoring/book_payout.hpp"
#include "features/social/chat/shared_chat_client.hpp"
#include "features/social/giving/gifting_manager.hpp"
#include "features/social/profile/modal_profile_v2.hpp"
#include "features/toasts/quiet_lobby.hpp"
#include "framework/buttons/rest_while_asked.hpp"
#include "framework/core/threader.hpp"
#include "framework/dialogs/after_closing.hpp"
#include "framework/dialogs/modal_confirm1.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/dialogs/refusal.hpp"
#include "framework/screens/context.hpp"
#include "framework/screens/waiting_veil.hpp"
#include "fx/flight/bursts.hpp"
#include "net/commands/social/clubs.hpp"
#include "net/pipeline/keep_reply.hpp"
#include "net/pipeline/server_time.hpp"
#include "sync/events/event_sync.hpp"
#include "sync/local/local_inventory_manager.hpp"

using Keepsakes = SharedClubCollectionArea;

const ClassInfo Keepsakes::info("SharedClubCollectionArea", &MonoStateMachine::info, makes<Keepsakes>(),
                                {field("_collectionItemSlots", &Keepsakes::_collectionItemSlots),
                                 field("_clubScorevalue", &Keepsakes::_clubScorevalue),
                                 field("_clubRankValue", &Keepsakes::_clubRankValue),
                                 field("_timeLeft", &Keepsakes::_timeLeft),
                                 field("_collectionAreaTitle", &Keepsakes::_collectionAreaTitle),
                                 field("_buttonTurnIn", &Keepsakes::_buttonTurnIn),
                                 field("_anchor", &Keepsakes::_anchor),
                                 field("_giftCollectionConfirm", &Keepsakes::_giftCollectionConfirm),
                                 field("_missingCollectionItem", &Keepsakes::_missingCollectionItem),
                                 field("_askForItem", &Keepsakes::_askForItem),
                                 field("_noResponseForItem", &Keepsakes::_noResponseForItem),
                                 field("_durationTurnIn", &Keepsakes::_durationTurnIn),
                                 field("_turnInInterval", &Keepsakes::_turnInInterval),
                                 field("_turnInDelay", &Keepsakes::_turnInDelay),
                                 field("_glowScale", &Keepsakes::_glowScale),
                                 field("_glowScaleDuration", &Keepsakes::_glowScaleDuration),
                                 field("_turnInAudio", &Keepsakes::_turnInAudio),
                                 field("_parentTransform", &Keepsakes::_parentTransform),
                                 field("_glowTransform", &Keepsakes::_glowTransform),
                                 field("_parentClubPayoutTransform", &Keepsakes::_parentClubPayoutTransform),
                                 field("_glowClubPayoutTransform", &Keepsakes::_glowClubPayoutTransform)},
                                {method("tapSlot", &Keepsakes::tapSlot), method("tapTurnIn", &Keepsakes::tapTurnIn),
                                 method("tapClubVsClub", &Keepsakes::tapClubVsClub)});

namespace {
constexpr const char* keepsakeSet = "club_collection_items";

bool clubPaysChest() {
    return Helpers::settingInt("club_chest_active", 0) == 1;
}

ModalItemsReceived* showPaid(const ServerRequest& reply) {
    return ModalItemsReceived::Make(TabulonML::Make(reply["paid"]), {.req = &reply});
}

void sayInClub(SharedChatClient::MessageType kind, const Text& line) {
    SharedChatClient::InjectMessage(kind, SharedChatClient::ClubRoom, line, 1, true);
}
}  // namespace

// States

class Keepsakes::ParentState : public StateOf<Keepsakes> {};

class Keepsakes::StateTime : public ParentState {
    void enter() override {
        _m->showTime();
        _timer = TickingTimer(this, 1, [this] { _m->showTime(); });
    }
    void exit() override { _timer.dispose(); }
    TickingTimer _timer;
};

// The time runs on while the player has not turned in what he could.
class Keepsakes::StateClaim : public StateTime {};

class Keepsakes::StateProcessing : public ParentState {
    void enter() override {
        _m->allowTaps(false);
        Helpers::BigDataLog(Helpers::Log_type::QA, "club_collection_turnin", "1");
        if (auto* events = Context::Get<EventSync>()) events->runAutoJoin();
        size_t slots = std::min(_m->items().size(), _m->_collectionItemSlots.size());
        double at = _m->_turnInDelay;
        for (size_t i = 0; i < slots; ++i, at += _m->_turnInInterval) _m->flyToChest(i, at);
        _m->tradeIn(at - _m->_turnInInterval + _m->_durationTurnIn);
    }
};

void Keepsakes::determineState() {
    if (state<StateProcessing>()) return;
    hasAllCollectionItems() ? (void)toState<StateClaim>() : (void)toState<StateTime>();
}

// What the week is about

Value Keepsakes::collection() const {
    return _r && (*_r)["collection"].ifMap() ? (*_r)["collection"] : Value();
}
TypeRowPtr Keepsakes::type() const {
    return TypeSelect::Select("club_collections", number("type_id"));
}

std::vector<TypeRowPtr> Keepsakes::items() const {
    std::vector<TypeRowPtr> found;
    for (TypeRow& item : TypeSelect::Select(keepsakeSet))
        if (item.getInt("collection") == number("type_id")) found.push_back(item.shared());
    std::ranges::sort(found, {}, &TypeRow::id);
    return found;
}

int32_t Keepsakes::amountOf(const TypeRow& item) const {
    TabulonRowPtr row = (*Game::Me())[keepsakeSet]->get(item.id(), scheduleId());
    return row ? row->getInt("amount") : 0;
}

bool Keepsakes::hasAllCollectionItems() const {
    return std::ranges::all_of(items(), [this](const TypeRowPtr& item) { return amountOf(*item) > 0; });
}

bool Keepsakes::keepsakeComesTooLate() const {
    constexpr int32_t anHour = 3600;
    std::vector<TypeRowPtr> all = items();
    auto missing = std::ranges::count_if(all, [this](const TypeRowPtr& item) { return amountOf(*item) < 1; });
    return endTime() - ServerTime::Now() < anHour && missing != 1;
}

void Keepsakes::init(ModalClubView& hub, const ServerRequest& reply) {
    _modalClubView = &hub;
    if (_question) _question->close();  // it was about last week's
    _r = keepReply(reply);
    if (TypeRowPtr shown = type()) _collectionAreaTitle->setText(shown->getString("name"));
    showStanding(reply["rankInfo"]);
    std::vector<TypeRowPtr> all = items();
    if (auto* mirror = LocalInventoryManager::Instance())
        for (const TypeRowPtr& item : all) mirror->makeLocalRow(keepsakeSet, {item->id(), scheduleId()});
    for (size_t i = 0; i < std::min(all.size(), _collectionItemSlots.size()); ++i)
        if (TypeRowPtr gift = GiftRules::typeOf(keepsakeSet, all[i]->id(), GiftRules::keepsakes))
            restWhileAsked(*_collectionItemSlots[i], "GiftingSendAmount", {{"giftingType", gift->id()}});
    followKeepsakes();
    followClub();
    itemsUpdated();
    _parentTransform->setActive(!clubPaysChest());
    _parentClubPayoutTransform->setActive(clubPaysChest());
    whenFree([] { ModalClubPrize::PopUp(); });  // he may be writing to his club already
}

// Also those that somebody sends while the player looks on. Only the keepsake of a full card waits until it has landed.
void Keepsakes::followKeepsakes() {
    _following = (*Game::Me())[keepsakeSet]->OnFrameAfterChange.add(this, [this] {
        if (!_bingoIsShown) itemsUpdated();
    });
    if (auto* card = _modalClubView->object().getBelow<SharedClubCardArea>()) {
        _bingoBegins = card->clubBingoBegin.add(this, [this] { _bingoIsShown = true; });
        _bingoEnds = card->clubBingoEnd.add(this, [this] { _bingoIsShown = false; });
    }
}

// Sets that club-mates turn in score for all.
void Keepsakes::followClub() {
    Alliance* club = Game::Me()->alliance();
    if (!club) return;
    auto turnedIn = [members = (*club)["members"]] {
        int64_t sets = 0;
        for (TabulonRow& member : members) sets += member.getLong("event_score");
        return sets;
    };
    _clubScores = (*club)["members"]->OnFrameAfterChange.add(this, [this, turnedIn, shown = turnedIn()]() mutable {
        int64_t now = turnedIn();
        if (std::exchange(shown, now) != now && !state<StateProcessing>()) updateStanding();
    });
}

void Keepsakes::updateStanding() {
    Server::ClubCollection(false, whileAlive(this, [this](const ServerRequest& reply) {
                               if (reply.wasSuccessful()) showStanding(reply["rankInfo"]);
                           }));
}

void Keepsakes::onDestroyed() {
    killLoopingBoxAnim();
    if (_tradedIn && _tradedIn->wasSuccessful()) Game::WaitOneFrame([reply = _tradedIn] { showPaid(*reply); });
    MonoStateMachine::onDestroyed();
}

// Showing it

void Keepsakes::itemsUpdated() {
    if (!state<StateProcessing>()) updateDisplay();
    determineState();
}

void Keepsakes::updateDisplay() {
    std::vector<TypeRowPtr> all = items();
    _shownPictures.resize(_collectionItemSlots.size());
    bool complete = true;
    for (size_t i = 0; i < _collectionItemSlots.size(); ++i) {
        Object& slot = _collectionItemSlots[i]->object();
        slot.setActive(i < all.size());
        if (i >= all.size()) continue;
        auto* picture = slot.child("picture")->get<Image>();
        if (const Value& sprite = all[i]->getRaw("sprite"); _shownPictures[i] != sprite) {
            _shownPictures[i] = sprite;
            Helpers::SetContent(picture, sprite);
        }
        int32_t amount = amountOf(*all[i]);
        complete = complete && amount > 0;
        showAmount(slot, amount);
    }
    for (const Ref<Object>& glow : {_glowTransform, _glowClubPayoutTransform})
        if (glow) glow->setActive(complete);
}

void Keepsakes::showAmount(Object& slot, int32_t amount) {
    slot.child("picture")->get<Image>()->setColour(amount > 0 ? Colour::white : Colour::hex(0x636363));
    slot.get<Image>()->setPicture(amount > 0 ? "ui/row" : "ui/panel-inset");
    slot.child("amount")->get<Label>()->setText("x" + std::to_string(amount));
}

void Keepsakes::disableCollectionTitle() {
    _collectionAreaTitle->object().setActive(false);
}

void Keepsakes::showStanding(const Value& rankInfo) {
    int64_t place = rankInfo["rank"].integer();
    _clubRankValue->setText(place == 0 ? "-" : Format::grouped(place));
    _clubScorevalue->setText(Format::grouped(rankInfo["score"].integer()));
}

void Keepsakes::showTime() {
    int32_t left = endTime() - ServerTime::Now();
    _timeLeft->setText(Helpers::TimeToHuman(std::max(0, left)));
    if (left < -1 && _modalClubView) _modalClubView->eventEnd();
}

void Keepsakes::startLoopingBoxAnim() {
    killLoopingBoxAnim();
    Object* glow = clubPaysChest() ? _glowClubPayoutTransform.get() : _glowTransform.get();
    _glowing = Sequence(this)
                   .append(tween::scaleTo(glow, _glowScale, _glowScaleDuration).ease(Ease::OutSine))
                   .append(tween::scaleTo(glow, 1, _glowScaleDuration).ease(Ease::OutSine))
                   .loops(-1);
}
void Keepsakes::killLoopingBoxAnim() {
    _glowing.kill();
}

// Giving and asking

void Keepsakes::tapSlot(int32_t index) {
    std::vector<TypeRowPtr> all = items();
    if (index < 1 || index > std::ssize(all) || state<StateProcessing>()) return;
    TypeRowPtr what = all[static_cast<size_t>(index - 1)];
    if (int32_t amount = amountOf(*what); amount > 0) return selectFriend(what, amount);
    if (Alliance* club = Game::Me()->alliance(); club && (*club)["members"]->count() < 2)
        return (void)ModalMessage::Make(StringLocalized("club_nobody_to_ask", {what->getString("name_plural")}));
    StringLocalized question = _missingCollectionItem;
    question.apply({what->getString("name_plural")});
    ModalConfirm1::Make(question, [this, what](ModalConfirm1& ask) {
        _question = &ask;
        ask.initYesButtonText(_askForItem).initNoButtonText(_noResponseForItem);
        ask.initYesButtonCallback(whileAlive(this, [this, what] { missingItemConfirmYes(*what); }));
    });
}

// With what the player could give for it.
void Keepsakes::missingItemConfirmYes(const TypeRow& what) {
    std::string line = StringLocalized("looking_for", {what.getString("name_plural")}).value().string(), spares;
    for (const TypeRowPtr& item : items())
        if (amountOf(*item) > 1) spares += (spares.empty() ? "" : ", ") + item->getString("name").string();
    if (!spares.empty()) line += " " + StringLocalized("extra_items", {spares}).value().string();
    sayInClub(SharedChatClient::MessageType::User, line);
    Server::ClubItemAsk(what.id(), [](const ServerRequest& reply) {
        if (!reply.wasSuccessful()) explainRefusal(reply);
    });
}

void Keepsakes::selectFriend(const TypeRowPtr& what, int32_t count) {
    MonoModal::CloseModalsOfType<ModalProfileV2>();
    auto chosen = whileAlive(this, [this, what, count](User& who) {
        TypeRowPtr type = GiftRules::typeOf(keepsakeSet, what->id(), GiftRules::keepsakes);
        if (!type || !GiftingManager::MayGive(*type, who)) return;
        StringLocalized question = _giftCollectionConfirm;
        question.apply({what->getString("name"), Markup::literal(who.name()), count});
        ModalConfirm1::Make(question, [this, what, count, friend_ = Ref(&who)](ModalConfirm1& ask) {
            _question = &ask;
            ask.initYesButtonCallback(whileAlive(this, [this, what, friend_] {
                if (friend_) confirmSendItem(what, *friend_);
            }));
            ask.initNoButtonCallback(whileAlive(this, [this, what, count] { selectFriend(what, count); }));
        });
    });
    ModalProfileV2::Make(
        {.mode = ModalProfileV2::Mode::Select,
         .selectCallback = chosen,
         .isSelectable = false,
         .startTabId = ModalProfileV2::TabFriends,
         .offers = [](User& who) { return GiftRules::areClose(who) && GiftRules::canUse(who, GiftRules::keepsakes); }},
        [this](ModalProfileV2& friends) { _question = &friends; });
}

void Keepsakes::confirmSendItem(const TypeRowPtr& what, User& who) {
    TypeRowPtr type = GiftRules::typeOf(keepsakeSet, what->id(), GiftRules::keepsakes);
    if (!type) return;
    auto failedToSend = [group = TypeSelect::Select("gifting_groups", type->getInt("group"))](int32_t code) {
        if (group) GiftingManager::Explain(code, *group);
    };
    GiftingManager::GiftingSendAmount(
        type->id(), who, 1, failedToSend,
        [what, failedToSend, to = Ref(&who), self = Ref(this)](const ServerRequest& reply) {
            if (!reply.wasSuccessful()) return failedToSend(reply.code());
            if (!to) return;
            ModalMessage::Make(StringLocalized("shared_club_collection_area_sent_gift",
                                               {what->getString("name"), Markup::literal(to->name())}));
            if (self) self->itemsUpdated();
        });
}

// Turning in

void Keepsakes::tapTurnIn() {
    if (state<StateProcessing>() || items().empty()) return;
    SharedClubCardArea::StopAutoCall();
    if (!hasAllCollectionItems()) {
        Text tokens = Format::grouped(BookPayout::tokensOf(type()->getRaw("payout")));
        return ModalMessage::Make(StringLocalized("collect_club_collection", {tokens}));
    }
    toState<StateProcessing>();
}

void Keepsakes::allowTaps(bool allowed) {
    SharedClubCardArea::InteractButtons(allowed);
    ModalClubView::InteractButtons(allowed);
}

// The week may end while the keepsakes fly, so the server is asked at once.
void Keepsakes::tradeIn(double landed) {
    auto both = std::make_shared<Threader>(2, [this] { afterTradeIn(*std::exchange(_tradedIn, nullptr)); });
    Sequence(this).wait(landed).call([this, both] {
        if (!_tradedIn) _stopWaiting = WaitingVeil::cover(&_modalClubView->object());
        both->release();
    });
    Server::ClubTradeIn([self = Ref(this), both](const ServerRequest& reply) {
        if (!self) return reply.wasSuccessful() ? void(showPaid(reply)) : explainRefusal(reply);
        self->_tradedIn = keepReply(reply);
        both->release();
    });
}

// A keepsake leaves its slot for the chest. What the slot shows then is what he has left.
void Keepsakes::flyToChest(size_t slot, double at) {
    int32_t left = amountOf(*items()[slot]) - 1;
    Object* home = &_collectionItemSlots[slot]->object();
    Object* picture = home->child("picture");
    Vec2 place = picture->anchoredPosition();
    Sequence flight(this), away(this);
    ABAnimation::Anim_LiftMovePlace(away, *picture, _buttonTurnIn.get(), _durationTurnIn);
    flight.wait(at).call([this, picture] { picture->setParent(_anchor.get(), Placement::KeepWorld); }).append(away);
    flight.call([this] {
        tween::punchScale(clubPaysChest() ? _parentClubPayoutTransform : _parentTransform, {0.12f, -0.1f}, 0.35, 6);
    });
    flight.call([this, picture, home, place, left] {
        picture->setParent(home);
        picture->setSiblingIndex(0);
        picture->setAnchoredPosition(place);
        showAmount(*home, left);
        tween::scaleTo(picture, 1, 0.25);
        SoundPlayer::PlaySoundClip(_turnInAudio);
    });
}

void Keepsakes::afterTradeIn(const ServerRequest& reply) {
    if (_stopWaiting) _stopWaiting();
    if (!reply.wasSuccessful()) {
        allDone(false);
        return explainRefusal(reply);
    }
    showStanding(reply["rankInfo"]);
    Helpers::BigDataLog(Helpers::Log_type::QA, "club_collection_turnin", "2");
    afterClosing(showPaid(reply), whileAlive(this, [this] { allDone(true); }));
}

void Keepsakes::allDone(bool completed) {
    toState<StateTime>();
    itemsUpdated();
    allowTaps(true);
    Alliance* club = Game::Me()->alliance();
    if (club) updateStanding();  // others may have turned in theirs meanwhile
    TabulonRowPtr mine = completed && club ? (*club)["members"]->get(Game::Me()->id()) : nullptr;
    if (!mine) return;
    bool thisWeek = mine->getInt("claim_schedule") == Game::Me()->personal()->getInt("club_card_schedule");
    int32_t times = thisWeek ? mine->getInt("claim_count") : 1;
    sayInClub(SharedChatClient::MessageType::System,
              times < 2 ? StringLocalized("completed_collection", {Game::Me()->name()}).value()
                        : StringLocalized("completed_collection_many", {Game::Me()->name(), times}).value());
}

void Keepsakes::tapClubVsClub() {
    ModalClubVsClub::Make([week = scheduleId()](ModalClubVsClub& contest) { contest.init(week); });
}
