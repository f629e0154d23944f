#include "bingo/flow/bingo_state.hpp"

#include <cmath>

#include "bingo/flow/abandon.hpp"
#include "bingo/flow/bingo_ender.hpp"
#include "bingo/flow/going_on.hpp"
#include "bingo/player/active_cards.hpp"
#include "bingo/room/round_settings.hpp"
#include "bingo/score/score_keeping.hpp"
#include "common/base/conversions.hpp"
#include "common/rules/item_conversions.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/logging.hpp"
#include "common/settings/settings.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "framework/builders/bingo_hall_invoker.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "framework/dialogs/refusal.hpp"
#include "framework/root/game.hpp"
#include "framework/screens/waiting_veil.hpp"
#include "net/commands/round/round.hpp"
#include "net/pipeline/keep_reply.hpp"
#include "services/notifications/notification_wrapper.hpp"
#include "sync/local/local_inventory_manager.hpp"

const ClassInfo BingoState::info("BingoState", &MonoStateMachine::info, makes<BingoState>(),
                                 {field("_tutorialSetUp", &BingoState::_tutorialSetUp),
                                  field("_tutorialStarting", &BingoState::_tutorialStarting),
                                  field("_gameEnd", &BingoState::_gameEnd)},
                                 {method("outOfBalls", &BingoState::outOfBalls)});

void BingoState::onCreated() {
    MonoStateMachine::onCreated();
    toState<StateSettingUp>();
}

bool BingoState::playing() const {
    return state<StatePlaying>() != nullptr;
}
bool BingoState::afterGame() const {
    return state<StateAfterGame>() != nullptr;
}

// Each change waits for the end of the frame, so that all who listen to the same event have heard it.

void BingoState::StateSettingUp::enter() {
    auto arrived = [this] {
        if (--_threads == 0) Game::WaitTillEndOfFrame(whileHere([this] { toState<StatePreGame>(); }));
    };
    get<BingoInformation>()->onInitialized.add(this, arrived);
    get<ActiveCards>()->onCardsCreated.add(this, arrived);
    get<BingoHallInvoker>()->onRoomCreated.add(this, [arrived](MonoModal&) { arrived(); });
}

void BingoState::StatePreGame::enter() {
    _m->_tutorialSetUp = true;
    auto play = [this] { Game::WaitTillEndOfFrame(whileHere([this] { toState<StatePlaying>(); })); };
    if (auto* opening = get<IPregameView>())
        opening->onPregameComplete.add(this, play);
    else
        play();
}

void BingoState::StatePlaying::enter() {
    _m->_tutorialStarting = true;
    get<BingoEnder>()->finishGame.add(this, &StatePlaying::finishGame);
    get<BingoEnder>()->outOfBalls.add(this, &StatePlaying::outOfBalls);
}

void BingoState::StatePlaying::finishGame() {
    Game::WaitOneFrame(whileHere([this] { toState<StateAfterGame>(); }));
}

void BingoState::StatePlaying::outOfBalls() {
    _m->_outOfBalls = true;
    _m->onOutOfBalls();
    Action end = whileHere([this] { get<BingoEnder>()->gameEnd(); });
    auto* room = dynamic_cast<IRoomView*>(get<BingoHallInvoker>()->roomModal());
    if (room && mayBuyDaubs())
        room->offerAdditionalDaubs(end);
    else
        end();
}

bool BingoState::StatePlaying::mayBuyDaubs() const {
    const ActiveCards& cards = *get<ActiveCards>();
    return get<BingoInformation>()->ruleSet() == BingoInformation::RuleSet::BallsLeftWithAddMore &&
           !cards.hasFullBlackOut() && !cards.tutorial() &&
           Game::Me()->personal()->getInt("add_balls_uses") < Helpers::settingInt("add_more_balls_limit", 0) &&
           Helpers::settingZML(Constants::Settings::AdditionalDaubUnlockML, 1)->canAfford();
}

