#include "server/commands/store/ads.hpp"

#include "common/game/session.hpp"
#include "data/ml/features/feature_link.hpp"
#include "data/types/type_select.hpp"
#include "server/commands/command.hpp"
#include "server/commands/store/goods.hpp"
#include "services/ads/ad_caps.hpp"

// Advertisements. Only the device knows that one was shown; the caps bound what saying so can gain.
namespace {
bool mayWatch(User& player, const TypeRow& placement) {
    TabulonRowPtr usage = player["ad_placements"]->getOrCreate(placement.id());
    return placement.getBool("active") && AdCaps::requirementOfAll()->canAfford() &&
           placement.getZML("req_ml")->canAfford() && !AdCaps::coolingDown(placement, *usage) &&
           !AdCaps::usedUp(placement, *usage) && !AdCaps::reachedDailyLimit(player);
}

class AdsByTheCaps : public AdLink {
    bool adAvailable(int32_t id) override {
        TypeRowPtr placement = TypeSelect::Select("ad_placements", id);
        return placement && Game::Me() && mayWatch(*Game::Me(), *placement);
    }
};

void adWatched(CommandCall& call) {
    TypeRowPtr placement = call.needRow("ad_placements", "placementId");
    call.need(mayWatch(call.me(), *placement));
    if (call.parameters.has("shopItemId")) {
        TypeRowPtr item = call.needRow("shop_items", "shopItemId");
        call.need(item->getInt("ad_placement") == placement->id() && Goods::onSale(call, *item));
        Goods::countPurchase(call, item->id());
    }
    TabulonRowPtr usage = call.me()["ad_placements"]->getOrCreate(placement->id());
    usage->set("used_today", AdCaps::usedToday(*usage) + 1);
    usage->set("last_used", call.now);
    Goods::handOver(call, *placement);
}

void revenuePaid(CommandCall& call) {
    TypeRowPtr placement = call.needRow("ad_placements", "placement");
    double revenue = Convert::parseNumber(call.text("revenue")).value_or(-1);
    constexpr double mostForOneShow = 100;
    call.need(revenue >= 0 && revenue <= mostForOneShow);
    TabulonRowPtr earned = call.me()["_ad_revenue"]->getOrCreate(placement->id());
    earned->set("shows", earned->getInt("shows") + 1);
    earned->set("revenue", earned->getDouble("revenue") + revenue);
}

const Command adCommands[] = {{"VideoAdsWatched", adWatched}, {"VideoAdsRevenuePaid", revenuePaid}};
}  // namespace

void answerAboutAds() {
    AdLink::use<AdsByTheCaps>();
}
