#include "features/liveops/events/chicklet_featured_event.hpp"

#include "common/base/conversions.hpp"
#include "common/content/content_slot.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/text/label.hpp"
#include "features/liveops/core/live_ops.hpp"
#include "features/liveops/events/event_art.hpp"
#include "features/liveops/events/shared_progression_lobby_events.hpp"
#include "features/passes/events/reward_milestones_operation.hpp"
#include "framework/core/countdown.hpp"
#include "net/pipeline/server_time.hpp"
#include "services/alerts/alert_manager.hpp"
#include "services/alerts/red_dot.hpp"

using FeaturedItem = ChickletProgressionLobbyFeaturedEvent;

class FeaturedItem::StateRunning : public StateOf<FeaturedItem> {
    void enter() override {
        _m->_liveOp->alertInit();
        // In a visit's first lobby the counts come later than this.
        AlertManager::whenInitialized(this, [this] {
            _m->_alert->setupCustom(_m->_liveOp->alert());
            showWhetherDone();
        });
        _m->_liveOp->onAlertUpdated.add(this, [this] {
            showWhetherDone();
            _m->onOpAlertUpdated();
        });
    }
    void exit() override {
        if (_m->_alert) _m->_alert->dispose();
    }
    void showWhetherDone() {
        if (!_m->_done) return;  // it is about to go
        auto* event = dynamic_cast<RewardMilestonesLiveOperation*>(_m->_liveOp.get());
        const std::shared_ptr<Alert>& rewards = _m->_liveOp->alert();
        _m->_done->setActive(event && event->AllFound() && !event->findsAreOfAnother() && rewards &&
                             rewards->count() == 0);
    }
};

class FeaturedItem::StatePreview : public StateOf<FeaturedItem> {
    void enter() override {
        _m->_alert->object().setActive(false);
        eachSecond(this, [this] {
            int32_t start = _m->_liveOp->startTime();
            ServerTime::Now() > start ? void(toState<StateRunning>()) : _m->_beginsIn->setText(timeUntil(start));
        });
    }
    void exit() override {
        if (_m->_alert) _m->_alert->object().setActive(true);
    }
};

const ClassInfo FeaturedItem::info(
    "ChickletProgressionLobbyFeaturedEvent", &MonoChicklet::info, makes<FeaturedItem>(),
    {field("_logo", &FeaturedItem::_logo), field("_text", &FeaturedItem::_text),
     field("_logoImage", &FeaturedItem::_logoImage), field("_newBadge", &FeaturedItem::_newBadge),
     field("_title", &FeaturedItem::_title), field("_beginsIn", &FeaturedItem::_beginsIn),
     field("_done", &FeaturedItem::_done), field("_sash", &FeaturedItem::_sash),
     field("_easeInOut", &FeaturedItem::_easeInOut), field("_alert", &FeaturedItem::_alert),
     field("_logoPath", &FeaturedItem::_logoPath)},
    {method("tapEvent", &FeaturedItem::tapEvent)});

void FeaturedItem::init(const TypeRowPtr& row) {
    _type = row;
    _data = row->getJsonDictionary("data").value_or(Map());
    _liveOp = LiveOps::FindItemByData(*_data);
    if (!_liveOp) throw GameError("the featured event \"" + row->getString("key").string() + "\" has no operation");

    if (_logoPath.empty()) _logoPath = EventArt::address(EventArt::GenericLogoPathPME, *_data);
    if (_logoPath.empty()) _logoPath = _liveOp->promoImage();
    if (!_logoPath.empty()) Helpers::SetContent(_logoImage.get(), _logoPath);
    if (_title) _title->setText(_liveOp->title());
    if (const Text* colour = _liveOp->displayContent()["color"].ifText(); colour && _sash)
        _sash->setColour(Helpers::stringToColor(*colour));

    if (_liveOp->preview())
        toState<StatePreview>();
    else
        toState<StateRunning>();
}

void FeaturedItem::toggleNewBadge(bool isOn) {
    _newBadge->object().setActive(isOn && _liveOp && !_liveOp->LiveOperation::hasSeen());
}

float FeaturedItem::widthOfPlace() const {
    return object().parent() ? object().parent()->width() : 0;
}

Sequence FeaturedItem::slideTo(float x) {
    const Easing& ease = AnimationCurveLibrary::GetCurve(_easeInOut);
    Sequence slide(this);
    return slide.append(tween::moveXTo(*_logo, x, 0.5).ease(ease)).join(tween::moveXTo(*_text, x, 0.5).ease(ease));
}

Sequence FeaturedItem::animateIn(bool inRight) {
    object().setActive(true);
    object().toFront();
    float x = inRight ? widthOfPlace() : -widthOfPlace();
    for (Object* part : {_logo.get(), _text.get()}) part->setAnchoredPosition({x, part->anchoredPosition().y});
    return slideTo(0);
}

Sequence FeaturedItem::animateOut(bool outLeft) {
    return slideTo(outLeft ? -widthOfPlace() : widthOfPlace());
}

void FeaturedItem::tapEvent() {
    if (auto* strip = object().getAbove<SharedProgressionLobbyEvents>()) strip->tapFeaturedEvent();
}

const ClassInfo ChickletEventDisplayTab::info("ChickletEventDisplayTab", &MonoChicklet::info,
                                              makes<ChickletEventDisplayTab>(),
                                              {field("_activeIcon", &ChickletEventDisplayTab::_activeIcon)});

void ChickletEventDisplayTab::setActive() {
    _activeIcon->setColour({1, 1, 1, 1});
}
void ChickletEventDisplayTab::setDisabled() {
    _activeIcon->setColour({1, 1, 1, 0});
}
Tween ChickletEventDisplayTab::animateIn() {
    return tween::fadeTo(tween::OnGraphic(*_activeIcon), 1, 0.5);
}
Tween ChickletEventDisplayTab::animateOut() {
    return tween::fadeTo(tween::OnGraphic(*_activeIcon), 0, 0.5);
}
