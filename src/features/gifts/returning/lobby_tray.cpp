#include "features/gifts/returning/lobby_tray.hpp"

#include "base/value/convert.hpp"
#include "common/game/session.hpp"
#include "common/rules/payouts.hpp"
#include "data/user/user.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "framework/dialogs/refusal.hpp"
#include "net/commands/progress/missions.hpp"
#include "sync/rewards/login_reward_groups.hpp"

namespace {
constexpr int32_t trayGroup = 20;
}

TabulonRowPtr LobbyTray::row() {
    return (*Game::Me())["login_reward_groups_2"]->where("type_id", "=", trayGroup)->first();
}

bool LobbyTray::isThere() {
    TabulonRowPtr mine = row();
    return mine && LoginRewardGroups::IsActiveAndLocation(trayGroup, "LobbyTray") &&
           LoginRewardGroups::TypeOf(*mine)->getZML("req_ml")->canAfford();
}

bool LobbyTray::isFull() {
    return isThere() && LoginRewardGroups::Claimable(*row());
}

bool LobbyTray::isOnItsWay() {
    TabulonRowPtr mine = Game::Me() ? row() : nullptr;
    return mine && ServerRequest::IsAsked("LoginRewardsGroupClaim2", {{"row_id", mine->rowKey()}});
}

void LobbyTray::take(Action done) {
    ServerBase::LoginRewardsGroupClaim2(
        Convert::integer32(row()->rowKey()).value_or(0), [done = std::move(done)](const ServerRequest& reply) {
            if (reply.wasSuccessful())
                ModalItemsReceived::Make(Helpers::ServerRequestPayout(reply), {.req = &reply, .autoClaim = true});
            else if (isFull())  // else another tap has brought it
                apologizeForReward();
            if (done) done();
        });
}
