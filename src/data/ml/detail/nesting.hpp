#pragma once

#include "base/life/guard.hpp"

// Rules and lookups read others out of tables, and a table may refer to itself. Whatever does so says it with one of
// these: when they go too deep, or are too many within the outermost one, the next throws.
class Nesting {
public:
    struct Endless : GameError {
        using GameError::GameError;
    };

    Nesting();
    ~Nesting();
    Nesting(const Nesting&) = delete;
    Nesting& operator=(const Nesting&) = delete;

    bool outermost() const;
};
