/*
 * Sends a claim at once and shows its payout later, when both the server's reply and the owner's
 * call of play have come. They can come in either order: each ends in goOn, which does nothing
 * until the other is there too. A failed claim then goes straight to complete, a successful one to
 * present.
 */
#include "features/passes/widgets/claim_animation.hpp"

#include "common/rules/payouts.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/passes/track/reward_milestones.hpp"
#include "fx/flight/receivers.hpp"
#include "net/pipeline/keep_reply.hpp"

void RewardMilestoneClaimAnimation::send(int32_t milestoneType) {
    // The reply shares ownership, so this object lives until the answer comes even if its owner
    // lets go. shared_from_this needs an existing shared pointer, which is why Claim calls send
    // after make_shared and the constructor does not.
    auto reply = [self = shared_from_this()](const ServerRequest& req) { self->afterClaim(req); };
    _failed = RewardMilestones::RewardMilestonesClaim(milestoneType, _target->getInt("target"), reply, true) !=
              RewardMilestones::Sent;
}

void RewardMilestoneClaimAnimation::afterClaim(const ServerRequest& req) {
    _failed = !req.wasSuccessful();
    if (!_failed) _req = keepReply(req);
    goOn();
}

void RewardMilestoneClaimAnimation::play(Action callback) {
    _callback = std::move(callback);
    _play = true;
    goOn();
}

void RewardMilestoneClaimAnimation::goOn() {
    if (!_play) return;
    if (_failed)
        complete();
    else if (_req)
        present();
}

TabulonMLPtr RewardMilestoneClaimAnimation::paid() const {
    return Helpers::ServerRequestPayout(*_req, "paid");
}

void RewardMilestoneClaimAnimation::showRewards() {
    ModalItemsReceived* received = ModalItemsReceived::Make(paid(), {.req = _req.get(), .autoClaim = true});
    if (!received || received->closing()) return complete();
    for (auto* receiver : received->object().getAllBelow<AtoBReceiverAnimator>(true))
        receiver->setAnimatorPriority(receiver->priority() + 1);
    received->onClose.add([self = shared_from_this()] { self->complete(); });
}

void RewardMilestoneClaimAnimation::complete() {
    // The callback is taken out before it is called, so a second complete does not run it again.
    if (_callback) std::exchange(_callback, {})();
}
