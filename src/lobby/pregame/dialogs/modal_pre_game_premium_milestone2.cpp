#include "lobby/pregame/dialogs/modal_pre_game_premium_milestone2.hpp"

#include "base/text/format.hpp"
#include "base/value/contents.hpp"
#include "base/value/convert.hpp"
#include "common/base/conversions.hpp"
#include "common/content/content_slot.hpp"
#include "common/format/durations.hpp"
#include "common/game/session.hpp"
#include "common/rules/player_room.hpp"
#include "common/scene_helpers/music.hpp"
#include "common/settings/settings.hpp"
#include "data/live/row_set.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "display/info/modal_currency_info.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/draw/renderer.hpp"
#include "engine/motion/tweens.hpp"
#include "engine/scene/scene.hpp"
#include "engine/text/label.hpp"
#include "features/collections/inventory/shared_currency_display1.hpp"
#include "features/liveops/core/live_ops.hpp"
#include "features/liveops/events/event_art.hpp"
#include "features/liveops/events/modal_limited_events.hpp"
#include "features/liveops/previews/shared_preview_area.hpp"
#include "features/passes/events/reward_milestones_operation.hpp"
#include "features/passes/panels/shared_progress_manager3.hpp"
#include "features/passes/panels/shared_progress_manager_v2.hpp"
#include "features/store/shop/open_shop.hpp"
#include "features/tutorial/run/tutorial_triggers.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/tabs/chicklet_tab.hpp"
#include "lobby/pregame/cards/shared_card_count_selector_v3.hpp"
#include "lobby/pregame/tiles/chicklet_pre_game.hpp"
#include "net/commands/live/operations.hpp"
#include "net/commands/live/schedule.hpp"
#include "net/pipeline/server_time.hpp"
#include "services/alerts/red_dot.hpp"

using EventPreGame = ModalPreGamePremiumMilestone2;

class EventPreGame::ParentState : public StateOf<EventPreGame> {};
class EventPreGame::StateProgress : public ParentState {};

class EventPreGame::StatePlayBingo : public ParentState {
    void enter() override {
        constexpr const char* tutorial = "progressionAsBingosPostGame";
        _m->_readyForTutorial = true;
        if (afterARound() && Game::Me()->personal()->getInt("economy") > 1 &&
            !Helpers::TutorialWasSeen("progressionAsBingosLobby") && !Helpers::TutorialWasSeen(tutorial))
            Helpers::TriggerTutorialWithKey(tutorial);
    }
};

class EventPreGame::StateLoading : public ParentState {
    void enter() override { toState<StatePlayBingo>(); }
};

const ClassInfo EventPreGame::info(
    "ModalPreGamePremiumMilestone2", &ModalPreGame::info, makes<EventPreGame>(),
    {field("_preview", &EventPreGame::_preview), field("_endPreview", &EventPreGame::_endPreview),
     field("_allFound", &EventPreGame::_allFound),
     field("_sharedProgressManager", &EventPreGame::_sharedProgressManager),
     field("_sharedProgressManagerV2", &EventPreGame::_sharedProgressManagerV2),
     field("_trackMascot", &EventPreGame::_trackMascot), field("_tabControl", &EventPreGame::_tabControl),
     field("_tabProgress", &EventPreGame::_tabProgress), field("_notifProgress", &EventPreGame::_notifProgress),
     field("_bingoTokenDisplay", &EventPreGame::_bingoTokenDisplay), field("_title", &EventPreGame::_title),
     field("_timeLeft", &EventPreGame::_timeLeft), field("_itemCount", &EventPreGame::_itemCount),
     field("_itemImages", &EventPreGame::_itemImages), field("_readyForTutorial", &EventPreGame::_readyForTutorial)},
    {method("tapProgress", &EventPreGame::tapProgress), method("tapCurrencyInfo", &EventPreGame::tapCurrencyInfo),
     method("tapHelp", &EventPreGame::tapHelp), method("tapDaubShop", &EventPreGame::tapDaubShop),
     method("tapToTheBooks", &EventPreGame::tapToTheBooks), method("tapPlayAnyway", &EventPreGame::tapPlayAnyway),
     method("tutorialEconScalingModal", &EventPreGame::tutorialEconScalingModal)});

