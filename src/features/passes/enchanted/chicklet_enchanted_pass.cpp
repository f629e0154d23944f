#include "features/passes/enchanted/chicklet_enchanted_pass.hpp"

#include "common/format/durations.hpp"
#include "common/localization/string_localized.hpp"
#include "display/rules/ml_display.hpp"
#include "features/passes/enchanted/lantern_offers.hpp"
#include "features/passes/enchanted/lantern_pass.hpp"
#include "features/passes/enchanted/modal_enchanted_pass_claim.hpp"
#include "framework/core/countdown.hpp"
#include "net/pipeline/server_time.hpp"

using LanternTile = ChickletProgressionShopItemEnchantedPass;

const ClassInfo LanternTile::info(
    "ChickletProgressionShopItemEnchantedPass", &MonoChicklet::info, makes<LanternTile>(),
    {field("getNowRewards", &LanternTile::getNowRewards), field("getDailyRewards", &LanternTile::getDailyRewards),
     field("daysRemainingValue", &LanternTile::daysRemainingValue),
     field("currentDayText", &LanternTile::currentDayText), field("nextClaimTime", &LanternTile::nextClaimTime),
     field("passEndingSoonColour", &LanternTile::passEndingSoonColour),
     field("activeButton", &LanternTile::activeButton), field("claimButton", &LanternTile::claimButton)},
    {method("tapActivate", &LanternTile::tapActivate), method("tapClaim", &LanternTile::tapClaim)});

class LanternTile::StateIdle : public StateOf<LanternTile> {
    void enter() override {
        const LanternPass::Tier& tier = LanternPass::offeredTier();
        _m->getNowRewards->show(ShopItem(tier.thirtyDays).payout());
        _m->getDailyRewards->show(tier.dailyReward());
    }
};

void LanternTile::onStarted() {
    MonoChicklet::onStarted();
    _usualColour = daysRemainingValue->colour();
    eachSecond(this, [this] { update(); });
}

// The two buttons share a place, in which the gift comes first.
void LanternTile::update() {
    std::optional<LanternPass::Running> pass = LanternPass::running();
    if (!pass) return void(state<StateIdle>() || toState<StateIdle>());
    if (!state<StateTime>()) toState<StateTime>();
    int32_t days = pass->daysRemaining(), nextClaim = pass->row->getInt("next_claim_time");
    int32_t wait = nextClaim - ServerTime::Now();
    currentDayText->setText(pass->currentDay());
    daysRemainingValue->setText(StringLocalized("lantern_days_left", {days}).value());
    daysRemainingValue->setColour(days <= 2 ? passEndingSoonColour : _usualColour);
    bool comes = wait > 0 && nextClaim < pass->endTime;
    nextClaimTime->setText(comes ? StringLocalized("lantern_next_gift", {Helpers::TimeToHuman(wait)}).value() : Text());
    claimButton->setActive(wait <= 0);
    activeButton->setActive(wait > 0 && days <= DaysRemainingToAllowRenew);
}

void LanternTile::tapActivate() {
    ModalEnchantedPassComparison::Make();
}

void LanternTile::tapClaim() {
    ModalEnchantedPassClaim::Make();
}
