/*
 * Collects claims on several tracks, sends them as separate requests and reports once, with the
 * payouts merged, when the last answer is in. Show then leads the player through the result: an
 * apology or what was left behind if something failed, the received items, the unlocked looks, and
 * last the caller's own action.
 */
#include "features/passes/targets/track_claims.hpp"

#include "common/rules/item_conversions.hpp"
#include "common/rules/payouts.hpp"
#include "features/collections/looks/modal_unlocked_collections.hpp"
#include "features/collections/payout/left_behind.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "framework/screens/context.hpp"
#include "sync/looks/customization_sync.hpp"

namespace {
// What another tap has brought is no fault, unless the season's end has laid something by.
bool hasFailed(const ServerRequest& reply) {
    return !reply.wasSuccessful() && (reply.code() != RewardMilestones::AllClaimed || LeftBehind::waits());
}
}  // namespace

void TrackClaims::add(const RewardMilestones& track, int32_t target) {
    _claims.emplace_back(track.id(), target);
}

void TrackClaims::addWhatIsDue(std::span<const int32_t> tracks) {
    for (int32_t id : tracks) {
        RewardMilestonesPtr track = RewardMilestones::GetRewardMilestones(id);
        track->updateClaimableList();
        // The claim goes up to the current progress, so one request covers the steps reached on
        // that track. Tracks with nothing to claim are passed over.
        if (track->claimableCount() > 0) add(*track, static_cast<int32_t>(track->currentProgress()));
    }
}

void TrackClaims::send(std::function<void(const Paid&)> done) const {
    struct Gathered {
        size_t awaited;
        Paid paid{TabulonML::Make(List()), Map()};
        ItemConversions conversions = {};
    };
    // The full number is set before the first request. Of three claims, one refused at once leaves
    // 2 awaited and cannot end the round early. The state is shared because the TrackClaims may be
    // gone when the answers come.
    auto all = std::make_shared<Gathered>(Gathered{_claims.size()});
    auto answered = [all, done = std::move(done)](const ServerRequest* reply) {
        if (reply && reply->wasSuccessful()) {
            Helpers::cacheConvertedItemsReqs(*reply, all->conversions);
            all->paid.payout->merge(Helpers::ServerRequestPayout(*reply, "paidout"));
        } else if (!reply || hasFailed(*reply))
            ++all->paid.failures;
        if (--all->awaited > 0) return;
        Helpers::mergeCachedConversionsPayouts(all->paid.conversions, all->conversions);
        done(all->paid);
    };
    for (auto [track, target] : _claims) {
        auto reply = [answered](const ServerRequest& req) { answered(&req); };
        // No reply is expected for a request that was not sent, so it is counted here; otherwise
        // the number awaited would never reach 0.
        if (RewardMilestones::RewardMilestonesClaim(track, target, reply, true) != RewardMilestones::Sent)
            answered(nullptr);
    }
}

void TrackClaims::AfterRefusal(const ServerRequest& reply) {
    if (hasFailed(reply)) LeftBehind::handOverOrApologize();
}

void TrackClaims::Show(const Paid& paid, Action then) {
    Action showLooks = [then = once(std::move(then))]() mutable {
        auto* looks = Context::Get<CustomizationSync>();
        if (looks && !looks->displayingModal()) looks->showCustomizationUnlockAnimation();
        if (!looks || !looks->conversionPending()) return then();
        // The action goes both to the event and to the call below, and once() keeps it from
        // running twice.
        looks->onUnlockableCustomizationsComplete.add(then);
        if (!looks->displayingModal()) Helpers::unlockCustomizationsPostgame(then, *looks);
    };
    // A failure does not hold back the rest: if one of two claims fails, the other's payout is
    // still shown.
    if (paid.failures > 0) LeftBehind::handOverOrApologize();
    ModalItemsReceived* received =
        paid.payout->tokens().empty() ? nullptr : ModalItemsReceived::Make(paid.payout, {.autoClaim = true});
    // With no dialog, or one already closing, there is no close to wait for, so the looks follow
    // at once.
    if (!received || received->closing()) return showLooks();
    if (!paid.conversions.empty()) received->setCachedItemConversions(paid.conversions);
    received->onClose.add(showLooks);
}
