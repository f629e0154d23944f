#include "features/liveops/events/shared_progression_lobby_events.hpp"

#include "base/value/convert.hpp"
#include "common/audio/sound_player.hpp"
#include "common/base/conversions.hpp"
#include "common/rules/feature_unlocks.hpp"
#include "common/settings/constants.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "display/loading/shared_event_loading_screen.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/button.hpp"
#include "features/liveops/core/live_ops.hpp"
#include "features/liveops/events/chicklet_featured_event.hpp"
#include "features/liveops/events/event_order.hpp"
#include "features/liveops/events/modal_limited_events.hpp"
#include "framework/canvas/bring_forward.hpp"
#include "framework/core/promise.hpp"
#include "framework/lists/mono_tray2.hpp"
#include "framework/root/game.hpp"
#include "framework/widgets/shared_popup_text.hpp"

using Constants::FeatureUnlocks::EventsId;
using EventStrip = SharedProgressionLobbyEvents;

// One key whose operation is in the calendar. It has an item while its condition is met.
class EventStrip::FeaturedEvent : public Tracked {
public:
    FeaturedEvent(EventStrip& strip, TypeRowPtr row, LiveOperation& op)
        : _shared(strip), _prefabType(std::move(row)), _op(op) {}
    ~FeaturedEvent() override {
        if (_activeML) _activeML->dispose();
        if (_chicklet) _chicklet->object().destroy();
    }

    void init(bool toggleNewBadge, Action onInitComplete) {
        _toggleNewBadge = toggleNewBadge;
        if (toggleNewBadge)
            _op.schedulerDataRow()->onUpdate.add(this, [this](TabulonRow*) {
                if (_chicklet) _chicklet->toggleNewBadge(true);
            });
        if (Value condition = data()["active_ml"]; !condition.none()) {
            _activeML = TabulonML::Make(condition);
            _activeML->activateEvents();
            _activeML->onProgress.add(this, [this](TabulonML& changed) {
                bool was = std::exchange(_isActive, changed.canAfford());
                if (was != _isActive) _shared.followChange();
            });
            _isActive = _activeML->canAfford();
        }
        _isActive ? create(std::move(onInitComplete)) : onInitComplete();
    }

    // Gives it an item, or takes that away. True when it is ready now and was not, or the other way round.
    bool refresh() {
        bool wasReady = isReady();
        if (_isActive && !isReady() && !_coming) create({});
        if (!_isActive && isReady()) _chicklet->object().destroy();
        return isReady() != wasReady;
    }

    bool isReady() const { return bool(_chicklet); }
    ChickletProgressionLobbyFeaturedEvent* chicklet() const { return _chicklet.get(); }
    Map data() const { return _prefabType->getJsonDictionary("data").value_or(Map()); }

private:
    void create(Action then) {
        _coming = true;
        Promise done(whileAlive(this, [this, then] {
            _coming = false;
            if (then) then();
        }));
        auto made = whileAlive(this, [this, done](Object& item) {
            _chicklet = item.get<ChickletProgressionLobbyFeaturedEvent>();
            if (_chicklet) {
                _chicklet->init(_prefabType);
                _chicklet->toggleNewBadge(_toggleNewBadge);
            }
            item.setActive(false);
            done();
        });
        Helpers::CreateSceneObject(_prefabType->getString("path"), made, _shared._featuredChickletParent.get());
    }

    EventStrip& _shared;
    TypeRowPtr _prefabType;
    LiveOperation& _op;
    TabulonMLPtr _activeML;
    Ref<ChickletProgressionLobbyFeaturedEvent> _chicklet;
    bool _isActive = true, _toggleNewBadge = false, _coming = false;
};

