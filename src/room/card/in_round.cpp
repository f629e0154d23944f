#include "room/card/in_round.hpp"

#include "bingo/player/active_cards.hpp"
#include "bingo/room/bingo_information.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "framework/screens/context.hpp"
#include "room/hall/modal_bingo_room.hpp"
#include "room/offers/modal_additional_daubs.hpp"

namespace {
BingoRoomSettings* settingsOfRoom() {
    auto* round = Context::Get<BingoInformation>();
    return round ? round->bingoRoomSettings().get() : nullptr;
}
}  // namespace

int32_t inRound::boostLevel() {
    BingoRoomSettings* room = settingsOfRoom();
    return room ? std::max(1, room->boostLevel()) : 1;
}

bool inRound::additionalDaubs() {
    return *ModalAdditionalDaubs::AddtionalDaubsActive;
}

Object* inRound::cardHolder() {
    auto* cards = Context::Get<ActiveCards>();
    return cards ? cards->cardHolder() : nullptr;
}

SharedCurrencyCounter* inRound::counter() {
    ModalBingoRoom* room = ModalBingoRoom::current();
    return room ? room->sicCurrencyCounter() : nullptr;
}

Object* inRound::counterTarget() {
    ModalBingoRoom* room = ModalBingoRoom::current();
    return room ? room->sicAnimTarget() : nullptr;
}

double inRound::payout(std::string_view column, int32_t level) {
    BingoRoomSettings* room = settingsOfRoom();
    if (!room || !room->bingoRoomType()) return 0;
    TabulonMLPtr rule = room->bingoRoomType()->getZML(column, static_cast<float>(level));
    return rule ? rule->target() * room->getMultiplier() : 0;
}

void inRound::coverCard(Object& banner, Object* card, float rise) {
    banner.setParent(card);
    banner.setScale(1);
    banner.stretch();
    banner.setAnchoredPosition({0, rise});
    if (Object* holder = cardHolder()) banner.setParent(holder, Placement::KeepWorld);
}
