#include "features/store/offers/checkout.hpp"

#include "features/collections/payout/modal_items_received.hpp"
#include "features/toasts/quiet_lobby.hpp"
#include "framework/dialogs/after_closing.hpp"
#include "net/pipeline/keep_reply.hpp"
#include "services/ads/ad_player_on_app_open.hpp"
#include "sync/local/local_inventory_manager.hpp"

void Checkout::buy(ShopItem& item, const TypeRowPtr& source, ShopItem::Success onSuccess, Action onFailure,
                   const Map& purchaseData) {
    Map told = purchaseData.copy();
    if (source) told.set("prefab_type", source->id());
    AdPlayerOnAppOpen::claimDisableInterAdThread();
    item.buy(
        [onSuccess, cost = item.cost()](const TabulonMLPtr& reward, const ServerRequest& reply) {
            AdPlayerOnAppOpen::releaseDisableInterAdThread();
            if (auto* shown = LocalInventoryManager::Instance(); shown && cost) shown->resetLocalRowZML(*cost);
            onSuccess(reward, reply);
        },
        [onFailure] {
            AdPlayerOnAppOpen::releaseDisableInterAdThread();
            onFailure();
        },
        true, told);
}

void Checkout::handOver(const TabulonMLPtr& reward, const ServerRequest& reply, Action taken,
                        const Ref<MonoModal>& closesNext) {
    auto kept = keepReply(reply);
    whenFree([=] {
        ModalItemsReceived* dialog = ModalItemsReceived::Make(reward, {.req = kept.get(), .closesNext = closesNext});
        if (taken) afterClosing(dialog, taken);
    });
}
