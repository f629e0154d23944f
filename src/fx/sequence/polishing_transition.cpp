#include "fx/sequence/polishing_transition.hpp"

#include <algorithm>

#include "base/log/log.hpp"
#include "engine/motion/move.hpp"
#include "engine/ui/scroll_view.hpp"
#include "framework/core/promise.hpp"
#include "framework/lists/mono_tray2.hpp"
#include "framework/root/game.hpp"

const ClassInfo PolishingTransition::info(
    "PolishingTransition", &Component::info, makes<PolishingTransition>(),
    {field("targettingScenario", &PolishingTransition::targettingScenario),
     field("targets", &PolishingTransition::targets), field("enterTransition", &PolishingTransition::enterTransition),
     field("enterVariant", &PolishingTransition::enterVariant), field("autoPlay", &PolishingTransition::autoPlay),
     field("autoPlayDelay", &PolishingTransition::autoPlayDelay),
     field("exitTransition", &PolishingTransition::exitTransition),
     field("exitVariant", &PolishingTransition::exitVariant)},
    {method("playEnter", &PolishingTransition::enter), method("playExit", &PolishingTransition::exit),
     method("onChickledAdded", &PolishingTransition::onChickledAdded)});

namespace {
using EnterAnimations = PolishingTransition::EnterAnimations;
using ExitAnimations = PolishingTransition::ExitAnimations;
using Scenario = PolishingTransition::TargettingScenario;
const EnumNames<EnterAnimations> enterNames("PolishingTransition.EnterAnimations",
                                            {{"PopIn", EnterAnimations::PopIn}, {"SlideIn", EnterAnimations::SlideIn}});
const EnumNames<ExitAnimations> exitNames("PolishingTransition.ExitAnimations",
                                          {{"PopOut", ExitAnimations::PopOut}, {"SlideOut", ExitAnimations::SlideOut}});
const EnumNames<Scenario> scenarioNames("PolishingTransition.TargettingScenario", {{"Self", Scenario::Self},
                                                                                   {"Children", Scenario::Children},
                                                                                   {"TargetList", Scenario::TargetList},
                                                                                   {"Chicklets", Scenario::Chicklets}});
constexpr double seconds = 0.25, stagger = 0.15;
constexpr float outside = 2000;  // units to the side

template <class E>
Text nameOf(E value) {
    return Text(EnumInfo::of<E>()->nameOf(static_cast<int64_t>(value)));
}
}  // namespace

void PolishingTransition::onCreated() {
    if (targettingScenario == TargettingScenario::Chicklets) _tray2 = object().getBelow<MonoTray2>();
}

void PolishingTransition::onStarted() {
    if (autoPlay && targettingScenario != TargettingScenario::Chicklets) playEnter({}, autoPlayDelay);
}

void PolishingTransition::playEnter(Action callback, double delay) {
    for (auto& view : std::exchange(_scrollRects, {}))
        if (view) view->setEnabled(true);
    playByName(nameOf(enterTransition), std::move(callback), delay, enterVariant);
}

void PolishingTransition::playExit(Action callback, double delay) {
    for (ScrollView* view : object().getAllBelow<ScrollView>()) {
        if (!view->enabled()) continue;
        view->setEnabled(false);
        _scrollRects.emplace_back(view);
    }
    playByName(nameOf(exitTransition), std::move(callback), delay, exitVariant);
}

void PolishingTransition::playByName(const Text& name, Action callback, double delay, const Text& variant) {
    std::vector<Object*> all = targetList();
    if (all.empty()) {
        if (callback) Game::DelayedCallback(std::move(callback), delay);
        return;
    }
    Promise done(std::move(callback));
    Tween last;
    for (Object* target : all) {
        last = move(name, *target).delay(delay);
        if (variant != "All At Once") delay += stagger;
    }
    last.onComplete(done);
}

Tween PolishingTransition::move(const Text& name, Object& target) {
    std::erase_if(_moved, [](const Moved& moved) { return !moved.object; });
    auto moved = std::find_if(_moved.begin(), _moved.end(), [&](auto& one) { return one.object == &target; });
    if (moved == _moved.end()) moved = _moved.insert(moved, {&target});
    // Its own place: read only when it is there, not on the way or outside.
    if (!moved->away && !moved->tween.active()) moved->place = target.anchoredPosition().x;
    moved->tween.kill();
    bool comes = name == "PopIn" || name == "SlideIn";
    if (comes && moved->away) target.setAnchoredPosition({moved->place, target.anchoredPosition().y});
    if (name == "PopIn") target.setScale(0);
    moved->away = name == "SlideOut";

    Tween tween;
    if (name == "PopIn") {
        tween = tween::scaleTo(target, 1, seconds).ease(Ease::OutBack);
    } else if (name == "PopOut") {
        // The overshoot would turn it inside out.
        auto shrink = [object = &target](float scale) { object->setScale(std::max(0.f, scale)); };
        tween = tween::between(&target, target.scale().x, 0, seconds, shrink).ease(Ease::OutBack);
    } else if (name == "SlideIn") {
        tween = tween::moveXTo(target, moved->place, seconds).from(outside).ease(Ease::OutCirc);
    } else if (name == "SlideOut") {
        tween = tween::moveXTo(target, -outside, seconds).ease(Ease::InCirc);
    } else {
        Log::error("There is no transition \"" + name.string() + "\"");
        tween = tween::moveXTo(target, moved->place, 0);
    }
    moved->tween = tween;
    return tween;
}

std::vector<Object*> PolishingTransition::targetList() const {
    std::vector<Object*> found;
    switch (targettingScenario) {
        case TargettingScenario::Self:
            return {&object()};
        case TargettingScenario::Children:
            return object().children();
        case TargettingScenario::TargetList:
            for (auto& target : targets)
                if (target) found.push_back(target.get());
            break;
        case TargettingScenario::Chicklets:
            if (_tray2)
                for (Object* slot : _tray2->object().children())
                    if (Object* content = slot->childAt(0)) found.push_back(content);
    }
    return found;
}

void PolishingTransition::onChickledAdded(Object* item) {
    if (Object* content = item ? item->childAt(0) : nullptr) content->setScale(0);  // until it enters
    if (std::exchange(_trayPending, true)) return;
    Game::WaitOneFrame(whileAlive(this, [this] {
        playEnter();
        _trayPending = false;
    }));
}
