/*
 * Divides one payout among several displays. process() turns a value into a payout and hands it to
 * fillDisplay(), which gives each tray an empty payout of its own, lets the fill mode distribute
 * the tokens and then shows every tray's share in its display. The trays' limits and priorities
 * steer the distribution, while the authored order of _trays itself stays untouched.
 */
#include "display/filler/ml_display_filler.hpp"

#include "common/rules/payouts.hpp"

using Mode = MLDisplayFiller::FillMode;
using Tray = MLDisplayFiller::FillTray;

const ClassInfo MLDisplayFiller::info("MLDisplayFiller", &MLDisplayBase::info, makes<MLDisplayFiller>(),
                                      {field("_fillMode", &MLDisplayFiller::_fillMode),
                                       field("_trays", &MLDisplayFiller::_trays)},
                                      {method("process", &MLDisplayFiller::process)});
template <>
const std::vector<Field> ConvertStruct<Tray>::fields{
    field("_maxTokens", &Tray::_maxTokens), field("_preferredTokens", &Tray::_preferredTokens),
    field("_priority", &Tray::_priority), field("display", &Tray::display)};

namespace {
const EnumNames<Mode> modeNames("MLDisplayFiller.FillMode",
                                {{"WaterFall", Mode::WaterFall}, {"First", Mode::First}, {"All", Mode::All}});
}

void MLDisplayFiller::process(const Value& value) {
    TabulonMLPtr payout = Helpers::GetZML(value);
    // The filter for hidden tokens sits here alone, so a direct caller of fillDisplay(), such as
    // MLDisplaySelector, passes its payout on unfiltered.
    fillDisplay(Helpers::ZMlHuman(payout));
}

void MLDisplayFiller::fillDisplay(const TabulonMLPtr& ml) {
    if (_trays.empty() || !ml) return;
    std::vector<Filling> trays;
    for (const FillTray& tray : _trays) trays.push_back({&tray});
    // These pointers lead into the vector above, so they are taken only once it is complete; a
    // later push_back could move its elements.
    std::vector<Filling*> inOrder;
    for (Filling& tray : trays) inOrder.push_back(&tray);
    // Highest priority first; the stable sort keeps trays of equal priority in their authored
    // order.
    std::ranges::stable_sort(inOrder, std::greater(), [](Filling* one) { return one->tray->_priority; });

    // The last mode, All, looks at neither limits nor priorities.
    if (_fillMode == Mode::WaterFall)
        pour(inOrder, ml);
    else if (_fillMode == Mode::First)
        fillFirst(inOrder, ml);
    else
        for (Filling& one : trays) one.payout->merge(ml);

    // Trays that received nothing are shown their empty payout too.
    for (const Filling& one : trays)
        if (one.tray->display) one.tray->display->show(one.payout);
}

bool MLDisplayFiller::Filling::takes(size_t more) const {
    // With a limit of 3 and 2 tokens held, one more fits (3 <= 3) but two do not.
    return tray->_maxTokens == -1 || static_cast<int32_t>(count() + more) <= tray->_maxTokens;
}

// The tray whose turn it is. Those that have what they prefer wait until all have it.
MLDisplayFiller::Filling* MLDisplayFiller::Group::next() {
    // A tray left at the default preference of -1 is never satisfied, as no count equals it, so a
    // group of such trays simply takes turns.
    bool allSatisfied = std::ranges::all_of(trays, &Filling::satisfied);
    for (size_t i = 0; i < trays.size(); ++i) {
        // The search starts at the tray after the last one served and wraps round: with three
        // trays and turn at 2 it looks at 2, 0 and 1.
        size_t at = (turn + i) % trays.size();
        if (!trays[at]->takes(1) || (trays[at]->satisfied() && !allSatisfied)) continue;
        turn = at + 1;
        return trays[at];
    }
    return nullptr;
}

// Group after group. What is too much for all of them goes into the last tray.
void MLDisplayFiller::pour(const std::vector<Filling*>& trays, const TabulonMLPtr& payout) {
    std::vector<Group> groups;
    for (Filling* one : trays) {
        // The trays arrive sorted, so a change of priority marks the start of a new group.
        if (groups.empty() || groups.back().trays[0]->tray->_priority != one->tray->_priority) groups.emplace_back();
        groups.back().trays.push_back(one);
    }
    // Moves forward only: once a group has no tray to offer, later tokens start at the group after
    // it.
    auto group = groups.begin();
    for (const TabulonMLPtr& token : payout->tokens()) {
        Filling* tray = group->next();
        while (!tray && group + 1 != groups.end()) tray = (++group)->next();
        (tray ? tray : trays.back())->payout->merge(token);
    }
}

void MLDisplayFiller::fillFirst(const std::vector<Filling*>& trays, const TabulonMLPtr& payout) {
    size_t count = payout->tokens().size();
    // The trays are still empty here, so the whole payout is measured against each limit. With
    // limits of 3 and 6, five tokens go to the second; eight fit neither and go to the last all
    // the same.
    auto found = std::ranges::find_if(trays, [&](Filling* one) { return one->takes(count); });
    Filling* chosen = found == trays.end() ? trays.back() : *found;
    chosen->payout->merge(payout);
    for (Filling* one : trays)
        if (one->tray->display) one->tray->display->object().setActive(one == chosen);
}
