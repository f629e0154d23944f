#pragma once

#include <optional>
#include <vector>

#include "data/types/type_row.hpp"

class TabulonRow;
struct CommandCall;

// What the shop has for a player, and how it is handed over once it is paid for.
namespace Goods {
inline constexpr int cannotAfford = -3;

// Rows of "shop_items".
bool onSale(CommandCall& call, const TypeRow& item);
void countPurchase(CommandCall& call, int32_t item);

// A row's "payout", or the one that was promised, which the reply names, and its "grants", which nobody is shown.
void handOver(CommandCall& call, const TypeRow& row, const Text& promised = {});

// Which season, week or event a product is for if it is bought now, by its id in the calendar; 0 for other products.
int64_t seasonOf(CommandCall& call, const TypeRow& product);
void openPass(CommandCall& call, const TypeRow& product, const TabulonRow* order);
// What was bought for a season holds again when it begins once more, after a clock that was ahead. The season is a row
// of "scheduler_data".
void reopenPass(CommandCall& call, const TabulonRow& season);

// Notes in a row what he begins to pay for. He gets that, whatever the makers change before his money has come.
void noteOffer(CommandCall& call, TabulonRow& order, const TypeRow& product, int64_t sale);
// The payout that a row has noted; empty when it was begun before rows did.
Text promisedIn(const TabulonRow& row);

// A product of "iaps" that is paid for, also when it is off sale by now. Of a pass that he has already, or of a season
// that is over, he gets the "instead". One that belongs to sales brings what this sale does; without such a sale it
// stays bought but unused, until the game asks to recover it. Without an order it is what there is now.
void sell(CommandCall& call, const TypeRowPtr& product, const TabulonRow* order);

// Sales, as clients are told of them: the standing ones and those of this week.
std::vector<Map> sales(CommandCall& call);
std::optional<Map> availableSale(CommandCall& call, int64_t id);
// The one that brings this product for money, also after its end: the named one if it does, else the first; or 0.
int64_t saleOf(CommandCall& call, int64_t product, int64_t named = 0);
// Also after its end, and as it was when the order was begun; false when there is no such sale.
bool handOverSale(CommandCall& call, int64_t id, const TabulonRow* order = nullptr);
}  // namespace Goods
