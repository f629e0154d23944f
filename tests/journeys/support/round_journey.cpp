#include "tests/journeys/support/round_journey.hpp"

#include "bingo/flow/bingo_ender.hpp"
#include "bingo/flow/bingo_prepare.hpp"
#include "bingo/flow/bingo_state.hpp"
#include "bingo/player/active_cards.hpp"
#include "bingo/player/bingo_player.hpp"
#include "bingo/player/power_up_manager.hpp"
#include "bingo/room/bingo_information.hpp"
#include "bingo/room/bingo_room_settings.hpp"
#include "common/templates/templates.hpp"
#include "data/user/user.hpp"
#include "engine/scene/scene.hpp"
#include "engine/ui/button.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/progression/story/story.hpp"
#include "framework/screens/context.hpp"
#include "framework/screens/modal_screen_transition.hpp"
#include "lobby/postgame/queue/post_game_queue.hpp"
#include "lobby/pregame/dialogs/modal_post_game_play_again.hpp"
#include "lobby/pregame/dialogs/modal_progression_pre_game.hpp"
#include "lobby/queue/main_queue.hpp"
#include "net/pipeline/server_time.hpp"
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

bool RoundJourney::playStory(const StoryRound& round, Where where) {
    if (!openStory(round.story, where)) return false;
    run(0.5);
    if (!dialog<ModalProgressionPreGame>()) tap("okay", where);  // a streak explains itself, once
    return tap("cards" + std::to_string(round.cards), where) && tapLight(round.light, where) && waitForPlay(where);
}

bool RoundJourney::openStory(int story, Where where) {
    ModalProgressionPreGame::Make({}, "pregame_" + Story::all().at(static_cast<size_t>(story - 1)).key().string());
    return waitFor([] { return Scene::current().findComponent<ModalProgressionPreGame>(); }, 20, where);
}

bool RoundJourney::tapLight(int light, Where where) {
    return tap("light" + std::to_string(light) + "/StateUnlocked/playPlace/play", where);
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

void RoundJourney::playToTheLastBallWithoutPowerUps(Where where) {
    begin({.player = "dev", .rows = R"({"currencies": {"14": {"amount": 0}}})"}, where);
    for (int powerUp = 1; powerUp <= 12; ++powerUp)
        server.setRow(me(), "power_ups", std::to_string(powerUp), {{"type", powerUp}, {"amount", 0}});
    startRound({.cards = 4, .light = 1}, where);
    playUntil([] { return Context::Get<BingoEnder>()->gameOver(); }, Hands::Daubs, where);
}

bool RoundJourney::playToTheEnd(Hands hands, Where where) {
    auto ended = [&] {
        if (auto* offer = dialog<ModalAdditionalDaubs>();
            offer && offer->introComplete() && *offer->AddtionalDaubsActive)
            back();
        return postGame() != nullptr;
    };
    return playUntil(ended, hands, where) && skipToNextRound(where);
}

void RoundJourney::daubRows(int rows) {
    auto& cards = Context::Get<ActiveCards>()->bingoCards();
    for (int row = 0; row < rows; ++row)
        for (int column = 0; column < bingo::side; ++column)
            cards[static_cast<size_t>(row) % cards.size()]
                ->cell(column, row / static_cast<int>(cards.size()))
                .requestDaub(BingoCardCell::Reason::PowerUpFree);
    server.setRow(me(), "_round", "", {{"dealt", ServerTime::Now() - 120}});  // so many daubs take their time
}

void RoundJourney::arriveAfterRound(const Outcome& outcome, Where where) {
    auto room = std::make_shared<BingoRoomSettings>(outcome.room, Value());
    room->setPrefabsTypeRow(Helpers::GetPrefabRow(outcome.dialog));
    Context::Get<BingoPrepare>()->playBingoCore(outcome.cards, room);
    robot.waitFor([] {  // the round begins when he has taken what the server owes him from one that was killed
        if (ModalItemsReceived* owed = ModalItemsReceived::Open()) owed->close();
        return !BingoPrepare::prepareStarted();
    });
    if (!waitForPlay(where)) return;

    daubRows(outcome.rows);
    for (BingoCardCell* cell : Context::Get<BingoInformation>()->allCells())
        if (outcome.prizes && cell->prize()) cell->requestDaub(BingoCardCell::Reason::PowerUpFree);
    if (outcome.chests > 0) server.setRow(me(), "_round", "", {{"laid_chests", outcome.chests}});
    for (int chest = 0; chest < outcome.chests; ++chest) Context::Get<ActiveCards>()->player().gotChest();
    run(0.5);
    Context::Get<BingoEnder>()->finishGame();
    waitFor([] { return postGame(); }, 10, where);
}

bool RoundJourney::takeHelp() {
    Object* hand = Scene::current().find("help/pointer");
    if (!hand || !hand->active()) return false;
    robot.tapAt(hand->worldPosition());
    return true;
}

PostGameQueue* RoundJourney::postGame() {
    auto* starter = Context::Get<PostGameStarter>();
    return starter ? starter->queue() : nullptr;
}

bool RoundJourney::bookAwaitsTap() {
    Object* advance = Scene::current().find("inkBook/advance");
    return advance && advance->get<Button>()->interactable();
}

bool RoundJourney::skipToNextRound(Where where) {
    for (double until = now() + minute; now() < until && postGame() && !postGame()->ended(); run(0.25))
        for (const char* leadsOn : {"buttons/skip", "inkBook/advance", "wayOn/continue"})
            if (Object* button = Scene::current().find(leadsOn); button && button->active() && !postGame()->ended())
                robot.tapAt(button->worldRect().centre());
    bool offered = waitFor([&] { return postGame() && postGame()->ended() && dialog(); }, 5, where);
    run(0.4);
    return offered;
}

void RoundJourney::leaveForLobby(Where where) {
    tapText("button_leave", where);
    waitForLobby(where);
    robot.waitFor([] { return ModalItemsReceived::Open() || !MainQueue::Running(); });
    if (ModalItemsReceived::Open()) tapText("button_collect", where);
    waitFor([] { return !ModalItemsReceived::Open(); }, 5, where);
}

void RoundJourney::waitForLobby(Where where) {
    waitFor(
        [] { return Game::CurrentContext() == User::getLobbyContext() && !ModalScreenTransition::isScreenCovered(); },
        15, where);
    run(0.7);
}

void RoundJourney::backToLobby(Where where) {
    for (int open = 0; open < 4 && dialog(); ++open) {  // a streak may have news on top of it
        dialog<ModalPostGamePlayAgain>() ? void(tapText("button_leave", where)) : back();
        run(0.5);
    }
    waitForLobby(where);
}
