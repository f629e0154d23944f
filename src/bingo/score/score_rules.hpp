#pragma once

#include <map>
#include <memory>

#include "bingo/card/card_interface.hpp"
#include "bingo/score/scoring_event.hpp"

class BingoCard;
class TypeRow;

// What daubs and bingos are worth in a room. `totalPoints` is always the round's total so far.
class IScoreRules {
public:
    using PointsByCard = std::map<int32_t, int32_t>;

    // Of the row's "class": ScoreRulesStatic, whose values stand in that row, or ScoreRulesRelative, which pays more
    // for late daubs and early bingos. Any other is logged, and gets the first.
    static std::unique_ptr<IScoreRules> make(double multiplier, const TypeRow* scoring);
    virtual ~IScoreRules() = default;

    virtual ScoringEvent gotBingo(const BingoCard& card, IBingoCard::BingoReason reason, int32_t totalPoints) = 0;
    virtual ScoringEvent gotDaub(const BingoCardCell& cell, int32_t totalPoints) = 0;
    virtual ScoringEvent gotBadDaub(const BingoCardCell& cell, int32_t totalPoints) = 0;

    virtual PointsByCard pointsWithoutBingos() const = 0;
    virtual PointsByCard pointsWithBingos() const = 0;
    virtual int32_t totalBeforeMultipliers() const = 0;
    virtual int32_t totalPerfectDaub() const = 0;  // with the bonus for missing nothing
    virtual int32_t totalAfterMultipliers() const = 0;
    virtual int32_t daubXpValue() const = 0;
    virtual int32_t bonusXpValue() const = 0;
};
