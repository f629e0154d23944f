#include "features/passes/bingopass/track/chicklet_seasons_pass_target_final.hpp"

#include "base/text/format.hpp"
#include "common/audio/sound_player.hpp"
#include "common/rules/payouts.hpp"
#include "display/rules/ml_display.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/passes/targets/track_claims.hpp"
#include "features/passes/widgets/ready_pulse.hpp"
#include "fx/bars/polishing_image_fill.hpp"
#include "fx/loops/animation_mediator.hpp"
#include "fx/text/polishing_text_tween.hpp"

using FinalPrize = ChickletSeasonsPassTargetFinal;

const ClassInfo FinalPrize::info("ChickletSeasonsPassTargetFinal", &MonoPoolable::info, makes<FinalPrize>(),
                                 {field("_textDescription", &FinalPrize::_textDescription),
                                  field("_progressText", &FinalPrize::_progressText),
                                  field("_progressBar", &FinalPrize::_progressBar),
                                  field("_mlDisplay", &FinalPrize::_mlDisplay),
                                  field("_content", &FinalPrize::_content), field("_sfx", &FinalPrize::_sfx)},
                                 {method("tap", &FinalPrize::tap)});

class FinalPrize::StateClaimable : public StateOf<FinalPrize> {
    void enter() override {
        constexpr const char* inStep = "seasonsPassTarget";
        AnimationMediator::OnSyncronizeAnimations->add(this, [this](const Text& group) {
            if (group == inStep) ReadyPulse::start(_m->_content.get(), 1.05f, 1);
        });
        AnimationMediator::DispatchSyncronizeAnimations(inStep);
    }
    void exit() override { ReadyPulse::stop(_m->_content.get()); }
};

void FinalPrize::init(RewardMilestonesPtr track, const Milestone& milestone) {
    _rewardMilestones = std::move(track);
    _milestone = &milestone;
    _mlDisplay->show(milestone.payout());
    _textDescription.apply({Format::grouped(milestone.loopTarget())});
    _following = _rewardMilestones->onProgressUpdated.add(this, &FinalPrize::handleMilestoneProgress);
    refreshFinalMissionState();
}

void FinalPrize::didEnterPool() {
    _following.disconnect();
    toState<StatePooled>();
    MonoPoolable::didEnterPool();
}

void FinalPrize::handleMilestoneProgress() {
    if (!state<StateClaiming>()) refreshFinalMissionState();
}

void FinalPrize::refreshFinalMissionState() {
    setupDisplay();
    if (_milestone->isClaimable())
        toState<StateClaimable>();
    else if (_milestone->getClaimCount(Milestone::BasedOn::LastClaimed) > 0)
        toState<StatePending>();
    else
        toState<StateFirst>();
}

// The first time is as far away as every other.
void FinalPrize::setupDisplay() {
    int32_t way = std::max(_milestone->loopTarget(), 1);
    int32_t come = std::clamp(_rewardMilestones->getItemCount() + way - _milestone->getCurrentLoopTarget(), 0, way);
    _progressText->setText("", " / " + Format::grouped(way));
    _progressText->setValue(come, 0.25, {});
    _progressBar->setValue(static_cast<float>(come) / static_cast<float>(way));
}

void FinalPrize::tap() {
    if (!state<StateClaimable>()) return;
    toState<StateClaiming>();
    auto afterClaim = [self = Ref(this), sound = _sfx](const ServerRequest& reply) {
        if (self) self->refreshFinalMissionState();
        if (!reply.wasSuccessful()) return TrackClaims::AfterRefusal(reply);
        SoundPlayer::PlaySoundClip(sound);
        ModalItemsReceived::Make(Helpers::ServerRequestPayout(reply, "paid"), {.req = &reply});
    };
    if (_rewardMilestones->claim(_milestone->getReachedLoopTarget(), afterClaim) != RewardMilestones::Sent)
        refreshFinalMissionState();
}
