#include "server/commands/wheel/wheel.hpp"

#include <algorithm>

#include "common/settings/constants.hpp"
#include "data/types/type_select.hpp"
#include "server/commands/command.hpp"
#include "server/commands/missions/deeds.hpp"

namespace {
constexpr int64_t aDay = 86400;
constexpr int32_t filmPlacement = 8;

TypeTablePtr prizesOn(int32_t wheel) {
    return TypeSelect::Select("daily_spins")->where("wheel", "=", wheel);
}

// What is drawn for the player, and on which day he was shown it.
TabulonRowPtr drawnOn(CommandCall& call, int32_t wheel) {
    return call.me()["_drawn_spins"]->getOrCreate(wheel);
}

bool freeSpinDue(CommandCall& call) {
    return call.me().personal()->getLong("daily_spin_reset") <= call.now;
}

TabulonRowPtr filmSpins(CommandCall& call) {
    return call.me()["ad_placements"]->getOrCreate(filmPlacement);
}

void showWheel(CommandCall& call) {
    auto wheel = static_cast<int32_t>(call.number("wheelId"));
    TypeTablePtr prizes = prizesOn(wheel);
    call.need(prizes->count() > 0);
    call.need(wheel != Wheel::Free || freeSpinDue(call) || filmSpins(call)->getInt("amount") > 0);

    TabulonRowPtr drawn = drawnOn(call, wheel);
    if (!prizes->row(drawn->getInt("prize"))) drawn->set("prize", Wheel::drawPrize(wheel)->id());
    drawn->set("day", call.today());

    List slices;
    for (const TypeRowPtr& prize : prizes->rows()) slices.add(prize->id());
    call.reply.set("wheelType", wheel);
    call.reply.set("payout_id", drawn->getInt("prize"));
    call.reply.set("payout", slices);
}

// Gives the day whose spin it was. Midnight may pass while the wheel turns: the new day keeps its own.
int64_t takeFreeSpin(CommandCall& call, int64_t shownOn) {
    call.need(freeSpinDue(call));
    int64_t firstLeft = call.me().personal()->getLong("daily_spin_reset") / aDay;
    int64_t day = std::clamp(shownOn, firstLeft, call.today());
    call.me().personal()->set("daily_spin_reset", (day + 1) * aDay);
    return day;
}

void takeFilmSpin(CommandCall& call) {
    TabulonRowPtr films = filmSpins(call);
    call.need(films->getInt("amount") > 0);
    films->set("amount", 0);
}

void takeGoldenSpin(CommandCall& call) {
    call.needHimHere();
    call.need(call.takeOne(Constants::Currencies::GoldenSpinId));
}

void payPrize(CommandCall& call) {
    TypeRowPtr prize = call.needRow("daily_spins", "payoutId");
    int32_t wheel = prize->getInt("wheel");
    TabulonRowPtr drawn = drawnOn(call, wheel);
    call.need(drawn->getInt("prize") == prize->id());

    int64_t day = call.today();
    if (wheel == Wheel::Golden)
        takeGoldenSpin(call);
    else if (call.number("wasAdView") == 1)
        takeFilmSpin(call);
    else
        day = takeFreeSpin(call, drawn->getLong("day"));
    drawn->set("prize", 0);
    call.reward(prize->getRaw("payout"));
    countDeedOnceFor(call, "turn_wheel", static_cast<int32_t>(day));
}

const Command wheelCommands[] = {{"DailySpinBegin", showWheel}, {"DailySpinPay", payPrize}};
}  // namespace

TypeRowPtr Wheel::drawPrize(int32_t kind) {
    return prizesOn(kind)->weightedRandom("weight");
}
