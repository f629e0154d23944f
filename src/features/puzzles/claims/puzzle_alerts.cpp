#include "common/game/session.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "features/puzzles/claims/puzzle_group_rewards.hpp"
#include "services/alerts/alert_manager.hpp"

// What waits to be claimed: a group of puzzles, or the finished puzzle itself.
namespace {
class AlertPuzzleGroups : public Alert {
public:
    AlertPuzzleGroups() {
        recountOn(*PuzzleGroupRewards::OnPuzzleGroupClaim);
        for (const char* name : {"puzzles_completed", "puzzle_groups"})  // a group may be claimed on another device
            if (TabulonRowSet* rows = Game::Me() ? Game::Me()->getRowSet(name) : nullptr) recountOn(rows->onUpdate);
        updateCount();
    }

protected:
    int32_t tabulateCount() override {
        if (!Game::Me()) return 0;
        for (TypeRow& group : TypeSelect::Select("puzzle_groups"))
            if (group.getInt("active") > 0 && User::canClaimPuzzleGroup(group.id())) return 1;
        return 0;
    }
};

// It knows the puzzle once the game has asked the server for it.
class AlertPuzzle : public AlertPuzzleGroups {
public:
    AlertPuzzle() {
        if (!Game::Me()) return;
        Game::Me()->puzzleCbEvent.add(this, [this](const TabulonRowPtr& puzzle) { follow(puzzle); });
        follow(Game::Me()->puzzle());
    }

private:
    void follow(const TabulonRowPtr& puzzle) {
        if (!puzzle) return;
        _type = puzzle;
        _changes = recountOn(puzzle->onUpdate);
        updateCount();
    }
    int32_t tabulateCount() override {
        if (_type && _type->getInt("completed") == 1 && _type->getInt("claimed") == 0) return 1;
        return AlertPuzzleGroups::tabulateCount();
    }

    TabulonRowPtr _type;
    ScopedConnection _changes;
};

const AlertKind puzzleKinds[] = {
    {Constants::Alerts::AlertPuzzleGroups,
     [](const List&) -> AlertPtr { return std::make_shared<AlertPuzzleGroups>(); }},
    {Constants::Alerts::AlertPuzzle, [](const List&) -> AlertPtr { return std::make_shared<AlertPuzzle>(); }},
};
}  // namespace
