#pragma once

#include "data/ml/tabulon_ml.hpp"

// The text of a rule, as a field of a component.
class TabulonMLString {
public:
    Text ml;
    TabulonMLPtr render() const { return TabulonML::Make(Value(ml)); }
};
