#include "lobby/postgame/milestones/modal_post_game_designer_pass_step.hpp"

#include "base/text/format.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/settings.hpp"
#include "features/passes/salon/salon_season.hpp"
#include "features/passes/salon/shared_designer_pass.hpp"
#include "framework/dev/menu/dialog_samples.hpp"

using SalonFill = ModalPostGameDesignerPassStep;

namespace {
const DialogSample onlyAfterARoundWithPoints("modal_postgame_designer_pass", nullptr);
}

const ClassInfo SalonFill::info("ModalPostGameDesignerPassStep", &ModalPostGameMilestoneFill::info, makes<SalonFill>());

void SalonFill::Make(Step<SalonFill> initialization, const Text& prefabKey) {
    MonoModal::Make<SalonFill>(std::move(initialization), prefabKey);
}

void SalonFill::make() {
    ModalPostGameMilestoneFill::make();
    hideGain();
    if (const Value acronym = data().value_or(Map())["acronym"]; acronym.ifText())
        showLogo(Helpers::getBundlePath(Constants::Settings::EventLogoPath, acronym.text()));

    // The next pass may have begun during the round.
    bool samePass = SalonSeason::currentPass() == *SharedDesignerPassProgressManager::CollectedInPass;
    _cachedCollectedAmounts = samePass ? *SharedDesignerPassProgressManager::Collected : 0;
    _amountGained = SalonSeason::paidTrack()->getItemCount() - _cachedCollectedAmounts;
    _reset = SharedDesignerPassProgressManager::TryRolloverSeasonPass(whileAlive(this, [this] { initialize(); }));
}

void SalonFill::initialize() {
    if (_skipped) return;
    if (_amountGained < 1) return close();
    if (_reset) _cachedCollectedAmounts = 0;
    RewardMilestonesPtr track = SalonSeason::paidTrack();
    _playing = Sequence(this);
    showTrack(track, _cachedCollectedAmounts, _cachedCollectedAmounts + _amountGained);
    playGain(track->sprite(), _amountGained);
    tweenCollectionFill();
    finish();
}

void SalonFill::doSkip(Action callback) {
    _skipped = true;
    ModalPostGameMilestoneFill::doSkip(std::move(callback));
}

std::string SalonFill::formatted(int32_t amount) const {
    return Format::grouped(amount);
}
