#include "features/liveops/events/chicklet_event_room_card_base.hpp"

#include "base/value/convert.hpp"
#include "common/base/conversions.hpp"
#include "common/content/content_slot.hpp"
#include "common/format/durations.hpp"
#include "common/rules/player_room.hpp"
#include "common/settings/logging.hpp"
#include "common/templates/templates.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/button.hpp"
#include "features/liveops/core/live_ops.hpp"
#include "features/liveops/events/event_art.hpp"
#include "features/liveops/panels/modal_events1.hpp"
#include "features/passes/targets/event_tiers.hpp"
#include "framework/core/promise.hpp"
#include "net/pipeline/server_time.hpp"
#include "services/alerts/red_dot.hpp"

namespace {
size_t targetsClaimed(const RewardMilestones& track) {
    return static_cast<size_t>(std::ranges::count_if(
        track.milestones(), [&](const Milestone* milestone) { return milestone->target() <= track.lastClaim(); }));
}
}  // namespace

class ChickletEventRoomCardBase::StateLoading : public StateOf<ChickletEventRoomCardBase> {
    void enter() override {
        _m->_eventButton->setInteractable(false);
        _m->startTimer();
    }
};

class ChickletEventRoomCardBase::StatePreview : public StateOf<ChickletEventRoomCardBase> {
    void enter() override {
        _m->_eventButton->object().setActive(false);  // so that a lesson's hand finds the card that can be tapped
        _m->startTimer();
    }
};

class ChickletEventRoomCardBase::StateRunning : public StateOf<ChickletEventRoomCardBase> {
    void enter() override {
        _m->_liveOp->alertInit();
        if (_m->_liveOp->hasReset() || _m->_forceShowTime) return setUp();
        _m->_eventButton->setInteractable(false);
        _m->_loadingSpinner->setActive(true);
        _ready = _m->_liveOp->onReady.add(this, [this] { setUp(); });
    }
    void exit() override { _m->_rewardMilestonesFree = _m->_rewardMilestonesPaid = nullptr; }

    void setUp() {
        _ready.disconnect();
        _m->_loadingSpinner->setActive(false);
        _m->_eventButton->object().setActive(true);
        _m->_eventButton->setInteractable(true);
        _m->_redDot->setupCustom(_m->_liveOp->alert());
        _m->_progressBarHolder->setActive(!_m->_modalPrefabKey.empty());
        if (!_m->_modalPrefabKey.empty()) _m->_premiumMilestonRow ? followTiers() : followTrack();
        _m->startTimer();
    }

    void followTrack() {
        Value id = Helpers::PrefabGet(_m->_modalPrefabKey, "reward_milestone_id");
        _track = RewardMilestones::GetRewardMilestones(Helpers::ToInt32(id));
        _track->onLastClaimUpdated.add(this, [this] { _m->setRegularProgressDisplay(*_track); });
        _m->setRegularProgressDisplay(*_track);
    }

    void followTiers() {
        _m->_premiumMilestonRow->onUpdate.add(this, [this](TabulonRow*) { followTier(); });
        followTier();
    }
    void followTier() {
        _m->premiumMilestoneTierInit();
        auto show = [this] { _m->setPremiumProgressDisplay(); };
        _free = _m->_rewardMilestonesFree->onLastClaimUpdated.add(this, show);
        _paid = _m->_rewardMilestonesPaid->onLastClaimUpdated.add(this, show);
        show();
    }

    RewardMilestonesPtr _track;
    ScopedConnection _ready, _free, _paid;
};

using EventCard = ChickletEventRoomCardBase;
const ClassInfo EventCard::info("ChickletEventRoomCardBase", &MonoChicklet::info, makes<EventCard>(),
                                {field("_redDot", &EventCard::_redDot),
                                 field("_eventTime", &EventCard::_eventTime),
                                 field("_progressFill", &EventCard::_progressFill),
                                 field("_progressText", &EventCard::_progressText),
                                 field("_title", &EventCard::_title),
                                 field("_glow", &EventCard::_glow),
                                 field("_eventButton", &EventCard::_eventButton),
                                 field("_progressBarHolder", &EventCard::_progressBarHolder),
                                 field("_newBanner", &EventCard::_newBanner),
                                 field("_loadingSpinner", &EventCard::_loadingSpinner),
                                 field("_forceShowTime", &EventCard::_forceShowTime),
                                 field("_logo1", &EventCard::_logo1),
                                 field("_logo2", &EventCard::_logo2),
                                 field("_logo3", &EventCard::_logo3),
                                 field("_backgrond", &EventCard::_backgrond),
                                 field("_mascotAnchor", &EventCard::_mascotAnchor),
                                 field("_loadingString", &EventCard::_loadingString),
                                 field("_tierStateMachine", &EventCard::_tierStateMachine),
                                 field("_collectionStateMachine", &EventCard::_collectionStateMachine),
                                 field("_mascotPath", &EventCard::_mascotPath),
                                 field("_backgroundPath", &EventCard::_backgroundPath),
                                 field("_logoPath", &EventCard::_logoPath)},
                                {method("tapButton", &EventCard::tapButton)});

