#include "features/minigames/potion/potion_recipe.hpp"

#include "common/base/chance.hpp"

PotionRecipe::PotionRecipe() {
    for (Potion& potion : _fullOrder) potion = static_cast<Potion>(Helpers::Random(0, potionCount));
}

PotionRecipe::Result PotionRecipe::validatePotion(Potion potion) {
    if (potion != step(_repeated)) return Result::Wrong;
    if (++_repeated < steps()) return Result::Right;
    _repeated = 0;
    return ++_roundCheck == roundCount ? Result::Won : Result::RoundDone;
}
