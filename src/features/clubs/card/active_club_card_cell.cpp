#include "features/clubs/card/active_club_card_cell.hpp"

#include "engine/draw/image.hpp"
#include "engine/motion/move.hpp"
#include "engine/text/label.hpp"
#include "engine/ui/button.hpp"
#include "features/clubs/card/bingo_club_card.hpp"
#include "features/social/avatar/shared_avatar.hpp"

using ClubCell = ActiveClubCardCell;

const ClassInfo ClubCell::info("ActiveClubCardCell", &Component::info, makes<ClubCell>(),
                               {field("_daubArt", &ClubCell::_daubArt), field("_lit", &ClubCell::_lit),
                                field("_number", &ClubCell::_number)});

void ClubCell::onStarted() {
    if (auto* button = object().get<Button>()) button->onTap.add(this, &ClubCell::tapDauber);
}

void ClubCell::setCell(BingoCardCell& cell) {
    bool sameAsBefore = _dauber && cell.daubed() && _shown == cell.number();
    _cell = &cell;
    _shown = cell.number();
    _following = cell.onDaubRequested.add(this, &ClubCell::celDaubStatusChanged);
    if (sameAsBefore) return _dauber->init(_dauber->who());  // the server may only have told of him now
    if (_dauber) _dauber->object().destroy();
    _dauber = nullptr;
    _daubArt->setActive(false);
    if (_lit) _lit->setActive(cell.isFreeCell());
    if (auto* button = object().get<Button>()) button->setEnabled(false);  // a number is no button
    if (!cell.isFreeCell()) {
        _number->setText(std::to_string(cell.number()));
        _number->object().setActive(true);
    }
    if (cell.daubed()) becomeDaubed(cell.reason());
}

void ClubCell::celDaubStatusChanged(BingoCardCell&, BingoCardCell::DaubStatus status, BingoCardCell::Reason reason) {
    if (status != BingoCardCell::DaubStatus::Daubbed) return;
    becomeDaubed(reason);
    tween::scaleTo(_daubArt, _daubArt->scale(), 0.3).from(Vec2{0.3f, 0.3f}).ease(Ease::OutBack);
}

void ClubCell::becomeDaubed(BingoCardCell::Reason) {
    if (!_cell || _cell->isFreeCell()) return;
    _number->object().setActive(false);
    _daubArt->setActive(true);
    if (_lit) _lit->setActive(true);
    if (auto* mark = _daubArt->get<Image>()) mark->setEnabled(false);

    TabulonRowPtr row = ClubCardRows::at(_cell->letter(), _cell->row());
    _dauber = SharedAvatarRound::Make(row ? row->getString("daubed_by") : Text());
    if (!_dauber) return;
    _dauber->object().setParent(_daubArt.get());
    _dauber->object().setLocalPosition({});
    if (auto* own = _dauber->object().get<Button>()) own->setEnabled(false);  // the whole cell takes the tap
    if (auto* button = object().get<Button>()) button->setEnabled(true);
}

void ClubCell::tapDauber() {
    if (_dauber) _dauber->tapMe();
}
