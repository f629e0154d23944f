#include "features/tutorial/guides/bring_forward.hpp"

#include "base/life/world.hpp"
#include "features/tutorial/run/tutorial.hpp"
#include "features/tutorial/steps/blocker.hpp"
#include "features/tutorial/steps/shared_tutorial_block.hpp"

namespace Zolvane::Tutorial {
using ClearingMode = BringForward::ClearingMode;

const ClassInfo BringForward::info("BringForward", &TutorialStep::info, makes<BringForward>(),
                                   {field("steps", &BringForward::steps),
                                    field("clearingMode", &BringForward::clearingMode)});

namespace {
const EnumNames<ClearingMode> clearingModes("BringForward.ClearingMode",
                                            {{"Retain", ClearingMode::Retain}, {"Clear", ClearingMode::Clear}});
PerWorld<Ref<const BringForward>> bringing;
}  // namespace

bool BringForward::Tapigating() {
    return *bringing && (*bringing)->active();
}

void BringForward::play(Action callback, int step) {
    TutorialStep::play(std::move(callback), step);
    *bringing = this;
    if (clearingMode == ClearingMode::Clear) {
        for (auto& other : parent().steps())
            if (auto* before = dynamic_cast<BringForward*>(other.get())) before->takeBackTargets();
        return playCallback();
    }
    _block = &SharedTutorialBlock::Make(CanvasManager::Layer::DoNotDestroy);
    _block->object().setName(ToString().string() + "  (BLOCKER)");
    currentStep = 0;
    doNext();
}

void BringForward::doNext() {
    if (_block) _block->object().setActive(true);
    if (currentStep == steps.size()) return finish();
    const BringForwardStep& step = steps[currentStep++];
    whenThere([this, &step] { return step.find(parent()); },
              [this, &step](Tracked& found) { show(step, static_cast<Object&>(found)); }, step.words());
}

void BringForward::show(const BringForwardStep& step, Object& target) {
    bool forced = step.behaviour == GuideTarget::Behaviour::Forced;
    if (_block && forced) {
        _block->allowDown = step.sendMessages;
        _block->allowClickAnywhere = true;
        _block->setTarget(&target);
    } else if (_block) {
        _block->object().setActive(false);
    }
    Spotlight& light = *_shown.emplace_back(std::make_unique<Spotlight>(target));
    if (step.imageFlash) light.pulse();
    if (!step.dimBackground) return doNext();
    Blocker::Suspend();
    _dim.fadeIn(CanvasManager::Layer::Modal, forced ? Dim::Blocks::Taps : Dim::Blocks::Nothing,
                whilePlaying([this] { doNext(); }));
    light.raise(_dim.orderAbove());
}

void BringForward::finish() {
    if (_block) _block->object().destroy();
    playCallback();
}

void BringForward::cleanUp() {
    TutorialStep::cleanUp();
    if (_block) _block->object().destroy();
}

void BringForward::takeBackTargets() {
    if (_dim.shown()) Blocker::Unsuspend();
    _dim.fadeOut();
    _shown.clear();
}
}  // namespace Zolvane::Tutorial

template <>
const std::vector<Field> ConvertStruct<Zolvane::Tutorial::BringForward::BringForwardStep>::fields =
    Zolvane::Tutorial::GuideTarget::fieldsWith(
        "targetString", {field("parentString", &Zolvane::Tutorial::BringForward::BringForwardStep::parentString)});
