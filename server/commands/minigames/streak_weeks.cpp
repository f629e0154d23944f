#include "features/minigames/streak/bingo_streaks.hpp"
#include "server/commands/command.hpp"
#include "server/commands/liveops/calendar.hpp"

// The streak's weeks: each gives the player a row with dark lamps, in which he notes what he has seen.
namespace {
bool isStreak(const CalendarEntry& entry) {
    return entry.thread() == BingoStreaks::StreakThreadID1 || entry.thread() == BingoStreaks::StreakThreadID2;
}

void startStreak(CommandCall& call) {
    CalendarEntry week = CalendarEntry::needRunning(call);
    TypeRowPtr kind = week.typeRow("bingo_streaks");
    call.need(isStreak(week) && kind);
    if (week.mine(call)->getBool("has_reset")) return;
    week.mine(call)->set("has_reset", 1);

    // Of the old weeks only the last stays: a round may still be played for it. A week's end is its last second.
    TabulonRowSet& rows = *call.me()["bingo_streaks"];
    bool explained = rows.max("education_seen") > 0;
    for (const TabulonRowPtr& old : rows.toList())
        if (old->getInt("end_time") < week.startTime() - 1) rows.delete_(old.get());
    rows.create({{"type", kind->id()},
                 {"start_time", week.startTime()},
                 {"end_time", week.endTime()},
                 {"current_timeline_id", kind->getInt("timeline")},
                 {"education_seen", explained ? 1 : 0}},
                week.id());
}

void endStreak(CommandCall& call) {
    CalendarEntry week = CalendarEntry::need(call);
    call.need(isStreak(week) && call.now >= week.endTime());
    week.mine(call)->set("ended", 1);
}

TabulonRow& needStreak(CommandCall& call) {
    TabulonRowPtr streak = BingoStreaks::getActiveBingoStreakTabulonRow();
    call.need(streak != nullptr);
    return *streak;
}

void maxStreakSeen(CommandCall& call) {
    call.need(BingoStreaks::maxStreakReached());
    needStreak(call).set("max_seen", 1);
}

// He has turned down his last chance with these lamps at stake. What becomes of them is up to the round's end.
void confirmStreak(CommandCall& call) {
    TabulonRow& streak = needStreak(call);
    streak.set("streak_confirmed", streak.getInt("current_streak"));
}

const Command streakCommands[] = {
    {"BingoStreaksStart", startStreak},
    {"BingoStreaksEnd", endStreak},
    {"BingoStreaksConfirm", confirmStreak},
    {"BingoStreaksSeen", [](CommandCall& call) { needStreak(call).set("launch_seen", 1); }},
    {"BingoStreaksMaxSeen", maxStreakSeen},
    {"BingoStreaksEducationSeen", [](CommandCall& call) { needStreak(call).set("education_seen", 1); }},
};
}  // namespace
