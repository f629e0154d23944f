#pragma once

#include <algorithm>
#include <array>
#include <cstdint>

// The rules of the potion kitchen: a secret order of eight potions, of which each round shows more, from the first one
// on. Who repeats what was shown has won that round; one wrong potion ends the game.
class PotionRecipe {
public:
    enum class Potion : uint8_t { Red, Purple, Green, Yellow, Blue };
    static constexpr int32_t potionCount = 5, roundCount = 3;
    static constexpr std::array<int32_t, roundCount> potionsPerRound{3, 5, 8};

    PotionRecipe();  // draws the order

    Potion step(int32_t number) const { return _fullOrder[static_cast<size_t>(number)]; }
    int32_t steps() const { return potionsPerRound[static_cast<size_t>(std::min(_roundCheck, roundCount - 1))]; }
    int32_t repeated() const { return _repeated; }
    int32_t roundsDone() const { return _roundCheck; }

    enum class Result : uint8_t { Right, RoundDone, Won, Wrong };
    Result validatePotion(Potion potion);

private:
    std::array<Potion, potionsPerRound.back()> _fullOrder;
    int32_t _roundCheck = 0, _repeated = 0;
};
