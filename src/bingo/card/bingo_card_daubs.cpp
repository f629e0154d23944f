/*
 * Turns a fresh daub into bingos, keeps the list of cells that are one short of one, and picks
 * cells for daubs that need no ball. A daubed cell calls wasDaubbed, which records it and claims
 * what it completes, and later afterDaub, which brings the lists up to date. Both rest on
 * _daubedCells, a bit set that is compared with the patterns through the cell. freeDaub and
 * streakDaub send their choice back through the cell's requestDaub, while requestAdditionalDaub
 * only returns it.
 */
#include "base/value/convert.hpp"
#include "bingo/card/bingo_card.hpp"
#include "bingo/card/patterns.hpp"
#include "bingo/flow/bingo_ender.hpp"
#include "bingo/room/round_settings.hpp"
#include "bingo/score/score_keeping.hpp"
#include "common/base/chance.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/constants_bingo.hpp"
#include "common/settings/settings.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "framework/screens/context.hpp"

// What a daub does to a card, and which cells it gives away.

namespace {
bool holds(const BingoCard::Cells& cells, const BingoCardCell* cell) {
    return std::ranges::find(cells, cell) != cells.end();
}
bool holdsInstantWin(const BingoCardCell& cell) {
    return cell.prize() == Constants::CellPrizes::InstantWinId;
}
void tellView(const BingoCardCell& cell, void (ICellView::*call)()) {
    if (auto* view = cell.activeCell<ICellView>()) (view->*call)();
}

// In the order in which they count.
template <class Call>
void eachPatternThrough(const BingoCardCell& cell, Call call) {
    using namespace bingo;
    // The plus signs turn the enumerators into int, since the list needs one type. The test below
    // drops patterns that miss the cell: a corner cell keeps four of the five, its column, its
    // row, one diagonal and the corners.
    for (int pattern : {BingoColumn1 + cell.column(), BingoRow1 + cell.row(), +BingoDiagonalTopLeft,
                        +BingoDiagonalBottomLeft, +BingoCorners})
        if (cellsOf(pattern) & cellBit(cell.column(), cell.row())) call(cellsOf(pattern));
}

float additionalDaubSuccess() {
    TabulonRowPtr personal = Game::Me()->personal();
    if (bingo::switchedOn(Constants::Settings::GameGrading) && personal->getInt(BingoCard::UseGradedSuccessRateKey) > 0)
        if (TypeRowPtr grade = TypeSelect::Select("bingo_game_grades", personal->getInt("game_grade_id")))
            return grade->get<float>(BingoCard::GradedAdditionalDaubSuccessKey);
    return Helpers::settingFloat(BingoCard::DefaultAdditionalDaubSuccessKey, 0);
}
}  // namespace

// Bingos

void BingoCard::requestDaub(const CalledBall& ball) {
    if (BingoCardCell* found = findCell(ball)) found->requestDaub(Reason::Called);
}

// A daub makes at most two claims: one for all patterns that it completes, and one for the full card.
void BingoCard::wasDaubbed(BingoCardCell& cell) {
    _daubedCells |= bingo::cellBit(cell.column(), cell.row());
    ++_daubCount;

    Cells cells;
    findBingos(cell, cells);
    if (holdsInstantWin(cell)) {
        if (bingo::bonusBingos())
            ++_bonusBingoCount;
        else
            _hasInstantWin = true;
        isReadyForBingo(_bingosReady > 0 ? BingoReason::InstantWinAndRegular : BingoReason::InstantWin, cells);
    } else if (_bingosReady > 0) {
        isReadyForBingo(BingoReason::Regular, cells);
    }

    // The full card is claimed once, and _maxBingos does not hold it back.
    if (_daubCount < maxDaubs || _hasBlackout) return;
    _hasBlackout = true;
    isReadyForBingo(BingoReason::Blackout, cells);
}

void BingoCard::findBingos(const BingoCardCell& daubed, Cells& cells) {
    _bingosReady = 0;
    eachPatternThrough(daubed, [&](bingo::CellSet pattern) {
        // The limit is tested for each pattern, not once for a daub: with _maxBingos 3 and two
        // bingos made, a daub that completes a column and a row counts only the column, which
        // comes first. When both count, the daubed cell is in cells twice.
        if ((pattern & ~_daubedCells) || _bingoCount >= _maxBingos) return;
        bingo::eachCell(pattern, [&](int column, int row) { cells.push_back(&cell(column, row)); });
        ++_bingoCount;
        ++_bingosReady;
    });
}

