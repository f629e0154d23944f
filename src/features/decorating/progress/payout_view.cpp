/*
 * Sorts the tokens of a payout into power-ups, looks and the rest, and builds shorter payouts from
 * them. The tests rest on keyIn, which reads a cell's row key within one row set. The builders
 * collect token arrays in a new list and make a new payout from it.
 */
#include "features/decorating/progress/payout_view.hpp"

#include "common/base/conversions.hpp"
#include "common/settings/constants.hpp"
#include "data/ml/leaves/cell.hpp"

namespace {
// Gives 0 for a token that is no cell as well as for a cell of another row set, so callers read 0
// as no match.
int32_t keyIn(std::string_view rowSet, TabulonML& token) {
    auto* cell = dynamic_cast<TabulonMLLeafCell*>(&token);
    return cell && cell->rowSet() == rowSet ? Helpers::ToInt32(cell->rowKey()) : 0;
}
}  // namespace

bool PayoutView::isPowerUp(TabulonML& token) {
    int32_t currency = keyIn("currencies", token);
    return currency >= Constants::Currencies::CommonPowerUpId && currency <= Constants::Currencies::RandomPowerUpId;
}

bool PayoutView::isLook(TabulonML& token) {
    auto* leaf = dynamic_cast<TabulonMLLeaf*>(&token);
    return keyIn("customizations", token) != 0 || (leaf && leaf->data()["class"] == Value("MLDynamicCustomization"));
}

int32_t PayoutView::firstLook(TabulonML& payout) {
    for (const TabulonMLPtr& token : payout.tokens())
        if (int32_t id = keyIn("customizations", *token)) return id;
    return 0;
}

TabulonMLPtr PayoutView::withoutLooks(TabulonML& payout) {
    List kept;
    // Tokens that are not cells are dropped here too, not just looks.
    for (const TabulonMLPtr& token : payout.tokens())
        if (dynamic_cast<TabulonMLLeafCell*>(token.get()) && !isLook(*token)) kept.add(token->asArray());
    return TabulonML::Make(kept);
}

Map PayoutView::powerUps(int32_t sum, int32_t rowKey) {
    return {{"type", "cell"},   {"rowSet", "currencies"}, {"rowKey", std::to_string(rowKey)}, {"column", "amount"},
            {"operator", "+="}, {"target", sum},          {"sprite", "icons/power-up"}};
}

TabulonMLPtr PayoutView::condensed(TabulonML& payout, int32_t powerUpKey) {
    List shown, looks;
    int32_t sum = 0;
    for (const TabulonMLPtr& token : payout.tokens())
        if (isPowerUp(*token))
            sum += Helpers::ToInt32(token->target());
        else
            (isLook(*token) ? looks : shown).add(token->asArray());
    // Power-ups of 2 and 3 become one token of 5 under powerUpKey; a sum of 0 adds none.
    if (sum > 0) shown.add(powerUps(sum, powerUpKey));
    for (const Value& look : looks) shown.add(look);
    return TabulonML::Make(shown);
}
