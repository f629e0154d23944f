#include "features/tutorial/inround/helping_hand.hpp"

#include "bingo/caller/bingo_ball_caller.hpp"
#include "bingo/card/bingo_card_cell.hpp"
#include "bingo/room/bingo_information.hpp"
#include "features/tutorial/guides/tapigator.hpp"
#include "framework/screens/context.hpp"
#include "room/card/active_bingo_card_cell.hpp"

const ClassInfo HelpingHand::info("HelpingHand", &Component::info, makes<HelpingHand>(),
                                  {field("_hand", &HelpingHand::_hand), field("_powerUp", &HelpingHand::_powerUp)});

void HelpingHand::onCreated() {
    _hand->setActive(false);
}

void HelpingHand::onStarted() {
    _information = Context::Get<BingoInformation>();
    _caller = Context::Get<BingoBallCaller>();
    if (_information && _caller) _caller->onEasyModeAlert.add(this, &HelpingHand::point);
}

void HelpingHand::point() {
    eachFrame([this] {
        bool waits = _caller && _caller->ballCallingPaused();
        Object* there = waits && !Zolvane::Tutorial::Tapigator::Tapigating() ? target() : nullptr;
        _hand->setActive(there != nullptr);
        if (there) _hand->setWorldPosition(there->worldRect().centre());
        return waits;
    });
}

Object* HelpingHand::target() const {
    for (BingoCardCell* cell : _information->missedCells())
        if (auto* view = cell->activeCell()) return &view->object();
    return _information->powerupCharged() ? _powerUp.get() : nullptr;
}