const ClassInfo ChickletEventLocked::info("ChickletEventLocked", &MonoChicklet::info, makes<ChickletEventLocked>());

void EventCard::init() {
    if (!_data) _data = Map();
    setupBundlePaths();
    if (_collectionStateMachine) _collectionStateMachine->toState<StateCollectorNotOwned>();
    if (_data->has("premium_milestone_id"))
        premiumMilestoneTierInit();
    else
        Helpers::Log("No premium milestone key found in card base prefab data. Regular milestone event setup.");
    if (!_data->has("active_ml")) return object().destroy();
    showArt();

    TabulonMLPtr active = TabulonML::Make((*_data)["active_ml"]);
    if (active->canAfford()) return afterInit();
    object().setActive(false);
    _activeML = std::move(active);
    _activeML->activateEvents();
    _activeML->onProgress.add(this, [this](TabulonML& condition) {
        if (!condition.canAfford()) return;
        condition.onProgress.removeAll(this);
        object().setActive(true);
        afterInit();
    });
}

void EventCard::setupBundlePaths() {
    Text logo = EventArt::address(EventArt::GenericLogoPathPME, *_data);
    if (!_logoPath.empty() || logo.empty()) return;
    _logoPath = logo;
    _backgroundPath = EventArt::address(EventArt::GenericBackgroundPath, *_data);
    _mascotPath = EventArt::address(EventArt::GenericMascotPath, *_data);
}

// A card without a pack's logo has one in its template, whose shade and gleam follow it.
void EventCard::showArt() {
    for (Image* logo : {_logo1.get(), _logo2.get(), _logo3.get()}) {
        if (!logo) continue;
        if (_logoPath.empty())
            logo->setSprite(_logo1->sprite());
        else
            Helpers::SetContent(logo, _logoPath);
    }
    if (!_backgroundPath.empty()) Helpers::SetContent(_backgrond.get(), _backgroundPath);
    if (!_mascotPath.empty() && _mascotAnchor)
        Helpers::CreateSceneObject(_mascotPath, [](Object& mascot) { mascot.setScale(0.5f); }, _mascotAnchor.get());
}

void EventCard::premiumMilestoneTierInit() {
    EventTiers tiers(Helpers::ToInt32((*_data)["premium_milestone_id"]));
    _premiumMilestonRow = tiers.row();
    _tier = tiers.completed();
    _rewardMilestonesFree = tiers.free(_tier);
    _rewardMilestonesPaid = tiers.paid(_tier);
}

void EventCard::afterInit() {
    _modalPrefabKey = Convert::text((*_data)["modal_prefab"]);
    _liveOp = getLiveOp();
    if (!_liveOp) return object().destroy();
    toState<StateLoading>();
    if (_title) _title->setText(_liveOp->title());
    if (const Text* colour = _liveOp->displayContent()["color"].ifText(); colour && _glow)
        _glow->setColour(Helpers::stringToColor(*colour));
    _progressText->setText("");
    _newBanner->setActive(false);
    showCollection(true);
    _liveOp->onEnded.add(this, [this] { object().destroy(); });
    _redDot->setupCustom(_liveOp->alert());
    determineState();
}

LiveOperation* EventCard::getLiveOp() const {
    if (!_data->has("scheduler_id") && !_data->has("scheduler_thread"))
        Log::error("Scheduler ID not found in prefab data - " + object().name().string());
    return LiveOps::FindItemByData(*_data);
}

void EventCard::determineState() {
    if (isRunning())
        toState<StateRunning>();
    else if (isPreview())
        toState<StatePreview>();
}

