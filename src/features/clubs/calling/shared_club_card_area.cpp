#include "features/clubs/calling/shared_club_card_area.hpp"

#include "base/registry/convert_geometry.hpp"
#include "base/text/format.hpp"
#include "common/audio/sound_player.hpp"
#include "common/format/durations.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/settings.hpp"
#include "common/templates/templates.hpp"
#include "data/user/alliance.hpp"
#include "data/user/user.hpp"
#include "display/rules/ml_display.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/files/settings.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/scene/scene.hpp"
#include "engine/text/label.hpp"
#include "features/clubs/areas/shared_club_collection_area.hpp"
#include "features/clubs/areas/shared_club_completion_area.hpp"
#include "features/clubs/calling/shared_club_view_animations.hpp"
#include "features/clubs/card/shared_club_daub_log.hpp"
#include "features/clubs/hub/modal_club_view.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/social/friends/friend_manager.hpp"
#include "features/store/cost/resolve_ml.hpp"
#include "framework/buttons/anim_button.hpp"
#include "framework/dialogs/modal_confirm1.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/dialogs/refusal.hpp"
#include "framework/root/game.hpp"
#include "framework/screens/context.hpp"
#include "fx/skeleton/animation_sequence_skeleton.hpp"
#include "fx/tween/anchors.hpp"
#include "net/commands/social/clubs.hpp"
#include "net/pipeline/keep_reply.hpp"
#include "net/pipeline/server_time.hpp"
#include "services/ads/places/ad_placement.hpp"
#include "sync/events/event_sync.hpp"
#include "sync/local/local_inventory_manager.hpp"

using CardArea = SharedClubCardArea;

template <>
const std::vector<Field> ConvertStruct<CardArea::CardCellRadius>::fields{
    field("cells", &CardArea::CardCellRadius::cells)};

