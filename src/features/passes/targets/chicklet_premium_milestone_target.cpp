/*
 * Runs one reward of a single track through locked, counting, ready, loading and collected. init
 * stores the milestone's row and the player's standing, from which determineState picks the state;
 * updateValues changes the numbers but leaves the state to its caller or to playUnlockAnimation. A
 * tap on a ready reward pauses the surrounding dialog and sends the claim through TrackClaims.
 * Whichever comes first, the answer or the object being disabled, gives the dialog back.
 */
#include "features/passes/targets/chicklet_premium_milestone_target.hpp"

#include "base/text/format.hpp"
#include "common/audio/sound_player.hpp"
#include "common/content/content_slot.hpp"
#include "common/settings/logging.hpp"
#include "data/ml/leaf.hpp"
#include "display/rules/ml_display.hpp"
#include "engine/layout/layout_element.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/motion/sequence.hpp"
#include "features/passes/targets/track_claims.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "fx/skeleton/skeleton_animation_controller.hpp"

using PlainTarget = ChickletPremiumMilestoneTarget;

namespace {
constexpr float roomBeside = 20;
}

const ClassInfo PlainTarget::info(
    "ChickletPremiumMilestoneTarget", &MonoChicklet::info, makes<PlainTarget>(),
    {field("_startWidth", &PlainTarget::_startWidth), field("_passedAlpha", &PlainTarget::_passedAlpha),
     field("_textToGo", &PlainTarget::_textToGo), field("_textReached", &PlainTarget::_textReached),
     field("_amountRequiredLocked", &PlainTarget::_amountRequiredLocked), field("_payout", &PlainTarget::_payout),
     field("_collectionImage", &PlainTarget::_collectionImage),
     field("_collectionImageLocked", &PlainTarget::_collectionImageLocked),
     field("_baseParent", &PlainTarget::_baseParent), field("_overLayParent", &PlainTarget::_overLayParent),
     field("_baseTransform", &PlainTarget::_baseTransform), field("_lockFrame", &PlainTarget::_lockFrame),
     field("_baseCanvasGroup", &PlainTarget::_baseCanvasGroup),
     field("_sequenceSprites", &PlainTarget::_sequenceSprites)},
    {method("tapClaim", &PlainTarget::tapClaim)});

void PlainTarget::init(RewardMilestonesPtr track, const TypeRowPtr& milestoneTRow, const Standing& standing) {
    _milestones = std::move(track);
    _milestoneTRow = milestoneTRow;
    _target = milestoneTRow->getInt("target");
    _current = standing.current;
    _tier = standing.tier;
    _reachedTier = standing.hasReached;
    _allowClaim = standing.allowclaim;
    for (Image* item : {_collectionImage.get(), _collectionImageLocked.get()})
        if (item) Helpers::SetContent(item, _milestones->sprite());
    _amountRequiredLocked->setText(Format::grouped(_target));
    setTargetText();
    // If the object does not run yet, onEnabled sets the listeners, as it then finds _milestones
    // filled. The tier and claim flags must be stored before this, because setListeners ends in
    // determineState.
    if (running()) setListeners();
    setReward();
}

void PlainTarget::setTargetText() {
    // At target 100, an amount of 99 still leaves 1 to go, while 100 or more counts as reached.
    if (_target - _current < 1)
        _textReached.apply({});
    else
        _textToGo.apply({Format::grouped(_target - _current)});
}

void PlainTarget::setReward() {
    TabulonMLPtr reward = _milestoneTRow->getZML("payout");
    if (reward->tokens().empty()) return Helpers::Log("No reward " + _milestoneTRow->idText().string());
    auto* first = dynamic_cast<TabulonMLLeaf*>(reward->tokens().front().get());
    // This is the same condition that gives StateLocked. The mark goes on the first token alone,
    // and a first token that is no leaf leaves the payout as it is.
    if (first && (!_reachedTier || !_allowClaim)) first->data().set("customization_sprite_only", 1);
    _payout->show(reward);
}

void PlainTarget::onEnabled() {
    MonoChicklet::onEnabled();
    if (_milestones) setListeners();
}
void PlainTarget::onDisabled() {
    _claims.disconnect();
    resume();
}

