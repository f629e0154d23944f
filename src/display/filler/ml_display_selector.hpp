#pragma once

#include "display/binding/tie_in_receiver_interface.hpp"
#include "display/rules/ml_display.hpp"

// Shows a payout in one of several layouts, by how many tokens it has: three in a row, more in a grid.
class MLDisplaySelector : public Component, public ITieInReceiver {
    REGISTERED_CLASS
public:
    struct FillDisplay {
        int32_t _maxTokens = -1, _minTokens = -1;
        Ref<MLDisplayBase> _display;
        Ref<Object> _displayParent;  // shown and hidden in place of the display
    };

    void process(const Value& value) override;

private:
    std::vector<FillDisplay> _displays;
    TabulonMLPtr _ml;
};
