#include "bingo/score/score_rules.hpp"

#include "base/log/log.hpp"
#include "bingo/card/bingo_card.hpp"
#include "bingo/flow/bingo_ender.hpp"
#include "bingo/room/round_settings.hpp"
#include "bingo/score/xp_calculator.hpp"
#include "common/base/conversions.hpp"
#include "common/settings/constants_bingo.hpp"
#include "common/settings/settings.hpp"
#include "framework/screens/context.hpp"

namespace {
struct ScoringValue {
    int32_t daub = 10, bonus = 25, badDaub = -5;
    int32_t instantWin = 500, blackOutBingo = 5000, perfectDaub = 2000;
    Map bingos;  // "1" for a card's first
};

// What both kinds have in common: the points of each card, and what doubles them in the end.
class ScoreBook : public IScoreRules {
public:
    explicit ScoreBook(double multiplier) : _pointsMultiplier(multiplier) {}

    PointsByCard pointsWithoutBingos() const override { return _daubPoints; }
    PointsByCard pointsWithBingos() const override { return _allPoints; }
    int32_t totalBeforeMultipliers() const override { return _total; }
    int32_t totalPerfectDaub() const override {
        auto* information = Context::Get<BingoInformation>();
        return _total + (information && information->missedDaubs() == 0 ? multiplied(_values.perfectDaub) : 0);
    }
    int32_t totalAfterMultipliers() const override {
        return totalPerfectDaub() * (_doublePoints ? 2 : 1) * (_doublePayout ? 2 : 1);
    }
    int32_t daubXpValue() const override { return multiplied(_values.daub); }
    int32_t bonusXpValue() const override { return _values.bonus; }

protected:
    int32_t multiplied(double points) const { return Helpers::ToInt32(_pointsMultiplier * points); }
    static bool isBonus(const BingoCardCell& cell) {
        return cell.prize() == Constants::CellPrizes::BonusPointsId ||
               cell.prize() == Constants::CellPrizes::BonusPointslWitch;
    }

    ScoringEvent daubed(const BingoCardCell& cell, int32_t points, int32_t totalPoints) {
        std::string message = "+" + std::to_string(points) + (isBonus(cell) ? " Bonus" : "");
        if (cell.prize() == Constants::CellPrizes::DoublePayoutId) {
            _doublePayout = true;
            message = "DoublePayout";
        } else if (cell.prize() == Constants::CellPrizes::DoublePointsId) {
            _doublePoints = true;
            message = "DoublePoints";
        }
        bookDaub(cell, points);
        return {points, message, "Daub", totalPoints + points};
    }
    ScoringEvent missed(const BingoCardCell& cell, int32_t points, int32_t totalPoints) {
        bookDaub(cell, points);
        return {points, std::to_string(points), "BadDaub", std::max(0, totalPoints + points)};
    }
    void book(const BingoCard& card, int32_t points) {
        _daubPoints.try_emplace(card.cardId());
        _allPoints[card.cardId()] += points;
        _total += points;
    }
    bool hasScored(const BingoCard& card) const { return _allPoints.contains(card.cardId()); }

    ScoringValue _values;

private:
    void bookDaub(const BingoCardCell& cell, int32_t points) {
        book(*cell.card(), points);
        _daubPoints[cell.card()->cardId()] += points;
    }

    double _pointsMultiplier;
    PointsByCard _daubPoints, _allPoints;
    int32_t _total = 0;
    bool _doublePayout = false, _doublePoints = false;
};

class ScoreRulesStatic final : public ScoreBook {
public:
    ScoreRulesStatic(double multiplier, const TypeRow* row) : ScoreBook(multiplier) {
        if (!row) return;
        _values.daub = row->getInt("daub");
        _values.bingos = row->getJsonDictionary("bingo_values").value_or(Map());
        _values.blackOutBingo = row->getInt("blackout_bingo");
        _values.instantWin = row->getInt("instant_win");
        _values.perfectDaub = row->getInt("perfect_daub");
        _values.bonus = row->getInt("bonus");
    }

    ScoringEvent gotDaub(const BingoCardCell& cell, int32_t totalPoints) override {
        return daubed(cell, multiplied(_values.daub) + (isBonus(cell) ? _values.bonus : 0), totalPoints);
    }
    ScoringEvent gotBadDaub(const BingoCardCell& cell, int32_t totalPoints) override {
        return missed(cell, _values.badDaub, totalPoints);
    }

    ScoringEvent gotBingo(const BingoCard& card, IBingoCard::BingoReason reason, int32_t totalPoints) override {
        using enum IBingoCard::BingoReason;
        int32_t points = 0;
        for (int32_t& paid = _bingoEvents[card.cardId()]; paid < card.bingoCount() + card.instantWins();)
            points += valueOfBingo(++paid);
        if (reason != Regular) points += multiplied(reason == Blackout ? _values.blackOutBingo : _values.instantWin);
        book(card, points);
        return {points,
                {},
                reason == Regular    ? "Bingo"
                : reason == Blackout ? "Black Out"
                                     : "Instant Win",
                totalPoints + points};
    }

private:
    int32_t valueOfBingo(int32_t count) const {
        const Value& value = _values.bingos[std::to_string(count)];
        if (value.none()) Log::error("\"bingo_values\" has nothing for bingo " + std::to_string(count) + " of a card.");
        return multiplied(Helpers::ToInt32(value));
    }

    PointsByCard _bingoEvents;  // how many of its bingos are paid
};

class ScoreRulesRelative final : public ScoreBook {
public:
    static constexpr int32_t PointsPerDaub = 10, PointsPerBonus = 25;
    using ScoreBook::ScoreBook;

    ScoringEvent gotDaub(const BingoCardCell& cell, int32_t totalPoints) override {
        bool flat = Helpers::settingInt("updated_scoring", 0) == 1;
        int32_t points = multiplied(flat ? PointsPerDaub : _growing.calculate(cell));
        if (isBonus(cell))
            points += multiplied(flat ? PointsPerBonus : Helpers::settingInt(bingo::setting::bonusCellPoints));
        return daubed(cell, points, totalPoints);
    }
    ScoringEvent gotBadDaub(const BingoCardCell& cell, int32_t totalPoints) override {
        return missed(cell, Helpers::settingInt(bingo::setting::badDaubPoints), totalPoints);
    }

    // The more of the round is left, the more it pays.
    ScoringEvent gotBingo(const BingoCard& card, IBingoCard::BingoReason, int32_t totalPoints) override {
        if (!hasScored(card)) {
            book(card, 0);
            return {0, {}, "Bingo", totalPoints};
        }
        auto range = bingo::settingParts(bingo::setting::bingoPointsRange, "-", 2).value_or(std::vector{500.0, 100.0});
        auto* ender = Context::Get<BingoEnder>();
        double left = ender ? std::clamp(ender->getPercentLeft(), 0.f, 1.f) : 0;
        int32_t points = multiplied(Helpers::ToInt32(left * (range[0] - range[1]) + range[1]));
        book(card, points);
        return {points, "First Bingo!", "Bingo", 0};
    }

private:
    XpCalculator _growing;
};
}  // namespace

std::unique_ptr<IScoreRules> IScoreRules::make(double multiplier, const TypeRow* scoring) {
    Text kind = scoring ? scoring->getString("class") : Text("ScoreRulesStatic");
    if (kind == "ScoreRulesRelative") return std::make_unique<ScoreRulesRelative>(multiplier);
    if (kind != "ScoreRulesStatic") Log::error("There are no scoring rules \"" + kind.string() + "\".");
    return std::make_unique<ScoreRulesStatic>(multiplier, scoring);
}