const ClassInfo CardArea::info(
    "SharedClubCardArea", &MonoStateMachine::info, makes<CardArea>(),
    {field("_animationBlocker", &CardArea::_animationBlocker),
     field("_animationBlockerDim", &CardArea::_animationBlockerDim),
     field("_clubBingoCard", &CardArea::_clubBingoCard),
     field("_cardArt", &CardArea::_cardArt),
     field("_clubViewAnimations", &CardArea::_clubViewAnimations),
     field("_modalClubView", &CardArea::_modalClubView),
     field("_completionArea", &CardArea::_completionArea),
     field("_callABallButton", &CardArea::_callABallButton),
     field("_callAutoButton", &CardArea::_callAutoButton),
     field("_callAndHoldButton", &CardArea::_callAndHoldButton),
     field("_stopButton", &CardArea::_stopButton),
     field("_plusButton", &CardArea::_plusButton),
     field("_minusButton", &CardArea::_minusButton),
     field("_buttonRefresh", &CardArea::_buttonRefresh),
     field("_buttonClose", &CardArea::_buttonClose),
     field("_callButtonTransform", &CardArea::_callButtonTransform),
     field("_holdAutoTextObject", &CardArea::_holdAutoTextObject),
     field("_stateCallingTransform", &CardArea::_stateCallingTransform),
     field("_buttonScaleUpDuration", &CardArea::_buttonScaleUpDuration),
     field("_buttonScaleDownDuration", &CardArea::_buttonScaleDownDuration),
     field("_buttonScaleUpAmount", &CardArea::_buttonScaleUpAmount),
     field("_buttonScaleDownAmount", &CardArea::_buttonScaleDownAmount),
     field("_textClubCardHelp", &CardArea::_textClubCardHelp),
     field("_maxCallConfirm", &CardArea::_maxCallConfirm),
     field("_betValueStringLocalized", &CardArea::_betValueStringLocalized),
     field("_currentCallValueText", &CardArea::_currentCallValueText),
     field("_clubScorevalue", &CardArea::_clubScorevalue),
     field("_clubRankValue", &CardArea::_clubRankValue),
     field("_adMLDisplay", &CardArea::_adMLDisplay),
     field("_buttonPress", &CardArea::_buttonPress),
     field("_bingoCompleteSfx", &CardArea::_bingoCompleteSfx),
     field("_boardSwapSfx", &CardArea::_boardSwapSfx),
     field("_chargeAnimation", &CardArea::_chargeAnimation),
     field("_chargeClip", &CardArea::_chargeClip),
     field("_cellRadius", &CardArea::_cellRadius),
     field("_suckCenter", &CardArea::_suckCenter),
     field("_suckBingoRadiusInterval", &CardArea::_suckBingoRadiusInterval),
     field("_suckBingoRadiusDuration", &CardArea::_suckBingoRadiusDuration),
     field("_chargeInsertPoint", &CardArea::_chargeInsertPoint),
     field("_greatJobTransform", &CardArea::_greatJobTransform),
     field("_greatJobCanvasGroup", &CardArea::_greatJobCanvasGroup),
     field("_textScaleUpDuration", &CardArea::_textScaleUpDuration),
     field("_textFadeOutDuration", &CardArea::_textFadeOutDuration),
     field("_rewardTransform", &CardArea::_rewardTransform),
     field("_rewardStartTransform", &CardArea::_rewardStartTransform),
     field("_rewardImage", &CardArea::_rewardImage),
     field("_rewardScaleUpDuration", &CardArea::_rewardScaleUpDuration),
     field("_rewardSequenceInsertPoint", &CardArea::_rewardSequenceInsertPoint),
     field("_rewardTweenDuration", &CardArea::_rewardTweenDuration),
     field("_itemSlots", &CardArea::_itemSlots),
     field("_rewardTweenScaleDown", &CardArea::_rewardTweenScaleDown)},
    {method("onDown", &CardArea::onDown), method("onUp", &CardArea::onUp), method("onClick", &CardArea::onClick),
     method("onHold", &CardArea::onHold), method("tapCallBall", &CardArea::tapCallBall),
     method("tapAutoCallBall", &CardArea::tapAutoCallBall),
     method("tapIncreaseCallValue", &CardArea::tapIncreaseCallValue),
     method("tapDecreaseCallValues", &CardArea::tapDecreaseCallValues),
     method("tapStopAutoBall", &CardArea::tapStopAutoBall), method("tapRefresh", &CardArea::tapRefresh),
     method("tapHelpCard", &CardArea::tapHelpCard), method("tapBingo", &CardArea::tapBingo),
     method("tapGetMore", &CardArea::tapGetMore), method("onAdViewed", &CardArea::onAdViewed)});

namespace {
const PerWorld<Ref<CardArea>> openCardArea;

// Another player on this device has his own: it says how many balls a tap spends.
std::string storedCallValue() {
    return "BetAmountStored/" + Game::Me()->id().string();
}

void setInteractable(const Ref<Button>& button, bool interactable) {
    if (button) button->setInteractable(interactable);
}
}  // namespace

// States

class CardArea::ParentState : public StateOf<CardArea> {
public:
    virtual void onClick() {}
    virtual void onHold() {}
};

class CardArea::StateCallParent : public ParentState {};

class CardArea::StateCall : public StateCallParent {
public:
    void enter() override {
        setInteractable(_m->_plusButton, _m->hasBalls());
        setInteractable(_m->_minusButton, _m->hasBalls());
    }
    void onClick() override { _m->tapCallBall(); }
    void onHold() override {
        if (!_m->_modalClubView || !_m->_modalClubView->inTutorial()) _m->tapAutoCallBall();
    }
};

class CardArea::StateCalling : public StateCallParent {
public:
    void enter() override {
        _m->setCallBallButtons();
        _m->_betValueStringLocalized.apply({_m->callValue()});
    }
    void exit() override {
        _m->_autoCallBall = false;
        if (_m->_stopButton)
            _m->_stopButton->object().setParent(_m->_stateCallingTransform.get(), Placement::KeepWorld);
    }
};

class CardArea::StateRefreshing : public ParentState {
public:
    void enter() override { setButtons(false); }
    void exit() override { setButtons(true); }

private:
    void setButtons(bool interactable) {
        setInteractable(_m->_buttonRefresh, interactable);
        setInteractable(_m->_buttonClose, interactable);
    }
};

