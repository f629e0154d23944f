#pragma once

#include "bingo/generator/card_plan.hpp"
#include "data/types/type_row.hpp"
#include "engine/scene/component.hpp"

// Plans a round before its first ball, on the bingo screen: how many bingos and daubs each of the player's cards will
// have, by a rigged game's row or by the player's grade, and then the cards' numbers and the order of the balls that
// bring exactly this about. In any other round, and when the tables ask for the impossible, there is no plan.
class BingoGameGenerator : public Component {
    REGISTERED_CLASS
public:
    // One of these, by BingoInformation; the plan is made when that tells the number of cards.
    void setUpRiggedGameData(const TypeRow& game);
    void setUpGradedBingoGame(const TypeRowPtr& grade, int32_t cardAmount);
    Event<> onGameGenerated;

    const std::vector<int32_t>& ballNumbers() const { return _ballNumbers; }
    const std::vector<BingoGameGeneratorCardData>& bingoCardData() const { return _bingoCardData; }  // by card
    int32_t ballsCalledBeforeGameEnd() const { return _ballsCalledBeforeGameEnd; }

    // For developers.
    Text getCurrentGrade() const;
    const std::vector<int32_t>& forcedDesiredBingos() const { return _forcedDesiredBingos; }
    const std::vector<int32_t>& forcedPowerups() const { return _forcedPowerups; }
    const std::vector<int32_t>& forcedBingoTypes() const { return _forcedBingoTypes; }  // the plans draw their own
    int32_t daubTarget() const { return _daubTarget; }
    int32_t otherPlayers() const { return _otherPlayers; }
    int32_t bingosMax() const { return _bingosMax; }
    const std::map<int32_t, int32_t>& bingosPerBall() const { return _bingosPerBall; }
    void logBallNums() const;
    void logCardInfoWithBingos() const;
    void logCardInfoWithNumbers() const;

private:
    void onCreated() override;
    void handleGameInfoReady(int32_t cardAmount);
    void setUpBingoCardData(int32_t cardAmount);
    std::map<int32_t, int32_t> drawPrizePlan() const;
    void setUpRequiredDaubs();
    void setupBingosPerBall();
    bool setUpBallCalling();
    void setUpCellsAndBallNumbers();

    bool _gameGenerated = false;
    TypeRowPtr _gameGradeRow;
    int32_t _ballsCalledBeforeGameEnd = 0, _daubTarget = 0, _otherPlayers = 0, _bingosMax = 0;
    std::vector<int32_t> _forcedDesiredBingos, _forcedDesiredDaubs, _forcedPowerups, _forcedBingoTypes;
    std::vector<BingoGameGeneratorCardData> _bingoCardData;
    std::vector<int32_t> _ballNumbers;
    std::map<int32_t, int32_t> _bingosPerBall;
};
