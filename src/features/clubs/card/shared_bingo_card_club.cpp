#include "features/clubs/card/shared_bingo_card_club.hpp"

#include "engine/motion/fade.hpp"
#include "engine/motion/move.hpp"
#include "engine/ui/button.hpp"
#include "features/clubs/card/bingo_club_card.hpp"

using ClubCardView = SharedBingoCardClub;

const ClassInfo ClubCardView::info("SharedBingoCardClub", &Component::info, makes<ClubCardView>(),
                                   {field("_listCardColumns", &ClubCardView::_listCardColumns),
                                    field("_emptyCard", &ClubCardView::_emptyCard),
                                    field("_emptyCardCanvas", &ClubCardView::_emptyCardCanvas),
                                    field("_shakeDuration", &ClubCardView::_shakeDuration)});
template <>
const std::vector<Field> ConvertStruct<ClubCardView::CardColumn>::fields{
    field("_listCells", &ClubCardView::CardColumn::_listCells)};

void ClubCardView::init(IBingoCard& card) {
    for (size_t column = 0; column < _listCardColumns.size(); ++column)
        for (size_t row = 0; row < _listCardColumns[column]._listCells.size(); ++row)
            if (const Ref<ActiveClubCardCell>& view = _listCardColumns[column]._listCells[row])
                view->setCell(card.cellAt(bingo::letters[column], static_cast<int>(row)));
}

std::vector<ActiveClubCardCell*> ClubCardView::cells() const {
    std::vector<ActiveClubCardCell*> all;
    for (const CardColumn& column : _listCardColumns)
        for (const Ref<ActiveClubCardCell>& view : column._listCells)
            if (view && view->cell()) all.push_back(view.get());
    return all;
}

ActiveClubCardCell* ClubCardView::getCellTransform(char letter, int32_t number) const {
    for (ActiveClubCardCell* view : cells())
        if (view->cell()->letter() == letter && view->cell()->number() == number) return view;
    return nullptr;
}

Sequence ClubCardView::shakeCard() {
    Vec2 still = object().anchoredPosition();
    return Sequence(this)
        .append(tween::shakePosition(object(), _shakeDuration / 2, {.strength = {10, 10}, .vibrato = 30}))
        .append(tween::moveTo(object(), still, 0.1));
}

void ClubCardView::enableResetCard() {
    if (!_emptyCard) return;
    resetCard();
    _emptyCard->setActive(true);
    _emptyCardCanvas->setAlpha(1);
}

// It drops away, and the new card lies there.
Sequence ClubCardView::fadeEmptyCardOut() {
    return Sequence(this)
        .insert(0, tween::turnTo(_emptyCard, -5, 0.5).ease(Ease::InSine))
        .insert(0, tween::moveLocalTo(_emptyCard, {0, -260}, 0.7).relative().ease(Ease::InSine))
        .insert(0.3, tween::fadeTo(_emptyCardCanvas, 0, 0.4).ease(Ease::Linear))
        .call([this] { resetCard(); });
}

void ClubCardView::resetCard() {
    if (!_emptyCard) return;
    _emptyCard->setLocalPosition({});
    _emptyCard->setRotation(0);
    _emptyCard->setActive(false);
}

void ClubCardView::disableButtons() {
    for (Button* button : object().getAllBelow<Button>()) {
        auto* view = button->object().get<ActiveClubCardCell>();
        BingoCardCell* cell = view ? view->cell() : nullptr;
        if (!cell || !cell->daubed() || cell->isFreeCell()) button->setInteractable(false);
    }
}