class CardArea::StateNoBalls : public ParentState {
public:
    void enter() override {
        if (_m->_adMLDisplay && _m->_ap && _m->_adMLDisplay->chicklets().empty())
            _m->_adMLDisplay->show(_m->_ap->type()->getZML("payout"));
    }
};

// Whatever has not been shown yet is shown now.
class CardArea::StateBingo : public ParentState {
public:
    void enter() override {
        if (_m->_modalClubView) _m->_modalClubView->putOffTutorials();  // others have called the last number
        if (auto* calls = Scene::current().findComponent<SharedClubDaubLog>()) calls->leave();
        for (ActiveClubCardCell* view : _m->_clubBingoCard->cells())
            view->cell()->requestDaub(BingoCardCell::Reason::Club);
    }
};

class CardArea::StateProcessingBingo : public ParentState {
public:
    void enter() override { _m->startBingo(); }
};

void CardArea::determineState() {
    if (!_r || _claimingBingo) return;
    if (bingoReady()) return (void)toState<StateBingo>();
    if (hasBalls()) {
        if (_autoCallBall && state<StateCalling>()) return tapCallBall();
        return (void)toState<StateCall>();
    }
    constexpr int32_t filmForClubBalls = 5;
    _ap = AdPlayer::IsReady() ? AdPlayer::GetPlacement(filmForClubBalls) : nullptr;
    bool film = _ap && (_ap->isAvailable() || _ap->awaitsResult());  // what he has just watched may yet have to pay
    film ? (void)toState<StateNoBalls>() : (void)toState<StateCall>();
}

// Life

void CardArea::onCreated() {
    MonoStateMachine::onCreated();
    *openCardArea = this;
    _clubBalls = (*Game::Me())["currencies"]->getOrCreate(Constants::Currencies::ClubBallId);
    _clubBalls->onUpdate.add(this, [this](TabulonRow*) { playerChanged(); });
    (*Game::Me())["club_card_cells"]->OnFrameAfterChange.add(this, [this] { playerChanged(); });
    if (Value values = Helpers::settingJson("club_ball_call_values"); values.ifList())
        _callValues.assign(values.ifList()->begin(), values.ifList()->end());
    MonoModal::OnModalOpen->add(this, [this](MonoModal&) {
        if (_autoCallBall) stopAutoCall();  // nobody spends his balls where he does not see them
    });
    MonoModal::OnModalClose->add(this, [this](MonoModal&) { nextFrame([this] { playerChanged(); }); });
    setCallValue(true);
    if (_greatJobTransform) _greatJobTransform->setScale(0);
    if (_rewardTransform) _rewardTransform->setScale(0);
}

// The player's card and balls are known before the server has told the rest.
void CardArea::onStarted() {
    MonoStateMachine::onStarted();
    if (!_card) setupCard();
    countBalls();
}

void CardArea::onDestroyed() {
    if (_calling) countBalls();  // nobody waits for the end of this call
    for (int i = 0; i < 5; ++i) ABAnimation::PDestroy("clubBall" + std::to_string(i));
    if (auto* log = Scene::current().findComponent<SharedClubDaubLog>()) log->leave();
    MonoStateMachine::onDestroyed();
}

void CardArea::init(const ServerRequest& reply) {
    _r = keepReply(reply);
    _isBulkEnabled = Helpers::settingBool("club_ball_bulk_enabled", false);
    for (auto [button, bulk] :
         {std::pair(&_callABallButton, false), {&_callAutoButton, false}, {&_callAndHoldButton, true}})
        if (*button) (*button)->object().setActive(bulk == _isBulkEnabled);
    countBalls();
    updateScore(reply);
    setupCard();
    determineState();
    if (_modalClubView && !_modalClubView->hasAvailableTutorials()) tryPopNews();
}

void CardArea::setupCard() {
    if (_cardArt) _cardArt->destroy();
    auto before = std::exchange(_card, std::make_shared<BingoClubCard>());
    _clubBingoCard->init(*_card);
}