void BingoCard::isReadyForBingo(BingoReason reason, const Cells& cells) {
    _bingoStatus = BingoStatus::ReadyBingo;
    _bingoReason = reason;
    onBingoStatusChange(*this, BingoStatus::ReadyBingo, reason, 0);

    // An opponent takes his time.
    auto* ender = _playerActive ? Context::Get<BingoEnder>() : nullptr;
    if (!ender) return;

    // One that comes after the room's last bingo is celebrated and paid, so it counts as well.
    bool inTime = ender->requestBingo(*this);
    ScoringEvent scored;
    if (_scoreKeeper) scored = _scoreKeeper->gotBingo(*this, reason);
    _bingoXp += scored.points;
    // Reset only after gotBingo, so that bingosReady() still gives the number of this claim while
    // the points are worked out.
    _bingosReady = 0;
    if (inTime) {
        _bingoStatus = BingoStatus::HasBingo;
        onBingoStatusChange(*this, BingoStatus::HasBingo, reason, scored.points);
    }
    onGotBingo(*this, cells, reason, scored);
}

void BingoCard::aiBingo() {
    auto* ender = _bingoStatus == BingoStatus::ReadyBingo ? Context::Get<BingoEnder>() : nullptr;
    // A refused request leaves the status at ReadyBingo, so that a later call can ask again.
    if (!ender || !ender->requestBingo(*this)) return;
    _aiHasBingo = true;
    _bingoStatus = BingoStatus::HasBingo;
    _bingoReason = BingoReason::Regular;
    onBingoStatusChange(*this, BingoStatus::HasBingo, BingoReason::Regular, 0);
}

void BingoCard::addUpXp(int32_t xp) {
    _xpEarned += xp;
    // All points so far are multiplied anew, not just the latest: 50 and then 30 with two bingos
    // give 160, and without a bingo 80. A new bingo shows in the total only at the next call.
    _total = _xpEarned * std::max(_bingoCount, 1);
    onXpGained(*this, _total);
}

// One to go

void BingoCard::afterDaub(BingoCardCell& cell, Reason reason) {
    for (Cells* cells : {&_cellsBallWillBeCalled, &_cellsBallWontBeCalled, &_cellsBallWontBeCalledBlocking,
                         &_availableCardItemCells, &_blockingBingoCells})
        std::erase(*cells, &cell);
    if (reason != Reason::Club) handleCellDaub(cell);
    clearCachedBingoCellsForMax();
}

void BingoCard::handleCellDaub(const BingoCardCell& daubed) {
    auto onlyOpenCell = [&](bingo::CellSet pattern) {
        bingo::CellSet open = pattern & ~_daubedCells;
        // The place of the bit serves as index into _allCells, so both must run column by column:
        // column 2, row 3 is 2 * 5 + 3 = 13. With no open cell, or more than one, the answer is
        // null.
        return std::has_single_bit(open) ? _allCells[static_cast<size_t>(std::countr_zero(open))] : nullptr;
    };
    auto remember = [&](BingoCardCell* cell) {
        if (!holds(_blockingBingoCells, cell)) _blockingBingoCells.push_back(cell);
    };

    if (atMostBingos()) return;
    // Only patterns through the daubed cell have changed. A corner daub can find the opposite
    // corner twice, by the diagonal and by the corners, hence the test in remember.
    eachPatternThrough(daubed, [&](bingo::CellSet pattern) {
        BingoCardCell* missing = onlyOpenCell(pattern);
        if (!missing) return;
        _daubedToBlockingCellMap[&daubed].push_back(missing);
        tellView(*missing, &ICellView::setCellAsBlocking);
        remember(missing);
    });
    // Finds the cell for the full card, also when the list was emptied at _maxBingos: atMostBingos
    // lets the card through once 23 cells are daubed.
    if (BingoCardCell* last = onlyOpenCell(bingo::wholeCard)) remember(last);
}

// A card that has all the bingos it may make promises no more, but for an instant win.
void BingoCard::clearCachedBingoCellsForMax() {
    if (!atMostBingos()) return;
    std::erase_if(_blockingBingoCells, [](BingoCardCell* cell) {
        if (holdsInstantWin(*cell)) return false;
        tellView(*cell, &ICellView::killBlockingAnimation);
        return true;
    });
}

