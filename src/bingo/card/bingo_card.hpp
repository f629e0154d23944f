#pragma once

#include <array>
#include <deque>
#include <map>

#include "bingo/card/bingo_card_cell.hpp"

class BingoBallCaller;
class BingoGameGeneratorCardData;
class BingoInformation;
class BingoPlayer;
class ScoreKeeping;

// One card of a round, of the local player or of an opponent. It deals its own numbers, finds the bingos that a daub
// completes and claims them, knows which cells are one short of a bingo, and chooses the cells for prizes and free
// daubs. It is made by BingoPlayer::addCard, and shows nothing.
class BingoCard final : public IBingoCard {
public:
    using BingoCardCell = ::BingoCardCell;
    using Cells = std::vector<BingoCardCell*>;
    using Balls = std::vector<CalledBall>;
    enum class TutorialStatus { Default, TutorialCard, TutorialIdle };
    static constexpr int32_t maxDaubs = 24;

    // Chances in percent: columns of the player's grade, settings, and his own switch between the two.
    static constexpr const char* GradedInstantWinSuccessKey = "instant_win_chance";
    static constexpr const char* GradedAdditionalDaubSuccessKey = "additional_daub_success";
    static constexpr const char* DefaultAdditionalDaubSuccessKey = "default_additional_daubs_success_rate";
    static constexpr const char* PowerUpCellChance = "game_grading_grey_cell_power_up_chance";
    static constexpr const char* StreakDaubCellChance = "grey_cell_streak_daub_chance";
    static constexpr const char* UseGradedSuccessRateKey = "use_graded_additional_daubs";

    BingoCard(BingoPlayer& player, int32_t cardID, TutorialStatus status);
    ~BingoCard() override;

    // After each bingo of the local player, with the cells of its patterns.
    Event<BingoCard&, const Cells&, BingoReason, const ScoringEvent&> onGotBingo;
    Event<BingoCard&, int32_t> onXpGained;

    BingoPlayer& player() const { return _player; }
    bool playerActive() const override { return _playerActive; }
    int32_t cardId() const { return _cardId; }  // its place among the player's, from 0
    TutorialStatus tutorialStatus() const { return _tutorialStatus; }
    void dispose() override {}

    // Its cells.
    const Cells& allCells() const { return _allCells; }  // column by column
    BingoCardCell& cellAt(char letter, int row) override { return cell(bingo::columnOf(letter), row); }
    BingoCardCell& cell(int column, int row) const {
        return *_allCells[static_cast<size_t>(column * bingo::side + row)];
    }
    BingoCardCell* findCell(const CalledBall& ball) const;  // or none
    bool hasTile(const CalledBall& ball) const { return findCell(ball) != nullptr; }
    BingoCardCell* hasTile(char letter, int32_t number) const { return findCell({letter, number}); }

    // Daubs.
    void requestDaub(const CalledBall& ball);
    void freeDaub() override;
    void streakDaub();
    BingoCardCell* requestAdditionalDaub(const Cells& taken = {});  // chooses, and does not daub; none when it is full
    void wasDaubbed(BingoCardCell& cell) override;
    int32_t daubCount() const { return _daubCount; }
    int32_t daubsInColumn(int column) const;
    int32_t remainingSpaces() const { return maxDaubs - _daubCount; }

    // Bingos.
    BingoStatus bingoStatus() const override { return _bingoStatus; }
    BingoReason bingoReason() const { return _bingoReason; }
    bool hasBingo() const { return _bingoStatus == BingoStatus::HasBingo; }
    int32_t bingoCount() const { return _bingoCount; }    // lines and corners
    int32_t bingosReady() const { return _bingosReady; }  // of the daub that is being claimed
    int32_t bonusBingoCount() const { return _bonusBingoCount; }
    bool hasInstantWin() const { return _hasInstantWin; }
    int32_t instantWins() const { return _bonusBingoCount + _hasInstantWin; }  // whether each counts or only the first
    bool hasCornerBingo() const;
    int32_t diagonalBingos() const;
    bool hasBlackout() const { return _hasBlackout; }
    bool cardReadyForBlackout() const { return _daubCount + 1 == maxDaubs && !_hasBlackout; }
    int32_t maxBingos() const { return _maxBingos; }
    void setMaxBingos(int32_t most) { _maxBingos = most; }
    void aiBingo();  // an opponent calls the bingo that is ready
    bool hasAiBingo() const { return _aiHasBingo; }

    // Points.
    int32_t bingoRank() const override { return 0; }
    int32_t bingoXp() const override { return _bingoXp; }
    void addUpXp(int32_t xp) override;
    int32_t total() const { return _total; }

    // The cells whose daub would be a bingo, and which daub has made them so.
    const Cells& blockingBingoCells() const { return _blockingBingoCells; }
    const std::map<const BingoCardCell*, Cells>& daubedToBlockingCellMap() const { return _daubedToBlockingCellMap; }
    void highlightInstantWin(BingoCardCell& cell);
    void clearAllBlockingCells();
    void clearLoopingHighlightedCells();

