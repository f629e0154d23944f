/*
 * Picks one layout by the number of tokens in a payout, activates it, hides the others and fills
 * the chosen one. Each layout covers a range from _minTokens to _maxTokens, and the list is kept
 * sorted by the lower end, on which the fallback for uncovered counts relies.
 */
#include "display/filler/ml_display_selector.hpp"

#include "common/rules/payouts.hpp"

using FillDisplay = MLDisplaySelector::FillDisplay;

const ClassInfo MLDisplaySelector::info("MLDisplaySelector", &Component::info, makes<MLDisplaySelector>(),
                                        {field("_displays", &MLDisplaySelector::_displays)},
                                        {method("process", &MLDisplaySelector::process)});
template <>
const std::vector<Field> ConvertStruct<FillDisplay>::fields{
    field("_maxTokens", &FillDisplay::_maxTokens), field("_minTokens", &FillDisplay::_minTokens),
    field("_display", &FillDisplay::_display), field("_displayParent", &FillDisplay::_displayParent)};

void FillDisplay::setActive(bool active) const {
    Object* shown = _displayParent ? _displayParent.get() : _display ? &_display->object() : nullptr;
    if (shown) shown->setActive(active);
}

// The one that fits; else the smallest that is meant for more.
void MLDisplaySelector::process(const Value& value) {
    TabulonMLPtr payout = Helpers::GetZML(value);
    // No payout counts as one with 0 tokens, so the layouts are still switched.
    if (!payout) payout = TabulonML::Make(List());
    auto count = static_cast<int32_t>(payout->tokens().size());
    std::ranges::stable_sort(_displays, {}, &FillDisplay::_minTokens);
    // Both ends belong to the range. Unlike in a tray of MLDisplayFiller, a maximum of -1 does not
    // mean any number here: no count is that low.
    auto fits = std::ranges::find_if(
        _displays, [&](const FillDisplay& one) { return one._minTokens <= count && count <= one._maxTokens; });
    // With ranges of 1 to 3 and 5 to 8, four tokens get the second layout. Nine find none, and
    // every layout is hidden.
    if (fits == _displays.end())
        fits = std::ranges::find_if(_displays, [&](const FillDisplay& one) { return one._minTokens > count; });

    for (auto one = _displays.begin(); one != _displays.end(); ++one) {
        one->setActive(one == fits);
        if (one == fits && one->_display) one->_display->fillDisplay(payout);
    }
}
