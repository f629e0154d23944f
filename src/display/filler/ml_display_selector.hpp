#pragma once

#include "display/rules/ml_display.hpp"

// Shows a payout in one of several layouts, by how many tokens it has: three in a row, more in a grid.
class MLDisplaySelector : public Component {
    REGISTERED_CLASS
public:
    struct FillDisplay {
        int32_t _maxTokens = -1, _minTokens = -1;
        Ref<MLDisplayBase> _display;
        Ref<Object> _displayParent;  // is shown and hidden in place of the display

        void setActive(bool active) const;
    };

    void process(const Value& value);

private:
    std::vector<FillDisplay> _displays;
};

template <>
struct ConvertType<MLDisplaySelector::FillDisplay> : ConvertStruct<MLDisplaySelector::FillDisplay> {};
