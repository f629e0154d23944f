#pragma once

#include <cstdint>
#include <map>

class BingoCardCell;

// What a daub is worth where late daubs count more: as much as its card has daubs, and a bonus for a number that was
// daubed on other cards before.
class XpCalculator {
public:
    int32_t calculate(const BingoCardCell& cell);       // counts this daub
    int32_t sequence(const BingoCardCell& cell) const;  // how often its number was counted

private:
    std::map<int32_t, int32_t> _log;  // by number
};