    // Prizes. With useWhiteListedCells a planned card takes a cell whose ball will come.
    void hidePrize(int32_t prizeTypeId) override;
    void hideGarenteedPrize(int32_t prizeId, bool useWhiteListedCells);
    void gotAPuzzlePiece() { ++_puzzlePieces; }
    int32_t puzzlePieces() const { return _puzzlePieces; }

    // What the witch's hat on this card holds: maps with "id" and "green_cell".
    const List& witchHatData() const { return _witchHatData; }
    void setWitchHatData(List items) { _witchHatData = std::move(items); }
    void createCollectionItem();
    void hideWitchHatCollectionItems();

    // Of a card that the generator has planned; else none, and empty.
    const BingoGameGeneratorCardData* cardData() const { return _cardData; }
    const Cells& cellsBallWillBeCalled() const { return _cellsBallWillBeCalled; }
    const Cells& cellsBallWontBeCalled() const { return _cellsBallWontBeCalled; }
    const Cells& cellsBallWontBeCalledBlocking() const { return _cellsBallWontBeCalledBlocking; }
    const Cells& cellsCantBeDaubbed() const { return _cellsCantBeDaubbed; }
    Cells freeCellsCopy() const { return _freeCells; }
    bool isCellBlackListed(const BingoCardCell& cell) const;

    // For a sure bingo: add the balls of one line at the end, and up to two of the card's at the front.
    void rigBingo(Balls& balls) const;
    void rigThreeRandomStart(Balls& balls) const;

private:
    friend class ::BingoCardCell;
    using Reason = BingoCardCell::Reason;
    using Numbers = std::array<std::array<int32_t, bingo::side>, bingo::side>;  // by column and row

    void deal(const Numbers& numbers, const std::array<Value, bingo::side * bingo::side>& hints = {});
    void fill();
    void tutorialFill();
    void rigFill();
    void riggedStoryFill();

    void findBingos(const BingoCardCell& daubed, Cells& cells);
    void isReadyForBingo(BingoReason reason, const Cells& cells);
    void afterDaub(BingoCardCell& cell, Reason reason);
    void handleCellDaub(const BingoCardCell& cell);
    void clearCachedBingoCellsForMax();
    bool atMostBingos() const { return _bingoCount >= _maxBingos && !cardReadyForBlackout(); }
    Cells getFreeCellsToDaub(const Cells& taken) const;
    void daubAny(Reason reason);
    void daubPlanned(int32_t greyChance, Reason reason);

    void hidePrizes();
    void hideCounted(int32_t prizeTypeId, const std::vector<int32_t>& counts, std::string_view complaint);
    void hideItems(int32_t prizeTypeId, std::vector<CardItemPtr>& waiting, std::vector<CardItemPtr> items);
    Cells getFreeCellsForPrize(int32_t prizeTypeId) const;
    void hideAnywhere(int32_t prizeTypeId);
    void addItemToCell(int32_t prizeId);
    void setGradedItem(int32_t prizeId);
    void addItemToGarenteedCell(int32_t prizeId, bool useWhiteListedDaubs);
    void addPartialGarenteedItem(int32_t prizeId);
    void addItemToAvailableCell(int32_t prizeId);
    bool addItemToFirstOf(Cells& cells, int32_t prizeId);

    BingoPlayer& _player;
    bool _playerActive;
    int32_t _cardId;
    TutorialStatus _tutorialStatus;
    Ref<BingoInformation> _information;
    Ref<ScoreKeeping> _scoreKeeper;
    Ref<BingoBallCaller> _caller;
    std::deque<BingoCardCell> _cells;
    Cells _allCells;

    uint32_t _daubedCells = 0;  // a bit for each
    int32_t _daubCount = 0;
    BingoStatus _bingoStatus = BingoStatus::NoBingo;
    BingoReason _bingoReason = BingoReason::Regular;
    int32_t _maxBingos, _bingoCount = 0, _bingosReady = 0, _bonusBingoCount = 0;
    bool _hasInstantWin = false, _hasBlackout = false, _aiHasBingo = false;
    int32_t _bingoXp = 0, _xpEarned = 0, _total = 0;
    Cells _blockingBingoCells;
    std::map<const BingoCardCell*, Cells> _daubedToBlockingCellMap;

    int32_t _puzzlePieces = 0;
    std::vector<CardItemPtr> _cardItems, _riggedItems, _witchHatCardItems;  // still without a cell
    List _witchHatData;

    // White cells will be called, grey ones will not, and red ones must not, or there would be one bingo too many.
    const BingoGameGeneratorCardData* _cardData = nullptr;
    Cells _freeCells, _cellsCantBeDaubbed;
    Cells _cellsBallWillBeCalled, _cellsBallWontBeCalled, _cellsBallWontBeCalledBlocking;
    Cells _availableCardItemCells, _cellsWhite, _cellsGrey, _cellsRed;  // used up by prizes
    std::map<int32_t, int32_t> _bingoGradedItemsGenerated;
};
