#include "bingo/player/bingo_player.hpp"

#include "base/log/log.hpp"
#include "bingo/flow/bingo_ender.hpp"
#include "bingo/flow/bingo_game_logger.hpp"
#include "bingo/player/power_up_manager.hpp"
#include "bingo/room/bingo_information.hpp"
#include "bingo/room/round_settings.hpp"
#include "bingo/score/score_keeping.hpp"
#include "common/audio/sound_player.hpp"
#include "common/base/conversions.hpp"
#include "common/settings/constants_bingo.hpp"
#include "data/user/user.hpp"
#include "engine/scene/scene.hpp"
#include "features/tutorial/dialog/tutorial_dialog_layouts.hpp"
#include "framework/lists/layout/layout_controllers.hpp"
#include "framework/root/game.hpp"
#include "net/commands/round/round.hpp"
#include "net/pipeline/unanswered.hpp"

namespace CellPrizes = Constants::CellPrizes;

BingoPlayer::BingoPlayer() = default;
BingoPlayer::~BingoPlayer() = default;

BingoPlayer::BingoPlayer(BingoInformation& information)
    : _bingoInfo(&information), _powerUpManager(std::make_unique<PowerUpManager>(*this, information)) {
    if (auto* logger = information.object().get<BingoGameLogger>())
        logger->logBingoGameData.add(this, &BingoPlayer::gameDataLog);
}

bool BingoPlayer::canAffordPowerUp(int32_t typeId) const {
    TabulonRowPtr stock = (*Game::Me())["power_ups"]->get(typeId);
    return stock && stock->getInt("amount") > 0;
}

// His cards

BingoCard& BingoPlayer::addCard(int32_t cardId) {
    using enum BingoCard::TutorialStatus;
    auto status = !_tutorial ? Default : _cards.empty() ? TutorialCard : TutorialIdle;
    BingoCard& card = *_cards.emplace_back(std::make_unique<BingoCard>(*this, cardId, status));
    if (isActive()) card.onGotBingo.add(this, [this](auto&&...) { saveBingo(); });
    return card;
}

void BingoPlayer::logDaub(BingoCardCell& cell, BingoCardCell::Reason reason) {
    if (reason != BingoCardCell::Reason::Streak) ++_daubs;
    onDaubbed(cell, reason);
}

void BingoPlayer::freeDaubs() {
    for (auto& card : _cards) card->freeDaub();
}
void BingoPlayer::streakDaubs() {
    for (auto& card : _cards) card->streakDaub();
}
void BingoPlayer::hidePrize(int32_t id) {
    for (auto& card : _cards) card->hidePrize(id);
}

void BingoPlayer::setWitchHat() {
    if (!_bingoInfo) return;
    for (size_t at = 0; at < _cards.size(); ++at) {
        const Value& hat = _bingoInfo->witchHatCellPrizes()[at];
        if (!hat.ifMap()) return Log::error("The server has dealt no witch's hat for card " + std::to_string(at));
        if (const List* items = hat["items"].ifList()) _cards[at]->setWitchHatData(*items);
        _cards[at]->hideGarenteedPrize(CellPrizes::WitchHatId, Helpers::ToInt32(hat["green_cell"]) > 0);
    }
}

// The tally

std::vector<int32_t> BingoPlayer::bingosCountPerCard() const {
    std::vector<int32_t> counts;
    for (auto& card : _cards) counts.push_back(card->bingoCount() + card->instantWins());
    return counts;
}

int32_t BingoPlayer::numBingos() const {
    int32_t sum = 0;
    for (int32_t count : bingosCountPerCard()) sum += count;
    return sum;
}

int32_t BingoPlayer::numBlackouts() const {
    return static_cast<int32_t>(std::ranges::count_if(_cards, &BingoCard::hasBlackout));
}

int32_t BingoPlayer::totalDaubCount() const {
    int32_t sum = 0;
    for (auto& card : _cards) sum += card->daubCount();
    return sum;
}

