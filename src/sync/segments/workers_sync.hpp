#pragma once

#include "data/live/row.hpp"

class TabulonObject;

// What is known of an item that somebody works on. The item's "worker" names a row of its object's "workers".
namespace WorkersSync {
bool IsBeingWorkedOn(TabulonRow& item);
TabulonRowPtr GetWorker(TabulonRow& item);  // or none
int32_t EndTime(TabulonRow& item);          // -1 without a worker
int32_t TimeLeft(TabulonRow& item);
float TimeLeftProgress(TabulonRow& item);  // from 1 down to 0

bool HasAvailableWorkerOfType(int32_t typeId, TabulonObject* target = nullptr);  // none: the player
}  // namespace WorkersSync
