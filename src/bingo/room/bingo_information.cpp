/*
 * Takes the server's reply for a new round, turns it into the rules and the items of each card,
 * and then answers questions about the local player's cards. initialize settles the kind of round
 * first, because the choice of items and the set-up of the generator depend on it, and announces
 * the results through events only at the end. Dropped, generated and rigged items end up in
 * per-card sets that GetCardItems reads. The later queries go through the player held by
 * ActiveCards, except for missed cells, which come from a list that setUpCellList must fill first.
 * Sounds for daubs and prizes are handed out from here as well.
 */
#include "bingo/room/bingo_information.hpp"

#include "base/registry/enum_info.hpp"
#include "base/value/contents.hpp"
#include "base/value/convert.hpp"
#include "bingo/caller/bingo_ball_caller.hpp"
#include "bingo/card/patterns.hpp"
#include "bingo/flow/abandon.hpp"
#include "bingo/generator/bingo_game_generator.hpp"
#include "bingo/player/active_cards.hpp"
#include "bingo/player/power_up_manager.hpp"
#include "bingo/room/round_settings.hpp"
#include "common/base/conversions.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/constants_bingo.hpp"
#include "common/settings/logging.hpp"
#include "common/settings/settings.hpp"
#include "data/ml/features/feature_link.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "engine/scene/object.hpp"
#include "framework/root/game.hpp"
#include "framework/root/start_up.hpp"
#include "framework/screens/context.hpp"
#include "framework/screens/modal_screen_transition.hpp"
#include "services/notifications/notification_wrapper.hpp"

// The compiler does not compare a quoted name with the member beside it, so renaming a member
// leaves the registered name as it was.
const ClassInfo BingoInformation::info(
    "BingoInformation", &Component::info, makes<BingoInformation>(),
    {field("_roomOpeningSound", &BingoInformation::_roomOpeningSound),
     field("_startSound", &BingoInformation::_startSound), field("_daubSounds", &BingoInformation::_daubSounds),
     field("_badDaub", &BingoInformation::_badDaub), field("_itemsGenerated", &BingoInformation::_itemsGenerated),
     field("_collectionDaubbed", &BingoInformation::_collectionDaubbed),
     field("_instantWinDaubbed", &BingoInformation::_instantWinDaubbed),
     field("_doubleXPDaubbed", &BingoInformation::_doubleXPDaubbed),
     field("_doublePayoutDaubbed", &BingoInformation::_doublePayoutDaubbed),
     field("_chestDaubbed", &BingoInformation::_chestDaubbed),
     field("_miniGameDaubbed", &BingoInformation::_miniGameDaubbed),
     field("_singleDaubbed", &BingoInformation::_singleDaubbed),
     field("_doubleDaubbed", &BingoInformation::_doubleDaubbed),
     field("_clubBallDaubbed", &BingoInformation::_clubBallDaubbed),
     field("_puzzlePieceDaubbed", &BingoInformation::_puzzlePieceDaubbed)},
    {method("itemsHidden", &BingoInformation::itemsHidden), method("missedDaubs", &BingoInformation::missedDaubs),
     method("daubMissing", &BingoInformation::daubMissing), method("duabedOne", &BingoInformation::duabedOne),
     method("daubedTwo", &BingoInformation::daubedTwo), method("bingoOne", &BingoInformation::bingoOne),
     method("bingoTwo", &BingoInformation::bingoTwo), method("bingoThree", &BingoInformation::bingoThree),
     method("daubInstanceWin", &BingoInformation::daubInstanceWin),
     method("powerupCharged", &BingoInformation::powerupCharged), method("powerupUsed", &BingoInformation::powerupUsed),
     method("daubDoublePayout", &BingoInformation::daubDoublePayout),
     method("daubDoubleXP", &BingoInformation::daubDoubleXP), method("daubChest", &BingoInformation::daubChest),
     method("daubMinigame", &BingoInformation::daubMinigame), method("useDoubleDaub", &BingoInformation::useDoubleDaub),
     method("addListener", &BingoInformation::addListener)});

