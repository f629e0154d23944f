#include "bingo/card/bingo_card.hpp"

#include <numeric>

#include "base/log/log.hpp"
#include "base/value/convert.hpp"
#include "bingo/caller/bingo_ball_caller.hpp"
#include "bingo/generator/bingo_game_generator.hpp"
#include "bingo/player/bingo_player.hpp"
#include "bingo/room/bingo_information.hpp"
#include "bingo/room/round_settings.hpp"
#include "bingo/score/score_keeping.hpp"
#include "common/base/chance.hpp"
#include "framework/screens/context.hpp"

// How a card gets its numbers.

namespace {
// The fifteen numbers of a column, counted from 1, in a new order for each column.
class ColumnSet {
public:
    ColumnSet() { std::iota(_numbers.begin(), _numbers.end(), 1); }
    // No number keeps its place.
    void shuffleArray() {
        for (int32_t i = bingo::numbersPerColumn - 1; i > 0; --i) std::swap((*this)[i], (*this)[Helpers::Random(0, i)]);
    }
    int32_t& operator[](int at) { return _numbers[static_cast<size_t>(at)]; }

private:
    std::array<int32_t, bingo::numbersPerColumn> _numbers;
};

void addOnce(BingoCard::Balls& balls, BingoCard::Balls::iterator where, const CalledBall& ball) {
    if (std::ranges::find(balls, ball) == balls.end()) balls.insert(where, ball);
}
}  // namespace

BingoCard::BingoCard(BingoPlayer& player, int32_t cardID, TutorialStatus status)
    : _player(player),
      _playerActive(player.isActive()),
      _cardId(cardID),
      _tutorialStatus(status),
      _caller(Context::Get<BingoBallCaller>()),
      _maxBingos(bingo::mostBingosOnACard()) {
    if (!_playerActive) {
        fill();
        return;
    }

    _information = Context::Get<BingoInformation>();
    _scoreKeeper = Context::Get<ScoreKeeping>();
    if (_information && (_information->riggedStoryChapterBingoGame() || _information->isGraded()))
        riggedStoryFill();
    else if (_information && _information->isRigged())
        rigFill();
    else if (status == TutorialStatus::Default)
        fill();
    else
        tutorialFill();
    Game::WaitOneFrame(whileAlive(this, [this] { hidePrizes(); }));
}

BingoCard::~BingoCard() = default;

void BingoCard::deal(const Numbers& numbers, const std::array<Value, bingo::side * bingo::side>& hints) {
    _allCells.reserve(hints.size());
    for (size_t column = 0; column < bingo::side; ++column)
        for (size_t row = 0; row < bingo::side; ++row)
            _allCells.push_back(&_cells.emplace_back(*this, bingo::letters[column], numbers[column][row],
                                                     static_cast<int>(row), hints[_allCells.size()]));
    _daubedCells = bingo::freeCell;
}

void BingoCard::fill() {
    ColumnSet set;
    Numbers numbers;
    for (int32_t first = 0; auto& column : numbers) {
        set.shuffleArray();
        for (int row = 0; int32_t& number : column) number = first + set[row++];
        first += bingo::numbersPerColumn;
    }
    deal(numbers);
}

// The tutorial's first three balls stand on its first card, at known places, and nowhere else.
void BingoCard::tutorialFill() {
    struct Fixed {
        size_t column, row;
        int32_t number;
    };
    constexpr Fixed fixed[] = {{0, 4, 5}, {1, 1, 24}, {3, 3, 50}};

    ColumnSet set;
    Numbers numbers;
    for (int32_t first = 0; auto& column : numbers) {
        set.shuffleArray();
        for (int row = 0; int32_t& number : column) {
            number = first + set[row++];
            if (std::ranges::count(fixed, number, &Fixed::number)) number = first + set[bingo::numbersPerColumn - 1];
        }
        first += bingo::numbersPerColumn;
    }
    if (_tutorialStatus == TutorialStatus::TutorialCard)
        for (const Fixed& each : fixed) numbers[each.column][each.row] = each.number;
    deal(numbers);
}

