/*
 * Shows a track's progress as a bar or as a number. The shared base holds the track and listens to
 * its progress and its claims; both signals end in handleProgress, where the bar chooses a fill
 * and the number a text by _progressDisplay. init, or process with values from data, leads to
 * bind, which replaces the track and its connections and draws at once if the display listens and
 * is not paused. A pause cuts the connections, and the release of the last one restores them and
 * draws the state reached by then.
 */
#include "features/passes/widgets/track_displays.hpp"

#include "base/text/format.hpp"
#include "common/base/conversions.hpp"
#include "common/format/numbers.hpp"
#include "engine/scene/object.hpp"
#include "fx/bars/polishing_image_fill.hpp"
#include "fx/text/polishing_text_tween.hpp"

using TrackBar = RewardMilestoneProgressBar;
using TrackText = RewardMilestonePolishingTextTween;
using Milestone::BasedOn::CurrentProgress, Milestone::BasedOn::LastClaimed;

namespace {
using BarMode = TrackBar::ProgressDisplay;
const EnumNames<BarMode> barModeNames("RewardMilestoneProgressBar.ProgressDisplay",
                                      {{"None", BarMode::None},
                                       {"MilestonesProgress", BarMode::MilestonesProgress},
                                       {"BasedOnLastClaim", BarMode::BasedOnLastClaim},
                                       {"BasedOnCurrentProgress", BarMode::BasedOnCurrentProgress},
                                       {"MilestoneClaimed", BarMode::MilestoneClaimed}});
using TextMode = TrackText::ProgressDisplay;
const EnumNames<TextMode> textModeNames("RewardMilestonePolishingTextTween.ProgressDisplay",
                                        {{"Progress", TextMode::Progress},
                                         {"BasedOnProgress", TextMode::BasedOnProgress},
                                         {"ProgressPercent", TextMode::ProgressPercent},
                                         {"ProgressPercentMilestone", TextMode::ProgressPercentMilestone},
                                         {"TargetNextMilestone", TextMode::TargetNextMilestone},
                                         {"CountNextMilestone", TextMode::CountNextMilestone},
                                         {"BasedOnLastClaim", TextMode::BasedOnLastClaim},
                                         {"CountMilestone", TextMode::CountMilestone}});
}  // namespace

const ClassInfo RewardMilestoneDisplay::info("RewardMilestoneDisplay", &Component::info, {}, {},
                                             {method("updateData", &RewardMilestoneDisplay::updateData)});

// During a pause the new track is only stored, because follow returns early; the last release then
// connects to it.
void RewardMilestoneDisplay::bind(RewardMilestonesPtr rm, Listening listening) {
    _progress.disconnect();
    _claims.disconnect();
    _rm = std::move(rm);
    _listening = listening == Listening::Always;
    follow();
}

void RewardMilestoneDisplay::follow() {
    if (!_listening || _pauses > 0) return;
    _progress = _rm->onProgressUpdated.add(this, [this] { handleProgress(); });
    _claims = _rm->onLastClaimUpdated.add(this, [this] { handleProgress(); });
    // The signals tell of changes only, so the present state is drawn here once. After a pause
    // this also catches up on what was missed.
    handleProgress();
}

// Pauses nest. With two holders the count goes from 2 to 1 on the first release, which changes
// nothing, and to 0 on the second, which listens again.
Action RewardMilestoneDisplay::pause() {
    ++_pauses;
    _progress.disconnect();
    _claims.disconnect();
    return once(whileAlive(this, [this] { releasePause(); }));
}

void RewardMilestoneDisplay::releasePause() {
    if (_pauses > 0 && --_pauses == 0) follow();
}

// Reaches from the target behind, or 0 if there is none, to the next one: between targets 100 and
// 250 it is {100, 150}. There is no stretch when no target is next.
std::optional<RewardMilestoneDisplay::Stretch> RewardMilestoneDisplay::stretch(Milestone::BasedOn on) const {
    std::optional<int32_t> next = _rm->getNextTarget(on);
    int32_t previous = _rm->getPreviousTarget(on).value_or(0);
    return next ? std::optional(Stretch{previous, *next - previous}) : std::nullopt;
}

// It is 0 for a track without milestones or without a next target on its last one, so test for 0
// before dividing by it.
int32_t RewardMilestoneDisplay::finalTarget() const {
    return _rm->milestones().empty() ? 0 : _rm->getLastMilestone().getNextTarget(LastClaimed).value_or(0);
}