namespace {
using RuleSet = BingoInformation::RuleSet;
// Serves two purposes: it gives the spelling used in the room's data, and ruleSetOf checks with it
// that a value which was read is one of the enumerators.
const EnumNames<RuleSet> ruleSetNames("RuleSet", {{"BingosLeft", RuleSet::BingosLeft},
                                                  {"BallsLeft", RuleSet::BallsLeft},
                                                  {"BallsLeftWithAddMore", RuleSet::BallsLeftWithAddMore}});

// Lets other code ask for the boost level without knowing the bingo screen. Outside a round, or
// before initialize has stored the settings, the level is 0.
class BrightnessOfTheRoom : public RoundLink {
    int32_t cardBoostLevel() override {
        auto* information = Context::Get<BingoInformation>();
        return information && information->bingoRoomSettings() ? information->bingoRoomSettings()->boostLevel() : 0;
    }
};
const StartUp::Link<RoundLink, BrightnessOfTheRoom> roundLink;

// Missing rules, a missing entry and an unknown value all end in BallsLeft with a log entry, so a
// round can still be played.
RuleSet ruleSetOf(const TypeRowPtr& rules) {
    const Value* written = rules ? rules->find("ruleset") : nullptr;
    std::optional<RuleSet> read = written ? ReadAs<RuleSet>::read(*written) : std::nullopt;
    if (read && !ruleSetNames.nameOf(static_cast<int64_t>(*read)).empty()) return *read;
    Log::error("The room has no known \"ruleset\".");
    return RuleSet::BallsLeft;
}

// The null that comes back for a missing row is what makes the round plain; callers have to check
// for it.
TypeRowPtr rowOfKindOfRound(const char* table, int32_t id) {
    TypeRowPtr row = TypeSelect::Select(table, id);
    if (!row)
        Log::error(std::string("\"") + table + "\" has no row " + std::to_string(id) + ": a plain round instead.");
    return row;
}

// So many items that count one each; no card has room for more.
int32_t takeAmount(Map& item) {
    // The amount is read before it is overwritten. An item with amount 3 returns 3 and then says 1
    // itself, so the caller can make three items that count one each instead of three that count
    // three. A negative amount makes no items, as the callers' loops do not run.
    int32_t amount = Helpers::ToInt32(item["amount"]);
    item.set("amount", 1);
    return std::min(amount, BingoCard::maxDaubs);
}

// Count may be a member function of the card or a lambda, thanks to std::invoke. A player without
// cards gives 0.
template <class Count>
int32_t sumOver(const BingoPlayer& player, Count count) {
    int32_t sum = 0;
    for (auto& card : player.cards()) sum += std::invoke(count, *card);
    return sum;
}
}  // namespace

// Setting up

void BingoInformation::initialize(BingoRoomSettingsPtr roomSettings, int32_t cardAmount, const Value& reply) {
    NotificationWrapper::DisableUntilLaterIAM();
    NotificationWrapper::DisableContentCards();
    Helpers::BigDataLog(Helpers::Log_type::Modals, "BingoCore", "open");
    // Done before the reply is checked, so the screen is uncovered on the way out of a failed
    // round too.
    ModalScreenTransition::uncover();
    // A reply without a readable code compares unequal to 1 and is treated as a failure. No member
    // has been set by then and no event is raised.
    if (!roomSettings || Convert::integer(reply["code"]) != 1) return bingo::abandonRound();

    _cardAmount = _threads = cardAmount;
    _bingoRoomSettings = std::move(roomSettings);
    // Must be settled before parseServerData, which decides by it whether the round gets rigged or
    // dropped items.
    if (int32_t rigged = Game::Me()->personal()->getInt("next_rigged_id"); rigged > 0)
        _riggedRow = rowOfKindOfRound("bingo_rooms_rigged", rigged);
    parseServerData(reply);
    _ruleSet = ruleSetOf(_bingoRoomSettings->bingoRoomRules());
    chooseGeneration(reply);

    // Listeners read more than the argument they are given: PowerUpManager::setUpRoom, for one,
    // looks at the rigged rows. All fields therefore have to be filled before the first of these
    // events.
    onInitialized();
    onRulesAvailable(_ruleSet);
    onCardAmountAvailable(_cardAmount);
    onSettingsAvailable(_bingoRoomSettings);
    if (int32_t planned = plannedItems()) addListener(planned);
}

