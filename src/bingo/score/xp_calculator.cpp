/*
 * Values a daub by how many daubs its card has, plus a bonus taken from a curve when the same
 * number was counted before.
 */
#include "bingo/score/xp_calculator.hpp"

#include "bingo/card/bingo_card.hpp"
#include "bingo/room/round_settings.hpp"
#include "common/settings/settings.hpp"
#include "data/ml/functions.hpp"

int32_t XpCalculator::calculate(const BingoCardCell& cell) {
    // Counted before it is judged: a number's first daub gives 1 and no bonus, its second gives 2
    // and runs the curve with 2.
    int32_t times = ++_log[cell.number()], bonus = 0;
    if (times >= 2)
        guard("the setting 9", [&] {
            bonus =
                static_cast<int32_t>(Functions::run(Helpers::settingString(bingo::setting::repeatBonusCurve), times));
        });
    return cell.card()->daubCount() + bonus;
}

int32_t XpCalculator::sequence(const BingoCardCell& cell) const {
    auto found = _log.find(cell.number());
    return found == _log.end() ? 0 : found->second;
}
