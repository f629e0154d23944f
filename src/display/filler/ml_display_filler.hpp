#pragma once

#include "display/rules/ml_display.hpp"

// Spreads the tokens of a payout over several displays, its trays. Each payout takes the place of the one before.
class MLDisplayFiller : public MLDisplayBase {
    REGISTERED_CLASS
public:
    enum class FillMode : uint8_t {
        WaterFall,  // one by one, in turns; trays of a higher priority first
        First,      // all into the first tray that can hold them; the others are hidden
        All,        // all into each
    };
    struct FillTray {
        int32_t _maxTokens = -1;        // -1: any number
        int32_t _preferredTokens = -1;  // so many before it lets the others go first
        int32_t _priority = 0;
        Ref<MLDisplay> display;
    };

    void process(const Value& value);  // leaves out what is hidden
    void fillDisplay(const TabulonMLPtr& ml) override;

private:
    // A tray while it is being filled.
    struct Filling {
        const FillTray* tray;
        TabulonMLPtr payout = TabulonML::Make(List());

        size_t count() const { return payout->tokens().size(); }
        bool takes(size_t more) const;
        bool satisfied() const { return static_cast<int32_t>(count()) == tray->_preferredTokens; }
    };
    // The trays of one priority, which take turns.
    struct Group {
        std::vector<Filling*> trays;
        size_t turn = 0;

        Filling* next();
    };

    static void pour(const std::vector<Filling*>& trays, const TabulonMLPtr& payout);
    static void fillFirst(const std::vector<Filling*>& trays, const TabulonMLPtr& payout);

    // Authored.
    FillMode _fillMode = FillMode::WaterFall;
    std::vector<FillTray> _trays;
};

template <>
struct ConvertType<MLDisplayFiller::FillTray> : ConvertStruct<MLDisplayFiller::FillTray> {};