const ClassInfo EventStrip::info(
    "SharedProgressionLobbyEvents", &MonoStateMachine::info, makes<EventStrip>(),
    {field("_featuredChickletParent", &EventStrip::_featuredChickletParent), field("_button", &EventStrip::_button),
     field("_levelReq", &EventStrip::_levelReq), field("_tutorialHighlight", &EventStrip::_tutorialHighlight),
     field("_sharedBundleLoader", &EventStrip::_sharedBundleLoader), field("_tabTray2", &EventStrip::_tabTray2),
     field("_sharedLockedPopupText", &EventStrip::_sharedLockedPopupText),
     field("_rotateActiveEvents", &EventStrip::_rotateActiveEvents), field("_openToEvent", &EventStrip::_openToEvent),
     field("_disableTabTray", &EventStrip::_disableTabTray), field("_lockedButtonSfx", &EventStrip::_lockedButtonSfx)},
    {method("tapFeaturedEvent", &EventStrip::tapFeaturedEvent),
     method("setButtonTutorialHighlight", &EventStrip::setButtonTutorialHighlight)},
    {function("Make", &EventStrip::Make)});

EventStrip* EventStrip::Make() {
    return Helpers::Create<EventStrip>("shared/sharedProgressionLobbyFeaturedEvent");
}
EventStrip::~SharedProgressionLobbyEvents() = default;

void EventStrip::onStarted() {
    determineState();
    if (!state<StateLocked>()) return;
    // The level that opens the events is often reached right here, in the lobby.
    Game::Me()->defaultRow()->onUpdate.add(state(), [this](TabulonRow*) {
        if (!Helpers::IsFeatureUnlocked(EventsId)) return;
        determineState();
        showCurrent();
    });
}

void EventStrip::onDestroyed() {
    MonoStateMachine::onDestroyed();
    _currentFeatured = nullptr;
    _featuredEvents.clear();
}

void EventStrip::determineState() {
    _button->setInteractable(true);
    if (Helpers::IsFeatureUnlocked(EventsId)) return void(toState<StateUnlocked>());
    if (_levelReq) _levelReq->setText(std::to_string(Helpers::getFeatureLevelReq(EventsId)));
    toState<StateLocked>();
}

void EventStrip::getKeys(const List& keys) {
    _keys = keys;
    LiveOps::OnGathered->add(this, &EventStrip::showEvents);
    if (LiveOps::IsCreated()) showEvents();
}

// Also when a later calendar has brought others.
void EventStrip::showEvents() {
    _rotatingEventsSequence.kill();
    _currentFeatured = nullptr;
    _featuredEvents.clear();
    _eventsReadyThread = std::make_unique<Threader>(1, [this] { afterEventsReady(); });
    bool badgeGiven = false;
    std::vector<Text> named;
    for (const Value& key : _keys) named.push_back(Convert::text(key));
    for (const Text& key : InEventOrder(named)) {
        LiveOperation* op = LiveOps::FindItemByData(Helpers::GetPrefabData(key).value_or(Map()));
        if (!op) continue;
        _eventsReadyThread->claim();
        auto& featured =
            *_featuredEvents.emplace_back(std::make_shared<FeaturedEvent>(*this, Helpers::GetPrefabRow(key), *op));
        featured.init(op->active() && !std::exchange(badgeGiven, true), [this] { _eventsReadyThread->release(); });
    }
    _eventsReadyThread->release();
}

std::vector<EventStrip::FeaturedEvent*> EventStrip::readyEvents() const {
    std::vector<FeaturedEvent*> ready;
    for (auto& featured : _featuredEvents)
        if (featured->isReady()) ready.push_back(featured.get());
    return ready;
}

void EventStrip::afterEventsReady() {
    std::vector<FeaturedEvent*> ready = readyEvents();
    object().setActive(!ready.empty());
    if (ready.empty()) return;
    _currentFeatured = ready.front();
    updateTabs();
    showCurrent();
}

// While events take turns, the next turn notices what has come or gone. One alone rests, and so does an empty strip.
void EventStrip::followChange() {
    if (!_rotatingEventsSequence.active()) endOfFrame([this] { showEvents(); });
}

void EventStrip::showCurrent() {
    if (!_currentFeatured || !_currentFeatured->isReady() || !Helpers::IsFeatureUnlocked(EventsId)) return;
    _currentFeatured->chicklet()->object().setActive(true);
    if (_rotateActiveEvents) endOfFrame([this] { playSwapAnimation(); });
}

void EventStrip::updateTabs() {
    if (_disableTabTray) return;
    _tabTray2->clear();
    std::vector<FeaturedEvent*> ready = readyEvents();
    if (ready.size() < 2) return;
    _tabTray2->fillWith<ChickletEventDisplayTab>(ready, [this](ChickletEventDisplayTab& dot, FeaturedEvent* featured) {
        if (featured != _currentFeatured) return dot.setDisabled();
        dot.setActive();
        _activeTab = &dot;
    });
}