void CardArea::playerChanged() {
    bool claimed = state<StateBingo>() && !ClubCardRows::allConfirmed();  // by his other device
    if (_calling || _replaying || !(state<StateCall>() || state<StateNoBalls>() || claimed)) return;
    bool seen = _modalClubView && _modalClubView->isOnTop() && _modalClubView->introAnimationDone();
    if (!seen) return determineState();
    if (ClubCardRows::daubed().empty())
        setupCard();  // it may be the next one, or the server has confirmed more than he had heard of
    else if (!ServerRequest::IsAsked("ClubCardConfirm"))  // else he has seen them, and the server has yet to say so
        return replay(true);
    determineState();
}

int32_t CardArea::scheduleId() const {
    return static_cast<int32_t>((*_r)["collection"]["id"].integer());
}
bool CardArea::bingoReady() const {
    return Game::Me()->personal()->getInt("club_card_schedule") == scheduleId() && ClubCardRows::allConfirmed();
}

// What can be pressed

void CardArea::StopAutoCall() {
    if (CardArea* area = openCardArea->get()) area->stopAutoCall();
}
void CardArea::stopAutoCall() {
    _autoCallBall = false;
    if (!_calling) return determineState();  // else the end of the call does
    if (!state<StateCalling>()) return;
    toState<StateCall>();
    if (chosenAmount() == 1) unblock();  // he may leave, as when he calls one by hand
}

void CardArea::InteractButtons(bool active) {
    CardArea* area = openCardArea->get();
    if (!area) return;
    for (const Ref<AnimButton>* button :
         {&area->_callAndHoldButton, &area->_callAutoButton, &area->_callABallButton, &area->_buttonRefresh})
        setInteractable(*button, active);
}

void CardArea::onUp() {
    SoundPlayer::PlaySoundClip(_buttonPress);
}
void CardArea::onClick() {
    if (auto* here = state<ParentState>()) here->onClick();
}
void CardArea::onHold() {
    SoundPlayer::PlaySoundClip(_buttonPress);
    if (auto* here = state<ParentState>()) here->onHold();
}
// A full card outlasts the week, its keepsake does not.
void CardArea::tapBingo() {
    if (!state<StateBingo>()) return;
    Action claim = whileAlive(this, [this] {
        if (state<StateBingo>()) toState<StateProcessingBingo>();
    });
    SharedClubCollectionArea* week = _modalClubView ? _modalClubView->ClubCollectionArea() : nullptr;
    if (!week || !week->keepsakeComesTooLate()) return claim();
    ModalConfirm1::MakeParting(
        StringLocalized("club_bingo_late", {Helpers::TimeToHuman(std::max(week->endTime() - ServerTime::Now(), 1))}),
        claim);
}
void CardArea::tapStopAutoBall() {
    StopAutoCall();
}
void CardArea::tapGetMore() {
    MonoModal::Make("modal_shop_stockup_club_balls");
}
void CardArea::tapHelpCard() {
    ModalMessage::Make(_textClubCardHelp);
}
void CardArea::onAdViewed(const Value& payout) {
    ModalItemsReceived::Make(*payout.as<TabulonMLPtr>());
}

// How many balls a call takes

Text CardArea::callValue() const {
    return _callValues.empty() ? Text("1") : Convert::text(_callValues[static_cast<size_t>(_currentCallValue)]);
}
int32_t CardArea::chosenAmount() const {
    return isMaxCallSet() ? -1 : Convert::integer32(callValue()).value_or(1);
}
// Who has fewer than he has chosen calls those.
int32_t CardArea::getCurrentBetAmount() const {
    return std::min(chosenAmount(), clubBalls());
}

void CardArea::stepCallValue(int by) {
    int values = std::max(1, static_cast<int>(_callValues.size()));
    _currentCallValue = (_currentCallValue + by + values) % values;
    setCallValue(false);
    popCallButton();
}

void CardArea::setCallValue(bool setFromPlayerPrefs) {
    if (setFromPlayerPrefs) {
        int64_t stored = Settings::current().integer(storedCallValue());
        if (stored > 0 && stored < std::ssize(_callValues)) _currentCallValue = static_cast<int>(stored);
    }
    if (_currentCallValueText)
        _currentCallValueText->setText(isMaxCallSet() ? callValue() : "x" + callValue().string());
    _callReq =
        TabulonML::Make(Helpers::settingString("club_call_ball_req", "[]"), static_cast<float>(_currentCallValue));
    if (_holdAutoTextObject) _holdAutoTextObject->setActive(!isMaxCallSet());
    Settings::current().set(storedCallValue(), int64_t{_currentCallValue});
}