// Adds up values, not pieces, and only for cards that are in play, although addRiggedItems fills a
// set for every possible card. A round without rigged items gives 0, and initialize then adds no
// listener.
int32_t BingoInformation::plannedItems() const {
    int32_t sum = 0;
    for (int32_t card = 0; card < _cardAmount; ++card)
        for (const CardItemPtr& item : GetCardItems(card, true)) sum += item->value();
    return sum;
}

void BingoInformation::parseServerData(const Value& reply) {
    // Kept as a deep copy because it stays in use after the reply is gone; addGeneratedItems below
    // reads it.
    _generationData = reply["itemsGenerated"].deepCopy();
    if (isRigged())
        addRiggedItems();
    else
        addDroppedItems(reply["itemDrops"].deepCopy());
    // A rigged round gets generated items only if its row asks for them, while a plain one goes
    // there every time.
    if (!isRigged() || _riggedRow->getInt("rig_item_generation") > 0) addGeneratedItems();

    chosenPuzzlePieces = bingo::numbersOf(reply["chosenPuzzlePieces"]);
    // Pads with zeros so that each possible card has an entry. Two numbers in the reply stay in
    // front and the rest become 0; a longer list is not cut.
    chosenPuzzlePieces.resize(std::max<size_t>(chosenPuzzlePieces.size(), bingo::mostCards));
    chosenClubBalls = bingo::numbersOf(reply["chosenClubBalls"]);
    chosenBonusXP = bingo::numbersOf(reply["chosenBonusXP"]);
    _witchHatCellPrizes = listIn(reply["witchHatData"]);
}

void BingoInformation::addRiggedItems() {
    if (!_riggedRow->hasColumn("card_items")) return;
    for (auto& [name, item] : mapIn(_riggedRow->getJson("card_items"))) {
        // This is an amount per card: 2 gives two items to each card. They are made inside the
        // loop, so no two places share one object.
        int32_t amount = std::min(Helpers::ToInt32(item["amount_per_card"]), BingoCard::maxDaubs);
        for (int32_t card = 0; card < bingo::mostCards; ++card)
            for (int32_t i = 0; i < amount; ++i)
                _cardRiggedItemSets[card].push_back(std::make_shared<CardItem>(mapIn(item)));
    }
}

// What the room's operation says about an item wins over what the server says.
void BingoInformation::addDroppedItems(const Value& drops) {
    const Value& overrides = _bingoRoomSettings->data()["item_overrides"];
    // The drops are nested by card, then by row set, then as a list. The card keys count from 1,
    // which GetCardItems allows for.
    for (auto& [card, rowSets] : mapIn(drops))
        for (auto& [rowSet, items] : mapIn(rowSets))
            for (const Value& item : listIn(items)) {
                Map dropped = mapIn(item);
                int32_t id = Helpers::ToInt32(dropped["id"]), amount = takeAmount(dropped);
                // The overrides form the base and the server's fields only fill the gaps. If the
                // server sends amount 3 and a name, and the override has another name, three items
                // are made, each with the override's name and amount 1.
                Map fields = mapIn(overrides[rowSet.view()][std::to_string(id)]);
                for (auto& [key, value] : dropped)
                    if (!fields.has(key)) fields.set(key, value);
                if (!fields.has("rowSet")) fields.set("rowSet", rowSet);

                // Looks at what the server sent, not at the merged fields, so a "prefab" that
                // comes only from an override does not turn the multiplier on.
                auto multiply = dropped.has("prefab") ? CardItem::Multiply::ByRoom : CardItem::Multiply::No;
                for (int32_t i = 0; i < amount; ++i)
                    _cardItemSets[Helpers::ToInt32(card)].push_back(
                        std::make_shared<CardItem>(rowSet, id, fields, 1, multiply));
            }
}

