#include "lobby/postgame/milestones/modal_post_game_milestone_fill.hpp"

#include "common/audio/sound_player.hpp"
#include "common/base/conversions.hpp"
#include "common/content/content_slot.hpp"
#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/text/label.hpp"
#include "features/liveops/events/event_art.hpp"
#include "features/passes/panels/shared_progress_manager_v2.hpp"
#include "fx/flight/bursts.hpp"
#include "fx/text/polishing_text_tween.hpp"

using FillStep = ModalPostGameMilestoneFill;

namespace {
Action playing(const SoundClipPtr& clip) {
    return [clip] { SoundPlayer::PlaySoundClip(clip); };
}
}  // namespace

const ClassInfo FillStep::info("ModalPostGameMilestoneFill", &ModalPostGameStep::info, {},
                               {field("_canvasBurst", &FillStep::_canvasBurst),
                                field("_baseCanvas", &FillStep::_baseCanvas),
                                field("_dim", &FillStep::_dim),
                                field("_gainedText", &FillStep::_gainedText),
                                field("_milestoneIndexText", &FillStep::_milestoneIndexText),
                                field("_textTarget", &FillStep::_textTarget),
                                field("_logo", &FillStep::_logo),
                                field("_collectionItem", &FillStep::_collectionItem),
                                field("_tweenItem", &FillStep::_tweenItem),
                                field("_fillBar", &FillStep::_fillBar),
                                field("_milstoneIndexObject", &FillStep::_milstoneIndexObject),
                                field("_milstoneIndexFrameFinal", &FillStep::_milstoneIndexFrameFinal),
                                field("_blocker", &FillStep::_blocker),
                                field("_textAquired", &FillStep::_textAquired),
                                field("_startInterval", &FillStep::_startInterval),
                                field("_fadeInDuration", &FillStep::_fadeInDuration),
                                field("_tweenCurrencyDuration", &FillStep::_tweenCurrencyDuration),
                                field("_fadeInIntervalDuration", &FillStep::_fadeInIntervalDuration),
                                field("_fadeOutIntervalDuration", &FillStep::_fadeOutIntervalDuration),
                                field("_fillBarDuration", &FillStep::_fillBarDuration),
                                field("_rewardPopDuration", &FillStep::_rewardPopDuration),
                                field("_fillBarIntervalDuration", &FillStep::_fillBarIntervalDuration),
                                field("_endingInterval", &FillStep::_endingInterval),
                                field("_startAudio", &FillStep::_startAudio),
                                field("_tallyAudio", &FillStep::_tallyAudio),
                                field("_tierCompleteAudio", &FillStep::_tierCompleteAudio),
                                field("_amountTweenAudio", &FillStep::_amountTweenAudio),
                                field("_logoPath", &FillStep::_logoPath)});

void FillStep::hideGain() {
    _canvasBurst->setAlpha(0);
    _tweenItem->object().setScale(0);
}

void FillStep::showLogo(const Text& path) {
    if (_logoPath.empty()) _logoPath = path;
    if (!_logoPath.empty()) Helpers::SetContent(_logo.get(), _logoPath);
}

// Bar and numbers are of the stretch that the amount lies in. A prize that repeats has one after the other, claimed or
// not.
float FillStep::fillAt(int32_t amount) const {
    std::optional<int32_t> next = _rewardMilestones->getNextTarget(amount);
    return next ? static_cast<float>(sinceTarget(amount)) / static_cast<float>(*next - amount + sinceTarget(amount))
                : 1;
}

int32_t FillStep::sinceTarget(int32_t amount) const {
    return amount - _rewardMilestones->getPreviousTarget(amount).value_or(_begin);
}

void FillStep::showTrack(RewardMilestonesPtr track, int32_t amountPrior, int32_t amountTotal, int32_t begin) {
    _rewardMilestones = std::move(track);
    _begin = begin;
    _amountPrior = amountPrior;
    _amountTotal = amountTotal;
    Helpers::SetContent(_collectionItem.get(), _rewardMilestones->sprite());
    _fillBar->setFillAmount(fillAt(amountPrior));
    setMilestoneIndexTarget(amountPrior);
}

// Of the target that comes after this amount. The last one stays full.
void FillStep::setMilestoneIndexTarget(int32_t amount) {
    const Milestone* next = _rewardMilestones->getNextMilestone(amount);
    _milstoneIndexFrameFinal->setActive(!next);
    if (!next) return;
    _textAquired->setValue(sinceTarget(amount), PolishingTextTween::AnimationMode::Never);
    int32_t number = _rewardMilestones->getMilestoneIndex(next->type()->id()) + 1;
    _milestoneIndexText->setText(std::to_string(number + next->getClaimCountBeforeAndAt(amount)));
    _textTarget->setText(formatted(*next->getNextTarget(amount) - amount + sinceTarget(amount)));
}

void FillStep::playGain(const Text& sprite, int32_t gained) {
    tween::fadeTo(_dim, 1, 0.5);
    tween::fadeTo(_baseCanvas, 1, _fadeInDuration).from(0.f);
    Helpers::SetContent(_tweenItem.get(), sprite);
    _gainedText->setText("x" + std::to_string(gained));
    _blocker->setActive(true);
    Object& item = _tweenItem->object();
    _playing.call(playing(_startAudio))
        .wait(_startInterval)
        .append(tween::fadeTo(_canvasBurst, 1, _fadeInDuration))
        .join(tween::scaleTo(item, 1, _fadeInDuration).ease(Ease::OutBack))
        .wait(_fadeInIntervalDuration)
        .call(playing(_amountTweenAudio));

    Sequence flight(this);
    ABAnimation::BurstArc(flight, sprite,
                          {.from = &item,
                           .to = &_collectionItem->object(),
                           .amount = std::min(gained, 15),
                           .duration = _tweenCurrencyDuration,
                           .interval = 0.05,
                           .radius = 40,
                           .offset = 8,
                           .parent = &object()});
    _playing.append(flight).join(tween::scaleTo(item, 0, 0.5)).join(tween::fadeTo(_canvasBurst, 0, _fadeInDuration));
}

