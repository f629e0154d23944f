#include "bingo/score/score_keeping.hpp"

#include "base/value/convert.hpp"
#include "bingo/card/bingo_card.hpp"
#include "bingo/room/bingo_information.hpp"
#include "common/settings/logging.hpp"
#include "engine/scene/object.hpp"

const ClassInfo ScoreKeeping::info("ScoreKeeping", &Component::info, makes<ScoreKeeping>());

void ScoreKeeping::onCreated() {
    if (auto* information = object().get<BingoInformation>())
        information->onSettingsAvailable.add(this, &ScoreKeeping::init);
}

void ScoreKeeping::init(const BingoRoomSettingsPtr& settings) {
    _settings = settings;
    const Value* written =
        settings->bingoRoomRules() ? settings->bingoRoomRules()->find("overall_multiplier") : nullptr;
    _rules = IScoreRules::make(written ? Convert::number(*written).value_or(1) : 1, settings->bingoRoomScoring().get());
}

ScoringEvent ScoreKeeping::gotDaub(const BingoCardCell& cell) {
    ScoringEvent scored = _rules->gotDaub(cell, totalBeforeMultipliers());
    ++_daubTotal;
    _totalDaubPoints += scored.points;
    onScoreUpdate(scored);
    return scored;
}

ScoringEvent ScoreKeeping::gotBadDaub(const BingoCardCell& cell) {
    Helpers::Log("ScoreKeeping total before multipliers: " + std::to_string(totalBeforeMultipliers()));
    ScoringEvent scored = _rules->gotBadDaub(cell, totalBeforeMultipliers());
    ++_badDaubTotal;
    _totalDaubPoints += scored.points;
    onScoreUpdate(scored);
    return scored;
}

ScoringEvent ScoreKeeping::gotBingo(const BingoCard& card, IBingoCard::BingoReason reason) {
    using enum IBingoCard::BingoReason;
    ScoringEvent scored = _rules->gotBingo(card, reason, totalBeforeMultipliers());
    if (reason == InstantWin || reason == InstantWinAndRegular) ++_instantWinBingo;
    if (reason == Blackout) Helpers::Log("Black Out Total: " + std::to_string(++_blackoutTotal));
    _normalBingos += card.bingosReady();
    Helpers::Log("Bingo Total: " + std::to_string(bingoTotal()));
    _totalBingoPoints += scored.points;
    onScoreUpdate(scored);
    return scored;
}

int32_t ScoreKeeping::totalBeforeMultipliers() const {
    return std::max(_rules->totalBeforeMultipliers(), 0);
}
int32_t ScoreKeeping::totalPerfectDaub() const {
    return std::max(_rules->totalPerfectDaub(), 0);
}
int32_t ScoreKeeping::totalAfterMultipliers() const {
    return std::max(_rules->totalAfterMultipliers(), 0);
}
