#pragma once

#include "features/passes/widgets/claim_animation.hpp"

class ModalVovudiVevov;

// Claims a level of a season of decorating, and presents the level before what it has paid. The season's dialog stands
// still until both have been put away.
class RewardMilestoneClaimAnimation1 : public RewardMilestoneClaimAnimation {
public:
    RewardMilestoneClaimAnimation1(TypeRowPtr target, LiveOperation* op, ModalVovudiVevov& modal);

    void play(Action callback) override;

private:
    void present() override;
    Action awaitClose();  // the last of these calls ends the pause

    Ref<ModalVovudiVevov> _modal;
    Action _stopWaiting = [] {};  // for the reply
    std::shared_ptr<int32_t> _stillOpen = std::make_shared<int32_t>(0);
};
