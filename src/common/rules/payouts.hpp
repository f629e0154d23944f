#pragma once

#include "data/ml/tabulon_ml.hpp"
#include "data/types/type_row.hpp"

class ServerRequest;

// What reward screens do with costs and payouts before they show them. The expressions that they get stay as they are.
namespace Helpers {
TabulonMLPtr CreatePayoutZML(const Text& rowSet, int32_t rowKey, const Text& oper, int32_t target);
// From whatever may hold an expression; none when it holds none.
TabulonMLPtr GetZML(const Value& o, int32_t funcLevel = 1);
// From a reply; empty when it pays nothing.
TabulonMLPtr ServerRequestPayout(const ServerRequest& request, std::string_view key = "payout");

// Without the tokens that say of themselves that players don't see them ("display" is 0).
TabulonMLPtr ZMlHuman(const TabulonMLPtr& ml);
TabulonMLPtr StripNonDisplayTokens(const TabulonMLPtr& payout);  // and only cells
// Without those of the row sets that rewards never show (setting 298), unless "display" is 1.
TabulonMLPtr filterCustomization(const TabulonMLPtr& payoutInitial);
inline TabulonMLPtr filterDauber(const TabulonMLPtr& payout) {
    return filterCustomization(payout);
}

// The customization that a payout's first token stands for, or none.
TypeRowPtr getDynamicCustomization(const TabulonMLPtr& payout);
double getPowerUpCount(const TabulonMLPtr& zml);
}  // namespace Helpers
