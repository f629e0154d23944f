/*
 * Turns a payout into items on screen, one for each token that can be shown. show() folds tokens
 * by the grouping filters, then passes each leaf through showLeaf(), which adds it to the running
 * total and sends it, directly or by way of its feature, to showCell(). There a filter or the
 * default template supplies the item, which is remembered in _chicklets. aToB(), clear() and the
 * empty state work on that list.
 */
#include "display/rules/ml_display.hpp"

#include "base/life/guard.hpp"
#include "base/value/convert.hpp"
#include "common/settings/constants.hpp"
#include "data/ml/leaves/compound.hpp"
#include "data/ml/ml_abstract_interface.hpp"
#include "data/ml/node.hpp"
#include "framework/core/threader.hpp"
#include "framework/root/game.hpp"

using Filter = MLDisplay::Filter;
using Pair = Filter::Pair;

const ClassInfo MLDisplayBase::info("MLDisplayBase", &Component::info, nullptr);
const ClassInfo MLDisplay::info("MLDisplay", &MLDisplayBase::info, makes<MLDisplay>(),
                                {field("_chickletTemplate", &MLDisplay::_chickletTemplate),
                                 field("_emptyStateObject", &MLDisplay::_emptyStateObject),
                                 field("_disableSpriteOverrides", &MLDisplay::_disableSpriteOverrides),
                                 field("_filters", &MLDisplay::_filters)});

template <>
const std::vector<Field> ConvertStruct<Pair>::fields{field("_key", &Pair::_key), field("_value", &Pair::_value),
                                                     field("_values", &Pair::_values)};
template <>
const std::vector<Field> ConvertStruct<Filter>::fields{
    field("_templateOverride", &Filter::_templateOverride), field("_pairs", &Filter::_pairs),
    field("_group", &Filter::_group), field("_spriteOverride", &Filter::_spriteOverride)};

// Which tokens a filter is about

bool Pair::fits(const Map& token) const {
    const Value* found = token.find(_key);
    if (!found) return false;
    // Compared as text, so a number 3 in the token matches an authored "3". An empty _value counts
    // as not set and matches nothing.
    Text text = Convert::text(*found);
    return (text == _value && !_value.empty()) || std::ranges::find(_values, text) != _values.end();
}

bool Filter::fits(const Map& token) const {
    // A filter without pairs fits every token.
    return std::ranges::all_of(_pairs, [&](const Pair& pair) { return pair.fits(token); });
}

// Folds the tokens of each grouping filter into one of power-ups of any kind.
TabulonMLPtr MLDisplay::group(TabulonMLPtr payout) const {
    // A single leaf has nothing to fold.
    if (!dynamic_cast<TabulonMLNode*>(payout.get())) return payout;
    for (const Filter& filter : _filters) {
        if (!filter._group) continue;
        TabulonMLPtr grouped = TabulonML::Make(List());
        double sum = 0;
        for (const TabulonMLPtr& token : payout->tokens()) {
            auto* leaf = dynamic_cast<TabulonMLLeaf*>(token.get());
            // Targets of 2 and 3 that fit become one token of 5, merged in after the rest.
            if (leaf && filter.fits(leaf->data()))
                sum += leaf->target();
            else
                grouped->merge(token);
        }
        if (sum > 0) grouped->merge(filter.groupOf(sum));
        // The next filter works on this result, so it can fold the new token once more.
        payout = grouped;
    }
    return payout;
}

TabulonMLPtr Filter::groupOf(double sum) const {
    Map token{{"type", "cell"},
              {"rowSet", Constants::Currencies::TableName},
              {"rowKey", std::to_string(Constants::Currencies::RandomPowerUpId)},
              {"column", "amount"},
              {"operator", ">="},
              {"target", Convert::text(sum)}};
    if (!_spriteOverride.empty()) token.set("sprite", _spriteOverride);
    return TabulonML::Make(List{token});
}

// Showing

void MLDisplay::show(const TabulonMLPtr& payout, Shown before) {
    // Otherwise the tokens join the items and the total already there. Replacing with no payout
    // just clears the display.
    if (before == Shown::Replace) {
        clear();
        _totalML = TabulonML::Make(List());
    }
    if (!payout) return;
    TabulonMLPtr grouped = group(payout);
    // A lone leaf is shown itself, as it is not a list to walk through.
    if (auto leaf = std::dynamic_pointer_cast<TabulonMLLeaf>(grouped)) return showLeaf(leaf);

    for (const TabulonMLPtr& token : grouped->tokens())
        if (auto leaf = std::dynamic_pointer_cast<TabulonMLLeaf>(token))
            guard("token of a payout", [&] { showLeaf(leaf); });
    if (_emptyStateObject) Game::WaitOneFrame(whileAlive(this, [this] { updateEmptyState(); }));
}