void BingoInformation::addGeneratedItems() {
    // With the setting off, the generated items stay in _generationData and none reach the card
    // sets. Otherwise they are appended behind the dropped ones of the same card.
    if (!Helpers::settingBool("reward_multiplier_active", false)) return;
    for (auto& [card, items] : mapIn(_generationData))
        for (const Value& item : listIn(items)) {
            Map generated = mapIn(item);
            for (int32_t left = takeAmount(generated); left > 0; --left)
                _cardItemSets[Helpers::ToInt32(card)].push_back(
                    std::make_shared<CardItem>(generated, CardItem::Multiply::ByRoom));
        }
}

void BingoInformation::chooseGeneration(const Value& reply) {
    auto* generator = object().get<BingoGameGenerator>();
    if (!generator) return;
    const Value& riggedGame = reply["rigged_game_type_id"];
    // A story game comes before grading. If the reply names one and the setting is on, but the row
    // is missing, the round is plain and not graded either.
    if (!riggedGame.none() && bingo::switchedOn(Constants::Settings::FTUERiggedProgression)) {
        _riggedStoryChapterBingoGame = rowOfKindOfRound("bingo_rigged_games", Helpers::ToInt32(riggedGame));
        if (_riggedStoryChapterBingoGame) generator->setUpRiggedGameData(*_riggedStoryChapterBingoGame);
    } else if (!isRigged() && bingo::switchedOn(Constants::Settings::GameGrading)) {
        TypeRowPtr grade = rowOfKindOfRound("bingo_game_grades", Game::Me()->personal()->getInt("game_grade_id"));
        // Stays false when the grade's row is missing, in step with the generator, which is then
        // not set up for grading.
        _graded = grade != nullptr;
        if (grade) generator->setUpGradedBingoGame(grade, _cardAmount);
    }
}

// The order of the tests matters, as there is no row to read unless the round is rigged. A rigged
// round may fix the values of some cards and leave others open.
bool BingoInformation::isCardRigged(int32_t cardId) const {
    return isRigged() && _riggedRow->hasColumn("card_values") &&
           !_riggedRow->getJson("card_values")[std::to_string(cardId)].none();
}

std::vector<CardItemPtr> BingoInformation::GetCardItems(int32_t cardId, bool riggedItems) const {
    auto& sets = riggedItems ? _cardRiggedItemSets : _cardItemSets;
    // The two sets count differently: rigged ones from 0, the others from 1 as in the server's
    // reply. Card 0 is therefore found under 0 or under 1. The vector returned is a copy, but its
    // items are shared with the set.
    auto found = sets.find(riggedItems ? cardId : cardId + 1);
    return found == sets.end() ? std::vector<CardItemPtr>() : found->second;
}

void BingoInformation::hiddenItems() {
    // _threads starts at the number of cards, so one call for each card brings it to 0.
    --_threads;
}

// The player's cards

BingoPlayer& BingoInformation::player() const {
    auto* cards = object().get<ActiveCards>();
    if (!cards) throw GameError("the bingo screen has no ActiveCards");
    return cards->player();
}

// Lists one place on all cards before going on to the next: with two cards, column 0 row 0 of
// both, then column 0 row 1 of both. The pointers lead into cells that the cards own, so the list
// has to be built again when cards are added or removed.
void BingoInformation::setUpCellList() {
    _allCells.clear();
    auto& cards = player().cards();
    for (int column = 0; column < bingo::side; ++column)
        for (int row = 0; row < bingo::side; ++row)
            for (auto& card : cards) _allCells.push_back(&card->cell(column, row));
}