// The bar

const ClassInfo TrackBar::info("RewardMilestoneProgressBar", &RewardMilestoneDisplay::info, makes<TrackBar>(),
                               {field("_fillBar", &TrackBar::_fillBar),
                                field("_progressDisplay", &TrackBar::_progressDisplay)},
                               {method("process", &TrackBar::process)});

void TrackBar::process(const Value& data) {
    if (!data.ifMap()) return;
    // The mode has to be set before init, which may draw at once. Without "_display" the present
    // mode stays.
    if (!data["_display"].none()) _progressDisplay = ConvertType<ProgressDisplay>::read(data["_display"], nullptr);
    init(Helpers::ToInt32(data["_reward_milestone"]), -1, true);
}

void TrackBar::init(int32_t rewardMilestonesTypeId, int32_t milestoneTypeId, bool listenForProgress) {
    init(RewardMilestones::GetRewardMilestones(rewardMilestonesTypeId), milestoneTypeId, listenForProgress);
}
void TrackBar::init(RewardMilestonesPtr rm, int32_t milestoneTypeId, bool listenForProgress) {
    // An id of -1 means that the bar stands for the whole track. This comes before bind, which
    // moves `rm` away and may already draw with _milestone.
    _milestone = milestoneTypeId == -1 ? nullptr : rm->getMilestone(milestoneTypeId);
    bind(std::move(rm), listenForProgress ? Listening::Always : Listening::Never);
}

void TrackBar::handleProgress() {
    // The fill can leave the range: progress 300 on the stretch from 100 to 250 gives 200 / 150,
    // about 1.33, and progress short of the start gives less than 0.
    if (_rm && _fillBar) _fillBar->setValue(std::clamp(fill(), 0.0f, 1.0f));
}

float TrackBar::fill() const {
    switch (_progressDisplay) {
        case ProgressDisplay::MilestonesProgress:
            // A final target of 0 shows a full bar and avoids the division.
            return finalTarget() == 0 ? 1 : _rm->currentProgress() / static_cast<float>(finalTarget());
        case ProgressDisplay::BasedOnLastClaim:
            return fillOfStretch(LastClaimed);
        case ProgressDisplay::BasedOnCurrentProgress:
            return _milestone ? fillOfOwnMilestone() : fillOfStretch(CurrentProgress);
        case ProgressDisplay::MilestoneClaimed:
            // The truth value becomes the fill: 1 once it has been claimed, otherwise 0.
            return _milestone && _milestone->getClaimCount(LastClaimed) >= 1;
        case ProgressDisplay::None:
            break;
    }
    return 0;
}

float TrackBar::fillOfStretch(Milestone::BasedOn on) const {
    std::optional<Stretch> way = stretch(on);
    // With no next target the bar is full if one lies behind, and empty if the track has none at
    // all.
    if (!way) return _rm->getPreviousTarget(on) ? 1 : 0;
    // Progress 175 on the stretch from 100 to 250 gives 75 / 150, half a bar. The length is taken
    // as at least 1 so that a stretch of length 0 does not divide by zero.
    return (_rm->currentProgress() - static_cast<float>(way->from)) / static_cast<float>(std::max(way->length, 1));
}

// The order of the tests matters, as each relies on the ones before it having failed. Once no
// target is ahead, for the track or for this milestone, the bar is full; a milestone with one
// target behind and another ahead is empty.
float TrackBar::fillOfOwnMilestone() const {
    std::optional<int32_t> next = _rm->getNextTarget(CurrentProgress), own = _milestone->getNextTarget(CurrentProgress);
    if (!next || !own) return 1;
    if (_milestone->getPreviousTarget(CurrentProgress)) return 0;
    // A milestone with a loop step does not fill by degrees. With target 1000 and step 200 it is
    // full from progress 800 on and empty before.
    if (int32_t step = _milestone->loopTarget(); step != 0)
        return static_cast<int32_t>(_rm->currentProgress()) + step >= _milestone->target();
    // Just the milestone whose target is the track's next one fills gradually; the others that get
    // here stay empty.
    return own == next ? fillOfStretch(CurrentProgress) : 0;
}

