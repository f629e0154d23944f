#pragma once

#include "features/collections/inventory/shared_inventory_toast1.hpp"
#include "net/pipeline/server_request.hpp"

// For a reply whose payout `presenter` flies to the counters. When it is gone by then, they are set right at once.
inline ServerRequest::Callback payingReply(const Tracked* presenter, TabulonMLPtr payout,
                                           ServerRequest::Callback present) {
    return [alive = Ref(presenter), payout, present](const ServerRequest& reply) {
        alive ? present(reply) : SharedInventoryToast1::ResetAmounts(*payout);
    };
}