Map BingoPlayer::cardDeeds() const {
    auto overCards = [&](auto count, int32_t sum = 0) {
        for (const auto& card : _cards) sum += std::invoke(count, *card);
        return std::to_string(sum);
    };
    auto prizesOn = [](const BingoCard& card) {
        return std::ranges::count_if(card.allCells(), [](auto* cell) { return cell->daubed() && cell->cardItem(); });
    };
    return {{"cornerBingos", overCards(&BingoCard::hasCornerBingo)},
            {"diagonalBingos", overCards(&BingoCard::diagonalBingos)},
            {"instantWins", overCards(&BingoCard::instantWins)},
            {"doubleBingoCards", overCards([](auto& card) { return card.bingoCount() + card.instantWins() >= 2; })},
            {"prizes", overCards(prizesOn, _doubleXp + _doublePayout)},  // their cells are empty by now
            {"daubsB", overCards([](auto& card) { return card.daubsInColumn(0); })},
            {"daubsO", overCards([](auto& card) { return card.daubsInColumn(bingo::side - 1); })}};
}

int32_t BingoPlayer::getItemValueTotal(std::string_view rowset, int32_t rowkey) const {
    int32_t sum = 0;
    for (const CardItemPtr& item : _collectedItems)
        if (item->rowSet() == rowset && item->rowKey() == rowkey) sum += item->value();
    return sum;
}

std::vector<Server::CollectedItem> BingoPlayer::reportedItems() const {
    std::vector<Server::CollectedItem> items;
    for (const CardItemPtr& item : _collectedItems) items.push_back({item->rowSet(), item->rowKey(), item->Data()});
    return items;
}

void BingoPlayer::playSoundOf(int32_t prizeTypeId) const {
    if (SoundClipPtr sound = _bingoInfo ? _bingoInfo->prizeSound(prizeTypeId) : nullptr)
        SoundPlayer::PlaySoundClip(sound);
}
void BingoPlayer::playCollectionAudio(const CardItem& item) const {
    if (!_bingoInfo || item.rowSet() != "lo_item_generation") return;
    if (SoundClipPtr sound = _bingoInfo->prizeSound(CellPrizes::CardItemId)) SoundPlayer::PlayPrioritySoundClip(sound);
}

void BingoPlayer::gotChest() {
    playSoundOf(CellPrizes::ChestId);
    ++_chests;
}
void BingoPlayer::gotDoubleXp() {
    if (!_doublePayout) playSoundOf(CellPrizes::DoublePointsId);
    _doubleXp = true;
    onGotDoubleXp();
}
void BingoPlayer::gotMiniGame() {
    playSoundOf(CellPrizes::MiniGameId);
    ++_bonusGames;
}
void BingoPlayer::gotDoublePayout() {
    if (!_doublePayout) playSoundOf(CellPrizes::DoublePayoutId);
    _doublePayout = true;
    onGotDoublePayout();
}
void BingoPlayer::gotInstantWin() {
    playSoundOf(CellPrizes::InstantWinId);
}
void BingoPlayer::gotClubBall() {
    playSoundOf(CellPrizes::ClubBallId);
    ++_clubBalls;
}
void BingoPlayer::gotPuzzlePiece() {
    playSoundOf(CellPrizes::PuzzlePieceId);
    ++_puzzlePieces;
}
void BingoPlayer::gotSingleDaub() {
    playSoundOf(CellPrizes::SingleDaubId);
}
void BingoPlayer::gotDoubleDaub() {
    playSoundOf(CellPrizes::DoubleDaubId);
}
void BingoPlayer::gotCardItem(const CardItemPtr& item) {
    playCollectionAudio(*item);
    _collectedItems.push_back(item);
    onCardItemCollected(*item);
}
void BingoPlayer::gotRiggedCardItem(const CardItem& item) {
    _collectedRiggedItems += item.value();
    onRiggedItemsDabbed(_collectedRiggedItems, _riggedTarget);
}