namespace {
const DialogSample eventPreGameSample("pregame_event_*", nullptr);
}

void EventPreGame::Make(Step<EventPreGame> afterMake, const Text& prefabKey) {
    Helpers::LoadFullScreenBundles(prefabKey, [=] { MonoModal::Make<EventPreGame>({}, prefabKey, afterMake); });
}

void EventPreGame::make() {
    Tweens::current().setSpeed(1);
    _op = LiveOps::FindItemByData(data().value_or(Map()));
    if (Value track = entry("reward_milestone_id"); !track.none())
        _rewardMilestones = RewardMilestones::GetRewardMilestones(Helpers::ToInt32(track));
    else if (auto* event = dynamic_cast<RewardMilestonesLiveOperation*>(_op.get()))
        _rewardMilestones = event->rewardMilestones();
    // Its time can run out between a tap and this; whoever waits for it to close has yet to say so.
    if (!_op || !_rewardMilestones) {
        object().get<CanvasGroup>()->setAlpha(0);
        return void(nextFrame([this] { close(); }));
    }

    showStateObject("StatePlayBingo");  // the tiles are made in it
    ModalPreGame::make();
    *SharedProgressManager3::pieces = _rewardMilestones->getItemCount();
    showTrack();
    if (_bingoTokenDisplay) _bingoTokenDisplay->setShopTemplateKey(stockUpKey());
    showEvent();
    toState<StateLoading>();
    awaitEvent();
}

void EventPreGame::initPregameChicklet(ChickletPreGame& chicklet) {
    ModalPreGame::initPregameChicklet(chicklet);
    chicklet.updateRewardArt(itemPicture());
    chicklet.eventPregame = true;
    if (Value row = entry("item_generation_row"); !row.none()) chicklet.updateRoomItemGeneration(Helpers::ToInt32(row));
    chicklet.updateRoomLiveop(_op->id());
    chicklet.OnPlay.add(this, [this] { Helpers::MusicStartNew(music()); });  // a roll call may have played its own
}

void EventPreGame::onDestroyed() {
    if (_op) _op->modalOpened = false;
    ModalPreGame::onDestroyed();
}

// The event

Value EventPreGame::itemPicture() const {
    if (!_op->collectableIcon().empty()) return _op->collectableIcon();
    Value row = entry("item_generation_row");
    return row.none() ? Value(_rewardMilestones->sprite())
                      : TypeSelect::Select("lo_item_generation", row)->getRaw("sprite");
}

// What stands before a colon is for those who keep the calendar.
Text EventPreGame::eventName() const {
    if (!_op->data().has("name")) return _op->title();
    std::string name = Convert::text(_op->data()["name"]).string();
    return name.substr(name.find(':') + 1);
}

void EventPreGame::showEvent() {
    _title->setText(eventName());
    _itemCount->setText(Format::grouped(_rewardMilestones->getItemCount()));
    for (const Ref<Image>& image : _itemImages) Helpers::SetContent(image.get(), itemPicture());
    _cardSelector->setCardImages(*_op);
    if (_logo && entry("bundle").none() && !_op->promoImage().empty())
        Helpers::SetContent(_logo.get(), _op->promoImage());
    _endPreview->init(eventName());
    _eventTimer = TickingTimer(this, 1, [this] { updateEventTime(); });
    updateEventTime();
}

