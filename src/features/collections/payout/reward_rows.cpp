#include "features/collections/payout/reward_rows.hpp"

#include "display/rules/ml_display.hpp"

size_t RewardRows::neededFor(size_t things) {
    return things <= 3 ? 1 : things <= 6 ? 2 : 3;
}

void RewardRows::fill(const std::array<MLDisplay*, 3>& rows, size_t needed, const TabulonMLPtr& payout) {
    std::vector<TabulonMLPtr> things = payout->tokens();
    size_t inEach = (things.size() + needed - 1) / needed;
    auto next = things.begin();
    for (size_t i = 0; i < rows.size(); ++i) {
        bool used = needed == 1 ? i == 1 : i < needed;
        TabulonMLPtr here = TabulonML::Make(List());
        for (size_t left = used ? inEach : 0; left > 0 && next != things.end(); --left) here->merge(*next++);
        rows[i]->show(here);
    }
}
