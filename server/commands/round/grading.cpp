#include "server/commands/round/grading.hpp"

#include "base/value/convert.hpp"
#include "data/live/row_set.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "features/minigames/streak/bingo_streaks.hpp"
#include "server/commands/command.hpp"
#include "server/commands/round/happenings.hpp"

namespace {
// What one row of the plan lists, and how much of it the player has behind him.
class Stage {
public:
    Stage(const char* table, int32_t id, const char* column, TabulonRowPtr own, const char* completed)
        : _own(std::move(own)), _completed(completed) {
        TypeRowPtr row = TypeSelect::Select(table, id);
        if (row) _entries = row->getJsonList(column).value_or(List());
        if (_entries.empty()) throw GameError(std::string("\"") + table + "\" plans nothing in " + std::to_string(id));
    }

    bool over() const { return done() >= _entries.size(); }
    int32_t now() const { return Convert::needInteger32(_entries[std::min(done(), _entries.size() - 1)]); }
    void goOn() { _own->set(_completed, done() + 1); }
    void beginAgain() { _own->set(_completed, 0); }

private:
    size_t done() const { return static_cast<size_t>(std::max(_own->getInt(_completed), 0)); }

    List _entries;
    TabulonRowPtr _own;
    const char* _completed;
};
}  // namespace

void gradeRound(CommandCall& call, const RoundPlace& place) {
    constexpr const char *sequences = "bingo_game_grade_sequence", *patterns = "bingo_game_grade_patterns";
    TabulonRowPtr personal = call.me().personal();
    if (BingoStreaks::doesGameContributeToStreak(place.light(), place.cards)) {
        List grades = BingoStreaks::getCurrentStreakTimeline().value_or(List());
        auto played = static_cast<size_t>(std::max(BingoStreaks::getCurrentPLayedTimeline(), 0));
        if (!grades.empty()) return personal->set("game_grade_id", grades[std::min(played, grades.size() - 1)]);
    }
    int32_t id = std::max(personal->getInt("game_grade_sequence_id"), 1);
    Stage sequence(sequences, id, "game_grade_pattern", call.me()[sequences]->getOrCreate(id),
                   "grade_patterns_completed");
    auto pattern = [&] {
        return Stage(patterns, sequence.now(), "game_grade_order", call.me()[patterns]->getOrCreate(sequence.now()),
                     "grade_blocks_completed");
    };
    auto block = [&] {
        return Stage("bingo_game_grade_blocks", pattern().now(), "game_grade_block", personal,
                     "games_played_in_grade_block");
    };

    // Behind the last pattern comes that one again.
    if (block().over()) {
        block().beginAgain();
        pattern().goOn();
        if (pattern().over()) {
            pattern().beginAgain();
            sequence.goOn();
        }
    }
    personal->set("game_grade_sequence_id", id);
    personal->set("game_grade_pattern_id", sequence.now());
    personal->set("game_grade_block_id", pattern().now());
    personal->set("game_grade_id", block().now());
    block().goOn();
}
