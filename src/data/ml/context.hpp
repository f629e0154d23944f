#pragma once

#include "data/live/live_object.hpp"
#include "data/ml/tabulon_ml.hpp"

// What all tokens of an expression have in common. They keep it, and so still know their amount when they are shown
// after the expression is gone.
struct MLContext {
    MLContext(float level, TabulonObject* object, List variables);

    float funcLevel;
    Ref<TabulonObject> who;
    List vars;
    float eventFrequency = 0;
    float multiplier = 1;
    TabulonML::Rounding rounding = TabulonML::Rounding::None;
};