void FillStep::fillTo(int32_t collected, float fill) {
    _playing
        .call([this, collected] {
            _textAquired->setValue(collected, PolishingTextTween::AnimationMode::Always, {}, _fillBarDuration);
        })
        .call(playing(_tallyAudio))
        .append(tween::fillTo(_fillBar, fill, _fillBarDuration));
}

void FillStep::tweenCollectionFill() {
    int32_t last = _amountPrior - sinceTarget(_amountPrior);
    std::optional<int32_t> next = _rewardMilestones->getNextTarget(_amountPrior);
    for (; next && *next <= _amountTotal; next = _rewardMilestones->getNextTarget(last)) {
        fillTo(*next - std::exchange(last, *next), 1);
        _playing.call(playing(_tierCompleteAudio))
            .append(tween::scaleTo(_milstoneIndexObject, 1.25f, _rewardPopDuration))
            .call([this, target = *next] {
                _fillBar->setFillAmount(fillAt(target));
                setMilestoneIndexTarget(target);
            })
            .append(tween::scaleTo(_milstoneIndexObject, 1, _rewardPopDuration))
            .wait(_fillBarIntervalDuration);
    }
    if (next) fillTo(sinceTarget(_amountTotal), fillAt(_amountTotal));
}

void FillStep::finish() {
    _playing.wait(_endingInterval).append(tween::fadeTo(_baseCanvas, 0, _fadeOutIntervalDuration));
    if (_dim) _playing.join(tween::fadeTo(_dim, 0, _fadeOutIntervalDuration));
    _playing.call([this] { close(); });
}

void FillStep::doSkip(Action callback) {
    initCallBack(std::move(callback));
    _playing.kill();
    _playing = Sequence(this);
    _endingInterval = 0;
    finish();
}

// An event with tiers

using TiersStep = ModalPostGamePremiumMilestoneStepV2;
const ClassInfo TiersStep::info("ModalPostGamePremiumMilestoneStepV2", &ModalPostGameMilestoneFill::info,
                                makes<TiersStep>(),
                                {field("_tierStateMachine", &TiersStep::_tierStateMachine),
                                 field("_tierInterval", &TiersStep::_tierInterval)});

void TiersStep::Make(Step<TiersStep> initialization, const Text& prefabKey) {
    MonoModal::Make<TiersStep>(std::move(initialization), prefabKey);
}

void TiersStep::make() {
    ModalPostGameMilestoneFill::make();
    hideGain();
    readTiers();
    if (gained() == 0) return close();
    showLogo(EventArt::address(EventArt::GenericLogoPathPME, *data()));
    playThroughTiers();
}

// Where the tiers count one item on and on, each has its own stretch of that count, and only that can move it. The
// prize that repeats at the end comes with the collector's edition: without it the last bar stays full.
void TiersStep::readTiers() {
    EventTiers tiers(Helpers::ToInt32(data().value_or(Map())["premium_milestone_id"]));
    const int32_t count = std::min(tiers.count(), 3);
    int32_t end = 0;
    for (int32_t tier = 0; tier < count; ++tier) {
        RewardMilestonesPtr track = tiers.bought() ? tiers.paid(tier) : tiers.free(tier);
        int32_t begin = track->getMilestoneByIndex(0)->getInt("target") > end ? end : 0;
        end = tier == count - 1 ? INT32_MAX : track->finalTarget();
        int32_t before =
            std::exchange((*SharedProgressManagerV2::Collected)[static_cast<size_t>(tier)], track->getItemCount());
        _tiers.push_back({track, std::clamp(before, begin, end), std::clamp(track->getItemCount(), begin, end), begin});
    }
}

int32_t TiersStep::gained() const {
    int32_t sum = 0;
    for (const Tier& tier : _tiers) sum += std::max(tier.now - tier.before, 0);
    return sum;
}

void TiersStep::playThroughTiers() {
    _playing = Sequence(this);
    while (_currentDisplayedTier < _tiers.size() &&
           _tiers[_currentDisplayedTier].now <= _tiers[_currentDisplayedTier].before)
        ++_currentDisplayedTier;
    if (_currentDisplayedTier == _tiers.size()) return finish();

    const Tier& tier = _tiers[_currentDisplayedTier];
    if (_currentDisplayedTier == 0) _tierStateMachine->toState<StateBronzeTier>();
    if (_currentDisplayedTier == 1) _tierStateMachine->toState<StateSilverTier>();
    if (_currentDisplayedTier == 2) _tierStateMachine->toState<StateGoldTier>();
    showTrack(tier.track, tier.before, tier.now, tier.begin);
    if (!std::exchange(_startAnimation, true)) playGain(_tiers.front().track->sprite(), gained());
    tweenCollectionFill();
    _playing.wait(_tierInterval).call([this] {
        ++_currentDisplayedTier;
        playThroughTiers();
    });
}