void BingoCard::highlightInstantWin(BingoCardCell& cell) {
    if (cell.daubed() || !holdsInstantWin(cell) || holds(_blockingBingoCells, &cell)) return;
    _blockingBingoCells.push_back(&cell);
    tellView(cell, &ICellView::setCellAsBlocking);
}

void BingoCard::clearAllBlockingCells() {
    for (BingoCardCell* cell : std::exchange(_blockingBingoCells, {}))
        tellView(*cell, &ICellView::killBlockingAnimation);
}

void BingoCard::clearLoopingHighlightedCells() {
    for (BingoCardCell* cell : _blockingBingoCells) tellView(*cell, &ICellView::disableHighlight);
}

// Daubs that need no ball

void BingoCard::freeDaub() {
    if (!_cardData || !bingo::switchedOn(Constants::Settings::GameGrading)) return daubAny(Reason::PowerUpFree);
    daubPlanned(Helpers::settingInt(PowerUpCellChance, 0), Reason::PowerUpFree);
}

void BingoCard::streakDaub() {
    if (!_cardData) return daubAny(Reason::Streak);
    daubPlanned(Helpers::settingInt(StreakDaubCellChance, 0), Reason::Streak);
}

// A rigged card says with "daub" which cells come first: 1, 2 and so on, then those that say nothing, then 0. Of those
// that say nothing the called ones come last: the player would spend a daub on what he can have without it.
BingoCard::Cells BingoCard::getFreeCellsToDaub(const Cells& taken) const {
    auto turnOf = [](const BingoCardCell& cell) {
        const Value& hint = cell.cellData()["daub"];
        // Smaller turns go first. Without a hint a called cell gets INT32_MAX - 1 and another
        // INT32_MAX - 2; a hint of 0, or one that is no integer, gives INT32_MAX.
        if (hint.none()) return INT32_MAX - (cell.called() ? 1 : 2);
        int32_t turn = Convert::integer32(hint).value_or(0);
        return turn > 0 ? turn : INT32_MAX;
    };
    Cells first;
    for (BingoCardCell* cell : _allCells) {
        if (cell->daubed() || holds(taken, cell)) continue;
        // One pass keeps the cells with the smallest turn: turns 3, 1, 1 leave first the 3, then
        // one 1, then both. Ties stay together for the caller's random choice.
        if (!first.empty() && turnOf(*cell) < turnOf(*first[0])) first.clear();
        if (first.empty() || turnOf(*cell) == turnOf(*first[0])) first.push_back(cell);
    }
    return first;
}

void BingoCard::daubAny(Reason reason) {
    Cells cells = getFreeCellsToDaub({});
    if (!cells.empty()) Helpers::RandomElement(cells)->requestDaub(reason);
}

void BingoCard::daubPlanned(int32_t greyChance, Reason reason) {
    const Cells &grey = _cellsBallWontBeCalled, &white = _cellsBallWillBeCalled, &red = _cellsBallWontBeCalledBlocking;
    // A greyChance of 30 asks for grey in 30 of 100 cases, and an empty white list asks for it
    // always. If there is no grey, white is used, and red only when both are empty.
    bool wantsGrey = Random::current().percent(greyChance) || white.empty();
    const Cells& from = wantsGrey && !grey.empty() ? grey : !white.empty() ? white : red;
    if (from.empty()) return;
    BingoCardCell* chosen = Helpers::RandomElement(from);
    // afterDaub does not touch _cellsRed, so the cell is taken out here. The daub erases it from
    // the list behind from as well, but chosen is a copy of the pointer and stays valid.
    std::erase(_cellsRed, chosen);
    chosen->requestDaub(reason);
}

BingoCardCell* BingoCard::requestAdditionalDaub(const Cells& taken) {
    Cells winning = _blockingBingoCells;
    std::erase_if(winning, [&](BingoCardCell* cell) { return holds(taken, cell) || cell->called(); });
    if (Random::current().percent(additionalDaubSuccess()) && !winning.empty()) {
        BingoCardCell* chosen = Helpers::RandomElement(winning);
        // Nothing is daubed yet, so the cell is struck off here to keep the next request from
        // choosing it again as a winning one.
        std::erase(_blockingBingoCells, chosen);
        return chosen;
    }
    Cells cells = getFreeCellsToDaub(taken);
    return cells.empty() ? nullptr : Helpers::RandomElement(cells);
}
