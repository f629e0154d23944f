#include "features/minigames/scratch/scratch_boards.hpp"

#include "common/base/chance.hpp"

std::vector<int32_t> ScratchBoards::fruits(int32_t cherries) {
    constexpr size_t fields = 16;
    constexpr int32_t others = 6;
    std::vector<int32_t> laid(static_cast<size_t>(cherries), cherry);
    while (laid.size() < fields) laid.push_back(Helpers::Random(0, others));
    Helpers::Shuffle(laid);
    return laid;
}

std::vector<int32_t> ScratchBoards::portraits(int32_t quality) {
    constexpr size_t fields = 9;
    std::vector<int32_t> laid(3, quality);
    for (int32_t other = 1; other <= qualities; ++other)
        if (other != quality) laid.push_back(other);
    int32_t twice = quality == qualities ? qualities - 1 : qualities;
    while (laid.size() < fields) laid.push_back(twice);
    laid.resize(fields);
    Helpers::Shuffle(laid);
    return laid;
}

ScratchBoards::Letters ScratchBoards::letters(const std::vector<int32_t>& prizes,
                                              const std::function<int32_t()>& decoy) {
    constexpr size_t fields = 12, leastWinning = 4;
    std::vector<Text> all{"Q", "W", "R", "T", "Y", "P", "S", "D", "F", "G", "H",
                          "J", "K", "L", "Z", "X", "C", "V", "B", "N", "M"};
    Helpers::Shuffle(all);
    size_t wins = std::min(prizes.size(), fields);

    Letters laid;
    laid.winning.assign(all.begin(), all.begin() + static_cast<ptrdiff_t>(wins));
    // Some letters win that lie on no field.
    for (size_t i = fields; laid.winning.size() < leastWinning; ++i) laid.winning.push_back(all[i]);
    for (size_t i = 0; i < fields; ++i) laid.fields.push_back({all[i], 0, i < wins});

    Helpers::Shuffle(laid.winning);
    Helpers::Shuffle(laid.fields);
    auto prize = prizes.begin();
    for (Letters::Field& field : laid.fields) field.prize = field.wins ? *prize++ : decoy();
    return laid;
}