void BingoState::StateAfterGame::enter() {
    constexpr int32_t powerUpCurrencies[] = {6, 7, 8, 9};
    _m->_gameEnd = true;
    if (LocalInventoryManager* shown = LocalInventoryManager::Instance()) {
        for (TypeRow& powerUp : TypeSelect::Select("power_ups")) shown->resetLocalRow("power_ups", {powerUp.id()});
        for (int32_t currency : powerUpCurrencies) shown->resetLocalRow("currencies", {currency});
    }
    Helpers::BigDataLog(Helpers::Log_type::QA, "double_points_event", "1",
                        {{"points", get<ScoreKeeping>()->totalAfterMultipliers()}});
    Game::WaitOneFrame(whileHere([this] { serverBegin(); }));
    _m->_tutorialStarting = false;
}

void BingoState::StateAfterGame::serverBegin() {
    const BingoInformation& information = *get<BingoInformation>();
    const BingoRoomSettings& room = *information.bingoRoomSettings();
    const BingoPlayer& player = get<ActiveCards>()->player();
    const ScoreKeeping& score = *get<ScoreKeeping>();
    float multiplier = room.bingoRoomRules() ? room.bingoRoomRules()->get<float>("overall_multiplier") : 1;

    Server::BingoResult result{
        .numChests = player.chests(),
        .numXp = score.totalAfterMultipliers(),
        .bonusGames = player.bonusGames(),
        .numBingos = score.bingoTotal(),
        .bingosPerCard = player.bingosCountPerCard(),
        .puzzleCount = player.puzzlePieces(),
        .doublePayout = player.doublePayout(),
        .cardCount = player.cardCount(),
        .clubBalls = player.clubBalls(),
        .collectedItems = player.reportedItems(),
        .itemGenerationTotal =
            static_cast<int32_t>(std::ceil(multiplier)) * static_cast<int32_t>(player.collectedItems().size()),
        .autoPowerupCount = player.autoPowerup(),
        .bingoRoom = room.id(),
        .daubsMissed = information.missedDaubs(),
        .xpBeforeMods = score.totalBeforeMultipliers(),
        .daubs = player.totalDaubCount(),
        .blackouts = score.blackoutTotal(),
        .ballsCalled = get<BingoEnder>()->ballsCalled(),
    };
    Map more = Helpers::ServerAdditionalParameters(true);
    more.set("boost_level", std::to_string(room.boostLevel()));
    more.set("glasses", player.wearsGlasses() ? "1" : "0");
    more.set("wrongDaubs", std::to_string(score.badDaubTotal()));
    for (auto& [name, count] : player.cardDeeds()) more.set(name, count);

    // Who has left meanwhile is paid all the same, and is not called back from where he is.
    auto answered = [state = Ref(this)](const ServerRequest& reply) {
        if (state)
            state->afterEnd(reply);
        else if (!reply.wasSuccessful())
            explainRefusal(reply);
    };
    Server::BingoGameEnd(result, answered, more);
    if (auto* view = dynamic_cast<IRoomView*>(get<BingoHallInvoker>()->roomModal()))
        view->afterShow(whileHere([this] {
            if (!_answered) _stopWaiting = WaitingVeil::cover();
        }));
}

void BingoState::StateAfterGame::afterEnd(const ServerRequest& reply) {
    _answered = true;
    if (_stopWaiting) _stopWaiting();
    if (!reply.wasSuccessful()) return bingo::abandonRound();

    LocalInventoryManager* shown = LocalInventoryManager::Instance();
    if (shown && !reply["pink_tickets_won"].none())
        shown->addToRow("currencies", Helpers::ToInt32(reply["pink_tickets_won"]),
                        {Constants::Currencies::PinkTicketId});
    NotificationWrapper::EnableContentCards();
    auto kept = keepReply(reply);
    bingo::whenRoundMayGoOn(whileHere([this, kept] { _m->onRoundEnded(*kept); }));
}

int32_t BingoState::postGameId() const {
    MonoModal* dialog = object().get<BingoHallInvoker>()->roomModal();
    if (dialog && dialog->data() && dialog->data()->has("post_game_id"))
        return Helpers::ToInt32((*dialog->data())["post_game_id"]);
    const TypeRowPtr& room = object().get<BingoInformation>()->bingoRoomSettings()->bingoRoomType();
    TypeRowPtr media = room ? TypeSelect::Select("bingo_room_media", room->getInt("room_media_id")) : nullptr;
    return media ? media->getInt("post_games_id") : 0;
}
