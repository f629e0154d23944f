#include "features/passes/bingopass/track/bingo_pass_track.hpp"

#include <cmath>

#include "common/audio/sound_player.hpp"
#include "data/types/type_select.hpp"
#include "display/rules/ml_display.hpp"
#include "engine/motion/move.hpp"
#include "engine/motion/tweens.hpp"
#include "engine/ui/scroll_view.hpp"
#include "features/passes/bingopass/modal_bingo_pass_v2.hpp"
#include "features/passes/bingopass/track/chicklet_seasons_pass_target_final.hpp"
#include "features/passes/bingopass/track/pass_rewards.hpp"
#include "features/passes/bingopass/track/pass_segments.hpp"

const ClassInfo BingoPassTrack::info(
    "BingoPassTrack", &Component::info, makes<BingoPassTrack>(),
    {field("_scroller", &BingoPassTrack::_scroller), field("_rewardTray", &BingoPassTrack::_rewardTray),
     field("_progressBarTray", &BingoPassTrack::_progressBarTray),
     field("_milestoneIconTray", &BingoPassTrack::_milestoneIconTray),
     field("_loopingReward", &BingoPassTrack::_loopingReward), field("_welcomeArea", &BingoPassTrack::_welcomeArea),
     field("_advanceTier", &BingoPassTrack::_advanceTier),
     field("_currentProgressArea", &BingoPassTrack::_currentProgressArea),
     field("_finalRewardArea", &BingoPassTrack::_finalRewardArea),
     field("_advanceTierPrice", &BingoPassTrack::_advanceTierPrice),
     field("_currentProgressText", &BingoPassTrack::_currentProgressText),
     field("_finalRewardImage", &BingoPassTrack::_finalRewardImage),
     field("_scrollJumpSfx", &BingoPassTrack::_scrollJumpSfx), field("_stepWidth", &BingoPassTrack::_stepWidth)},
    {method("tapCurrentProgressButton", &BingoPassTrack::tapCurrentProgressButton),
     method("tapFinalButton", &BingoPassTrack::tapFinalButton),
     method("updateAnchors", &BingoPassTrack::updateAnchors)});

void BingoPassTrack::show(const BingoPass& pass, ModalBingoPassV2& modal) {
    _modal = &modal;
    bool first = !_pass;
    if (first) populate(pass);
    if (first || _welcomeArea->activeSelf() != (nextStep() == 0)) layOut();
    positionCCShop(0);
    scrollToProgress(first ? 0 : 1);
    updateAnchors();
}

template <class C>
C& BingoPassTrack::addAt(MonoTray2& tray, size_t index) {
    C& item = *tray.addDefaultChicklet<C>();
    item.object().setAnchoredPosition({middleOf(index), 0});
    return item;
}

void BingoPassTrack::populate(const BingoPass& pass) {
    _pass = pass;
    size_t steps = std::min(pass.basic->milestones().size(), pass.premium->milestones().size());
    for (size_t i = 0; i < steps; ++i)
        _pairedMilestones.push_back({pass.basic->milestones()[i], pass.premium->milestones()[i]});
    _loopingReward->init(pass.loop, pass.loop->getLastMilestone());
    if (TypeRowPtr offer = TypeSelect::Select("shop_items", pass.row->getInt("shop_item_id")))
        _advanceTierPrice->show(offer->getZML("cost"));
    pass.showLastPrize(_finalRewardImage.get());
    _currentProgressText->init(pass.premium, true);
    pass.basic->onProgressUpdated.add(this, &BingoPassTrack::handleProgress);
    pass.premium->onAvailabilityUpdated.add(this, [this] { positionCCShop(0); });
    _scroller->onMoved.add(this, &BingoPassTrack::updateAnchors);
}

