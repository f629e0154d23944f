#include "features/puzzles/claims/puzzle_group_rewards.hpp"

#include "common/game/session.hpp"
#include "data/user/user.hpp"
#include "engine/ui/button.hpp"
#include "features/collections/payout/left_behind.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "framework/buttons/rest_while_asked.hpp"
#include "framework/dialogs/after_closing.hpp"
#include "net/commands/round/games.hpp"
#include "net/pipeline/server_time.hpp"

const ClassInfo PuzzleGroupRewards::info("PuzzleGroupRewards", &MonoStateMachine::info, makes<PuzzleGroupRewards>(),
                                         {field("_claimButton", &PuzzleGroupRewards::_claimButton)},
                                         {method("tapClaim", &PuzzleGroupRewards::tapClaim)});

class PuzzleGroupRewards::StateNone : public MonoState {};
class PuzzleGroupRewards::StateClaim : public MonoState {};
class PuzzleGroupRewards::StateClaimed : public MonoState {};
class PuzzleGroupRewards::StateEmpty : public MonoState {};

namespace {
bool isClaimed(const TypeRow& group) {
    return (*Game::Me())["puzzle_groups"]->getOrCreate(group.id())->getInt("claimed") == 1;
}
}  // namespace

void PuzzleGroupRewards::onStarted() {
    MonoStateMachine::onStarted();
    (*Game::Me())["puzzle_groups"]->OnFrameAfterChange.add(this, [this] { determineState(_groupType, _reward); });
}

void PuzzleGroupRewards::determineState(const TypeRowPtr& groupType, const TabulonMLPtr& reward) {
    _groupType = groupType;
    _reward = reward;
    if (groupType) restWhileAsked(*_claimButton, "ClaimPuzzleGroupRewardNew", {{"groupId", groupType->id()}});
    if (!groupType || !reward || ServerTime::Now() < groupType->getInt("release_time"))
        toState<StateEmpty>();
    else if (User::canClaimPuzzleGroup(groupType->id()))
        toState<StateClaim>();
    else if (isClaimed(*groupType))
        toState<StateClaimed>();
    else
        toState<StateNone>();
}

void PuzzleGroupRewards::tapClaim() {
    Server::PuzzlesClaimGroupRewardNew(_groupType->id(), [group = _groupType,
                                                          reward = _reward](const ServerRequest& reply) {
        if (reply.wasSuccessful())
            return afterClosing(ModalItemsReceived::Make(reward, {.autoClaim = true}), [] { (*OnPuzzleGroupClaim)(); });
        LeftBehind::handOverOrApologize(isClaimed(*group));
    });
}
