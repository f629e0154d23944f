/*
 * Runs an event whose tiers each have a free and a paid track, keeping apart the tier being played
 * and the tier on show. Updates of the player's row refresh the purchase state and the marks and,
 * a frame later, may move both on to a newly reached tier. The panel is first built when the reset
 * is reported, and _built holds back taps, scrolling and tier changes until then. Each change of
 * the tier on show builds the row anew, with one looping prize object used again and again. Tiers
 * count from 0.
 */
#include "features/passes/panels/shared_progress_manager_v2.hpp"

#include "common/audio/sound_player.hpp"
#include "common/content/content_slot.hpp"
#include "common/templates/templates.hpp"
#include "engine/draw/canvas_group.hpp"
#include "features/liveops/core/live_ops.hpp"
#include "features/liveops/rollcalls/roll_call_location.hpp"
#include "features/passes/panels/shared_liveop_progress_panel_v2.hpp"
#include "features/passes/targets/chicklet_premium_milestone_target_v2.hpp"
#include "features/passes/track/track_alerts.hpp"
#include "features/store/dialogs/modal_shop_item1.hpp"
#include "services/alerts/red_dot.hpp"

using ManagerV2 = SharedProgressManagerV2;

const ClassInfo ManagerV2::info(
    "SharedProgressManagerV2", &MonoStateMachine::info, makes<ManagerV2>(),
    {field("_panel", &ManagerV2::_panel), field("_premiumPurchaseController", &ManagerV2::_premiumPurchaseController),
     field("_collectionItem", &ManagerV2::_collectionItem),
     field("_tierStateControllers", &ManagerV2::_tierStateControllers),
     field("_tierCompleteDisplays", &ManagerV2::_tierCompleteDisplays), field("_tierAlerts", &ManagerV2::_tierAlerts),
     field("_tierSwitchAudio", &ManagerV2::_tierSwitchAudio), field("_loopingPrize", &ManagerV2::_loopingPrize),
     field("_loopingPrizeParent", &ManagerV2::_loopingPrizeParent),
     field("_loopingPrizeActiveParent", &ManagerV2::_loopingPrizeActiveParent)},
    {method("tapTier", &ManagerV2::tapTier), method("tapPremiumOffer", &ManagerV2::tapPremiumOffer)});

void ManagerV2::init(int32_t premiumMilestoneId, std::optional<std::vector<Text>> rollcallFilters, int32_t opId) {
    _tiers.emplace(premiumMilestoneId);
    _rollcallFilter = std::move(rollcallFilters);
    _tiers->row()->onUpdate.add(this, [this](TabulonRow*) { showPlayersRow(); });
    // The listener hears only later updates, so the present state is shown by hand.
    showPlayersRow();
    showWhatIsDue();
    Helpers::SetContent(_collectionItem.get(), _tiers->free(0)->sprite());
    // A claim on the looping prize reaches the panel twice: the claimed amount puts its steps in
    // their loading states, and the end of the claim refreshes the looping ones.
    _loopingPrize->onClaimEnd.add(this, &ManagerV2::handleLoopingChickletClaimEnd);
    _loopingPrize->onClaimTarget.add(_panel.get(), &SharedLiveopProgressPanelV2::setChickletLoadingStates);
    // The reset takes the player back to the first tier.
    _ready = LiveOps::WhenReset(opId, this, [this] {
        _ready.disconnect();
        // Both start on the same tier, so the row opens where the player is.
        _currentActiveTier = _currentDisplayedTier = playedTier();
        cacheCollectedAmount();
        setUpPanel();
        setTiersStates(_currentActiveTier);
    });
}

void ManagerV2::onEnabled() {
    MonoStateMachine::onEnabled();
    // Before the first build there is no row to scroll, and the roll call is not fired either.
    if (!_built) return;
    constexpr int32_t trackLocation = 26;
    RollCallLocation::Make(trackLocation, {}, &object())->fire(_rollcallFilter);
    _panel->scrollToCurrent(true);
}

void ManagerV2::setButtonState() {
    if (isPremiumTrackAvailable())
        _premiumPurchaseController->toState<StatePremiumActive>();
    else
        _premiumPurchaseController->toState<StatePremiumInactive>();
}

void ManagerV2::handleLoopingChickletClaimEnd() {
    _panel->updateLoopingMilestones();
}

void ManagerV2::showPlayersRow() {
    setButtonState();
    int32_t completed = _tiers->completed();
    // The countdown marks the first tiers: 2 completed runs through 2, 1, 0 and shows two marks.
    for (Ref<Object>& mark : _tierCompleteDisplays) mark->setActive(completed-- > 0);
    // An earlier dialog's claim may end the tier, if he has left and come back on a slow line.
    nextFrame([this] {
        // All of this is read after the frame has passed. During a claim the panel is still busy
        // with the new tier's arrival, which a rebuild would cut into; the last test lets updates
        // within the same tier pass without one.
        if (_built && !_panel->isClaiming() && playedTier() > _currentActiveTier) updateTierState();
    });
}

