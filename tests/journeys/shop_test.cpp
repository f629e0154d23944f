#include "features/store/shop/modal_progression_shop.hpp"
#include "features/store/shop/open_shop.hpp"
#include "tests/journeys/support/buying_journey.hpp"

namespace {
class ShopJourney : public BuyingJourney {};

TEST_F(ShopJourney, Looks) {
    begin("settled");
    run(1);
    Helpers::OpenShop();
    look("offers");
    for (const char* tab : {"tokens", "powers", "tickets", "glasses"}) {
        tap(std::string("tabs/") + tab + "/off");
        look(tab);
    }
    back();
    for (const char* key : {"modal_sale_week", "modal_sale_tin", "modal_shop_stockup_bingo_tokens"}) {
        run(1);
        MonoModal::Make(key);
        look(key);
        back();
    }
}
}  // namespace
