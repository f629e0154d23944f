#include "features/tutorial/markers/shared_tutorial_dummy_collection_items.hpp"

#include "base/registry/script_access.hpp"
#include "base/text/format.hpp"
#include "common/templates/templates.hpp"
#include "engine/motion/fade.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/button.hpp"
#include "features/tutorial/markers/ends_with_tutorial.hpp"
#include "framework/canvas/transform_extensions.hpp"
#include "fx/flight/bursts.hpp"

using DummyItems = SharedTutorialDummyCollectionItems;

const ClassInfo DummyItems::info("SharedTutorialDummyCollectionItems", &MonoStateMachine::info, makes<DummyItems>(),
                                 {field("_canvasGroup", &DummyItems::_canvasGroup),
                                  field("_amount", &DummyItems::_amount),
                                  field("_amountText", &DummyItems::_amountText),
                                  field("_sprite", &DummyItems::_sprite), field("_button", &DummyItems::_button)},
                                 {method("make", &DummyItems::make), method("setAmount", &DummyItems::setAmount),
                                  method("animateIn", &DummyItems::appear), method("tapClaim", &DummyItems::tapClaim),
                                  method("animateTo", &DummyItems::flyTo)},
                                 {function("Make", &DummyItems::Make)});

namespace {
const ScriptAccess dummyItemsAccess(DummyItems::info,
                                    {"Make", "make", "setAmount", "animateIn", "tapClaim", "animateTo"});
constexpr double fadeTime = 0.5;

// Fingers meet it only while it can be seen.
void show(CanvasGroup* group, bool shown) {
    if (group) group->setTakesTaps(shown);
    tween::fadeTo(group, shown, fadeTime);
}
}  // namespace

DummyItems* DummyItems::Make() {
    auto* made = Helpers::Create<DummyItems>("shared/sharedTutorialDummyCollectionItems");
    return made ? made->make() : nullptr;
}

DummyItems* DummyItems::make() {
    TransformExtensions::SetCanvasLayer(object(), CanvasManager::Layer::UI);
    return this;
}

void DummyItems::onCreated() {
    MonoStateMachine::onCreated();
    if (_canvasGroup) {
        _canvasGroup->setAlpha(0);
        _canvasGroup->setTakesTaps(false);
    }
    if (_button) _button->setInteractable(false);
    endsWithTutorial(*this);
}

void DummyItems::setAmount(int32_t given) {
    _amount = given;
    if (_amountText) _amountText->setText("x" + Format::grouped(given));
}

void DummyItems::animateIn(Action callback) {
    show(_canvasGroup.get(), true);
    if (_button) _button->setInteractable(true);
    _callback = std::move(callback);
}

void DummyItems::tapClaim() {
    if (_button) {
        _button->setInteractable(false);
        tween::fadeTo(_button->object(), 0, fadeTime);
    }
    if (Action claimed = std::exchange(_callback, {})) claimed();
}

void DummyItems::animateTo(const ScreenPosition& target, Action callback) {
    constexpr int most = 10;
    Sequence flight;
    if (_sprite)
        ABAnimation::Burst(flight, ABAnimation::Anim_BurstSuck, &_sprite->object(),
                           {.from = &_sprite->object(),
                            .to = target,
                            .amount = std::min(_amount, most),
                            .duration = 0.75,
                            .interval = 0.1});
    flight.call(std::move(callback));
    show(_canvasGroup.get(), false);
}
