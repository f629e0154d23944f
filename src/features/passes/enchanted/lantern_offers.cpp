#include "features/passes/enchanted/lantern_offers.hpp"

#include "data/user/user.hpp"
#include "display/rules/ml_display.hpp"
#include "features/passes/enchanted/lantern_pass.hpp"
#include "features/passes/enchanted/modal_enchanted_pass_claim.hpp"
#include "features/store/offers/checkout.hpp"
#include "features/store/offers/shop_item_button_machine.hpp"
#include "framework/root/game.hpp"

using LanternSale = ModalEnchantedPassSale;
using Comparison = ModalEnchantedPassComparison;
using LanternOffer = ModalEnchantedPassOffer;

const ClassInfo LanternSale::info("ModalEnchantedPassSale", &MonoModalAnimated::info, {});

void LanternSale::make() {
    MonoModalAnimated::make();
    auto end = [] {
        std::optional<LanternPass::Running> pass = LanternPass::running();
        return pass ? pass->endTime : 0;
    };
    // By a tap before he left and came back. What it has paid is before him already.
    (*Game::Me())["login_reward_groups_2"]->OnFrameAfterChange.add(this, [this, end, before = end()] {
        if (_buying || end() <= before) return;
        _buying = true;
        close();
    });
}

ShopItemPtr LanternSale::offer(int32_t shopItem, ShopItemButtonMachine& button, MLDisplay& getNow) {
    auto item = std::make_shared<ShopItem>(shopItem);
    getNow.show(item->payout());
    button.setState(ShopItem::ItemType::IAP);
    button.setPrice(*item);
    button.onBuy.add(this, [this, item, &button] { buy(*item, button); });
    _buttons.emplace_back(&button);
    return item;
}

void LanternSale::buy(ShopItem& item, ShopItemButtonMachine& button) {
    if (std::exchange(_buying, true)) return;
    setButtonsInteractable(false);
    button.setBuying(true);
    Action answered = whileAlive(this, [this, &button] {
        button.setBuying(false);
        setButtonsInteractable(true);
    });
    auto bought = [self = Ref(this), answered](const TabulonMLPtr& payout, const ServerRequest& reply) {
        answered();  // it leaves in its colours
        if (self) self->hasPurchased = true;
        Checkout::handOver(
            payout, reply,
            [self] {
                if (self) self->close();
            },
            self);
    };
    Checkout::buy(item, type(), bought, whileAlive(this, [this, answered] {
                      answered();
                      _buying = false;
                  }));
}

void LanternSale::setButtonsInteractable(bool interactable) {
    for (const Ref<ShopItemButtonMachine>& button : _buttons) button->setInteractable(interactable);
}

const ClassInfo Comparison::info("ModalEnchantedPassComparison", &LanternSale::info, makes<Comparison>(),
                                 {field("getNowDisplays", &Comparison::getNowDisplays),
                                  field("dailyDisplays", &Comparison::dailyDisplays),
                                  field("buyButtons", &Comparison::buyButtons)});

void Comparison::Make(Step<Comparison> initialization, const Text& prefabKey) {
    MonoModal::Make<Comparison>(std::move(initialization), prefabKey);
}

void Comparison::make() {
    LanternSale::make();
    const LanternPass::Tier& tier = LanternPass::offeredTier();
    const int32_t lengths[] = {tier.sevenDays, tier.fourteenDays, tier.thirtyDays};
    for (size_t i = 0; i < std::size(lengths); ++i) {
        offer(lengths[i], *buyButtons.at(i), *getNowDisplays.at(i));
        dailyDisplays.at(i)->show(tier.dailyReward());
    }
}

const ClassInfo LanternOffer::info("ModalEnchantedPassOffer", &LanternSale::info, makes<LanternOffer>(),
                                   {field("getInstantlyML", &LanternOffer::getInstantlyML),
                                    field("totalRewardsML", &LanternOffer::totalRewardsML),
                                    field("dailyRewardMLs", &LanternOffer::dailyRewardMLs),
                                    field("shopItemMachine", &LanternOffer::shopItemMachine)},
                                   {method("tapBuy", &LanternOffer::tapBuy)});

void LanternOffer::Make(Step<LanternOffer> initialization, const Text& prefabKey) {
    MonoModal::Make<LanternOffer>(std::move(initialization), prefabKey);
}

void LanternOffer::make() {
    LanternSale::make();
    const LanternPass::Tier& tier = LanternPass::offeredTier();
    shopItem = offer(tier.thirtyDays, *shopItemMachine, *getInstantlyML);
    for (const Ref<MLDisplay>& daily : dailyRewardMLs) daily->show(tier.dailyReward());
    TabulonMLPtr total = tier.dailyReward();
    total->multiplyBy(30);
    totalRewardsML->show(total);
}

void LanternOffer::close() {
    if (closing()) return;
    LanternSale::close();
    if (hasPurchased) return ModalEnchantedPassClaim::Make();
    if (!buying()) Comparison::Make();
}