void PlainTarget::setListeners() {
    _milestones->updateClaimableList();
    // A new last claim can move this reward to StateCollected and nowhere else, so a claim of a
    // lower target leaves its state alone.
    _claims = _milestones->onLastClaimUpdated.add(this, [this] {
        if (claimed() && !state<StateCollected>()) toState<StateCollected>();
    });
    determineState();
}

void PlainTarget::determineState() {
    // The lock is asked first, so a closed tier hides both progress and claims. After it a claimed
    // reward wins over the count, and StateReady is what remains once the target is reached.
    if (!_reachedTier || !_allowClaim)
        toState<StateLocked>();
    else if (claimed())
        toState<StateCollected>();
    else if (_current < _target)
        toState<StateDisplay>();
    else
        toState<StateReady>();
}

void PlainTarget::updateValues(int32_t current) {
    _current = current;
    // The tier may open here without a change of state, which leaves the lock in place for
    // playUnlockAnimation to open.
    _reachedTier = _milestones->lastReachedTier(current) >= _tier;
    setTargetText();
}

void PlainTarget::playUnlockAnimation() {
    Sequence(this)
        .append(tween::scaleTo(_lockFrame, 1.15f, 0.25).ease(Ease::Linear))
        .append(tween::scaleTo(_lockFrame, 1, 0.25).ease(Ease::Linear))
        .call([this] {
            SoundPlayer::PlaySound("unlock");
            _sequenceSprites->playCustom("medium", false);
            // The state changes after the half second of scaling, so the lock stays up while it
            // swells. Without leave to claim, the reward is shown open but cannot be tapped, as
            // tapClaim asks for StateReady.
            _allowClaim ? void(toState<StateReady>()) : setToDisplayState();
            animatePulse();
        });
}

void PlainTarget::animatePulse() {
    Sequence pulse(this);
    // Four quarters of a second, ending at scale 1 so that nothing is left to reset.
    for (float scale : {0.9f, 1.0f, 1.1f, 1.0f})
        pulse.append(tween::scaleTo(_baseTransform, scale, 0.25).ease(Ease::Linear));
}

void PlainTarget::setNonVisible() {
    _baseCanvasGroup->setAlpha(_passedAlpha);
}

void PlainTarget::setPositionPadding(bool setLeftPadding, double seconds) {
    // A width of 224 becomes 244, and with left padding the content also moves 20 to the right,
    // which puts the gap on its left. The current width is the base, so resetPositionPadding has
    // to come between two calls.
    resize(object().get<LayoutElement>()->preferred().x + roomBeside, setLeftPadding ? roomBeside : 0, seconds);
}
void PlainTarget::resetPositionPadding(double seconds) {
    resize(_startWidth, 0, seconds);
}

void PlainTarget::resize(float width, float shift, double seconds) {
    auto* element = object().get<LayoutElement>();
    if (seconds <= 0) {
        element->setPreferredWidth(width);
        return _baseParent->setAnchoredPosition({shift, 0});
    }
    // Width and position take the same time, so the content does not drift against its neighbours
    // on the way.
    tween::between(this, element->preferred().x, width, seconds,
                   [element](float now) { element->setPreferredWidth(now); });
    tween::moveTo(_baseParent, {shift, 0}, seconds);
}

void PlainTarget::tapClaim() {
    if (!state<StateReady>()) return;
    // The state and the pause have to be in place before send, which can answer before it returns
    // when a request is not sent. StateLoading also turns away a second tap.
    toState<StateLoading>();
    if (auto* dialog = object().getAbove<MonoModal>()) _resumeUpdate = dialog->interactabilityPause(10);
    TrackClaims claim;
    claim.add(*_milestones, _target);
    claim.send([self = Ref<PlainTarget>(this)](const TrackClaims::Paid& paid) {
        // The object may be gone by now, but the payout is shown all the same. If it is still
        // there, a failed claim takes it from StateLoading back to StateReady.
        if (self) {
            self->determineState();
            self->resume();  // the dialog comes back in its colours
        }
        TrackClaims::Show(paid, [] {});
    });
}

void PlainTarget::resume() {
    // The action is taken out before it is called, so the answer and onDisabled can both come here
    // and the dialog is resumed once.
    if (_resumeUpdate) std::exchange(_resumeUpdate, {})();
}
