#pragma once

#include "base/life/ref.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "data/types/type_row.hpp"
#include "features/liveops/core/live_operation.hpp"
#include "net/pipeline/server_request.hpp"

// Claims one target of a track at once, and shows what it has paid when its owner says so. A claim that is refused, or
// fails, shows nothing and completes all the same.
//   _claim = RewardMilestoneClaimAnimation::Claim(265, target, op);   …   _claim->play(next);
class RewardMilestoneClaimAnimation : public std::enable_shared_from_this<RewardMilestoneClaimAnimation> {
public:
    template <class Kind = RewardMilestoneClaimAnimation, class... More>
    static std::shared_ptr<Kind> Claim(int32_t milestoneType, TypeRowPtr target, LiveOperation* op, More&&... more) {
        auto made = std::make_shared<Kind>(std::move(target), op, std::forward<More>(more)...);
        made->send(milestoneType);
        return made;
    }
    RewardMilestoneClaimAnimation(TypeRowPtr target, LiveOperation* op) : _target(std::move(target)), _op(op) {}
    virtual ~RewardMilestoneClaimAnimation() = default;

    virtual void play(Action callback);
    void showRewards();

protected:
    virtual void present() { showRewards(); }
    TabulonMLPtr paid() const;

    TypeRowPtr _target;      // of "reward_milestone_targets"
    Ref<LiveOperation> _op;  // may end while the reply travels

private:
    void send(int32_t milestoneType);
    void afterClaim(const ServerRequest& req);
    void goOn();
    void complete();

    Action _callback;
    std::shared_ptr<const ServerRequest> _req;
    bool _play = false, _failed = false;
};