void EventPreGame::showTrack() {
    EventArt::showMascot(EventArt::address(EventArt::GenericMascotPath, *data()), _trackMascot.get());
    if (_sharedProgressManager) _sharedProgressManager->init(_rewardMilestones->id(), {.opId = _op->id()});
    if (!_sharedProgressManagerV2) return;
    std::optional<std::vector<Text>> filter;
    if (Value ids = entry("roll_call_filter"); ids.ifList()) {
        filter.emplace();
        for (const Value& id : *ids.ifList()) filter->push_back(Convert::text(id));
    }
    _sharedProgressManagerV2->init(Helpers::ToInt32(entry("premium_milestone_id")), filter, _op->id());
}

void EventPreGame::updateEventTime() {
    int32_t left = _op ? _op->endTime() - ServerTime::Now() : 0;
    _timeLeft->setText(left > 0 ? Helpers::TimeToHuman(left) : "--:--");
    _endPreview->object().setActive(left <= 0);
    if (left <= 0) _eventTimer.dispose();
}

void EventPreGame::awaitEvent() {
    if (_op->ended() || _op->isReady() || (_op->active() && _op->hasReset())) {
        _preview->object().destroy();
        return handleOpReady();
    }
    _preview->object().setActive(true);
    _preview->init(*_op);
    _readyListener = _op->onReady.add([this] { handleOpReady(); });
}

void EventPreGame::handleOpReady() {
    _readyListener = Connection();
    _itemCount->setText(Format::grouped(*SharedProgressManager3::pieces = _rewardMilestones->getItemCount()));
    _allFound->setActive(RewardMilestonesLiveOperation::AllFound());
    if (_notifProgress) _notifProgress->setupCustom(_op->alert());
    if (_tabProgress) _tabProgress->setAlert(_op->alert().get());
    if (_tabControl) _tabControl->onTabSelected.add(this, [this](int32_t id) { setTab(id); });
    // He comes for his last rewards. Only now do the tabs open their first one.
    if (_allFound->activeSelf() && _op->alert() && _op->alert()->count() > 0) nextFrame([this] { tapProgress(); });
    Value tutorials = entry("tutorials_milestone");
    Helpers::TriggerTutorials(listIn(tutorials), whileAlive(this, [this] { explain(); }));
}

void EventPreGame::explain() {
    Action rollCall = whileAlive(this, [this] { _op->modalOpenRollCall({}, &object()); });
    if (_op->ended() || _op->hasSeen()) return rollCall();
    if (!Helpers::settingZML(EducationPopSetting, 1)->canAfford()) {  // he knows how events work
        ServerBase::SchedulerSetFlag(_op->id(), "has_seen", 1);
        return rollCall();
    }
    int32_t tiered = Convert::integer32(entry("premium_milestone_id")).value_or(0);
    MonoModal::Make(Convert::text(entry("modal_education_key")), [=](MonoModal& education) {
        Server::LiveOpsPremiumEducationSeen(tiered);
        education.onClose.add(rollCall);
    });
}

// Taps

void EventPreGame::setTab(int32_t id) {
    if (id == 1) toState<StatePlayBingo>();
    if (id == 2) toState<StateProgress>();
}

void EventPreGame::tapProgress() {
    if (_tabControl && !state<StateProgress>()) _tabControl->selectById(2);
}

void EventPreGame::tapCurrencyInfo() {
    ModalCurrencyInfo::Make({.rowId = Helpers::ToInt32(entry("currency_id")),
                             .amount = _rewardMilestones->getItemCount(),
                             .picture = Convert::text(itemPicture())});
}

void EventPreGame::tapDaubShop() {
    Helpers::OpenShop(Helpers::ToInt32(entry("tabbed_shop_id")));
}

void EventPreGame::tapToTheBooks() {
    MonoModal::CloseAll();
    for (auto* list : Scene::current().findComponents<ModalLimitedEvents>()) list->close();  // no part of all
}

void EventPreGame::tapPlayAnyway() {
    Renderer::dissolve();
    _allFound->setActive(false);
}

void EventPreGame::tutorialEconScalingModal() {
    MonoModal::Make("modal_progression_economy_scaling");
}
