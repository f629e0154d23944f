#include "lobby/postgame/summary/level_progress.hpp"

#include <algorithm>

#include "data/ml/tabulon_ml.hpp"
#include "data/types/type_select.hpp"

LevelProgress::LevelProgress(int32_t level) {
    int32_t last = 1;
    for (TypeRow& each : TypeSelect::Select("levels")) last = std::max(last, each.id());
    highest = level >= last;
    row = TypeSelect::Select("levels", std::clamp(level, 1, last));
    if (!row) throw GameError("there is no level " + std::to_string(level));
    TabulonMLPtr cost = row->getZML("cost_ml");
    reached = static_cast<int32_t>(cost->progressHuman());
    required = static_cast<int32_t>(cost->targetHuman());
}

bool LevelProgress::canRise() const {
    return !highest && row->getZML("cost_ml")->canAfford();
}

float LevelProgress::share(int32_t xp) const {
    if (highest) return 1;
    return required > 0 ? std::clamp(static_cast<float>(xp) / static_cast<float>(required), 0.f, 1.f) : 0;
}
