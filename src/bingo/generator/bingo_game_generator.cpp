#include "bingo/generator/bingo_game_generator.hpp"

#include <cmath>
#include <numeric>

#include "bingo/card/bingo_card.hpp"
#include "bingo/player/bingo_others.hpp"
#include "bingo/room/bingo_information.hpp"
#include "bingo/room/round_settings.hpp"
#include "common/base/chance.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/logging.hpp"
#include "common/settings/settings.hpp"
#include "data/types/type_select.hpp"

const ClassInfo BingoGameGenerator::info("BingoGameGenerator", &Component::info, makes<BingoGameGenerator>(), {},
                                         {method("logBallNums", &BingoGameGenerator::logBallNums),
                                          method("logCardInfoWithBingos", &BingoGameGenerator::logCardInfoWithBingos),
                                          method("logCardInfoWithNumbers",
                                                 &BingoGameGenerator::logCardInfoWithNumbers)});

namespace {
constexpr std::string_view EventGroupName = "Events", RangeStoryBook = "range_storybooks", RangePME = "range_PME";

int32_t drawFromColumn(const TypeRow& row, std::string_view column) {
    return bingo::drawFromRange(bingo::numbersOf(row, column), column);
}

void moveLast(std::vector<int32_t>& from, int32_t count, std::vector<int32_t>& to) {
    to.insert(to.end(), from.end() - count, from.end());
    from.erase(from.end() - count, from.end());
}
}  // namespace

void BingoGameGenerator::onCreated() {
    if (auto* information = object().get<BingoInformation>())
        information->onCardAmountAvailable.add(this, &BingoGameGenerator::handleGameInfoReady);
}

// What is asked for

void BingoGameGenerator::setUpRiggedGameData(const TypeRow& game) {
    _bingosMax = game.getInt("game_bingos_allowed") > 0 ? game.getInt("game_bingos_allowed") : BingoCard::maxDaubs;
    _otherPlayers = game.getInt("other_player_count");
    _ballsCalledBeforeGameEnd = game.getInt("game_balls_called");
    _forcedDesiredBingos = bingo::numbersOf(game, "game_bingos_per_card");
    _forcedDesiredDaubs = bingo::numbersOf(game, "game_forced_daub_at_index");
    _daubTarget = game.getInt("game_daub_target");
    _forcedPowerups = bingo::numbersOf(game, "game_forced_powerup_order");
    _forcedBingoTypes = bingo::numbersOf(game, "game_bingo_types");
    _gameGenerated = true;
}

void BingoGameGenerator::setUpGradedBingoGame(const TypeRowPtr& grade, int32_t cardAmount) {
    _otherPlayers = Helpers::settingInt(bingo::setting::gradedOpponents);
    _ballsCalledBeforeGameEnd = object().get<BingoInformation>()->bingoRoomSettings()->rule("bingo_ball_amount");
    _gameGradeRow = grade;

    TypeTablePtr amounts = TypeSelect::Select("bingo_game_grade_bingo_amount");
    if (amounts) amounts = amounts->where("group", "=", grade->getInt("bingos_group"));
    TypeRowPtr drawn = amounts && amounts->count() > 0 ? amounts->weightedRandom("weight") : nullptr;
    if (!drawn) return Log::error("The grade " + grade->idText().string() + " has no amounts of bingos.");

    for (const char* card : {"card_1", "card_2", "card_3", "card_4"})
        _forcedDesiredBingos.push_back(drawFromColumn(*drawn, card));
    _bingosMax = std::reduce(_forcedDesiredBingos.begin(), _forcedDesiredBingos.end());
    Helpers::Shuffle(_forcedDesiredBingos);
    _daubTarget = cardAmount * drawFromColumn(*grade, "daub_range");
    _gameGenerated = true;
}

Text BingoGameGenerator::getCurrentGrade() const {
    return _gameGradeRow ? _gameGradeRow->getString("name") : Text();
}

// The plan

void BingoGameGenerator::handleGameInfoReady(int32_t cardAmount) {
    if (!_gameGenerated) return;
    setUpBingoCardData(cardAmount);
    setUpRequiredDaubs();
    if (_otherPlayers == 0) _otherPlayers = BingoOthers::crowdAtThisHour();
    if (!setUpBallCalling()) {
        Log::error("No order of " + std::to_string(_ballsCalledBeforeGameEnd) + " balls fits the planned cards.");
        return _bingoCardData.clear();
    }
    setupBingosPerBall();
    setUpCellsAndBallNumbers();
    onGameGenerated();
}

void BingoGameGenerator::setUpBingoCardData(int32_t cardAmount) {
    for (size_t card = 0; card < static_cast<size_t>(cardAmount); ++card) {
        int32_t bingos = card < _forcedDesiredBingos.size() ? _forcedDesiredBingos[card] : 0;
        _bingoCardData.emplace_back(std::clamp(bingos, 0, bingo::patternCount), drawPrizePlan());
    }
}

