#include "sync/segments/workers_sync.hpp"

#include "common/game/session.hpp"
#include "data/user/user.hpp"
#include "net/pipeline/server_time.hpp"

namespace WorkersSync {
bool IsBeingWorkedOn(TabulonRow& item) {
    return item.getInt("worker") > 0;
}

TabulonRowPtr GetWorker(TabulonRow& item) {
    TabulonObject& owner = item.rowSet().tabulonObject();
    return IsBeingWorkedOn(item) && owner.hasRowset("workers") ? owner["workers"]->get(item.getInt("worker")) : nullptr;
}

int32_t EndTime(TabulonRow& item) {
    TabulonRowPtr worker = GetWorker(item);
    return worker ? worker->getInt("work_start") + worker->getInt("duration") : -1;
}

int32_t TimeLeft(TabulonRow& item) {
    return std::max(0, EndTime(item) - ServerTime::Now());
}

float TimeLeftProgress(TabulonRow& item) {
    TabulonRowPtr worker = GetWorker(item);
    return worker && worker->getInt("duration") > 0 ? static_cast<float>(TimeLeft(item)) / worker->getFloat("duration")
                                                    : 0;
}

bool HasAvailableWorkerOfType(int32_t typeId, TabulonObject* target) {
    TabulonObject& owner = target ? *target : *Game::Me();
    if (!owner.hasRowset("workers")) return false;
    return std::ranges::any_of(owner["workers"]->toList(), [&](const TabulonRowPtr& worker) {
        return worker->getInt("type") == typeId && worker->getInt("work_start") == 0;
    });
}
}  // namespace WorkersSync