void BingoPlayer::addListener(int32_t target) {
    _riggedTarget = target;
    onRiggedItemsDabbed.add(this, &BingoPlayer::oncollectRigged);
}

void BingoPlayer::oncollectRigged(int32_t num, int32_t target) {
    auto* bar = Scene::current().findComponent<ProgressFillReceiver>();
    if (bar && target > 0) bar->process(static_cast<float>(num) / static_cast<float>(target));
    if (auto* lesson = Scene::current().findComponent<SharedTutorialDialogTop>()) lesson->showCollected(num, target);
}

// Checkpoints. They carry what is new since the last that the server has taken, so only one may be on its way. What
// comes meanwhile waits on the device, where it outlasts the game.

BingoPlayer::Checkpoint BingoPlayer::soFar() const {
    return {.bingos = numBingos(),
            .puzzlePieces = _puzzlePieces,
            .tournamentPoints = _bingoInfo->object().get<ScoreKeeping>()->totalBeforeMultipliers(),
            .clubBalls = _clubBalls,
            .chests = _chests,
            .bonusGames = _bonusGames,
            .clubPoints = _clubPoints};
}

Server::BingoProgress BingoPlayer::newsSince(const Checkpoint& before) const {
    const Checkpoint now = soFar();
    return {.activeGame = Game::Me()->personal()->getInt("active_game"),
            .bingosCalled = now.bingos - before.bingos,
            .collectedItems = reportedItems(),
            .puzzlePiecesFound = now.puzzlePieces - before.puzzlePieces,
            .tournamentPoints = now.tournamentPoints - before.tournamentPoints,
            .clubBalls = now.clubBalls - before.clubBalls,
            .chests = now.chests - before.chests,
            .miniGame = now.bonusGames - before.bonusGames,
            .clubPoints = now.clubPoints - before.clubPoints,
            .ballsCalled = _bingoInfo->object().get<BingoEnder>()->ballsCalled(),
            .daubs = _daubs,
            .glasses = _glasses,
            .blackouts = numBlackouts(),
            .doublePoints = _doubleXp,
            .doublePayout = _doublePayout};
}

void BingoPlayer::gameDataLog() {
    if (!_bingoInfo || _cards.empty()) return;
    Unanswered::forget(std::exchange(_waitingCheckpoint, {}));
    if (_checkpointUnderWay) {
        _waitingCheckpoint = Server::keepBingoGameDataLog(newsSince(*_checkpointUnderWay), cardDeeds());
        return;
    }
    _checkpointUnderWay = soFar();
    Server::BingoGameDataLog(
        newsSince(_acknowledged),
        whileAlive(this, [this](const ServerRequest& reply) { syncGameData(reply.wasSuccessful()); }), cardDeeds());
}

// In one post with what closes the round: else it could come when the server has done so. One that is still under way
// may, so this one also tells what all of them come to.
void BingoPlayer::tellAll() {
    if (_cards.empty()) return;
    Unanswered::forget(std::exchange(_waitingCheckpoint, {}));
    Server::BingoGameLastDataLog(newsSince(_checkpointUnderWay.value_or(_acknowledged)), newsSince({}), cardDeeds());
}

// What he has just cheered for outlasts the game. In the next frame, since the daub's prize is still to come.
void BingoPlayer::saveBingo() {
    auto* logger = _bingoInfo ? _bingoInfo->object().get<BingoGameLogger>() : nullptr;
    if (logger) Game::WaitOneFrame(whileAlive(logger, [logger] { logger->triggerLog(); }));
}

void BingoPlayer::syncGameData(bool taken) {
    if (taken) _acknowledged = *_checkpointUnderWay;
    _checkpointUnderWay.reset();
    bool anotherWaits = !_waitingCheckpoint.empty();
    Unanswered::forget(std::exchange(_waitingCheckpoint, {}));
    auto* logger = _bingoInfo ? _bingoInfo->object().get<BingoGameLogger>() : nullptr;
    if (!logger) return;
    if (taken) logger->resetTimer();
    if (anotherWaits) logger->triggerLog();
}
