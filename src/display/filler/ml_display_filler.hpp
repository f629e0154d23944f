#pragma once

#include "display/binding/tie_in_receiver_interface.hpp"
#include "display/rules/ml_display.hpp"

// Spreads the tokens of a payout over several displays, its trays.
class MLDisplayFiller : public MLDisplayBase, public ITieInReceiver {
    REGISTERED_CLASS
public:
    enum class FillMode {
        WaterFall,  // one after another, in turns: trays of a higher priority first
        First,      // all into the first tray that can hold it; the others are hidden
        All,        // all into each
    };
    struct FillTray {
        int32_t _maxTokens = -1;        // -1: any number
        int32_t _preferredTokens = -1;  // so many before the turns are over
        int32_t _priority = 0;
        Ref<MLDisplay> display;
        TabulonMLPtr _payout = {};
    };

    void process(const Value& value) override;  // without what is hidden
    void fillDisplay(const TabulonMLPtr& ml) override;
    const std::vector<FillTray>& trays() const { return _trays; }

private:
    FillMode _fillMode{};
    std::vector<FillTray> _trays;
};