void CardArea::popCallButton() {
    if (!_callButtonTransform) return;
    Sequence(this)
        .append(tween::scaleTo(_callButtonTransform, _buttonScaleUpAmount, _buttonScaleUpDuration))
        .append(tween::scaleTo(_callButtonTransform, _buttonScaleDownAmount, _buttonScaleDownDuration))
        .append(tween::scaleTo(_callButtonTransform, 1, _buttonScaleDownDuration));
}

// Calling

void CardArea::tapCallBall() {
    if (_calling || _claimingBingo) return;
    if (!hasBalls()) return tapGetMore();
    if (auto* events = Context::Get<EventSync>()) events->runAutoJoin();
    if (isMaxCallSet()) return callMax();
    getCurrentBetAmount() > 1 ? callWithBetAmount() : trySingleCall();
}

void CardArea::tapAutoCallBall() {
    if (!hasBalls()) {
        popCallButton();
        return tapGetMore();
    }
    _autoCallBall = true;
    tapCallBall();
}

void CardArea::cannotPay(const TabulonMLPtr& cost) {
    if (std::exchange(_autoCallBall, false)) determineState();
    ResolveML(cost, whileAlive(this, [this] { tapCallBall(); }));
}

void CardArea::trySingleCall() {
    TabulonMLPtr cost = Helpers::settingZML(Constants::Settings::ClubBallCost, 1);
    if (!cost->canAfford()) return cannotPay(cost);
    transitionToCallingState();
    if (_autoCallBall) block(false);
    _clubViewAnimations->callSingleBallAnimation([this] { afterCall(); }, _autoCallBall);
}

void CardArea::callWithBetAmount() {
    if (getCurrentBetAmount() == chosenAmount() && !_callReq->canAfford()) return cannotPay(_callReq);
    callBulk();
}

void CardArea::callMax() {
    TabulonMLPtr cost = Helpers::settingZML(Constants::Settings::ClubBallCost, 1);
    if (!cost->canAfford()) return cannotPay(cost);
    if (std::exchange(_isMaxCallModalMade, true)) return;
    ModalConfirm1::Make(_maxCallConfirm, Action(whileAlive(this, [this] { callBulk(); })),
                        [area = Ref(this)](ModalConfirm1& question) {
                            question.onClose.add([area] {
                                if (area) area->_isMaxCallModalMade = false;
                            });
                        });
}

void CardArea::callBulk() {
    if (_calling) return;
    transitionToCallingState();
    block(true);
    _clubBallAmountBefore = clubBalls();
    Server::ClubBallBulkCallWithBet(getCurrentBetAmount(),
                                    whileAlive(this, [this](const ServerRequest& reply) { afterMaxCall(reply); }));
}

void CardArea::afterMaxCall(const ServerRequest& reply) {
    auto kept = keepReply(reply);
    auto done = [this, kept] {
        afterCall();
        updateScore(*kept);
    };
    if (reply.wasSuccessful())
        return _clubViewAnimations->callMaxAnimation(_clubBallAmountBefore - clubBalls(), reply, done);
    if (!ClubCardRows::full()) explainRefusal(reply);
    _autoCallBall = false;
    done();
}

void CardArea::transitionToCallingState() {
    if (!_autoCallBall && !state<StateCall>()) toState<StateCall>();
    if (_autoCallBall && !state<StateCalling>()) toState<StateCalling>();
    setCallBallButtons();
}
void CardArea::setCallBallButtons() {
    _calling = true;
    InteractButtons(false);
}
void CardArea::resetCallBallButtons() {
    if (_autoCallBall) return;
    InteractButtons(true);
    unblock();  // he may have stopped while the server confirmed what he had seen
}

