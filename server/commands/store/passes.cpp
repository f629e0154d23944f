#include "data/types/type_select.hpp"
#include "server/commands/command.hpp"
#include "server/commands/gifts/gifts.hpp"
#include "server/commands/store/goods.hpp"
#include "server/definitions/schedule.hpp"

// A product with a "thread" is for what runs on that thread of the calendar, and opens its paid row. One with a
// "login_group" brings that group's gift for so many "days" more.
int64_t Goods::seasonOf(CommandCall& call, const TypeRow& product) {
    if (!product.hasColumn("thread")) return 0;
    return Timetable::current(call.definitions, product.getInt("thread"), call.now)["id"].integer();
}

void Goods::openPass(CommandCall& call, const TypeRow& product, const TabulonRow* order) {
    int32_t daysPromised = order ? order->getInt("days") : 0;
    if (product.hasColumn("login_group"))
        extendGifts(call, product.getInt("login_group"), daysPromised > 0 ? daysPromised : product.getInt("days"));
    if (int64_t season = seasonOf(call, product)) {
        TabulonRowPtr mine = call.me()["scheduler_data"]->getOrCreate(season);
        mine->set("pass_unlocked", 1);
        mine->set("product", product.id());
    }
}

void Goods::reopenPass(CommandCall& call, const TabulonRow& season) {
    if (TypeRowPtr product = TypeSelect::Select("iaps", season.getInt("product"))) call.pay(product->getRaw("grants"));
}
