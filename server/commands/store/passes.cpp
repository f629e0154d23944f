#include "server/commands/command.hpp"
#include "server/commands/store/goods.hpp"
#include "server/definitions/schedule.hpp"

// A product with a "pass_thread" opens the paid row of what runs on that thread of the calendar. One with a
// "login_group" brings that group's gift for so many "days" more.
namespace {
TabulonRowPtr seasonOf(CommandCall& call, const TypeRow& product) {
    Value season = Timetable::current(call.definitions, product.getInt("pass_thread"), call.now);
    return season.none() ? nullptr : call.me()["scheduler_data"]->getOrCreate(season["id"]);
}

// The first day's gift is the product's own payout.
void extendGifts(CommandCall& call, int32_t group, int64_t days) {
    constexpr int64_t day = 86400;
    TabulonRowSet& groups = *call.me()["login_reward_groups_2"];
    TabulonRowPtr pass = groups.where("type_id", "=", group)->first();
    if (!pass) pass = groups.getOrCreate(group);
    if (pass->getLong("end_time") <= call.now) {
        pass->set("type_id", group);
        pass->set("start_time", call.today() * day);
        pass->set("end_time", call.today() * day);
        pass->set("next_claim_time", (call.today() + 1) * day);
    }
    pass->set("end_time", pass->getLong("end_time") + days * day);
}
}  // namespace

bool Goods::passCanBeOpened(CommandCall& call, const TypeRow& product) {
    if (!product.hasColumn("pass_thread")) return true;
    TabulonRowPtr season = seasonOf(call, product);
    return season && !season->getBool("pass_unlocked");
}

void Goods::openPass(CommandCall& call, const TypeRow& product) {
    if (product.hasColumn("login_group")) extendGifts(call, product.getInt("login_group"), product.getInt("days"));
    if (!product.hasColumn("pass_thread")) return;
    if (TabulonRowPtr season = seasonOf(call, product)) season->set("pass_unlocked", 1);
}
