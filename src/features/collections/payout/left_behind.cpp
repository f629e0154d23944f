#include "features/collections/payout/left_behind.hpp"

#include "common/localization/string_localized.hpp"
#include "data/user/user.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/toasts/quiet_lobby.hpp"
#include "framework/dialogs/after_closing.hpp"
#include "framework/dialogs/refusal.hpp"
#include "framework/root/game.hpp"
#include "net/commands/progress/missions.hpp"
#include "net/pipeline/server_request.hpp"
#include "services/accounts/publishing_engine.hpp"

namespace {
void show(const TabulonMLPtr& payout, ItemsReceivedOptions options, Action next) {
    ModalItemsReceived* shown = ModalItemsReceived::Make(payout, std::move(options));
    if (shown) shown->setTitleText(StringLocalized("season_left_behind").value());
    afterClosing(shown, std::move(next));
}
}  // namespace

bool LeftBehind::waits() {
    return (*Game::Me())["unclaimed_rewards"]->count() > 0;
}

void LeftBehind::handOver(const Tracked& owner, Action next) {
    waits() ? fetch(owner, std::move(next)) : next();
}

void LeftBehind::fetch(const Tracked& owner, Action next) {
    auto tell = [goOn = Action(whileAlive(&owner, std::move(next)))](const ServerRequest& reply) {
        if (!reply.wasSuccessful()) return goOn();
        show(TabulonML::Make(reply["payout"]), {.req = &reply}, goOn);
    };
    ServerBase::SeasonRewardsClaim(whenFreeToSee(tell));
}

void LeftBehind::handOverOrApologize() {
    waits() ? fetch(*Game::Me(), [] {}) : apologizeForReward();
}

void LeftBehind::tellUnseen(Action next) {
    TabulonMLPtr payout = TabulonML::Make(List());
    for (const Value& token : PublishingEngine::takeUnseenPayout()) payout->merge(TabulonML::Make(List{token}));
    payout->tokens().empty() ? next() : show(payout, {}, std::move(next));
}