int32_t EventCard::startTime() const {
    return _liveOp ? _liveOp->startTime() : 0;
}
int32_t EventCard::endTime() const {
    return _liveOp ? _liveOp->endTime() : 0;
}
bool EventCard::isRunning() const {
    return _liveOp && _liveOp->active();
}
bool EventCard::isPreview() const {
    return _liveOp && _liveOp->preview();
}

void EventCard::startTimer() {
    if (!_eventTimer.ticking()) _eventTimer = TickingTimer(this, 1, [this] { updateTimer(); });
    updateTimer();
}

void EventCard::updateTimer() {
    if (state<StateLoading>()) return showLoadingText();
    int32_t now = ServerTime::Now();
    if (isRunning()) {
        if (!state<StateRunning>()) toState<StateRunning>();
        _eventTime->setText(Helpers::TimeToHuman(endTime() - now));
    } else if (isPreview())
        _eventTime->setText(Helpers::TimeToHuman(startTime() - now));
    if (now >= endTime()) object().destroy();
}

// One, two, three dots, and one again.
void EventCard::showLoadingText() {
    auto shows = [&](const char* dots) { return _eventTime->text().view().find(dots) != std::string_view::npos; };
    const char* dots = shows("...") ? "." : shows("..") ? "..." : shows(".") ? ".." : "";
    _eventTime->setText(_loadingString.value().string() + dots + "\t\t");
}

void EventCard::showProgress(size_t reached, size_t total) {
    _progressText->setText(std::to_string(reached) + "/" + std::to_string(total));
    _progressFill->setFillAmount(total == 0 ? 0 : static_cast<float>(reached) / static_cast<float>(total));
}

void EventCard::setRegularProgressDisplay(const RewardMilestones& track) {
    showProgress(targetsClaimed(track), track.milestones().size());
}

void EventCard::setPremiumProgressDisplay() {
    showProgress(std::max(targetsClaimed(*_rewardMilestonesFree), targetsClaimed(*_rewardMilestonesPaid)),
                 _rewardMilestonesFree->milestones().size());
    if (_tier == 0) _tierStateMachine->toState<StateTierBronze>();
    if (_tier == 1) _tierStateMachine->toState<StateTierSilver>();
    if (_tier == 2) _tierStateMachine->toState<StateTierGold>();
    if (_tier == 3) {
        _progressText->object().setActive(false);
        _tierStateMachine->toState<StateTierGoldCompleted>();
    }
    if (!_collectionStateMachine) return;
    if (_premiumMilestonRow->getInt("collector_edition_bought") >= 1)
        _collectionStateMachine->toState<StateCollectorOwned>();
    else
        _collectionStateMachine->toState<StateCollectorNotOwned>();
}

void EventCard::showCollection(bool shown) {
    if (_collectionStateMachine) _collectionStateMachine->object().setActive(shown);
}

bool EventCard::checkForNewBanner() {
    if (!_liveOp || _liveOp->LiveOperation::hasSeen()) return false;
    showCollection(false);
    _newBanner->setActive(true);
    return true;
}

void EventCard::tapButton() {
    if (!state<StateRunning>()) return;
    _newBanner->setActive(false);
    showCollection(true);
    // Who listens now is told of the end of the dialog, whatever has become of this card by then.
    Action closed = onEventModalClosed.snapshot();
    if (_modalPrefabKey.empty()) {
        if (!_data->has("chicklet_event_panel"))
            return Log::error("modal_prefab in prefab data was not assigned for prefab " + object().name().string());
        Text panel = Convert::text((*_data)["chicklet_event_panel"]);
        return ModalEvents1::Make([=](ModalEvents1& events) { events.init(panel, false, closed); });
    }

    _loadingSpinner->setActive(true);
    onEventPressed();
    // A dialog that cannot be had must not leave the list frozen.
    Promise opened([closed, spinner = _loadingSpinner] {
        if (spinner) spinner->setActive(false);
        if (closed) closed();
    });
    Helpers::LoadFullScreenBundles(_modalPrefabKey, [opened, key = _modalPrefabKey, spinner = _loadingSpinner] {
        MonoModal::Make<MonoModal>([opened](MonoModal& dialog) { dialog.onClose.add(opened); }, key,
                                   [spinner](MonoModal&) {
                                       if (spinner) spinner->setActive(false);
                                   });
    });
}

void EventCard::onDestroyed() {
    MonoChicklet::onDestroyed();
    _eventTimer.dispose();
    if (_activeML) _activeML->dispose();
}
