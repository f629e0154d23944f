#include "bingo/player/active_cards.hpp"

#include "base/value/convert.hpp"
#include "bingo/caller/bingo_ball_caller.hpp"
#include "bingo/flow/abandon.hpp"
#include "bingo/player/power_up_manager.hpp"
#include "bingo/room/bingo_information.hpp"
#include "bingo/room/round_settings.hpp"
#include "common/rules/player_room.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/logging.hpp"
#include "common/settings/settings.hpp"
#include "data/user/user.hpp"
#include "features/liveops/core/live_operation.hpp"
#include "framework/builders/bingo_hall_invoker.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "framework/pools/mono_pooler.hpp"
#include "framework/root/game.hpp"
#include "net/diagnostics/error_reporting.hpp"

const ClassInfo ActiveCards::info("ActiveCards", &Component::info, makes<ActiveCards>(), {},
                                  {method("setTutorialActive", &ActiveCards::setTutorialActive),
                                   method("setTutorialInActive", &ActiveCards::setTutorialInActive),
                                   method("tutorialPowerup", &ActiveCards::tutorialPowerup),
                                   method("setPauseLB", &ActiveCards::setPauseLB),
                                   method("getPauseLB", &ActiveCards::getPauseLB),
                                   method("getCardCell", &ActiveCards::getCardCell),
                                   method("returnCardsToPool", &ActiveCards::returnCardsToPool)});

namespace {
int32_t secondsPerBall(const BingoRoomSettings& room, int32_t cards) {
    int32_t seconds = 0;
    if (const TypeRowPtr& group = room.bingoRoomGroup())
        guard("ball_timer_per_card",
              [&] { seconds = static_cast<int32_t>(group->runFunction("ball_timer_per_card", cards - 1)); });
    return seconds > 0 ? seconds : 4;
}
}  // namespace

ActiveCards::~ActiveCards() = default;

void ActiveCards::onCreated() {
    _bingoInformation = object().get<BingoInformation>();
    auto* caller = object().get<BingoBallCaller>();
    auto* invoker = object().get<BingoHallInvoker>();
    if (!_bingoInformation || !caller || !invoker) throw GameError("ActiveCards stands without the rest of the round");

    _player = std::make_unique<BingoPlayer>(*_bingoInformation);
    _bingoInformation->onCardAmountAvailable.add(this, &ActiveCards::handleCardCountAvailable);
    _bingoInformation->onSettingsAvailable.add(this, &ActiveCards::openRoom);
    caller->onBallCalled.add(this, &ActiveCards::handleBallCalled);
    invoker->onRoomCreated.add(this, &ActiveCards::handleRoomCreated);
}

// Dealing

void ActiveCards::handleCardCountAvailable(int32_t cardNum) {
    _cardNum = cardNum;
    object().get<BingoBallCaller>()->setBallTimerFrequency(
        secondsPerBall(*_bingoInformation->bingoRoomSettings(), cardNum));
    if (_modal) doFillCards();
}

void ActiveCards::openRoom(const BingoRoomSettingsPtr& settings) {
    using Round = BingoHallInvoker::Round;
    if (!settings->prefabsTypeRow()) {
        Log::error("Nobody has said in which dialog room " + std::to_string(settings->id()) + " is played.");
        return bingo::abandonRound();
    }
    object().get<BingoHallInvoker>()->createBingoRoom(
        settings->prefabsTypeRow()->getString("key"),
        _tutorial && !settings->overrideTutorial ? Round::Tutorial : Round::Usual);
}

void ActiveCards::handleRoomCreated(MonoModal& modal) {
    _modal = &modal;
    if (_cardNum != 0) Game::WaitOneFrame(whileAlive(this, [this] { doFillCards(); }));
}

void ActiveCards::doFillCards() {
    if (!_bingoCards.empty()) return;
    auto* room = dynamic_cast<IRoomView*>(_modal.get());
    if (room) _cardHolder = room->cardHolder();
    for (int32_t index = 0; index < _cardNum; ++index) {
        _bingoCards.push_back(&_player->addCard(index));
        _cards.emplace_back();
        if (_cardHolder) show(*_bingoCards.back(), *room);
    }
    _bingoInformation->setUpCellList();
    onCardsCreated();
}

void ActiveCards::show(BingoCard& card, IRoomView& room) {
    Text path = Convert::text(_bingoInformation->bingoRoomSettings()->prefabData()["card_path"]);
    Object* made = MonoPooler::Get(path);
    auto* view = made ? made->get<ICardView>() : nullptr;
    if (!view) return Log::error("\"" + path.string() + "\" is no view of a card.");

    bool lowerRow = card.cardId() >= 2 && Helpers::is4CardLayoutSet();
    view->make(card, lowerRow ? ICardView::Header::Hidden : ICardView::Header::Visible, card.cardId());
    made->setParent(_cardHolder.get());
    room.addCard(*view);
    _cards.back() = dynamic_cast<Component*>(view);
}

