#include "tests/journeys/support/round_journey.hpp"

#include "bingo/flow/bingo_ender.hpp"
#include "bingo/flow/bingo_state.hpp"
#include "bingo/player/active_cards.hpp"
#include "bingo/player/bingo_player.hpp"
#include "bingo/player/power_up_manager.hpp"
#include "bingo/room/bingo_information.hpp"
#include "data/user/user.hpp"
#include "engine/ui/button.hpp"
#include "framework/screens/context.hpp"
#include "framework/screens/modal_screen_transition.hpp"
#include "lobby/postgame/modal_round_results.hpp"
#include "room/card/active_bingo_card_cell.hpp"
#include "room/card/bingo_card_placer.hpp"
#include "room/card/shared_bingo_card.hpp"
#include "room/hall/modal_bingo_room.hpp"
#include "room/offers/modal_additional_daubs.hpp"

void RoundJourney::startRound(const Round& round, Where where) {
    orderRound(round, where);
    waitForPlay(where);
}

void RoundJourney::orderRound(const Round& round, Where where) {
    const char* lights[] = {"Candlelight", "Lamplight", "Lanternlight", "Moonlight", "Sunrise"};
    tap("developer", where);
    tapText("Rounds of bingo", where);
    tapText(std::to_string(round.cards) + (round.cards == 1 ? " card" : " cards"), where);
    tapText(lights[round.light - 1], where);
    if (round.event) tapText("Event room", where);
    tapText(round.kind, where);
}

bool RoundJourney::waitForPlay(Where where) {
    return waitFor([] { return Context::Get<BingoState>() && Context::Get<BingoState>()->playing(); }, 40, where);
}

void RoundJourney::tapCell(BingoCardCell& cell) {
    ActiveBingoCardCell* view = cell.activeCell();
    if (!view) return;
    if (ModalBingoRoom::current()->bingoCardPlacer()->isInvisible(*view->parentCard()) && !view->object().active()) {
        ModalBingoRoom::current()->bingoCardPlacer()->tapPage();
        run(0.3);
    }
    robot.tapAt(view->object().worldRect().centre());
}

bool RoundJourney::playUntil(const std::function<bool()>& condition, Hands hands, Where where) {
    constexpr double longestRound = 8 * minute, glance = 0.25;
    for (double until = now() + longestRound; now() < until; run(glance)) {
        if (condition()) return true;
        auto* state = Context::Get<BingoState>();
        if (hands == Hands::Idle || !state || !state->playing() || dialog()) continue;
        for (BingoCardCell* cell : Context::Get<BingoInformation>()->missedCells())
            if (!cell->daubed()) tapCell(*cell);
        if (hands == Hands::DaubsAndPowerUps &&
            Context::Get<ActiveCards>()->player().powerUpManager()->powerUpReady() && !condition())
            robot.tap("powerUp", 0.1);
    }
    return waitFor(condition, 0, where);
}

bool RoundJourney::playBalls(int balls, Hands hands, Where where) {
    Ref<BingoEnder> ender = Context::Get<BingoEnder>();
    int target = ender->ballsCalled() + balls;
    return playUntil([&] { return ender && ender->ballsCalled() >= target; }, hands, where);
}

bool RoundJourney::playToTheEnd(Hands hands, Where where) {
    auto ended = [&] {
        if (auto* offer = dialog<ModalAdditionalDaubs>();
            offer && offer->introComplete() && *offer->AddtionalDaubsActive)
            back();
        return dialog<ModalRoundResults>() != nullptr;
    };
    return playUntil(ended, hands, where);
}

void RoundJourney::waitForLobby(Where where) {
    waitFor(
        [] { return Game::CurrentContext() == User::getLobbyContext() && !ModalScreenTransition::isScreenCovered(); },
        15, where);
    run(0.7);
}

void RoundJourney::backToLobby(Where where) {
    tapText("button_leave", where);
    waitForLobby(where);
}