BingoInformation::Cells BingoInformation::missedCells() const {
    Cells missed;
    auto* caller = object().get<BingoBallCaller>();
    // A missed cell is unflagged although its number has been called. Without a caller nothing
    // counts as missed.
    for (BingoCardCell* cell : _allCells)
        if (caller && !cell->flag() && caller->wasCalled(cell->letter(), cell->number())) missed.push_back(cell);
    return missed;
}

int32_t BingoInformation::missedDaubs() const {
    bingo::CellSet places = 0;
    // Counts places, not cells, as each place has one bit. If the same place is missed on two
    // cards and another on one of them, there are three cells but the result is 2.
    for (BingoCardCell* cell : missedCells()) places |= bingo::cellBit(cell->column(), cell->row());
    return std::popcount(places);
}

void BingoInformation::daubMissing() {
    // The list is complete before the first daub, so changing flags does not disturb the loop.
    // Reason Free keeps these daubs from charging a power-up, which only called ones do.
    for (BingoCardCell* cell : missedCells()) cell->requestDaub(BingoCardCell::Reason::Free);
}

int32_t BingoInformation::availableDaubCount() const {
    return sumOver(player(), &BingoCard::remainingSpaces);
}
int32_t BingoInformation::getDaubCount() const {
    return player().totalDaubCount();
}
int32_t BingoInformation::getBingoCount() const {
    // Unlike the player's numBingos, this counts a full card as one more. A full card with three
    // bingos and one instant win gives 5.
    return sumOver(player(),
                   [](BingoCard& card) { return card.bingoCount() + card.instantWins() + card.hasBlackout(); });
}
bool BingoInformation::hadInstant() const {
    return sumOver(player(), &BingoCard::instantWins) > 0;
}

bool BingoInformation::powerupCharged() const {
    // The manager exists only for the local player, and the pointer is not checked here or in the
    // similar queries below.
    return player().powerUpManager()->powerUpReady();
}
bool BingoInformation::powerupUsed() const {
    // Progress is also 0 before the first daub of the round, which is why useDoubleDaub asks for
    // the number of uses as well.
    return player().powerUpManager()->progress() == 0;
}
bool BingoInformation::daubDoublePayout() const {
    return player().doublePayout();
}
bool BingoInformation::daubDoubleXP() const {
    return player().doubleXp();
}
bool BingoInformation::daubChest() const {
    return player().chests() > 0;
}
bool BingoInformation::daubMinigame() const {
    return player().bonusGames() > 0;
}
bool BingoInformation::useDoubleDaub() const {
    return player().powerUpManager()->getPowerupUsed(Constants::PowerUps::DoubleDaubId) > 0 && powerupUsed();
}
void BingoInformation::addListener(int32_t target) {
    player().addListener(target);
}

// Sounds

SoundClipPtr BingoInformation::getDaubSound() {
    // Goes through the sounds in turn: with three it gives 0, 1, 2 and then 0 again. The test for
    // an empty list also prevents a remainder by zero.
    return _daubSounds.empty() ? nullptr : _daubSounds[_daubSoundIndex++ % _daubSounds.size()];
}

SoundClipPtr BingoInformation::prizeSound(int32_t prizeTypeId) const {
    using namespace Constants::CellPrizes;
    // The pairs hold references, so building the table copies no clips. A prize kind that is not
    // listed gives a null clip, and a new kind needs a row here to be heard.
    const std::pair<int32_t, const SoundClipPtr&> sounds[] = {{ChestId, _chestDaubbed},
                                                              {DoublePointsId, _doubleXPDaubbed},
                                                              {MiniGameId, _miniGameDaubbed},
                                                              {DoublePayoutId, _doublePayoutDaubbed},
                                                              {InstantWinId, _instantWinDaubbed},
                                                              {ClubBallId, _clubBallDaubbed},
                                                              {PuzzlePieceId, _puzzlePieceDaubbed},
                                                              {SingleDaubId, _singleDaubbed},
                                                              {DoubleDaubId, _doubleDaubbed},
                                                              {CardItemId, _collectionDaubbed}};
    for (auto& [kind, sound] : sounds)
        if (kind == prizeTypeId) return sound;
    return {};
}
