#include "lobby/postgame/steps/progress_steps.hpp"

#include "base/value/convert.hpp"
#include "bingo/room/bingo_information.hpp"
#include "bingo/room/bingo_room_settings.hpp"
#include "common/base/conversions.hpp"
#include "common/format/dates.hpp"
#include "data/live/row_set.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "features/passes/events/reward_milestones_operation.hpp"
#include "features/passes/panels/shared_progress_manager3.hpp"
#include "features/passes/panels/shared_progress_manager_v2.hpp"
#include "framework/screens/context.hpp"
#include "lobby/postgame/queue/modal_post_game_step.hpp"

// An event

bool PostGameStepPremiumMilestone::isAvailable() {
    const RewardMilestonesLiveOperation* op = Helpers::FindRewardMilestonesLiveOps();
    return op && (checkRegularMilestoneProgressMade(*op) || checkTieredMilestoneProgressMade(*op));
}

bool PostGameStepPremiumMilestone::checkRegularMilestoneProgressMade(const RewardMilestonesLiveOperation& op) {
    return !op.isTieredPremiumMilestone() && op.getPremiumItemCount() != *SharedProgressManager3::pieces;
}

bool PostGameStepPremiumMilestone::checkTieredMilestoneProgressMade(const RewardMilestonesLiveOperation& op) {
    if (!op.isTieredPremiumMilestone()) return false;
    TypeRowPtr tiers = TypeSelect::Select("premium_milestone", op.getPremiumMilestoneId());
    List tracks = tiers ? tiers->getJsonList(op.MilestoneFreeKey).value_or(List()) : List();
    const auto& shown = *SharedProgressManagerV2::Collected;
    for (size_t tier = 0; tier < std::min(tracks.size(), shown.size()); ++tier) {
        RewardMilestonesPtr track = RewardMilestones::GetRewardMilestones(Helpers::ToInt32(tracks[tier]));
        if (track && static_cast<int32_t>(track->currentProgress()) > shown[tier]) return true;
    }
    return false;
}

void PostGameStepPremiumMilestone::run(Action callback) {
    open(Convert::text(room()->prefabData()["modal_post_game"]), callback,
         [callback](MonoModal& track) { track.onClose.add(callback); });
}

// The next round may follow at once, and must not show this one's items as its own.
void PostGameStepPremiumMilestone::skipStep(Action completeCallback) {
    if (const RewardMilestonesLiveOperation* op = Helpers::FindRewardMilestonesLiveOps()) {
        if (op->isTieredPremiumMilestone())
            SharedProgressManagerV2::NoteCollected(EventTiers(op->getPremiumMilestoneId()));
        else
            *SharedProgressManager3::pieces = op->getPremiumItemCount();
    }
    PostGameStep::skipStep(std::move(completeCallback));
}

// The Salon Pass

bool PostGameStepDesignerPoints::isAvailable() {
    constexpr int32_t season = 1;
    auto* round = Context::Get<BingoInformation>();
    TabulonRowSet* seasons = Game::Me()->getRowSet("event_seasons");
    return seasons && Helpers::UnixSystemTime() < seasons->getOrCreate(season)->getLong("end_time") && round &&
           round->getBingoCount() > 0;
}

void PostGameStepDesignerPoints::run(Action callback) {
    open<ModalPostGameStep>("modal_postgame_designer_pass", callback,
                            [callback](ModalPostGameStep& pass) { pass.initCallBack(callback); });
}
