#include "server/commands/command.hpp"
#include "server/commands/gifts/gifts.hpp"
#include "server/commands/store/goods.hpp"
#include "server/definitions/schedule.hpp"

// A product with a "pass_thread" opens the paid row of what runs on that thread of the calendar. One with a
// "login_group" brings that group's gift for so many "days" more.
namespace {
TabulonRowPtr seasonOf(CommandCall& call, const TypeRow& product) {
    Value season = Timetable::current(call.definitions, product.getInt("pass_thread"), call.now);
    return season.none() ? nullptr : call.me()["scheduler_data"]->getOrCreate(season["id"]);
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