// Who has reached no step is welcomed before the first.
void BingoPassTrack::layOut() {
    for (MonoTray2* tray : {_rewardTray.get(), _progressBarTray.get(), _milestoneIconTray.get()}) tray->clear();
    size_t steps = _pairedMilestones.size();
    _made.assign(steps, false);
    _welcomeArea->setActive(nextStep() == 0);
    _firstStep = (nextStep() == 0 ? _welcomeArea->width() : 40) + _stepWidth / 2;
    const Milestone& repeating = _pass->loop->getLastMilestone();
    addAt<ChickletBPProgressBarV2>(*_progressBarTray, steps).init(_pass->loop, repeating, false);
    Object& prize = _loopingReward->object();
    prize.setAnchoredPosition({middleOf(steps) + 40, 0});
    _scroller->content()->setWidth(prize.anchoredPosition().x + prize.width() / 2 + 40);
}

void BingoPassTrack::makeStep(size_t index) {
    _made[index] = true;
    auto [basic, premium] = _pairedMilestones[index];
    auto& pair = addAt<ChickletBingoPassDuoRewardMilestoneTarget>(*_rewardTray, index);
    pair.object().setName("step-" + std::to_string(index + 1));
    pair.init(*basic, *premium, *_modal);
    auto& bar = addAt<ChickletBPProgressBarV2>(*_progressBarTray, index);
    index == 0 ? bar.firstChickletInit(_pass->basic, *basic, _firstStep) : bar.init(_pass->basic, *basic, false);
    addAt<ChickletBPProgressBarV2>(*_milestoneIconTray, index).init(_pass->basic, *basic, true);
}

size_t BingoPassTrack::nextStep() const {
    auto reached = [points = _pass->basic->getItemCount()](auto& pair) { return pair.basic->target() <= points; };
    return static_cast<size_t>(std::ranges::partition_point(_pairedMilestones, reached) - _pairedMilestones.begin());
}

// A claim is told here too, and moves nothing.
void BingoPassTrack::handleProgress() {
    if (!object().active() || std::exchange(_shownStep, nextStep()) == nextStep()) return;
    positionCCShop(1);
    scrollToProgress(1);
}

// To the right of the next step; before the last one, behind which the repeating prize stands. A step is only sold with
// both of its rewards.
void BingoPassTrack::positionCCShop(double seconds) {
    _shownStep = nextStep();
    _advanceTier->setActive(_shownStep < _pairedMilestones.size() && _pass->premium->isAvailable());
    float side = _shownStep + 1 < _pairedMilestones.size() ? 1.f : -1.f;
    _advanceTier->setPivot({0.5f - side * std::abs(0.5f - _advanceTier->pivot().x), 0.5f});
    Object& price = _advanceTierPrice->object();
    price.setAnchoredPosition({side * std::abs(price.anchoredPosition().x), price.anchoredPosition().y});
    Tweens::current().kill(_advanceTier.get());
    tween::moveXTo(_advanceTier, middleOf(_shownStep), seconds).ease(Ease::OutBack);
}

void BingoPassTrack::scrollToProgress(double seconds) {
    scrollTo(middleOf(nextStep()), seconds);
}

void BingoPassTrack::tapFinalButton() {
    SoundPlayer::PlaySoundClip(_scrollJumpSfx);
    scrollTo(_loopingReward->object().anchoredPosition().x, 1);
}

void BingoPassTrack::scrollTo(float x, double seconds) {
    _scroller->moveTo({_scroller->viewport().width() / 2 - x, 0}, seconds);
}

void BingoPassTrack::updateAnchors() {
    float left = -_scroller->content()->anchoredPosition().x, right = left + _scroller->viewport().width();
    for (size_t i = 0; i < _made.size(); ++i)
        if (!_made[i] && middleOf(i) > left - _stepWidth && middleOf(i) < right + _stepWidth) makeStep(i);
    _currentProgressArea->setActive(nextStep() < _made.size() && middleOf(nextStep()) < left);
    _finalRewardArea->setActive(middleOf(_made.size()) - _stepWidth / 2 > right);
}
