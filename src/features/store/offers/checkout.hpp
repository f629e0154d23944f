#pragma once

#include "features/store/offers/shop_item.hpp"

class MonoModal;

// How tiles and dialogs buy. All of it goes on when the one who began it has gone.
namespace Checkout {
// No advertisement greets the player's return from the store meanwhile. `source` is the row of "prefabs" in which the
// offer was shown, or none.
void buy(ShopItem& item, const TypeRowPtr& source, ShopItem::Success onSuccess, Action onFailure,
         const Map& purchaseData = {});

// Shows what was bought, and calls back when the player has taken it. The dialog that closes then may be named.
void handOver(const TabulonMLPtr& reward, const ServerRequest& reply, Action taken = {},
              const Ref<MonoModal>& closesNext = {});
}  // namespace Checkout
