/*
 * Carries a daub of one cell from the request to its prize, and hides prizes in cells. A request
 * is checked, the cell marks itself and tells its card, which claims bingos; then come the points,
 * the prize or a plain daub event, and last the card's lists of open cells. hidePrize sets the
 * prize number and its item together, and a claim puts the number back to 0. Double points and
 * double payout go another way: an event of the player reaches the cells that hold them, and these
 * use themselves up.
 */
#include "bingo/card/bingo_card_cell.hpp"

#include "base/log/log.hpp"
#include "bingo/caller/bingo_ball_caller.hpp"
#include "bingo/player/bingo_player.hpp"
#include "bingo/score/score_keeping.hpp"
#include "common/settings/constants_bingo.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "framework/root/game.hpp"

namespace {
// An empty list gives a null item, which makes hidePrize stop before it sets a prize.
CardItemPtr takeLast(std::vector<CardItemPtr>& items) {
    if (items.empty()) return {};
    CardItemPtr last = std::move(items.back());
    items.pop_back();
    return last;
}

// Some kinds pay nothing that would have a name and a picture, and bring their own.
Map lookOf(const TypeRow& kind) {
    Map look;
    for (const char* column : {"name", "sprite"})
        if (kind.hasColumn(column)) look.set(column, kind.getString(column));
    return look;
}
}  // namespace

BingoCardCell::BingoCardCell(IBingoCard& card, char letter, int32_t number, int row, Value cellData)
    : _card(card),
      _letter(letter),
      _number(number),
      _column(bingo::columnOf(letter)),
      _row(row),
      _cellData(std::move(cellData)) {
    // The free cell is daubed without requestDaub, so it brings no points and no bingo check and
    // is not in the card's count, which is full at 24 of 25 cells.
    if (!isFreeCell()) return;
    _daubStatus = DaubStatus::Daubbed;
    _flag = card.playerActive();
}

BingoCard* BingoCardCell::card() const {
    return dynamic_cast<BingoCard*>(&_card);
}

// Daubs

bool BingoCardCell::requestDaub(Reason reason) {
    if (daubed()) return false;
    _reason = reason;
    if (!mayDaub(reason)) {
        refuseDaub(reason);
        return false;
    }

    // The mark comes first, so that a second request made while the card and its listeners are at
    // work returns false. wasDaubbed must run before claimPrize: it reads the prize to find an
    // instant win, and claimPrize sets it to 0.
    _daubStatus = DaubStatus::Daubbed;
    _card.wasDaubbed(*this);
    BingoCard* own = card();
    if (_card.playerActive()) {
        if (own && own->_scoreKeeper) _daubScoringEvent = own->_scoreKeeper->gotDaub(*this);
        if (own) own->player().logDaub(*this, reason);
        _flag = true;
        // A prize implies a BingoCard, since hidePrize does nothing without one; claimPrize and
        // tally therefore use card() without a check.
        if (_prize)
            claimPrize(reason);
        else
            onDaubRequested(*this, DaubStatus::Daubbed, reason);
    } else if (reason == Reason::Club) {
        onDaubRequested(*this, DaubStatus::Daubbed, reason);
    }
    if (own) own->afterDaub(*this, reason);
    return true;
}

bool BingoCardCell::called() const {
    BingoCard* own = card();
    return own && own->_caller && own->_caller->wasCalled(_letter, _number);
}

bool BingoCardCell::mayDaub(Reason reason) const {
    return reason != Reason::Called || called() || (Game::Me() && Game::Me()->daubGodMode());
}

// A wrong tap costs points, if there are any.
void BingoCardCell::refuseDaub(Reason reason) {
    BingoCard* own = card();
    ScoreKeeping* score = own && own->playerActive() ? own->_scoreKeeper.get() : nullptr;
    // Without points left, or with automatic daubs on, a wrong tap passes without cost or event.
    if (!score || score->totalBeforeMultipliers() <= 0 || (Game::Me() && Game::Me()->autoDaub())) return;
    _daubScoringEvent = score->gotBadDaub(*this);
    onDaubRequested(*this, DaubStatus::NotDaubbed, reason);
}

// Prizes

