#include "features/passes/panels/shared_liveop_progress_panel3.hpp"

#include "engine/layout/layout.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/ui/scroll_view.hpp"
#include "features/passes/panels/shared_progress_manager3.hpp"
#include "features/passes/widgets/progress_areas.hpp"
#include "framework/lists/mono_tray2.hpp"

using Panel3 = SharedLiveopProgressPanel3;

const ClassInfo Panel3::info(
    "SharedLiveopProgressPanel3", &MonoChicklet::info, makes<Panel3>(),
    {field("_grid2", &Panel3::_grid2), field("_milestoneGridRect", &Panel3::_milestoneGridRect),
     field("_navRect", &Panel3::_navRect), field("_manager", &Panel3::_manager),
     field("_startingPoint", &Panel3::_startingPoint), field("_chickletWidth", &Panel3::_chickletWidth),
     field("_areaTemplate", &Panel3::_areaTemplate), field("_itemTemplate", &Panel3::_itemTemplate),
     field("_activeOverlay", &Panel3::_activeOverlay), field("_activeOverlayStart", &Panel3::_activeOverlayStart),
     field("_panel", &Panel3::_panel), field("_mascot", &Panel3::_mascot),
     field("_mascotTweenPosition", &Panel3::_mascotTweenPosition), field("_easeInOut", &Panel3::_easeInOut)});

void Panel3::init(int32_t rewardMilestoneId) {
    _rewardMilestones = RewardMilestones::GetRewardMilestones(rewardMilestoneId);
    _scrolling = _navRect->onMoved.add(this, &Panel3::updateNavRect);
}

// On a tab that was hidden the row has had no width to keep within.
void Panel3::onEnabled() {
    MonoChicklet::onEnabled();
    if (!_rewardMilestones || !_manager) return;
    nextFrame([this] {
        setTrayOffPosition(withinEnds(_lastSetPosition));
        updateNavRect();
    });
}

void Panel3::addMilestone(const TypeRowPtr& row, const ChickletPremiumMilestoneTarget::Standing& standing) {
    int32_t target = row->getInt("target");
    _grid2->setChickletPrefabDefault(_areaTemplate);
    _progressAreaList[target] = _grid2->addDefaultChicklet<ChickletProgressArea2>([&](ChickletProgressArea2& area) {
        area.setCurrencyImage(_rewardMilestones->sprite());
        area.setMilestone(target, standing.current, _rewardMilestones->id(), row);
    });
    _grid2->setChickletPrefabDefault(_itemTemplate);
    _milestoneTargetList[target] = _grid2->addDefaultChicklet<ChickletPremiumMilestoneTarget>(
        [&](ChickletPremiumMilestoneTarget& item) { item.init(_rewardMilestones, row, standing); });
}

ChickletPremiumMilestoneTarget* Panel3::itemOf(const Milestone* milestone) const {
    auto found = milestone ? _milestoneTargetList.find(milestone->target()) : _milestoneTargetList.end();
    return found == _milestoneTargetList.end() ? nullptr : found->second.get();
}

void Panel3::setProgressArea(Amount amount, bool fill) {
    const Milestone* next = _rewardMilestones->getNextMilestone(getCurrentAmount(amount));
    _currentProgressArea = next ? _progressAreaList[next->target()] : nullptr;
    for (auto& [target, area] : _progressAreaList) {
        area->object().setActive(area == _currentProgressArea);
        if (next && fill) area->setUpFill(getCurrentAmount(amount));
    }
    setActiveMilestonePadding(amount);
}

void Panel3::setActiveMilestonePadding(Amount amount) {
    auto* next = itemOf(_rewardMilestones->getNextMilestone(getCurrentAmount(amount)));
    if (!next) return;
    next->setPositionPadding(false);
    if (auto* reached = itemOf(_rewardMilestones->getPreviousMilestone(getCurrentAmount(amount))))
        reached->setPositionPadding(true);
    else
        _progressAreaList[next->target()]->setLayoutGroupPadding();
}

void Panel3::setUpOverlay(Amount amount) {
    const Milestone* next = _rewardMilestones->getNextMilestone(getCurrentAmount(amount));
    if (!next) return;
    auto* reached = itemOf(_rewardMilestones->getPreviousMilestone(getCurrentAmount(amount)));
    CanvasGroup& overlay = reached ? *_activeOverlay : *_activeOverlayStart;
    overlay.object().setParent(reached ? reached->overlayParent() : _progressAreaList[next->target()]->overlayParent());
    overlay.object().setLocalPosition({});
    overlay.object().setScale(1);
    overlay.setAlpha(1);
}

