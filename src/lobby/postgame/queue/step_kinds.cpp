#include "data/types/type_row.hpp"
#include "lobby/postgame/capsules/modal_post_game_capsule.hpp"
#include "lobby/postgame/points/post_game_step_tournament_points.hpp"
#include "lobby/postgame/queue/post_game_queue.hpp"
#include "lobby/postgame/rewards/modal_post_game_chests.hpp"
#include "lobby/postgame/rewards/modal_post_game_club_balls.hpp"
#include "lobby/postgame/steps/post_game_step_feature_unlocks.hpp"
#include "lobby/postgame/steps/post_game_step_game_over.hpp"
#include "lobby/postgame/steps/post_game_step_progression.hpp"
#include "lobby/postgame/steps/post_game_step_summary.hpp"
#include "lobby/postgame/steps/post_game_step_tokens.hpp"
#include "lobby/postgame/steps/progress_steps.hpp"

namespace {
template <class Kind>
std::unique_ptr<PostGameStep> makeStep(PostGameQueue& queue, const Map& data) {
    return std::make_unique<Kind>(queue, queue.bingoGameEndReq(), data);
}

// By the column "class" of "post_game_steps".
constexpr std::pair<std::string_view, decltype(&makeStep<PostGameStep>)> stepKinds[] = {
    {"PostGameStepGameOver", makeStep<PostGameStepGameOver>},
    {"PostGameStepCapsules", makeStep<PostGameStepCapsule>},
    {"PostGameStepChests", makeStep<PostGameStepChests>},
    {"PostGameStepClubBalls", makeStep<PostGameStepClubBalls>},
    {"PostGameStepTournamentPoints", makeStep<PostGameStepTournamentPoints>},
    {"PostGameStepPremiumMilestone", makeStep<PostGameStepPremiumMilestone>},
    {"PostGameStepEventFinds", makeStep<PostGameStepEventFinds>},
    {"PostGameStepDesignerPass", makeStep<PostGameStepDesignerPoints>},
    {"PostGameStepProgression", makeStep<PostGameStepProgression>},
    {"PostGameStepTokens", makeStep<PostGameStepTokens>},
    {"PostGameStepFeatureUnlocks", makeStep<PostGameStepFeatureUnlocks>},
    {"PostGameStepSummary", makeStep<PostGameStepSummary>},
    {"PostGameStepSummaryProgression", makeStep<PostGameStepSummaryProgression>},
};
}  // namespace

std::unique_ptr<PostGameStep> PostGameQueue::createStep(const TypeRow& row) {
    Text kind = row.getString("class");
    Map data = row.getJsonDictionary("data").value_or(Map());
    for (auto [name, make] : stepKinds)
        if (name == kind.view()) return make(*this, data);
    return makeStep<PostGameStep>(*this, data);
}
