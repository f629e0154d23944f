#pragma once

#include "net/commands/server_command.hpp"

// What the server has scheduled for the player, and the news about it.
namespace ServerBase {
inline const Command<int32_t> RollCall("RollCall", {"rollCall"}, Way::InPassing);
inline const Command<int32_t, int32_t> SchedulerSync("SchedulerSync", {"hindsight", "foresight"}, Way::InPassing);
inline const Command<int32_t, Text, int32_t> SchedulerSetFlag("SchedulerSetFlag", {"schedulerId", "flag", "value"},
                                                              Way::InPassing);

inline const Command<int32_t> NewsPayout("NewsPayout", {"scheduler_id"});

// Today's game never sends these.
inline const Command<int32_t> SchedulerGetNextEvent("SchedulerGetNextEvent", {"thread"});
inline const Command<> NewsOpen("NewsOpen");
inline const Command<int32_t> NewsSeen("NewsSeen", {"newsSeenId"});
inline const Command<int32_t> SetSeenNewsItem("SetSeenNewsItem", {"newsSeenId"}, Way::Sync, "NewsSeen");
}  // namespace ServerBase

namespace Server {
// Today's game never sends these.
inline const Command<int32_t, int32_t> SchedulerUserData("SchedulerUserData", {"thread", "typeId"});
inline const Command<int32_t> SchedulerUserExtend("SchedulerUserExtend", {"scheduleDataId"});
inline const Command<int32_t> SchedulerUserTerminate("SchedulerUserTerminate", {"scheduleDataId"});

inline const Command<> LiveOpsNewsOpen("LiveOpsNewsOpen");
inline const Command<int32_t> LiveOpsNewsSeen("LiveOpsNewsSeen", {"newsSeenId"});
}  // namespace Server