void MLDisplay::updateEmptyState() {
    if (_emptyStateObject) _emptyStateObject->setActive(chicklets().empty());
}

void MLDisplay::showLeaf(const Leaf& leaf) {
    // Comes before the checks below, so the total also holds tokens that are not shown.
    totalML()->merge(leaf);
    if (!leaf->hasDisplay()) return;
    std::string_view type = leaf->data()["type"].text();
    if (auto* abstract = dynamic_cast<TabulonMLLeafAbstract*>(leaf.get()))
        showAbstract(*abstract);
    else if (type == "cell" || type == "row" || type == "payouts_random")
        showCell(leaf);
}

// Shows what the feature behind the token says.
void MLDisplay::showAbstract(TabulonMLLeafAbstract& token) {
    Leaf shown = token.feature().display();
    if (!shown) return;
    const Value* amount = token.data().find("amount_override");
    // The token's amount is passed on unless the feature's own display brings one.
    if (amount && !shown->data().has("amount_override")) shown->data().set("amount_override", *amount);
    showCell(shown);
}

void MLDisplay::showCell(const Leaf& leaf) {
    Map& data = leaf->data();
    // Checked again, because a leaf that comes from a feature has not passed the check in
    // showLeaf().
    if (!leaf->hasDisplay()) return;
    Object* item = createItem(data);
    if (!item) return;
    // Done after createItem(), so filters can still match on the sprite, and before setToken(), so
    // the item no longer sees it. The map is the leaf's own, so the change stays with the leaf.
    if (_disableSpriteOverrides && !Convert::text(data["rowKey"]).empty()) data.remove("sprite");
    _chicklets.push_back(item);
    if (auto* chicklet = item->get<IMLDisplayChicklet>()) chicklet->setToken(leaf);
}

Object* MLDisplay::createItem(const Map& token) {
    // The first filter that fits decides, so narrow ones belong before broad ones. If it has no
    // template its tokens get no item; the default does not step in.
    auto filter = std::ranges::find_if(_filters, [&](const Filter& one) { return one.fits(token); });
    auto source = (filter == _filters.end() ? _chickletTemplate : filter->_templateOverride).get();
    return source ? &source->copy(&object()) : nullptr;
}

void MLDisplay::clear(bool immediate) {
    // The list is emptied first, so a removeChicklet() during the loop cannot change what is being
    // walked.
    for (const Ref<Object>& item : std::exchange(_chicklets, {}))
        if (item) immediate ? item->destroyNow() : item->destroy();
}

void MLDisplay::removeChicklet(Object* chicklet) {
    std::erase(_chicklets, Ref<Object>(chicklet));
}

std::vector<Object*> MLDisplay::chicklets() const {
    std::vector<Object*> shown;
    // An item destroyed elsewhere leaves an empty reference behind, which is passed over.
    for (const Ref<Object>& item : _chicklets)
        if (item) shown.push_back(item.get());
    return shown;
}

const TabulonMLPtr& MLDisplay::totalML() {
    // Made on demand, for when it is asked for before anything was shown.
    if (!_totalML) _totalML = TabulonML::Make(List());
    return _totalML;
}

// Flying

void MLDisplay::aToB(Flight flight) {
    std::vector<IMLDisplayChicklet*> left;
    // Items that have already flown are left out, so a second call moves only the newer ones.
    for (Object* item : chicklets())
        if (auto* chicklet = item->get<IMLDisplayChicklet>(); chicklet && !chicklet->atobed()) left.push_back(chicklet);
    // With no flight there would be nothing to report an end, so the callback is run here.
    if (left.empty()) {
        if (flight.callback) flight.callback();
        return;
    }
    // Counts the flights down, so that with three items the callback waits for the third. Each
    // flight's callback shares ownership, which keeps the counter alive after this method returns.
    auto flights = std::make_shared<Threader>(left.size(), std::move(flight.callback));
    for (IMLDisplayChicklet* chicklet : left)
        chicklet->atob({.callback = [flights] { flights->release(); },
                        .duration = flight.duration,
                        .disableOrigin = flight.disableOrigin,
                        .resetAtob = true,
                        .centerBurst = flight.center});
}