// Who buys the collector's edition late also finds what it pays for the tiers before.
void ManagerV2::showWhatIsDue() {
    auto dueOn = [](const RewardMilestonesPtr& track) { return std::make_shared<AlertMilestones>(track->id()); };
    // Stops at the shorter of the two lists, so there may be fewer alerts than tiers or the
    // reverse. Each alert covers both tracks of its tier.
    for (int32_t tier = 0; tier < std::min<int32_t>(_tiers->count(), std::ssize(_tierAlerts)); ++tier)
        _tierAlerts[static_cast<size_t>(tier)]->setupCustom(
            std::make_shared<AlertList>(std::vector<AlertPtr>{dueOn(_tiers->free(tier)), dueOn(_tiers->paid(tier))}));
}

void ManagerV2::NoteCollected(const EventTiers& tiers) {
    // At most three tiers are noted; an event with two leaves the third entry as it was.
    for (int32_t tier = 0; tier < std::min<int32_t>(tiers.count(), 3); ++tier)
        (*Collected)[static_cast<size_t>(tier)] = tiers.free(tier)->getItemCount();
}

void ManagerV2::setUpPanel() {
    _built = true;
    _panel->resetFinalClaimAnimation();
    _panel->resetBackGround();
    // The prize goes back to its waiting place before the row is cleared, and stays hidden there
    // unless showLoopingPrize fetches it for this tier.
    _loopingPrize->object().setActive(false);
    _loopingPrize->object().setParent(_loopingPrizeParent.get());
    _panel->clearMilestones();

    _panel->setRewardInfo(*_tiers, _currentDisplayedTier, _currentActiveTier);
    // The free track decides the number of steps. The panel gets only an index, so setRewardInfo
    // has to come first.
    for (size_t i = 0; i < _tiers->free(_currentDisplayedTier)->milestones().size(); ++i) _panel->addMilestone(i);
    showLoopingPrize();
    _panel->setNextTier(_currentDisplayedTier);
    _panel->setBackground();
    _panel->setTierInfo();
    _panel->scrollToCurrent(false);
}

void ManagerV2::showLoopingPrize() {
    RewardMilestonesPtr paid = _tiers->paid(_currentDisplayedTier);
    // The test for an empty track comes first because getLastMilestone needs a milestone. Only a
    // paid track that ends in a looping one shows the prize.
    if (paid->milestones().empty() || !paid->getLastMilestone().loops()) return;
    _loopingPrize->object().setParent(_loopingPrizeActiveParent.get());
    _loopingPrize->object().setActive(true);
    _loopingPrize->setMilestoneIds(*_tiers);
    _loopingPrize->setMilestone(paid->getLastMilestone(), _tiers->free(_currentDisplayedTier), paid, _tiers->row());
}

void ManagerV2::tapTier(int32_t tier) {
    if (!_built) return;
    SoundPlayer::PlaySoundClip(_tierSwitchAudio);
    // The new tier is stored before setUpPanel reads it, and the old one is compared: going from 0
    // to 1 rebuilds the row, while tapping 1 again only plays the sound and sets the button
    // states.
    if (std::exchange(_currentDisplayedTier, tier) != tier) setUpPanel();
    setTiersStates(tier);
}

void ManagerV2::setTiersStates(int32_t tier) {
    int32_t own = 0;
    for (Ref<MonoStateMachine>& button : _tierStateControllers) {
        // Tiers beyond the one being played are locked but can still be selected: with tier 1
        // played and 2 shown, buttons 0 and 1 are not selected and button 2 is selected and
        // locked.
        bool locked = _currentActiveTier < own;
        if (own++ == tier)
            locked ? void(button->toState<StateSelectedLocked>()) : void(button->toState<StateSelected>());
        else
            locked ? void(button->toState<StateNotSelectedLocked>()) : void(button->toState<StateNotSelected>());
    }
}

void ManagerV2::updateTierState() {
    // Counting from 0, the number of completed tiers is also the index of the next: 1 completed
    // leads to tier 1. It is set before tapTier, whose rebuild and button states depend on it.
    _currentActiveTier = _tiers->completed();
    cacheCollectedAmount();
    tapTier(_currentActiveTier);
}

Object* ManagerV2::getTierTransform(size_t index) const {
    // An index without a button gives null, which callers have to expect.
    return index < _tierStateControllers.size() ? &_tierStateControllers[index]->object() : nullptr;
}

void ManagerV2::tapPremiumOffer() {
    // The event's own data picks the shop dialog, so events can differ in it without a change
    // here.
    ModalShopItem1::Make([](ModalShopItem1& offer) { offer.initCloseOnBuy(true); },
                         Helpers::GetPrefabKey(_tiers->type()->getInt("collector_edition_shop")));
}

using NextTier = SharedPremiumMilestoneTargetTier;
const ClassInfo NextTier::info(
    "SharedPremiumMilestoneTargetTier", &MonoStateMachine::info, makes<NextTier>(),
    {field("_imageSilver", &NextTier::_imageSilver), field("_imageGold", &NextTier::_imageGold),
     field("_burstCanvasGroup", &NextTier::_burstCanvasGroup), field("_rootCanvas", &NextTier::_rootCanvas),
     field("_defaultPosition", &NextTier::_defaultPosition), field("_stateTransforms", &NextTier::_stateTransforms)});

void NextTier::setTierState(int32_t tier) {
    // Tier 0 gives the silver look and any other tier the gold one.
    if (tier == 0)
        toState<StateNextTierSilver>();
    else
        toState<StateNextTierGold>();
}

void NextTier::resetStateTransforms() {
    // All parts share one default position, so offsets between them are not kept.
    for (Ref<Object>& part : _stateTransforms) part->setLocalPosition(_defaultPosition);
}
