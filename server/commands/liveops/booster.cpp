#include "server/commands/liveops/booster.hpp"

#include <algorithm>

#include "common/base/conversions.hpp"
#include "common/settings/settings.hpp"
#include "data/live/row_set.hpp"
#include "data/ml/features/feature_link.hpp"
#include "data/user/user.hpp"
#include "server/commands/command.hpp"
#include "server/commands/hearing.hpp"
#include "server/definitions/schedule.hpp"

namespace {
ScheduledOperation* runningEvent() {
    Value entry = Helpers::NamingService("shop_booster_event");
    ScheduledOperation* event = OperationLink::current().operation(Helpers::ToInt32(entry));
    return event && event->active() ? event : nullptr;
}

// Payouts name boosters as a currency. Nobody holds it: each is an hour, which begins when the one before is over. What
// is left when its event ends goes on in the next.
const Hearing<Paid> startBoosters([](CommandCall& call, const Paid&) {
    constexpr int32_t boosters = 204, anHour = 3600;
    TabulonRowPtr owed = call.me()["currencies"]->get(boosters);
    if (!owed || owed->getInt("amount") < 1) return;
    if (ScheduledOperation* event = runningEvent()) {
        TabulonRowPtr mine = call.me()["scheduler_data"]->getOrCreate(event->id());
        int64_t end =
            std::max(call.store.clock.latest(), mine->getLong("booster_end")) + anHour * owed->getLong("amount");
        mine->set("booster_end", end);
        mine->set("end_time", event->endTime());
        if (end > event->endTime())
            call.me()["scheduler_data"]->getOrCreate(event->id() + Timetable::idsOfATurn)->set("booster_end", end);
    }
    owed->set("amount", 0);
});
}  // namespace

bool EventBooster::runs(CommandCall& call) {
    ScheduledOperation* event = runningEvent();
    TabulonRowPtr mine = event ? call.me()["scheduler_data"]->get(event->id()) : nullptr;
    return mine && call.now < mine->getLong("booster_end");
}
