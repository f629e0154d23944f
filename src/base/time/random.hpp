#pragma once

#include <cstddef>
#include <cstdint>
#include <utility>

class World;

// The game's one source of chance. Tests seed it.
class Random {
public:
    static Random& current();
    static void share(World& from, World& to);  // `from` must live longer

    void seed(uint64_t seed);
    int64_t integer(int64_t from, int64_t to);  // `to` excluded; an empty range gives `from`
    double number(double from = 0, double to = 1);
    bool percent(double chance) { return integer(1, 101) <= chance; }

    // Every order equally likely.
    template <class List>
    void shuffle(List& list) {
        for (size_t i = list.size(); i > 1; --i)
            std::swap(list[i - 1], list[static_cast<size_t>(integer(0, static_cast<int64_t>(i)))]);
    }

private:
    uint64_t next();
    uint64_t _state = 0;
    bool _seeded = false;
};
