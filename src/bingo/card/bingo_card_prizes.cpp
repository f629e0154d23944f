#include "base/text/format.hpp"
#include "base/value/convert.hpp"
#include "bingo/card/bingo_card.hpp"
#include "bingo/generator/card_plan.hpp"
#include "bingo/room/bingo_information.hpp"
#include "bingo/room/round_settings.hpp"
#include "common/base/chance.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/constants_bingo.hpp"
#include "common/settings/settings.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "framework/root/game.hpp"
#include "net/diagnostics/error_reporting.hpp"

// Which cells get the prizes. A prize that finds none is dropped.

void BingoCard::hidePrizes() {
    using namespace Constants::CellPrizes;
    if (!_information) return;
    hideCounted(BonusPointsId, _information->chosenBonusXP,
                "[Bingo Game]: Card Id  {0} greater or equal bonus points list len  {1}.");
    hideCounted(PuzzlePieceId, _information->chosenPuzzlePieces,
                "[Bingo Game]: Card Id {0}  greater or equal then puzzle piece list len {1}.");
    if (Game::Me()->getInt("alliance") != 0 ||
        (bingo::switchedOn(bingo::setting::clubBallsWithoutClub) && _tutorialStatus == TutorialStatus::Default))
        hideCounted(ClubBallId, _information->chosenClubBalls,
                    "[Bingo Game]: Card Id {0}  greater or equal then club ball list len {1}.");
    hideItems(CardItemId, _cardItems, _information->GetCardItems(_cardId, false));
    hideItems(RiggedItemId, _riggedItems, _information->GetCardItems(_cardId, true));
    _information->hiddenItems();
}

void BingoCard::hideCounted(int32_t prizeTypeId, const std::vector<int32_t>& counts, std::string_view complaint) {
    auto at = static_cast<size_t>(_cardId);
    if (at >= counts.size())
        return ErrorReporting::ErrorOccured(Format::compose(complaint, List{_cardId, counts.size()}.items()));
    for (int32_t left = std::min(counts[at], maxDaubs); left > 0; --left) hidePrize(prizeTypeId);
}

void BingoCard::hideItems(int32_t prizeTypeId, std::vector<CardItemPtr>& waiting, std::vector<CardItemPtr> items) {
    waiting = std::move(items);
    for (size_t left = waiting.size(); left > 0; --left) hidePrize(prizeTypeId);
}

void BingoCard::hidePrize(int32_t prizeTypeId) {
    using namespace Constants::CellPrizes;
    if ((prizeTypeId == CardItemId && _cardItems.empty()) || (prizeTypeId == RiggedItemId && _riggedItems.empty()))
        return;
    if (_cardData && _information && _information->isGraded()) return addItemToCell(prizeTypeId);
    hideAnywhere(prizeTypeId);
}

// A rigged card keeps some cells for one kind of prize.
BingoCard::Cells BingoCard::getFreeCellsForPrize(int32_t prizeTypeId) const {
    Cells meant, others;
    for (BingoCardCell* cell : _allCells) {
        if (cell->daubed() || cell->prize()) continue;
        const Value& hint = cell->cellData()["prize"];
        if (hint.none())
            others.push_back(cell);
        else if (Convert::integer32(hint) == prizeTypeId)
            meant.push_back(cell);
    }
    return meant.empty() ? others : meant;
}

void BingoCard::hideAnywhere(int32_t prizeTypeId) {
    Cells cells = getFreeCellsForPrize(prizeTypeId);
    if (!cells.empty()) Helpers::RandomElement(cells)->hidePrize(prizeTypeId);
}

// The witch's hat

void BingoCard::hideGarenteedPrize(int32_t prizeId, bool useWhiteListedCells) {
    if (!_cardData) return hideAnywhere(prizeId);
    addItemToGarenteedCell(prizeId, useWhiteListedCells);
}

void BingoCard::createCollectionItem() {
    TypeRowPtr group = _information ? _information->bingoRoomSettings()->bingoRoomGroup() : nullptr;
    if (!group) return;
    int32_t id = group->getInt("item_generation");
    Map data{{"id", id}, {"amount", 1}, {"collectValue", 1}};
    for (const CardItemPtr& dealt : _information->GetCardItems(_cardId, false))
        if (dealt->rowKey() == id) {
            data.set("collectValue", dealt->collectRate());
            data.set("sprite", dealt->sprite());  // an event has its own
        }
    _witchHatCardItems.push_back(std::make_shared<CardItem>(data, CardItem::Multiply::ByRoom));
}

void BingoCard::hideWitchHatCollectionItems() {
    for (size_t left = _witchHatCardItems.size(); left > 0; --left)
        hideGarenteedPrize(Constants::CellPrizes::CollectionItemWitchHat, true);
}

// On a planned card the colour of a cell decides whether its prize will be won.

void BingoCard::addItemToCell(int32_t prizeId) {
    if (std::ranges::count(Helpers::settingListInt(Constants::Settings::GameGradingItems), prizeId))
        return setGradedItem(prizeId);
    if (prizeId != Constants::CellPrizes::InstantWinId) return addItemToAvailableCell(prizeId);

    TypeRowPtr grade = TypeSelect::Select("bingo_game_grades", Game::Me()->personal()->getInt("game_grade_id"));
    if (_cellsRed.empty() || Random::current().percent(grade ? grade->get<float>(GradedInstantWinSuccessKey) : 0))
        addPartialGarenteedItem(prizeId);
    else
        addItemToFirstOf(_cellsRed, prizeId);
}

void BingoCard::setGradedItem(int32_t prizeId) {
    auto planned = _cardData->itemsGenerated().find(prizeId);
    int32_t placed = _bingoGradedItemsGenerated[prizeId]++;
    if (planned != _cardData->itemsGenerated().end() && placed < planned->second)
        addItemToGarenteedCell(prizeId, true);
    else
        addItemToFirstOf(_cellsRed, prizeId);
}

void BingoCard::addItemToGarenteedCell(int32_t prizeId, bool useWhiteListedDaubs) {
    if (useWhiteListedDaubs && addItemToFirstOf(_cellsWhite, prizeId)) return;
    if (!addItemToFirstOf(_cellsGrey, prizeId)) addItemToAvailableCell(prizeId);
}

void BingoCard::addPartialGarenteedItem(int32_t prizeId) {
    if (!addItemToFirstOf(_cellsGrey, prizeId) && !addItemToFirstOf(_cellsWhite, prizeId))
        addItemToAvailableCell(prizeId);
}

void BingoCard::addItemToAvailableCell(int32_t prizeId) {
    if (_availableCardItemCells.empty()) return;
    BingoCardCell* cell = _availableCardItemCells.front();
    std::erase(_cellsRed, cell);
    cell->hidePrize(prizeId);
}

// The cell leaves the list in any case.
bool BingoCard::addItemToFirstOf(Cells& cells, int32_t prizeId) {
    if (cells.empty()) return false;
    BingoCardCell* cell = cells.front();
    cells.erase(cells.begin());
    if (!std::ranges::count(_availableCardItemCells, cell)) return false;
    cell->hidePrize(prizeId);
    return true;
}