void EventStrip::playSwapAnimation() {
    _rotatingEventsSequence.kill();
    bool changed = false;
    for (auto& featured : _featuredEvents) changed |= featured->refresh();
    if (changed) updateTabs();

    FeaturedEvent* next = getNextEvent();
    if (next == _currentFeatured) return;
    Ref<ChickletProgressionLobbyFeaturedEvent> previous = _currentFeatured->chicklet();
    std::vector<FeaturedEvent*> ready = readyEvents();
    auto dot = static_cast<size_t>(std::ranges::find(ready, next) - ready.begin());

    // A tap opens what is seen, so the next one only counts from its slide on. An empty place does not wait.
    _rotatingEventsSequence = Sequence(this);
    _rotatingEventsSequence.wait(previous ? 5 : 0).call([this, next] { _currentFeatured = next; });
    _rotatingEventsSequence.append(next->chicklet()->animateIn(true));
    if (previous) _rotatingEventsSequence.join(previous->animateOut(true));
    if (!_disableTabTray) _rotatingEventsSequence.join(animateToTab(dot));
    _rotatingEventsSequence.wait(0.5).call([this, previous] {
        if (previous) previous->object().setActive(false);
        playSwapAnimation();
    });
}

EventStrip::FeaturedEvent* EventStrip::getNextEvent() const {
    auto current = std::ranges::find(_featuredEvents, _currentFeatured, &std::shared_ptr<FeaturedEvent>::get);
    size_t start = current == _featuredEvents.end() ? 0 : static_cast<size_t>(current - _featuredEvents.begin());
    for (size_t step = 1; step < _featuredEvents.size(); ++step)
        if (auto& next = _featuredEvents[(start + step) % _featuredEvents.size()]; next->isReady()) return next.get();
    return _currentFeatured;
}

Sequence EventStrip::animateToTab(size_t index) {
    Sequence change(this);
    Object* place = _tabTray2->object().childAt(index);
    auto* dot = place ? place->get<ChickletEventDisplayTab>() : nullptr;
    if (dot) change.append(dot->animateIn());
    if (_activeTab && _activeTab.get() != dot) change.join(_activeTab->animateOut());
    _activeTab = dot;
    return change;
}

void EventStrip::tapFeaturedEvent() {
    if (state<StateLocked>()) {
        TypeRowPtr feature = TypeSelect::Select("feature_unlocks", EventsId);
        if (_sharedLockedPopupText && feature)
            _sharedLockedPopupText->animateScrollUpAndFade(
                {feature->getString("name"), std::to_string(Helpers::getFeatureLevelReq(EventsId))});
        SoundPlayer::PlaySoundClip(_lockedButtonSfx);
    } else if (state<StateUnlocked>()) {
        if (_openToEvent) return openCurrentEvent();
        ModalLimitedEvents::Make([](ModalLimitedEvents& list) { list.setAddToOpenModals(false); });
    }
}

void EventStrip::openCurrentEvent() {
    if (!_currentFeatured) return;
    Map featured = _currentFeatured->data();
    Text key = Convert::text(featured["modal_prefab"]);
    std::vector<Text> bundles;
    if (Value needed = Helpers::GetPrefabData(key).value_or(Map())["bundle_req"]; needed.ifList())
        for (const Value& bundle : *needed.ifList()) bundles.push_back(Convert::text(bundle));
    int32_t id = *OpenLiveOpPending_ = Helpers::ToInt32(featured["scheduler_id"]);

    // Only the last of several taps opens anything.
    auto open = [key, id] {
        if (*OpenLiveOpPending_ != id) return;
        *OpenLiveOpPending_ = 0;
        MonoModal::Make(key);
    };
    afterSeconds(
        0.1, [this, bundles, open] { _sharedBundleLoader ? _sharedBundleLoader->loadBundles(bundles, open) : open(); });
}

void EventStrip::setButtonTutorialHighlight(int32_t enable) {
    _tutorialHighlight->setActive(enable == 1);
    Helpers::bringForward(object(), enable == 1);
}
