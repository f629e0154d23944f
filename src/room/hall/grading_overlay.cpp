#include "room/hall/grading_overlay.hpp"

#include "base/text/format.hpp"
#include "base/text/strings.hpp"
#include "base/value/convert.hpp"
#include "bingo/generator/bingo_game_generator.hpp"
#include "bingo/room/bingo_information.hpp"
#include "common/rules/feature_unlocks.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/settings.hpp"
#include "data/live/row_set.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "engine/text/label.hpp"
#include "features/minigames/streak/bingo_streaks.hpp"
#include "framework/canvas/transform_extensions.hpp"
#include "framework/screens/context.hpp"

const ClassInfo GradingOverlay::info("GradingOverlay", &Component::info, makes<GradingOverlay>(),
                                     {field("_devBingosText", &GradingOverlay::_devBingosText),
                                      field("_devGradeText", &GradingOverlay::_devGradeText),
                                      field("_devSequenceInfoText", &GradingOverlay::_devSequenceInfoText),
                                      field("_devBingoStreakInfoText", &GradingOverlay::_devBingoStreakInfoText)});

namespace {
// "[1,<color=red>2</color>,3]"
std::string withMark(const List& entries, int32_t marked) {
    std::vector<std::string> words;
    for (const Value& entry : entries) words.push_back(Convert::text(entry).string());
    if (marked >= 0 && static_cast<size_t>(marked) < words.size()) {
        std::string& word = words[static_cast<size_t>(marked)];
        word = "<color=red>" + word + "</color>";
    }
    return "[" + Strings::join(words, ",") + "]\n";
}

List listIn(std::string_view table, int32_t id, std::string_view column) {
    TypeRowPtr row = id >= 1 ? TypeSelect::Select(table, id) : nullptr;
    return row ? row->getJsonList(column).value_or(List()) : List();
}

// The player counts what he has completed in a set of rows that is named like the table.
std::string withProgress(std::string_view table, int32_t id, std::string_view column, std::string_view completed) {
    List entries = listIn(table, id, column);
    TabulonRowSet* own = Game::Me()->getRowSet(table);
    TabulonRowPtr row = own ? own->get(id) : nullptr;
    return withMark(entries, std::min(row ? row->getInt(completed) : 0, static_cast<int32_t>(entries.size()) - 1));
}

std::string gradeSequence(const TabulonRow& personal) {
    int32_t sequence = personal.getInt("game_grade_sequence_id");
    return "Sequence Id: " + std::to_string(sequence) + "\nPattern List Order:\n" +
           withProgress("bingo_game_grade_sequence", sequence, "game_grade_pattern", "grade_patterns_completed") +
           "Block Order List:\n" +
           withProgress("bingo_game_grade_patterns", personal.getInt("game_grade_pattern_id"), "game_grade_order",
                        "grade_blocks_completed") +
           "Game Grade Timeline\n" +
           withMark(listIn("bingo_game_grade_blocks", personal.getInt("game_grade_block_id"), "game_grade_block"),
                    personal.getInt("games_played_in_grade_block") - 1);
}

std::string streakTimeline() {
    TypeRowPtr kind = BingoStreaks::BingoStreaksTRow();
    List grades = BingoStreaks::getCurrentStreakTimeline().value_or(List());
    int32_t played = std::min(BingoStreaks::getCurrentPLayedTimeline(), static_cast<int32_t>(grades.size()) - 1);
    return "Streak Type: \n " + (kind ? kind->getString("name").string() : "") + "\nBingo Streak Timeline\n" +
           withMark(grades, played);
}
}  // namespace

void GradingOverlay::setUp(bool countsForStreak) {
    auto* information = Context::Get<BingoInformation>();
    auto* generator = Context::Get<BingoGameGenerator>();
    TabulonRowPtr personal = Game::Me()->personal();
    bool shown = generator && personal->getInt(Helpers::PersonalDevGradeFlag) == 1 &&
                 Helpers::settingInt(Constants::Settings::GameGrading) == 1 && !information->isRigged() &&
                 !information->riggedStoryChapterBingoGame();
    TransformExtensions::SetCanvasLayer(object(), CanvasManager::Layer::TopMost);
    object().setActive(shown);
    if (!shown) return;

    std::string bingos = "Bingos:\n";
    for (int32_t count : generator->forcedDesiredBingos()) bingos += std::to_string(count) + ", ";
    _devBingosText->setText(bingos);
    _devGradeText->setText("Grade: " + generator->getCurrentGrade().string() +
                           ", Daubs: " + Format::grouped(generator->daubTarget()));
    if (countsForStreak)
        _devBingoStreakInfoText->setText(streakTimeline());
    else
        _devSequenceInfoText->setText(gradeSequence(*personal));
    _devSequenceInfoText->object().setActive(!countsForStreak);
    _devBingoStreakInfoText->object().setActive(countsForStreak);
}
