/*
 * Fills a panel with a single reward track, split into three tiers, and keeps a row of tier
 * buttons in step with it. init stores the options and the track; setUpPanel does the building,
 * either when the operation's reset is reported or when a caller asks. After that the track's
 * claim signal refreshes the completion marks, and a tap moves the tray by way of toTierDisplay
 * and setTrayPostition. Tiers count from 1.
 */
#include "features/passes/panels/shared_progress_manager3.hpp"

#include "base/text/format.hpp"
#include "common/audio/sound_player.hpp"
#include "data/ml/leaf.hpp"
#include "display/rules/ml_display.hpp"
#include "engine/ui/button.hpp"
#include "features/liveops/core/live_ops.hpp"
#include "features/passes/widgets/progress_areas.hpp"

using Manager3 = SharedProgressManager3;

const ClassInfo Manager3::info(
    "SharedProgressManager3", &MonoStateMachine::info, makes<Manager3>(),
    {field("_panel", &Manager3::_panel), field("_buttonParent", &Manager3::_buttonParent),
     field("_textTier1Progress", &Manager3::_textTier1Progress),
     field("_textTier1Complete", &Manager3::_textTier1Complete),
     field("_textTier2Progress", &Manager3::_textTier2Progress),
     field("_textTier2Complete", &Manager3::_textTier2Complete), field("_tier1Button", &Manager3::_tier1Button),
     field("_tier2Button", &Manager3::_tier2Button), field("_tier3Button", &Manager3::_tier3Button),
     field("_tierComplete", &Manager3::_tierComplete), field("_tier2MlDisplay", &Manager3::_tier2MlDisplay),
     field("_tier3MlDisplay", &Manager3::_tier3MlDisplay), field("_tier3Controller", &Manager3::_tier3Controller),
     field("_transitionSpeed", &Manager3::_transitionSpeed), field("_transitionSFX", &Manager3::_transitionSFX),
     field("_clickSFX", &Manager3::_clickSFX)},
    {method("tapAnimation", &Manager3::tapAnimation)});

void Manager3::init(int32_t rewardMilestoneId, const Options& options) {
    _options = options;
    _rewardMilestones = RewardMilestones::GetRewardMilestones(rewardMilestoneId);
    // Integer division: 10 milestones give 3 to a tier, one or two give 0.
    _tagertsPerTier = static_cast<int32_t>(_rewardMilestones->milestones().size() / 3);
    _ready = LiveOps::WhenReset(options.opId, this, [this] {
        _ready.disconnect();
        if (_options.setUpOnStart) setUpPanel(_options.customValue);
    });
}

void Manager3::setUpPanel(Amount custom) {
    _panel->init(_rewardMilestones->id());
    _rewardMilestones->updateClaimableList();
    int32_t amount = _panel->getCurrentAmount(custom), tier = getCurrentTier(amount), place = 0;
    for (const Milestone* milestone : _rewardMilestones->milestones()) {
        // With 3 to a tier, places 0 to 2 fall in tier 1, 3 to 5 in tier 2 and the rest in tier 3;
        // place 9 would give 4 without the cap. The test for 0 avoids a division by zero and puts
        // a very short track in tier 1.
        int32_t own = _tagertsPerTier == 0 ? 1 : std::min(1 + place++ / _tagertsPerTier, 3);
        _panel->addMilestone(milestone->type(), {amount, own, tier >= own, _options.allowClaim});
    }
    _panel->setProgressArea(custom, _options.setupProgress);
    _panel->setUpOverlay(custom);
    // lastOfTier needs at least one milestone, so an empty track stops here.
    if (_rewardMilestones->milestones().empty()) return;
    setTrayPostition(amount, false, true, custom.has_value()).complete();

    if (!_buttonParent) return;
    setButtons(tier);
    updateTierButtons();
    setButtonTargets();
    setButtonImage();
    // Only the completion marks follow later claims; texts, images and the third button's look
    // stay as they are until setUpPanel runs again.
    _claims = _rewardMilestones->onLastClaimUpdated.add(this, &Manager3::updateTierButtons);
}

int32_t Manager3::getCurrentTier(int32_t amount) const {
    return std::min(_rewardMilestones->lastReachedTier(amount), 3);
}

const Milestone& Manager3::lastOfTier(int32_t tier) const {
    // With 3 to a tier, tier 2 gives index 5. The lower bound turns tier 0, or a tier size of 0,
    // into index 0 instead of -1.
    auto index = static_cast<size_t>(std::max(tier * _tagertsPerTier - 1, 0));
    return *_rewardMilestones->getMilestone(_rewardMilestones->getMilestoneByIndex(index)->id());
}

