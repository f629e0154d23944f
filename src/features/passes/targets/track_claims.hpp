#pragma once

#include "features/passes/track/reward_milestones.hpp"

// One tap that claims from several tracks: it sends a claim to each, gathers what the replies have paid, and answers
// once, when all are in. A claim that fails or is refused only leaves its part out.
//   TrackClaims claims;
//   claims.add(free, target);
//   claims.send([](const TrackClaims::Paid& paid) { TrackClaims::Show(paid, next); });
class TrackClaims {
public:
    struct Paid {
        TabulonMLPtr payout;
        Map conversions;  // what the player has got in the place of things that he has no use for
        int32_t failures = 0;
    };

    void add(const RewardMilestones& track, int32_t target);
    void addWhatIsDue(std::span<const int32_t> tracks);  // of each all that can be claimed
    bool empty() const { return _claims.empty(); }
    void send(std::function<void(const Paid&)> done) const;

    // Hands it over, and then the looks that were among it. Calls once, at once when there is nothing to show.
    static void Show(const Paid& paid, Action then);

    // For a single claim that was refused: the player reads what has become of it, unless another tap has brought it.
    static void AfterRefusal(const ServerRequest& reply);

private:
    std::vector<std::pair<int32_t, int32_t>> _claims;  // track and target
};
