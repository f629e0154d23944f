#pragma once

#include "bingo/room/bingo_room_settings.hpp"
#include "bingo/score/score_rules.hpp"
#include "engine/scene/component.hpp"

// The local player's points in a round, on the bingo screen. The cards tell it of each daub and bingo; it asks the
// room's rules what that is worth, counts, and tells the room. Before the room is known the rules' defaults hold.
class ScoreKeeping : public Component {
    REGISTERED_CLASS
public:
    Event<const ScoringEvent&> onScoreUpdate;

    ScoringEvent gotDaub(const BingoCardCell& cell);
    ScoringEvent gotBadDaub(const BingoCardCell& cell);
    ScoringEvent gotBingo(const BingoCard& card, IBingoCard::BingoReason reason);

    // These three are never below 0.
    int32_t totalBeforeMultipliers() const;
    int32_t totalPerfectDaub() const;
    int32_t totalAfterMultipliers() const;

    int32_t totalPoints() const { return _totalDaubPoints + _totalBingoPoints; }
    int32_t totalDaubPoints() const { return _totalDaubPoints; }
    int32_t totalBingoPoints() const { return _totalBingoPoints; }
    IScoreRules::PointsByCard pointsWithoutBingos() const { return _rules->pointsWithoutBingos(); }
    IScoreRules::PointsByCard pointsWithBingos() const { return _rules->pointsWithBingos(); }
    int32_t xpPerDaub() const { return _rules->daubXpValue(); }
    int32_t xpPerBonusCellPrize() const { return _rules->bonusXpValue(); }

    int32_t daubTotal() const { return _daubTotal; }
    int32_t badDaubTotal() const { return _badDaubTotal; }
    int32_t bingoTotal() const { return _normalBingos + _blackoutTotal + _instantWinBingo; }
    int32_t normalBingos() const { return _normalBingos; }
    int32_t blackoutTotal() const { return _blackoutTotal; }
    int32_t instantWinBingo() const { return _instantWinBingo; }

    const BingoRoomSettingsPtr& settings() const { return _settings; }

private:
    void onCreated() override;
    void init(const BingoRoomSettingsPtr& settings);

    BingoRoomSettingsPtr _settings;
    std::unique_ptr<IScoreRules> _rules = IScoreRules::make(1, nullptr);
    int32_t _normalBingos = 0, _blackoutTotal = 0, _instantWinBingo = 0, _totalBingoPoints = 0;
    int32_t _daubTotal = 0, _badDaubTotal = 0, _totalDaubPoints = 0;
};
