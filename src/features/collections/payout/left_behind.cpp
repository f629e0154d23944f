#include "features/collections/payout/left_behind.hpp"

#include "base/value/contents.hpp"
#include "base/value/json.hpp"
#include "common/localization/string_localized.hpp"
#include "data/user/user.hpp"
#include "engine/files/settings.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/toasts/quiet_lobby.hpp"
#include "framework/dialogs/after_closing.hpp"
#include "framework/dialogs/refusal.hpp"
#include "framework/root/game.hpp"
#include "net/commands/progress/missions.hpp"
#include "net/pipeline/server_request.hpp"
#include "services/accounts/publishing_engine.hpp"

namespace {
constexpr const char* notSeenYet = "not_seen_yet";

List takeKept() {
    Value kept = Json::read(Settings::current().text(notSeenYet));
    LeftBehind::hasBeenSeen();
    return kept["player"] == Value(Game::Me()->id()) ? listIn(kept["tokens"]) : List();
}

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

void LeftBehind::handOverOrApologize(bool hasIt) {
    if (waits()) return fetch(*Game::Me(), [] {});
    if (!hasIt) apologizeForReward();
}

// What the server tells of a round that has only just ended holds its chests as well.
void LeftBehind::tellUnseen(Action next) {
    List kept = takeKept(), unseen = PublishingEngine::takeUnseenPayout();
    TabulonMLPtr payout = TabulonML::Make(List());
    for (const Value& token : unseen.empty() ? kept : unseen) payout->merge(TabulonML::Make(List{token}));
    payout->tokens().empty() ? next() : show(payout, {}, std::move(next));
}

void LeftBehind::keepUntilSeen(const List& tokens) {
    Settings::current().set(notSeenYet, Json::write(Map{{"player", Game::Me()->id()}, {"tokens", tokens}}));
}

void LeftBehind::hasBeenSeen() {
    Settings::current().remove(notSeenYet);
}
