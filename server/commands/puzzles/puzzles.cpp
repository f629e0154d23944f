#include "server/commands/puzzles/puzzles.hpp"

#include <algorithm>

#include "common/base/chance.hpp"
#include "common/rules/feature_unlocks.hpp"
#include "common/settings/constants.hpp"
#include "data/types/type_select.hpp"
#include "data/user/puzzle_pieces.hpp"
#include "server/commands/command.hpp"
#include "server/commands/missions/deeds.hpp"
#include "server/commands/passes/unclaimed.hpp"
#include "server/commands/settling.hpp"
#include "server/definitions/schedule.hpp"

// The week's puzzle. Rounds bring its pieces, and each that is placed is one that the player did not have. One that he
// has begun stays in front of him until it is finished, however many weeks that takes, and a finished one for some
// days.
namespace {
Value weekAt(CommandCall& call, int64_t moment) {
    constexpr int64_t puzzleThread = 3;
    return Timetable::current(call.definitions, puzzleThread, moment);
}

Value thisWeek(CommandCall& call) {
    Value item = weekAt(call, call.now);
    call.need(!item.none());
    return item;
}

TabulonRowPtr unclaimed(CommandCall& call) {
    for (TabulonRow& puzzle : call.me()["puzzles"])
        if (puzzle.type() && puzzle.getBool("completed") && !puzzle.getBool("claimed"))
            return call.me()["puzzles"]->getKey(puzzle.rowKey());
    return nullptr;
}

void beginAnew(TabulonRow& puzzle) {
    puzzle.set("id", puzzle.getInt("type"));
    for (const char* column : {"completed", "claimed"}) puzzle.set(column, 0);
    puzzle.set("progress", "");
    puzzle.set("level", puzzle.getInt("level") + 1);
}

bool hasFinishedThisWeeks(CommandCall& call) {
    TabulonRowPtr puzzle = call.me()["puzzles"]->get(thisWeek(call)["type_id"].integer());
    return puzzle && puzzle->getLong("end_time") > call.now && puzzle->getBool("completed");
}

// The one that he had in front of him last, if there are several.
TabulonRowPtr begun(CommandCall& call) {
    TabulonRowPtr last;
    for (const TabulonRowPtr& puzzle : call.me()["puzzles"]->toList())
        if (puzzle->type() && !puzzle->getBool("completed") && !puzzle->getString("progress").empty() &&
            (!last || puzzle->getLong("end_time") > last->getLong("end_time")))
            last = puzzle;
    return last;
}

TabulonRowPtr activePuzzle(CommandCall& call) {
    Value week = thisWeek(call);
    TabulonRowPtr puzzle = unclaimed(call);
    if (!puzzle && !hasFinishedThisWeeks(call)) puzzle = begun(call);
    if (!puzzle) puzzle = call.me()["puzzles"]->getOrCreate(week["type_id"]);
    if (puzzle->getLong("end_time") == week["end_time"].integer()) return puzzle;
    if (puzzle->getInt("level") == 0 || puzzle->getBool("claimed")) beginAnew(*puzzle);
    puzzle->set("end_time", week["end_time"]);
    return puzzle;
}

void currentInfo(CommandCall& call) {
    call.reply.set("type", activePuzzle(call)->getInt("id"));
}

void finish(CommandCall& call, TabulonRow& puzzle) {
    puzzle.set("completed", 1);
    puzzle.set("last_finished", std::min(call.now, puzzle.getLong("end_time")));
    TabulonRowPtr times = call.me()["puzzles_completed"]->getOrCreate(puzzle.getInt("id"));
    times->set("count", times->getInt("count") + 1);
    countDeed(call, "finish_puzzles");
}

// So many of those in hand, or as many as there are and it lacks. Their cells.
List place(CommandCall& call, TabulonRow& puzzle, int64_t most) {
    TabulonRowPtr purse = call.me()["currencies"]->getOrCreate(Constants::Currencies::PuzzlePieceId);
    std::string found = puzzle.getString("progress").string();
    std::vector<PuzzlePieces::Cell> open = PuzzlePieces(found).missing();
    int64_t count = std::min({most, purse->getLong("amount"), static_cast<int64_t>(open.size())});
    if (count <= 0 || puzzle.getBool("completed")) return {};

    Helpers::Shuffle(open);
    open.resize(static_cast<size_t>(count));
    List placed;
    for (PuzzlePieces::Cell cell : open) {
        found += (found.empty() ? "" : "_") + std::to_string(cell.code());
        placed.add(cell.code());
    }
    puzzle.set("progress", found);
    purse->set("amount", purse->getLong("amount") - count);
    if (PuzzlePieces(found).complete()) finish(call, puzzle);
    return placed;
}

// The reply's list begins with the puzzle; its new pieces follow.
void placePieces(CommandCall& call) {
    constexpr int nothingToPlace = -4;
    call.need(Helpers::IsFeatureUnlocked(Constants::FeatureUnlocks::PuzzlesId));
    TabulonRowPtr puzzle = activePuzzle(call);
    List placed = place(call, *puzzle, call.number("puzzlePieceNum"));
    call.need(!placed.empty(), nothingToPlace);
    List reply{puzzle->getInt("id")};
    for (const Value& cell : placed) reply.add(cell);
    call.reply.set("pieceList", reply);
}

// What was won for a week's puzzle and has not met it since is placed there, not in the next.
const Settling placeWhatIsInHand("puzzles", [](CommandCall& call, Elapsed) {
    TabulonRowPtr last;
    for (const TabulonRowPtr& puzzle : call.me()["puzzles"]->toList())
        if (!last || puzzle->getLong("end_time") > last->getLong("end_time")) last = puzzle;
    if (last && last->getLong("end_time") < call.now) place(call, *last, INT64_MAX);
});

// Its picture comes into the book, and one of an earlier week makes way for this week's.
void close(CommandCall& call, TabulonRow& puzzle) {
    puzzle.set("claimed", 1);
    if (thisWeek(call)["type_id"].integer() != puzzle.getInt("type")) puzzle.set("end_time", call.now - 1);
    TabulonRowPtr times = call.me()["puzzles_completed"]->getOrCreate(puzzle.getInt("type"));
    times->set("claimed", times->getInt("claimed") + 1);
}

void claim(CommandCall& call) {
    TypeRowPtr picture = call.needRow("puzzles", "puzzleType");
    TabulonRowPtr puzzle = call.me()["puzzles"]->get(picture->id());
    call.need(puzzle && puzzle->getBool("completed") && !puzzle->getBool("claimed"));
    close(call, *puzzle);
    call.pay(picture->getRaw("payout"), static_cast<float>(puzzle->getInt("level") - 1));
    call.reply.set("payout", picture->getRaw("payout"));
}

bool isGroupDue(CommandCall& call, const TypeRow& group) {
    return group.getInt("active") > 0 && group.getInt("release_time") <= call.now &&
           User::canClaimPuzzleGroup(group.id());
}

void closeGroup(CommandCall& call, const TypeRow& group) {
    TabulonRowPtr mine = call.me()["puzzle_groups"]->getOrCreate(group.id());
    mine->set("id", group.id());
    mine->set("claimed", 1);
}

// Who never looks at a finished puzzle gets its prize in the lobby some days into the next week, so that this one is
// not kept from his pieces, and the prize for a page of the book that it has filled. Never while he may have it before
// him.
const Settling handOverForgottenPuzzles("puzzles_forgotten", [](CommandCall& call, Elapsed time) {
    constexpr int64_t aBreak = 3600, waitsFor = 3 * 86400;
    if (time.until - time.from < aBreak) return;
    TabulonRowPtr puzzle = unclaimed(call);
    if (!puzzle) return;
    if (call.now < weekAt(call, puzzle->getLong("last_finished"))["end_time"].integer() + waitsFor) return;
    close(call, *puzzle);
    Unclaimed::layBy(call, *puzzle->type()->getZML("payout", static_cast<float>(puzzle->getInt("level") - 1)));
    TypeRowPtr group = TypeSelect::Select("puzzle_groups", puzzle->type()->getInt("group_id"));
    if (!group || !isGroupDue(call, *group)) return;
    closeGroup(call, *group);
    Unclaimed::layBy(call, *group->getZML("payout"));
});

void claimGroup(CommandCall& call) {
    TypeRowPtr group = call.needRow("puzzle_groups", "groupId");
    call.need(isGroupDue(call, *group));
    closeGroup(call, *group);
    call.reward(group->getRaw("payout"));
}

const Command puzzleCommands[] = {
    {"PuzzlesCurrentInfo", currentInfo},
    {"PuzzlesMultiConvert", placePieces},
    {"PuzzlesClaimReward", claim},
    {"ClaimPuzzleGroupRewardNew", claimGroup},
};
}  // namespace

bool wantsPuzzlePieces(CommandCall& call) {
    return !hasFinishedThisWeeks(call) && Helpers::IsFeatureUnlocked(Constants::FeatureUnlocks::PuzzlesId);
}