std::vector<MonoStateMachine*> Manager3::tierButtons() const {
    std::vector<MonoStateMachine*> buttons;
    if (_buttonParent)
        for (Object* button : _buttonParent->children()) buttons.push_back(button->get<MonoStateMachine>());
    return buttons;
}

void Manager3::setButtons(int32_t tier) {
    for (Button* button : {_tier1Button.get(), _tier2Button.get(), _tier3Button.get()})
        if (button) button->setInteractable(tier > 0);
    // The countdown turns on one button at most: tier 2 runs through 1, 0, -1, so the second is
    // on. Tier 0 leaves them all off.
    for (MonoStateMachine* button : tierButtons()) {
        if (--tier == 0)
            button->toState<StateOn>();
        else
            button->toState<StateOff>();
    }
}
void Manager3::setButtonsInactive() {
    setButtons(0);
}

void Manager3::setTierComplete(int32_t tier) {
    // Shows the marks of the tiers before the given one: 3 runs through 2, 1, 0 and shows two.
    // Once everything is claimed, all marks show.
    for (Ref<Object>& mark : _tierComplete) mark->setActive(--tier > 0 || _rewardMilestones->claimedAllMilestones());
}

void Manager3::setButtonTargets() {
    int32_t count = _rewardMilestones->getItemCount();
    auto show = [&](const Milestone& last, TextLocalized& progress, TextLocalized& complete) {
        // A target is complete whether its prize still waits or has been taken. Otherwise the text
        // gives what is left: target 500 with 320 items shows 180.
        if (last.isClaimable() || last.getClaimCount(Milestone::BasedOn::LastClaimed) > 0)
            complete.apply({});
        else
            progress.apply({Format::grouped(last.target() - count)});
    };
    show(lastOfTier(1), _textTier1Progress, _textTier1Complete);
    show(lastOfTier(2), _textTier2Progress, _textTier2Complete);
    if (_rewardMilestones->reachedAllMilestones(count))
        _tier3Controller->toState<StateCompleted>();
    else
        _tier3Controller->toState<StateNotCompleted>();
}

void Manager3::setButtonImage() {
    for (auto [tier, display] : {std::pair(2, _tier2MlDisplay.get()), std::pair(3, _tier3MlDisplay.get())}) {
        TabulonMLPtr payout = lastOfTier(tier).type()->getZML("payout");
        // A leaf that already has the key keeps its own value, and tokens that are not leaves are
        // passed over.
        for (const TabulonMLPtr& token : payout->tokens())
            if (auto* leaf = dynamic_cast<TabulonMLLeaf*>(token.get());
                leaf && !leaf->data().has("customization_sprite_only"))
                leaf->data().set("customization_sprite_only", 1);
        display->show(payout);
    }
}

void Manager3::tapAnimation(int32_t tier) {
    if (_animating || !_rewardMilestones) return;
    setButtons(tier);
    _animating = true;
    SoundPlayer::PlaySoundClip(_clickSFX);
    // The flag falls a frame after the sequence ends; taps until then are ignored.
    toTierDisplay(tier, true).onKill(whileAlive(this, [this] { nextFrame([this] { _animating = false; }); }));
}

Sequence Manager3::toTierDisplay(int32_t tier, bool animate) {
    return setTrayPostition(lastOfTier(tier).target(), animate, false, false);
}

Sequence Manager3::setTrayPostition(int32_t amount, bool animate, bool rewardUnlock, bool custom) {
    Sequence move(this);
    if (animate) move.call([this] { SoundPlayer::PlaySoundClip(_transitionSFX); });
    // With rewardUnlock an animated call still plays the sound, but passes 0 in place of the
    // transition speed.
    return move.append(_panel->setTrayPosition(amount, animate && !rewardUnlock ? _transitionSpeed : 0, custom));
}

void Manager3::playIntroAnimation(float contentPosition, Action callback) {
    // The three panel movements run together after the wait, and the callback follows once they
    // have all ended.
    Sequence(this)
        .wait(0.5)
        .append(_panel->animatePanel())
        .join(_panel->animateContentPanel(contentPosition))
        .join(_panel->animatemascot())
        .call(std::move(callback));
}

void Manager3::resetPanelElements(double speed) {
    _panel->resetCurrentProgressBar(speed);
    _panel->resetOverlay(speed);
    _panel->resetAllTargetPadding(speed);
}

int32_t Manager3::getCurrentTarget() const {
    return _panel->currentProgressArea() ? _panel->currentProgressArea()->target() : 0;
}
bool Manager3::atCurrentTarget() const {
    // False while the bar on show ends at a target other than the track's next one.
    return _rewardMilestones->getNextTarget(_rewardMilestones->getItemCount()) == getCurrentTarget();
}