// While balls are called without end, the way to stop them lies above what keeps all other taps off.
void CardArea::block(bool dimmed) {
    _animationBlocker->setActive(true);
    tween::fadeTo(_animationBlockerDim, dimmed ? 1 : 0, 0.25);
    if (!_autoCallBall || !_stopButton) return;
    Game::WaitTillEndOfFrame(whileAlive(this, [this] {
        if (state<StateCalling>()) _stopButton->object().setParent(_animationBlocker.get(), Placement::KeepWorld);
    }));
}
void CardArea::unblock() {
    tween::fadeTo(_animationBlockerDim, 0, 0.25);
    _animationBlocker->setActive(false);
}

// Both kinds of call end here: what the player has seen is his.
void CardArea::afterCall() {
    if (_autoCallBall)
        tween::fadeTo(_animationBlockerDim, 0, 0.25);
    else
        unblock();
    countBalls();
    if (ClubCardRows::daubed().empty()) return callDone();
    showHits();
    Server::ClubCardConfirm(whileAlive(this, [this](const ServerRequest&) {
        showHits();
        callDone();
    }));
}

void CardArea::countBalls() {
    if (auto* shown = LocalInventoryManager::Instance())
        for (int32_t currency : {Constants::Currencies::PinkTicketId, Constants::Currencies::ClubBallId})
            shown->resetLocalRow("currencies", {currency});
}

// Also what others have called in the moment before the server confirmed the rest.
void CardArea::showHits() {
    for (ActiveClubCardCell* view : _clubBingoCard->cells()) {
        TabulonRowPtr row = ClubCardRows::at(view->cell()->letter(), view->cell()->row());
        if (row && row->getInt("value") == view->cell()->number() && row->getString("status") != "Open")
            view->cell()->requestDaub(BingoCardCell::Reason::Club);
    }
}

void CardArea::callDone() {
    _calling = false;
    determineState();
    resetCallBallButtons();
}

void CardArea::updateScore(const ServerRequest& reply) {
    const Value& place = reply["rankInfo"];
    if (!reply.wasSuccessful() || place.none()) return;
    if (_clubScorevalue) _clubScorevalue->setText(Format::grouped(place["score"].integer()));
    if (_clubRankValue)
        _clubRankValue->setText(place["rank"].integer() == 0 ? Text("-") : Convert::text(place["rank"]));
}

// What happened while the player was away

void CardArea::tapRefresh() {
    if (!_r || _calling || _claimingBingo) return;
    toState<StateRefreshing>();
    Server::ClubCollection(false, whileAlive(this, [this](const ServerRequest& reply) {
                               refreshClubBalls();
                               updateScore(reply);
                               if (_completionArea) _completionArea->updateMembers();
                           }));
}

void CardArea::refreshClubBalls() {
    countBalls();
    if (!ClubCardRows::daubed().empty()) return replay(true);
    Game::DelayedCallback(whileAlive(this, [this] { determineState(); }), 1);
}

void CardArea::replay(bool atOnce) {
    _replaying = true;
    SharedClubDaubLog::Make(_card, atOnce, whileAlive(this, [this] {
                                _replaying = false;
                                showHits();
                                determineState();
                            }));
}

void CardArea::tryPopNews() {
    if (_modalClubView->introAnimationDone()) return popNews();
    _modalClubView->IntroAnimationComplete.add(this, [this] { popNews(); });
}

void CardArea::popNews() {
    constexpr const char* news = "modal_club_news_updated";
    Alliance* club = Game::Me()->alliance();
    Text author = std::to_string(club ? club->descriptionPrivateAuthor() : 0);
    bool unread = club && !club->descriptionPrivate().empty() && author != "0" && !FriendManager::isBlocked(author) &&
                  Game::Me()->personal()->getInt("alliance_news_seen") < club->descriptionPrivateTimestamp();
    if (!unread || !Helpers::GetPrefabRow(news)) return checkBallCalls();
    ServerBase::AlliancesSeenNews();
    MonoModal::Make(news, [area = Ref(this)](MonoModal& dialog) {
        dialog.onClose.add([area] {
            if (area) area->checkBallCalls();
        });
    });
}

void CardArea::checkBallCalls() {
    if (!ModalClubView::IsClubOpen() || ClubCardRows::daubed().empty()) return;
    replay(false);
}
