#include "common/rules/payouts.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/constants_passes.hpp"
#include "common/settings/settings.hpp"
#include "data/types/type_select.hpp"
#include "features/passes/salon/salon_season.hpp"
#include "server/commands/command.hpp"
#include "server/commands/hearing.hpp"
#include "server/commands/letters/letters.hpp"
#include "server/commands/passes/unclaimed.hpp"
#include "server/commands/round/happenings.hpp"
#include "server/commands/settling.hpp"
#include "server/commands/store/goods.hpp"
#include "server/definitions/schedule.hpp"

// The Salon Pass. A pass lasts for one turn of a thread of the calendar, and bears that turn's number.
namespace {
TypeRowPtr salonRules() {
    return TypeSelect::Select("event_seasons", Constants::DesignerPass::EventSeasonRowId);
}

// What he has reached is paid; what he has won, claimed and used ends with its pass.
void closeLastPass(CommandCall& call) {
    using namespace Constants::DesignerPass;
    bool used = Unclaimed::usesUpPass(EventSeasonPaidMilestoneId);
    Unclaimed::closeTracks(call, {EventSeasonFreeMilestoneId}, {EventSeasonPaidMilestoneId});
    call.pay(salonRules()->getRaw("reset_ml"));
    if (used) call.pay(salonRules()->getRaw("lock_ml"));
}

// False while the Salon is not open to him.
bool joinRunningPass(CommandCall& call) {
    TypeRowPtr rules = salonRules();
    if (!rules || !rules->getZML("req_ml")->canAfford()) return false;
    Value turn = Timetable::current(call.definitions, rules->getInt("thread"), call.now);
    if (turn.none()) return false;

    auto pass = static_cast<int32_t>(turn["id"].integer() / Timetable::idsOfATurn);
    int32_t before = SalonSeason::currentPass();
    // One that has not ended was begun while the clock ran ahead, and goes on as this one.
    if (before != 0 && before != pass && SalonSeason::passEnd() <= call.now) closeLastPass(call);
    if (TabulonRowPtr season = before != pass ? call.me()["scheduler_data"]->get(turn["id"].integer()) : nullptr)
        Goods::reopenPass(call, *season);
    TabulonRowPtr mine = SalonSeason::row();
    mine->set(Constants::DesignerPass::SeasonRowCurrentPass, pass);
    int64_t end = turn["end_time"].integer() + 1;  // the calendar names its last second
    mine->set(SalonSeason::endColumn(pass), end);
    mine->set("end_time", end);
    return true;
}

// Before every post, so that nothing is bought for a pass that has ended, or paid into it.
const Settling salonPasses("salon", [](CommandCall& call, Elapsed) { joinRunningPass(call); });
const Command rollOver("EventSeasonsPassRollover", [](CommandCall& call) { call.need(joinRunningPass(call)); });

Value payoutOf(int32_t points) {
    return Helpers::CreatePayoutZML("currencies", salonRules()->getInt("currency"), "+=", points)->asArray();
}

const Hearing<RoundOver> paySalonPoints([](CommandCall& call, const RoundOver& round) {
    auto points =
        static_cast<int32_t>(round.played * SalonSeason::pointsOfRound(round.place.cards, round.place.light()));
    if (points > 0 && joinRunningPass(call)) round.pay(call, payoutOf(points));
});
const Hearing<GiftsGiven> payForGifts([](CommandCall& call, const GiftsGiven& gifts) {
    int32_t each = Helpers::settingInt(Constants::Settings::DesignerPassGiftingBonus);
    if (joinRunningPass(call) && User::hasDesignerPass()) call.pay(payoutOf(each * gifts.amount));
});
}  // namespace