int32_t Panel3::getTrayPosition(int32_t milestoneIndex, Amount customAmount) const {
    int32_t reached = _rewardMilestones->getCurrentMileStoneIndex(getCurrentAmount(customAmount));
    int32_t base = reached >= milestoneIndex && reached != 0 ? _startingPoint / 2 : _startingPoint;
    return milestoneIndex < 2 ? base : base - (milestoneIndex - 1) * _chickletWidth + 30;
}

// Beyond its ends the scroll view would pull against every tween.
float Panel3::withinEnds(float x) const {
    Layout::rebuild(*_milestoneGridRect);
    return std::clamp(x, std::min(_navRect->viewport().width() - _milestoneGridRect->width(), 0.0f), 0.0f);
}

Tween Panel3::setTrayPosition(int32_t amount, double speed, bool custom) {
    const Milestone* next = _rewardMilestones->getNextMilestone(amount);
    int32_t index =
        _rewardMilestones->getMilestoneIndex((next ? *next : _rewardMilestones->getLastMilestone()).type()->id());
    _lastSetPosition = static_cast<float>(getTrayPosition(index, custom ? Amount(amount) : Amount()));
    if (object().active()) _lastSetPosition = withinEnds(_lastSetPosition);
    _navRect->stop();
    return tween::moveXTo(_milestoneGridRect, _lastSetPosition, speed)
        .ease(AnimationCurveLibrary::GetCurve(_easeInOut));
}

void Panel3::setTrayOffPosition(float x) {
    _milestoneGridRect->setAnchoredPosition({x, _milestoneGridRect->anchoredPosition().y});
}
void Panel3::setTrayUnrestricted() {
    _navRect->setMovement(ScrollView::Movement::Free);
}

void Panel3::updateNavRect() {
    if (!_manager || _manager->animating()) return;
    int32_t tier = 1;
    for (int32_t i = 1; i <= 3; ++i)
        tier += _milestoneGridRect->anchoredPosition().x <
                static_cast<float>(getTrayPosition(_manager->targetsPerTier() * i));
    _manager->setButtons(_navRect->normalised().x >= 1 ? 3 : std::min(tier, 3));
}

void Panel3::setCurrentProgressbarValue(int32_t amount) {
    if (_currentProgressArea) _currentProgressArea->setUpFill(amount);
    for (auto& [target, area] : _progressAreaList) area->updateCurrentText(amount);
}

void Panel3::setTargetVisibilities(int32_t amountPrior) {
    auto* last = itemOf(_rewardMilestones->getPreviousMilestone(amountPrior));
    for (auto& [target, item] : _milestoneTargetList) {
        if (target > amountPrior) break;
        if (item.get() != last) item->setNonVisible();
        item->setToDisplayState();
    }
}

Sequence Panel3::animatePanel() {
    return Sequence(this).append(tween::scaleYTo(_panel, 1, 0.5).ease(AnimationCurveLibrary::GetCurve(_easeInOut)));
}
Sequence Panel3::animateContentPanel(float x) {
    return Sequence(this).append(tween::moveXTo(_milestoneGridRect, x, 0.5));
}
Sequence Panel3::animatemascot() {
    return Sequence(this).append(tween::moveXTo(_mascot, _mascotTweenPosition, 0.5));
}
void Panel3::resetmascot(float x) {
    if (_mascot) _mascot->setAnchoredPosition({x, 0});
}

std::optional<Sequence> Panel3::animateMilestoneTargets(int32_t amountPrior, int32_t amountCurrent, double delay,
                                                        int32_t rewardsUnlocked) {
    const Milestone* last = _rewardMilestones->getPreviousMilestone(amountCurrent);
    if (!last) return {};
    Sequence unlocks(this);
    for (auto& [target, item] : _milestoneTargetList) {
        if (target > last->target() || (target == last->target() && rewardsUnlocked == 1)) break;
        if (target > amountPrior) unlocks.call([reached = item] { reached->playUnlockAnimation(); }).wait(delay);
    }
    return unlocks;
}

Sequence Panel3::animateProgressFill() {
    Sequence fill(this);
    if (_currentProgressArea) fill.append(_currentProgressArea->animateFill(_rewardMilestones->getItemCount()));
    return fill;
}

void Panel3::tryUnlockCurrent() {
    int32_t count = _rewardMilestones->getItemCount();
    auto* reached = itemOf(_rewardMilestones->getPreviousMilestone(count));
    if (!reached) return;
    reached->updateValues(count);
    if (reached->reachedTier()) reached->playUnlockAnimation();
}

void Panel3::resetCurrentProgressBar(double speed) {
    if (_currentProgressArea) _currentProgressArea->reset(speed);
}
void Panel3::resetOverlay(double speed) {
    tween::fadeTo(_activeOverlay, 0, speed);
    tween::fadeTo(_activeOverlayStart, 0, speed);
}
void Panel3::resetAllTargetPadding(double speed) {
    for (auto& [target, item] : _milestoneTargetList) item->resetPositionPadding(speed);
}