void TrackBar::overrideFill(float fill, Action callback) {
    // If there is no bar the callback is called directly, so a caller who waits for it can go on.
    if (_fillBar) return _fillBar->setValue(fill, std::move(callback));
    if (callback) callback();
}
void TrackBar::resetFill(Action callback) {
    if (_fillBar) return _fillBar->resetFill(std::move(callback));
    if (callback) callback();
}

// The number

const ClassInfo TrackText::info("RewardMilestonePolishingTextTween", &RewardMilestoneDisplay::info, makes<TrackText>(),
                                {field("_text", &TrackText::_text),
                                 field("_progressDisplay", &TrackText::_progressDisplay)},
                                {method("process", &TrackText::process)});

void TrackText::process(const Value& data) {
    if (!data.ifMap()) return;
    if (!data["_display"].none()) _progressDisplay = ConvertType<ProgressDisplay>::read(data["_display"], nullptr);
    init(Helpers::ToInt32(data["_reward_milestone"]), true);
}

void TrackText::init(int32_t rewardMilestoneId, bool listenForChanges) {
    init(RewardMilestones::GetRewardMilestones(rewardMilestoneId), listenForChanges);
}
void TrackText::init(RewardMilestonesPtr rm, bool listenForChanges) {
    bind(std::move(rm), listenForChanges ? Listening::Always : Listening::Never);
}

void TrackText::handleProgress() {
    if (!_rm || !_text) return;
    double progress = _rm->currentProgress();
    const Milestone* next = _rm->getNextMilestone(CurrentProgress);
    switch (_progressDisplay) {
        case ProgressDisplay::Progress:
            return show(progress, " / " + Format::grouped(finalTarget()));
        case ProgressDisplay::BasedOnProgress:
            return showStretch(CurrentProgress, " / ");
        case ProgressDisplay::BasedOnLastClaim:
            return showStretch(LastClaimed, "/");
        case ProgressDisplay::ProgressPercent:
            return show(finalTarget() == 0 ? 1 : progress / finalTarget(), Helpers::Percent());
        case ProgressDisplay::ProgressPercentMilestone:
            return show(next ? percentOfMilestone(*next) : 100, Helpers::Percent());
        case ProgressDisplay::TargetNextMilestone:
            // With no milestone ahead there is no number to count to, so a fixed sign takes its
            // place.
            return next ? show(next->getNextTarget(LastClaimed).value_or(0)) : _text->overrideText("∞");
        case ProgressDisplay::CountNextMilestone:
        case ProgressDisplay::CountMilestone:
            if (!next) return _text->overrideText("∞");
            // The comparison adds 1 for CountNextMilestone and 0 for CountMilestone: at index 2
            // they show 3 and 2.
            return show(_rm->getMilestoneIndex(next->type()->id()) +
                        (_progressDisplay == ProgressDisplay::CountNextMilestone));
    }
}

// Measures from the next target to claim up to the target of `next`: from 100 to 300, progress 250
// gives 75. If both are the same target, say 300, the start falls back to the last target passed;
// with that at 200, progress 250 gives 50. An empty or reversed range gives 100 instead of a
// division by zero.
double TrackText::percentOfMilestone(const Milestone& next) const {
    int32_t from = _rm->getNextTarget(LastClaimed).value_or(0), to = next.getNextTarget(LastClaimed).value_or(0);
    if (from == to) from = _rm->getPreviousTarget(CurrentProgress).value_or(0);  // nothing waits to be claimed
    return to <= from ? 100 : (static_cast<double>(_rm->currentProgress()) - from) / (to - from) * 100;
}

void TrackText::showStretch(Milestone::BasedOn on, const char* slash) {
    std::optional<Stretch> way = stretch(on);
    if (!way) return _text->object().setActive(false);
    // Both numbers count from the start of the stretch: progress 175 between 100 and 250 reads as
    // 75 of 150, not 175 of 250.
    show(static_cast<double>(_rm->currentProgress()) - way->from, slash + Format::grouped(way->length));
}

void TrackText::show(double value, const std::string& suffix) {
    _text->setText("", suffix);
    show(value);
}
// Prefix and suffix are left alone here, so a mode that calls this directly keeps those the text
// already has.
void TrackText::show(double value) {
    _text->setValue(value, 0.25, {});
}
// The number lasts only until the next handleProgress, so hold a pause while driving a listening
// display by hand. The same goes for overrideFill.
void TrackText::overrideProgress(double progress, Action callback) {
    _text->setValue(progress, PolishingTextTween::AnimationMode::Default, std::move(callback));
}
