#include "features/passes/bingopass/track/pass_segments.hpp"

#include "engine/scene/object.hpp"
#include "engine/text/label.hpp"

using Segment = ChickletBPProgressBarV2;

const ClassInfo Segment::info("ChickletBPProgressBarV2", &MonoChicklet::info, makes<Segment>(),
                              {field("_progress", &Segment::_progress), field("_counts", &Segment::_counts),
                               field("_targetIcon", &Segment::_targetIcon),
                               field("_background", &Segment::_background)});

class Segment::StateFuture : public StateOf<Segment> {
    void enter() override {
        _m->_rewardMilestones->onProgressUpdated.add(this, [this] { _m->detectState(); });
    }
};

void Segment::init(RewardMilestonesPtr track, const Milestone& milestone, bool targetIcon) {
    _rewardMilestones = std::move(track);
    _milestone = &milestone;
    int32_t id = milestone.type()->id();
    if (_progress) _progress->init(_rewardMilestones, id, true);
    for (const Ref<Label>& count : _counts)
        count->setText(std::to_string(_rewardMilestones->getMilestoneIndex(id) + 1));
    setTargetIconOrBackground(targetIcon);
    detectState();
}

void Segment::firstChickletInit(RewardMilestonesPtr track, const Milestone& milestone, float width) {
    object().setWidth(width);
    init(std::move(track), milestone, false);
}

void Segment::setTargetIconOrBackground(bool target) {
    if (const Ref<Object>& other = target ? _background : _targetIcon) other->setActive(false);
}

void Segment::detectState() {
    if (_milestone->getClaimCount(Milestone::BasedOn::CurrentProgress) > 0)
        toState<StatePast>();
    else if (!state<StateFuture>())
        toState<StateFuture>();
}

const ClassInfo ChickletBingoPassProgressBar::info("ChickletBingoPassProgressBar", &MonoChicklet::info,
                                                   makes<ChickletBingoPassProgressBar>(),
                                                   {field("_progress", &ChickletBingoPassProgressBar::_progress)});

void ChickletBingoPassProgressBar::init(RewardMilestonesPtr track, const Milestone& milestone) {
    _progress->init(std::move(track), milestone.type()->id(), true);
}