std::map<int32_t, int32_t> BingoGameGenerator::drawPrizePlan() const {
    std::map<int32_t, int32_t> plan;
    if (!_gameGradeRow) return plan;
    const BingoRoomSettings& room = *object().get<BingoInformation>()->bingoRoomSettings();
    bool event = room.bingoRoomGroup() && room.bingoRoomGroup()->getString("room_group_type") == EventGroupName;

    for (int32_t prize : Helpers::settingListInt(Constants::Settings::GameGradingItems)) {
        for (TypeRow& row : TypeSelect::Select("bingo_game_grade_cell_prizes"))
            if (!plan.contains(prize) && row.getInt("bingo_cell_prize") == prize &&
                row.getInt("grade_group") == _gameGradeRow->getInt("bingos_group") &&
                row.getInt("boost_level") == room.boostLevel())
                plan[prize] = drawFromColumn(row, event ? RangePME : RangeStoryBook);
        if (!plan.contains(prize)) Log::error("The grade has no row for the prize " + std::to_string(prize));
    }
    return plan;
}

void BingoGameGenerator::setUpRequiredDaubs() {
    int32_t target = _daubTarget;
    for (BingoGameGeneratorCardData& plan : _bingoCardData) {
        std::vector<int32_t> drawn = Helpers::RandomUniqueNumbers(0, bingo::patternCount, plan.bingosTotal());
        std::deque<int32_t> patterns(drawn.begin(), drawn.end());
        plan.setupBingos(patterns);
        target -= plan.daubsSet();
    }

    std::vector<int32_t> required(_bingoCardData.size());
    std::vector<size_t> open(required.size());
    std::iota(open.begin(), open.end(), 0);
    while (target > 0 && !open.empty()) {
        size_t card = Helpers::RandomElement(open);
        if (_bingoCardData[card].daubsSet() + required[card] < BingoCard::maxDaubs) {
            ++required[card];
            --target;
        } else {
            std::erase(open, card);
        }
    }
    for (size_t card = 0; card < required.size(); ++card) _bingoCardData[card].setupRemainingCells(required[card]);
}

// From the last call backwards; the later ones may have more.
void BingoGameGenerator::setupBingosPerBall() {
    auto balls = static_cast<float>(_ballsCalledBeforeGameEnd);
    auto perBall = static_cast<int32_t>(std::ceil(static_cast<float>(_bingosMax) / balls));
    for (int32_t call = 0, sum = 0; sum < _bingosMax; --call) {
        if (call < 5) call = _ballsCalledBeforeGameEnd + 1;
        int32_t most = perBall * static_cast<int32_t>(std::ceil(static_cast<float>(call) / balls * 3));
        int32_t bingos = std::min(Helpers::Random(0, most), _bingosMax - sum);
        _bingosPerBall[call] += bingos;
        sum += bingos;
    }
}

// Each column gives the called part as many numbers as its fullest card needs, and keeps back as many as its emptiest
// one needs. False when the called part is too short or too long for that.
bool BingoGameGenerator::setUpBallCalling() {
    std::vector<int32_t> called, spare, held;
    for (int column = 0; column < bingo::side; ++column) {
        int32_t will = 0, wont = 0;
        for (const BingoGameGeneratorCardData& plan : _bingoCardData) {
            will = std::max(will, plan.daubsInColumn(column));
            wont = std::max(wont, bingo::side - plan.daubsInColumn(column));
        }
        std::vector<int32_t> pool(bingo::numbersPerColumn);
        std::iota(pool.begin(), pool.end(), column * bingo::numbersPerColumn + 1);
        Helpers::Shuffle(pool);
        moveLast(pool, wont, held);
        moveLast(pool, will, called);
        spare.insert(spare.end(), pool.begin(), pool.end());
    }
    int32_t lacking = _ballsCalledBeforeGameEnd - static_cast<int32_t>(called.size());
    if (_ballsCalledBeforeGameEnd < 1 || lacking < 0 || lacking > static_cast<int32_t>(spare.size())) return false;

    Helpers::Shuffle(spare);
    moveLast(spare, lacking, called);
    Helpers::Shuffle(called);
    Helpers::Shuffle(held);
    for (auto* part : {&called, &spare, &held}) _ballNumbers.insert(_ballNumbers.end(), part->begin(), part->end());
    return true;
}

// At the forced places comes a number that the player has.
void BingoGameGenerator::setUpCellsAndBallNumbers() {
    std::vector<int32_t> wanted;
    for (BingoGameGeneratorCardData& plan : _bingoCardData) {
        plan.setupCellNums(_ballNumbers, _ballsCalledBeforeGameEnd);
        for (int32_t number : plan.ballsThatWillBeCalled())
            if (!std::ranges::count(wanted, number)) wanted.push_back(number);
    }
    Helpers::Shuffle(wanted);
    for (size_t at = 0; at < std::min(_forcedDesiredDaubs.size(), wanted.size()); ++at) {
        auto place = static_cast<size_t>(_forcedDesiredDaubs[at]);
        if (place >= _ballNumbers.size()) return;
        std::swap(*std::ranges::find(_ballNumbers, wanted[at]), _ballNumbers[place]);
    }
}

// For developers

void BingoGameGenerator::logBallNums() const {
    Helpers::Log("==========\n ");
    for (int32_t number : _ballNumbers) Helpers::Log(std::to_string(number));
    Helpers::Log("==========\n ");
}
void BingoGameGenerator::logCardInfoWithBingos() const {
    for (int32_t card = 0; const BingoGameGeneratorCardData& plan : _bingoCardData) plan.log(card++);
}
void BingoGameGenerator::logCardInfoWithNumbers() const {
    for (int32_t card = 0; const BingoGameGeneratorCardData& plan : _bingoCardData) plan.logCellNums(card++);
}
