/*
 * Leads the player through a list of taps, one target at a time. play gets the arrow and the block
 * ready, then doNext looks for the current target, point shows it and waits, and onTapped or watch
 * ends the tap and comes back to doNext until the list is through and finish calls back. _shown
 * lives just as long as one awaited tap, so callbacks tied to it lapse when endTap resets it. What
 * the static queries and the next guide need lies in guiding, outside the step.
 */
#include "features/tutorial/guides/tapigator.hpp"

#include "base/life/world.hpp"
#include "engine/ui/scroll_view.hpp"
#include "features/tutorial/guides/tutorial_arrow.hpp"
#include "features/tutorial/guides/tutorial_click_listener.hpp"
#include "features/tutorial/run/tutorial.hpp"
#include "features/tutorial/steps/blocker.hpp"
#include "features/tutorial/steps/shared_tutorial_block.hpp"
#include "framework/root/game.hpp"
#include "net/diagnostics/error_reporting.hpp"

namespace Zolvane::Tutorial {
using Tap = Tapigator::TapigatorStep;
using Start = Tapigator::StartPosition;
using Clearing = Tapigator::ClearingMode;

const ClassInfo Tapigator::info("Tapigator", &TutorialStep::info, makes<Tapigator>(),
                                {field("arrowTemplate", &Tapigator::arrowTemplate),
                                 field("startPosition", &Tapigator::startPosition), field("steps", &Tapigator::steps),
                                 field("clearingMode", &Tapigator::clearingMode)});

namespace {
const EnumNames<Clearing> clearings("Tapigator.ClearingMode",
                                    {{"Retain", Clearing::Retain}, {"Clear", Clearing::Clear}});
const EnumNames<Start> starts("Tapigator.StartPosition", {{"BottomLeft", Start::BottomLeft},
                                                          {"BottomMiddle", Start::BottomMiddle},
                                                          {"BottomRight", Start::BottomRight},
                                                          {"MiddleLeft", Start::MiddleLeft},
                                                          {"Middle", Start::Middle},
                                                          {"MiddleRight", Start::MiddleRight},
                                                          {"TopLeft", Start::TopLeft},
                                                          {"TopMiddle", Start::TopMiddle},
                                                          {"TopRight", Start::TopRight},
                                                          {"OnTarget", Start::OnTarget}});

// Shared by all guides. `target` is set from point to endTap only, while `guide` stays set after
// finish, which is why Tapigating also asks whether that guide is active.
struct Guiding {
    Ref<const Tapigator> guide;
    Ref<Object> target;
    Ref<TutorialArrow> retained;  // for the next guide
};
PerWorld<Guiding> guiding;

// Climbs through all parents, since a list may lie in another list and each can hide the target.
void scrollIntoView(const Object& target) {
    for (Object* above = target.parent(); above; above = above->parent()) {
        auto* list = above->get<ScrollView>();
        if (!list) continue;
        Rect seen = target.worldRect(), shown = list->viewport().worldRect().common(seen);
        // Less than one unit hidden does not count: of a target 100 wide, 99.5 in view leaves the
        // list alone, 98 makes it scroll.
        if (shown.width < seen.width - 1 || shown.height < seen.height - 1) list->scrollTo(target);
    }
}
}  // namespace

bool Tapigator::Tapigating() {
    return guiding->guide && guiding->guide->active();
}

Object* Tapigator::CurrentTarget() {
    return Tapigating() ? guiding->target.get() : nullptr;
}

void Tapigator::play(Action callback, int step) {
    TutorialStep::play(std::move(callback), step);
    // Without an arrow the step is skipped, but it still calls back, or the tutorial would stand
    // still here.
    if (!setup()) return playCallback();
    currentStep = 0;
    doNext();
}

bool Tapigator::setup() {
    // Taken out of the shared state, so that the arrow belongs to one guide at a time. It flies on
    // from where the last guide left it; the start position is for a new one.
    _arrow = std::exchange(guiding->retained, nullptr);
    if (!_arrow) {
        _arrow = TutorialArrow::make(arrowTemplate);
        if (!_arrow) {
            ErrorReporting::ErrorOccured("The template of the tap guide " + ToString().string() + " is missing");
            return false;
        }
        _arrow->object().setLocalPosition(getStartPosition());
    }
    guiding->guide = this;
    _block = &SharedTutorialBlock::Make(CanvasManager::Layer::DoNotDestroy);
    _block->object().setName(ToString().string() + "  (BLOCKER)");
    // The first tap's setting decides for the whole guide, as in leavesFree.
    if (!steps.empty() && !steps[0].setTutorialBlock) _block->disableImage();
    return true;
}

// From the middle of the arrow's layer.
Vec2 Tapigator::getStartPosition() const {
    // The real place is not known before the target is found; point then lets the arrow jump
    // there.
    if (startPosition == Start::OnTarget) return {};
    // Counts on the order of the enum, three to a row from the bottom left. MiddleRight is 5: 5 %
    // 3 - 1 = 1 and 5 / 3 - 1 = 0, so in a layer of 1000 by 600 it gives (500, 0).
    int place = static_cast<int>(startPosition);
    Vec2 half = _arrow->object().parent()->size() / 2;
    return Vec2{static_cast<float>(place % 3 - 1), static_cast<float>(place / 3 - 1)} * half;
}

void Tapigator::doNext() {
    // point may have switched the block off for an optional tap; between taps it is on again. An
    // empty list comes straight to finish.
    if (_block) _block->object().setActive(true);
    if (currentStep == steps.size()) return finish();
    const Tap& tap = steps[currentStep];
    auto find = [this, &tap] { return tap.find(parent()); };
    auto pointAt = [this, &tap](Tracked& found) { point(tap, static_cast<Object&>(found)); };
    // A target that may be gone is looked for and passed over if missing; any other is waited for,
    // with words() to name it. Both lambdas hold `tap` by reference, so `steps` must not change
    // meanwhile.
    tap.mayBeGone ? ifThere(find, pointAt, [this] { goOn(); }) : whenThere(find, pointAt, tap.words());
}

bool Tapigator::leavesFree(const Tap& tap) const {
    return tap.behaviour == GuideTarget::Behaviour::Optional || !steps[0].setTutorialBlock;
}

void Tapigator::point(const Tap& tap, Object& target) {
    bool free = leavesFree(tap);
    guiding->target = &target;
    _shown = std::make_unique<Spotlight>(target);
    // A tap, a hit on the block and the timer of autoTap may all call this. The first one resets
    // _shown through endTap, and the others then lapse, so that currentStep goes up once for each
    // target.
    auto tapped = whileAlive(_shown.get(), whilePlaying([this] { onTapped(); }));
    if (free) {
        // A free player must reach the rest of the screen, so the block goes and the target itself
        // has to report the tap.
        if (_block) _block->object().setActive(false);
        target.add<TutorialClickListener>().callback = tapped;
    } else if (_block) {
        _block->allowDown = tap.sendMessages;
        _block->setTarget(&target);
        _block->OnBlockHit.add(_shown.get(), tapped);
    }
    if (tap.autoTap) Game::DelayedCallback(tapped, tap.autoTapTime);

    scrollIntoView(target);
    if (tap.imageFlash) _shown->pulse();
    // Paired with Unsuspend in endTap, which runs however the tap ends.
    Blocker::Suspend();
    if (tap.dimBackground) {
        _dim.fadeIn(CanvasManager::Layer::TopMost, free ? Dim::Blocks::Nothing : Dim::Blocks::Taps);
        _shown->raise(_dim.orderAbove());
    }
    if (_arrow) {
        _arrow->setTarget(&target);
        _arrow->setOffsetPosition(tap.offset);
        _arrow->object().toFront();
        // Comes after the target and the offset are set, as the jump reckons with both. It also
        // moves a retained arrow.
        if (startPosition == Start::OnTarget && currentStep == 0) _arrow->jump();
    }
    watch();
}

// The target may go without a tap: its dialog closes, its list is made anew. A tap that ended it is heard one frame
// later. Who was free to do something else has done it, and needs no hand any more.
void Tapigator::watch(int framesGone) {
    // Looks again each frame while the tap is awaited, and lapses with _shown.
    Game::WaitOneFrame(whileAlive(_shown.get(), whilePlaying([this, framesGone] {
                                      if (!leavesFree(steps[currentStep]) && parent().wasLeft())
                                          return parent().giveUp();
                                      if (_shown->target() && _shown->target()->active()) return watch();
                                      // The count starts anew whenever the target is back. Gone at
                                      // 0, 1 and 2, thus in three looks running, it is given up;
                                      // by then a tap that closed it has been reported and has
                                      // ended this watch.
                                      if (framesGone < 2) return watch(framesGone + 1);
                                      if (leavesFree(steps[currentStep])) return onTapped();
                                      // currentStep stays as it is, so doNext looks for the same
                                      // target again.
                                      endTap();
                                      doNext();
                                  })));
}

void Tapigator::onTapped() {
    parent().setLedOn();
    endTap();
    goOn();
}

void Tapigator::goOn() {
    ++currentStep;
    doNext();
}

// May be called when no tap is awaited: it then returns at once, which keeps Suspend and Unsuspend
// in balance.
void Tapigator::endTap() {
    if (!_shown) return;
    // The listener has to go before _shown is reset, since the target is read from there. Left in
    // place, it would join the one a later tap on the same object adds.
    if (Object* target = _shown->target())
        if (auto* listener = target->get<TutorialClickListener>()) listener->destroy();
    _shown.reset();
    guiding->target = nullptr;
    if (_arrow) _arrow->setTarget(nullptr);
    if (_block) _block->setTarget(nullptr);
    _dim.fadeOut();
    Blocker::Unsuspend();
}

void Tapigator::finish() {
    if (_block) _block->object().destroy();
    // A retained arrow stays in _arrow as well, so that onTutorialEnded can still remove it if no
    // other guide takes it.
    if (clearingMode == Clearing::Retain)
        guiding->retained = _arrow;
    else if (_arrow)
        _arrow->object().destroy();
    playCallback();
}

void Tapigator::cleanUp() {
    TutorialStep::cleanUp();
    // The step may be cut short in the middle of a tap; this takes away the dimming and lets the
    // Blocker go on.
    endTap();
    if (_block) _block->object().destroy();
}

void Tapigator::onTutorialEnded() {
    if (_arrow) _arrow->object().destroy();
}
}  // namespace Zolvane::Tutorial

// The shared fields of GuideTarget come first, with its path under the name "pathString", then
// those of a tap.
template <>
const std::vector<Field> ConvertStruct<Zolvane::Tutorial::Tapigator::TapigatorStep>::fields =
    Zolvane::Tutorial::GuideTarget::fieldsWith(
        "pathString", {field("useTapigator", &Zolvane::Tutorial::Tapigator::TapigatorStep::useTapigator),
                       field("mayBeGone", &Zolvane::Tutorial::Tapigator::TapigatorStep::mayBeGone),
                       field("autoTap", &Zolvane::Tutorial::Tapigator::TapigatorStep::autoTap),
                       field("autoTapTime", &Zolvane::Tutorial::Tapigator::TapigatorStep::autoTapTime),
                       field("setTutorialBlock", &Zolvane::Tutorial::Tapigator::TapigatorStep::setTutorialBlock)});
