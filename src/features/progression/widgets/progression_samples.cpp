#include "features/passes/track/reward_milestones.hpp"
#include "features/progression/mascot/mascot_entrence.hpp"
#include "features/progression/mascot/quip_controller.hpp"
#include "features/progression/widgets/chicklet_progression_milestone.hpp"

namespace {
// The developer menu's panel of mascots, locks and bookmarks.
class ProgressionSamples : public Component {
    REGISTERED_CLASS
    void onStarted() override {
        constexpr int32_t firstChapter = 5101;
        _track = RewardMilestones::GetRewardMilestones(firstChapter);
        if (_track && !_track->milestones().empty()) _marker->initChicklet(*_track->milestones().front(), 0.25f);
    }
    void enter(int32_t corner) {
        _entrance->position = static_cast<MascotEntrence::AnimationPosition>(corner);
        if (_entrance->position == MascotEntrence::AnimationPosition::bottomRight) _entrance->resetBottomRight();
        _entrance->animateEntrence();
    }
    void speak() {
        if (auto quip = _quips->getQuip(true)) _line->setText(quip->value());
    }
    void pass() {
        if (!_marker->milestone()) return;
        _marker->setBookMark(false);
        _marker->doPayout(&_line->object()).triggerFinalAnimation();
    }

    Ref<MascotEntrence> _entrance;
    Ref<QuipController> _quips;
    Ref<Label> _line;
    RewardMilestonesPtr _track;
    Ref<ChickletProgressionMilestone> _marker;
};
const ClassInfo ProgressionSamples::info(
    "ProgressionSamples", &Component::info, makes<ProgressionSamples>(),
    {field("_entrance", &ProgressionSamples::_entrance), field("_quips", &ProgressionSamples::_quips),
     field("_line", &ProgressionSamples::_line), field("_marker", &ProgressionSamples::_marker)},
    {method("enter", &ProgressionSamples::enter), method("speak", &ProgressionSamples::speak),
     method("pass", &ProgressionSamples::pass)});
}  // namespace