void ActiveCards::returnCardsToPool() {
    for (const Ref<Component>& card : std::exchange(_cards, {})) {
        if (!card) continue;
        dynamic_cast<ICardView&>(*card).dispose();
        MonoPooler::Return(&card->object());
    }
    for (BingoCardCell* cell : _bingoInformation->allCells()) cell->setActiveCell({});
}

// Playing

void ActiveCards::handleBallCalled(const CalledBall& ball) {
    if (!Game::Me()->autoDaub()) return;
    for (BingoCard* card : _bingoCards) card->requestDaub(ball);
}

bool ActiveCards::allBingoed() const {
    return std::ranges::all_of(_bingoCards, &BingoCard::hasBlackout);
}

void ActiveCards::chooseAdditionalDaubs() {
    _additionalDaubsChosenCache.clear();
    std::vector<int32_t> range = Helpers::settingListInt(Constants::Settings::AdditionalDaubRangePerCard);
    for (BingoCard* card : _bingoCards)
        for (int32_t left = bingo::drawFromRange(range, "The setting 622"); left > 0; --left)
            if (BingoCardCell* cell = card->requestAdditionalDaub(_additionalDaubsChosenCache))
                _additionalDaubsChosenCache.push_back(cell);
}

void ActiveCards::applyAdditionalDaubs() {
    for (BingoCardCell* cell : Cells(_additionalDaubsChosenCache)) cell->requestDaub(BingoCardCell::Reason::Free);
}

std::vector<CardItemPtr> ActiveCards::getRemainingItems() const {
    std::vector<CardItemPtr> items;
    int32_t open = 0;
    for (BingoCard* card : _bingoCards) {
        open += _bingoInformation->bingoRoomSettings()->rule("card_max_bingos") - card->hasBlackout() -
                card->bingoCount() - 1;
        for (BingoCardCell* cell : card->allCells())
            if (!cell->daubed() && cell->cardItem()) items.push_back(cell->cardItem());
    }
    using Constants::Currencies::BingosId;
    if (open > 0) items.push_back(std::make_shared<CardItem>("currencies", BingosId, Value(), open));
    return items;
}

// Views

void ActiveCards::eachCellView(void (ICellView::*call)()) {
    for (BingoCard* card : _bingoCards)
        for (BingoCardCell* cell : card->allCells())
            if (auto* view = cell->activeCell<ICellView>()) (view->*call)();
}

void ActiveCards::playPopAnimation() {
    for (ICardView* view : cards<ICardView>()) view->popSequence();
}

Object* ActiveCards::getCardCell() const {
    auto& caller = *object().get<BingoBallCaller>();
    bool rigged = isRigged() || riggedStoryChapterBingoGame();
    if (!rigged && caller.guaranteedCardIndex() < 0) {
        Helpers::LogError("Could not fetch highlighted cell, you likely need to give yourself Guaranteed Bingo's!");
        return nullptr;
    }
    std::optional<CalledBall> ball = caller.lastCalledBall();
    if (!ball) {
        ErrorReporting::ErrorOccured("LastBallCallbackNull");
        return nullptr;
    }
    for (BingoCard* card : _bingoCards) {
        BingoCardCell* cell =
            rigged || card->cardId() == caller.guaranteedCardIndex() ? card->findCell(*ball) : nullptr;
        if (auto* view = cell ? cell->activeCell<Component>() : nullptr) return &view->object();
    }
    return nullptr;
}

// For tutorials, and for the rest of the game

void ActiveCards::setTutorialActive() {
    _tutorial = true;
    _player->setTutorialActive();
}
void ActiveCards::setTutorialInActive() {
    _tutorial = false;
    _player->setTutorialInActive();
}
void ActiveCards::tutorialPowerup() {
    _player->powerUpManager()->tutorialPowerup();
}

bool ActiveCards::isRigged() const {
    return _bingoInformation->isRigged();
}
bool ActiveCards::riggedStoryChapterBingoGame() const {
    return _bingoInformation->riggedStoryChapterBingoGame() != nullptr;
}
ScheduledOperation* ActiveCards::liveOp() const {
    const BingoRoomSettingsPtr& room = _bingoInformation->bingoRoomSettings();
    return room ? room->liveOp.get() : nullptr;
}