void BingoCard::rigFill() {
    if (!_information->isCardRigged(_cardId)) return fill();
    Value written = _information->riggedRow()->getJson("card_values")[std::to_string(_cardId)];
    const Map* columns = written.ifMap();

    Numbers numbers;
    std::array<Value, bingo::side * bingo::side> hints;
    for (size_t at = 0; at < hints.size(); ++at) {
        size_t column = at / bingo::side, row = at % bingo::side;
        if (columns && column < columns->size()) hints[at] = columns->at(column).value[std::to_string(row)];
        std::optional<int32_t> number = Convert::integer32(hints[at]["cell"]);
        if (hints[at]["cell"].none() || !number) {
            Log::error("The rigged card " + std::to_string(_cardId) + " has fewer than 25 cells.");
            return fill();
        }
        numbers[column][row] = *number;
    }
    deal(numbers, hints);
}

void BingoCard::riggedStoryFill() {
    auto* generator = Context::Get<BingoGameGenerator>();
    if (!generator || static_cast<size_t>(_cardId) >= generator->bingoCardData().size()) return fill();
    _cardData = &generator->bingoCardData()[static_cast<size_t>(_cardId)];
    deal(_cardData->cellNums());

    for (BingoCardCell* cell : _allCells) {
        if (cell->isFreeCell()) continue;
        bool blocked = isCellBlackListed(*cell);
        if (blocked) _cellsCantBeDaubbed.push_back(cell);
        if (_cardData->daubbed(cell->column(), cell->row()))
            _cellsBallWillBeCalled.push_back(cell);
        else
            (blocked ? _cellsBallWontBeCalledBlocking : _cellsBallWontBeCalled).push_back(cell);
        _freeCells.push_back(cell);
    }
    _availableCardItemCells = _freeCells;
    _cellsWhite = _cellsBallWillBeCalled;
    _cellsGrey = _cellsBallWontBeCalled;
    _cellsRed = _cellsBallWontBeCalledBlocking;
    for (Cells* cells : {&_cellsWhite, &_cellsGrey, &_availableCardItemCells}) Helpers::Shuffle(*cells);
}

bool BingoCard::isCellBlackListed(const BingoCardCell& cell) const {
    return _cardData && _cardData->blocked(cell.column(), cell.row());
}

BingoCardCell* BingoCard::findCell(const CalledBall& ball) const {
    if (ball.column < 0 || ball.column >= bingo::side) return nullptr;
    for (int row = 0; row < bingo::side; ++row)
        if (cell(ball.column, row).number() == ball.number) return &cell(ball.column, row);
    return nullptr;
}

// A sure bingo lies in one of the first four columns or rows, or runs down from the top left.
void BingoCard::rigBingo(Balls& balls) const {
    int line = bingo::BingoDiagonalTopLeft;
    if (int32_t kind = Helpers::Random(0, 3))
        line = (kind == 1 ? bingo::BingoColumn1 : bingo::BingoRow1) + Helpers::Random(0, bingo::side - 1);
    bingo::eachCell(bingo::cellsOf(line),
                    [&](int column, int row) { addOnce(balls, balls.end(), cell(column, row).ball()); });
}

void BingoCard::rigThreeRandomStart(Balls& balls) const {
    for (int draw = 0; draw < 2; ++draw) {
        int column = Helpers::Random(0, bingo::side - 1), row = Helpers::Random(0, bingo::side - 1);
        if (cell(column, row).isFreeCell()) ++column;
        addOnce(balls, balls.begin(), cell(column, row).ball());
    }
}

int32_t BingoCard::daubsInColumn(int column) const {
    int32_t daubs = 0;
    for (int row = 0; row < bingo::side; ++row) daubs += cell(column, row).daubed();
    return daubs;
}

int32_t BingoCard::diagonalBingos() const {
    bool falling = true, rising = true;
    for (int i = 0; i < bingo::side; ++i) {
        if (i == bingo::side / 2) continue;  // free
        falling = falling && cell(i, i).daubed();
        rising = rising && cell(i, bingo::side - 1 - i).daubed();
    }
    return std::min(falling + rising, _bingoCount);
}

bool BingoCard::hasCornerBingo() const {
    bool all = _bingoCount > 0;
    bingo::eachCell(bingo::cellsOf(bingo::BingoCorners),
                    [&](int column, int row) { all = all && cell(column, row).daubed(); });
    return all;
}