void BingoCardCell::hidePrize(int32_t prizeTypeId) {
    using namespace Constants::CellPrizes;
    BingoCard* own = card();
    if (!own) return;
    _cardItem = createItem(prizeTypeId);
    if (!_cardItem) return;

    _prize = prizeTypeId;
    std::erase(own->_availableCardItemCells, this);
    if (_prize == DoublePayoutId) own->player().onGotDoublePayout.add(this, &BingoCardCell::gotDoublePayout);
    if (_prize == DoublePointsId) own->player().onGotDoubleXp.add(this, &BingoCardCell::gotDoubleXp);
    _cardItem->cell = this;
    onPrizeAdded(*this, *_cardItem);
}

CardItemPtr BingoCardCell::createItem(int32_t prizeTypeId) {
    using namespace Constants::CellPrizes;
    TypeRowPtr kind = TypeSelect::Select("cell_prizes", prizeTypeId);
    if (!kind) {
        Log::error("\"cell_prizes\" has no row " + std::to_string(prizeTypeId));
        return {};
    }

    CardItemPtr item;
    // Items of these three kinds wait on the card, and each hidden one uses up one of them, from
    // the back.
    if (prizeTypeId == CardItemId)
        item = takeLast(card()->_cardItems);
    else if (prizeTypeId == RiggedItemId)
        item = takeLast(card()->_riggedItems);
    else if (prizeTypeId == CollectionItemWitchHat)
        item = takeLast(card()->_witchHatCardItems);
    else if (prizeTypeId == WitchHatId)
        item = std::make_shared<CardItem>(kind->getString("prefab"));
    else
        item = std::make_shared<CardItem>(*kind->getZML("zml"), kind->getString("prefab"), lookOf(*kind));
    if (item) item->witchHatItem = kind->getBool("witch_hat_prize");
    return item;
}

void BingoCardCell::claimPrize(Reason reason) {
    using namespace Constants::CellPrizes;
    CardItemPtr item = _cardItem;

    // These two are won once in a round: the player then has all cells of the kind used up, also this one.
    if (_prize == DoublePointsId || _prize == DoublePayoutId) {
        // The event goes out while the cell still has its prize. useUp then clears it and calls
        // onClaimed, which is why neither is done here.
        onPrizeClaimed(*this, *item, DaubStatus::Daubbed, reason);
        return _prize == DoublePointsId ? card()->player().gotDoubleXp() : card()->player().gotDoublePayout();
    }

    // tally chooses by _prize, so the reset to 0 waits until the end. _cardItem stays, unlike in
    // useUp, and can still be read after the claim.
    tally();
    card()->player().onPrizeDaubbed(_prize);
    item->onClaimed();
    onPrizeClaimed(*this, *item, DaubStatus::Daubbed, reason);
    _prize = 0;
}

void BingoCardCell::tally() {
    using namespace Constants::CellPrizes;
    BingoPlayer& player = card()->player();
    switch (_prize) {
        case ChestId:
        case ChestWitchHat:
            return player.gotChest();
        case MiniGameId:
            return player.gotMiniGame();
        case InstantWinId:
            return player.gotInstantWin();
        case ClubBallId:
        case ClubBallWitchHat:
            return player.gotClubBall();
        case PuzzlePieceId:
            card()->gotAPuzzlePiece();
            return player.gotPuzzlePiece();
        case SingleDaubId:
            return player.gotSingleDaub();
        case DoubleDaubId:
            return player.gotDoubleDaub();
        case CardItemId:
        case CollectionItemWitchHat:
            player.gotCardItem(_cardItem);
            return onCardItemClaimed();
        case RiggedItemId:
            return player.gotRiggedCardItem(*_cardItem);
    }
}

void BingoCardCell::gotDoubleXp() {
    useUp(Constants::CellPrizes::DoublePointsId);
}
void BingoCardCell::gotDoublePayout() {
    useUp(Constants::CellPrizes::DoublePayoutId);
}
void BingoCardCell::useUp(int32_t prizeTypeId) {
    // A repeated event finds _prize at 0 and stops here, before the item, by then null, would be
    // used.
    if (_prize != prizeTypeId) return;
    CardItemPtr item = std::exchange(_cardItem, {});
    item->onClaimed();
    if (auto* view = item->sharedItem<IPrizeView>()) view->animateSingleUseClaimed();
    _prize = 0;
}
