#pragma once

#include "base/life/world.hpp"
#include "engine/scene/component.hpp"
#include "features/liveops/core/live_operation.hpp"

// All live operations: one for each entry of the calendar, kept for as long as the game runs. Lists are in the
// calendar's order. When another player has signed in, they are prepared for him with the next screen.
namespace LiveOps {
void CreateLiveOps();  // only the first call counts
bool IsCreated();
inline const PerWorld<Event<>> OnCreated;   // once, before they find their families and are prepared
inline const PerWorld<Event<>> OnGathered;  // with each calendar: all operations are there

bool Unlocked();  // whether the player has come far enough for any of them

const LiveOperation::Registry& LiveOperations();
LiveOperation* FindItemByContentId(int32_t id);  // its own, or that of its series
// The one that a template's data names: by "scheduler_id", else the last that runs in its "scheduler_thread".
LiveOperation* FindItemByData(const Map& data);
// Calls once the operation with this id has been reset for the player: at once when it is, or when there is none.
Connection WhenReset(int32_t id, const Tracked* owner, Action call);
// What hangs on an operation ends with it. This goes for each dialog that opens: when its row in "prefabs" names one as
// above, it closes when the time of that is over, or as soon as it is not busy any more, and the player is told once
// what has ended. A dialog that holds a SharedEndPreview stays, and says it itself.
void CloseInTime(MonoModal& dialog);
// Of the active ones, that which has started first; or none.
LiveOperation* FindItemByThread(int32_t thread);
LiveOperation* FindItemByCategory(std::string_view category);

enum class Which { All, Running };
std::vector<LiveOperation*> FindItemsByThread(int32_t thread, Which checkRunning);
std::vector<LiveOperation*> FindItemsByCategory(std::string_view category, Which checkRunning);

LiveOperation::Registry ActiveItems();
template <class T>
std::vector<T*> ActiveItems() {
    std::vector<T*> found;
    for (auto& [key, operation] : LiveOperations())
        if (T* fits = dynamic_cast<T*>(operation.get()); fits && fits->active()) found.push_back(fits);
    return found;
}
}  // namespace LiveOps

// On a screen: has the live operations made as soon as the calendar is there.
class LiveOpsInvoker : public Component {
    REGISTERED_CLASS
protected:
    void onStarted() override;
};
