#pragma once

#include "lobby/postgame/milestones/modal_post_game_milestone_fill.hpp"

// After a round: the Salon points that it has brought fly onto the bar of the Salon Pass.
class ModalPostGameDesignerPassStep : public ModalPostGameMilestoneFill {
    REGISTERED_CLASS
public:
    static void Make(Step<ModalPostGameDesignerPassStep> initialization, const Text& prefabKey);
    void make() override;
    void doSkip(Action callback) override;

private:
    void initialize();
    std::string formatted(int32_t amount) const override;

    int32_t _cachedCollectedAmounts = 0, _amountGained = 0;
    bool _reset = false;  // the pass had ended, and the next begins with what this round has brought
    bool _skipped = false;
};
