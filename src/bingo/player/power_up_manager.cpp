/*
 * Turns daubs of called numbers into a charge, draws a power-up by weighted chance when the charge
 * is full, and carries it out when it is used. The room's settings supply the limits and the
 * charge size, so setUpRoom has to run before the first daub counts. From then on charge,
 * preparePowerUp, requestUse and rollOver form a loop, with _status, _powerUp and _progress as the
 * state they share. Stock and price are booked locally at the moment of use, and the server is
 * told afterwards. The display hears of each step through events and decides when a waiting
 * power-up is used.
 */
#include "bingo/player/power_up_manager.hpp"

#include "base/value/convert.hpp"
#include "bingo/flow/bingo_ender.hpp"
#include "bingo/flow/bingo_game_logger.hpp"
#include "bingo/flow/bingo_state.hpp"
#include "bingo/flow/going_on.hpp"
#include "bingo/player/active_cards.hpp"
#include "bingo/room/bingo_information.hpp"
#include "bingo/room/round_settings.hpp"
#include "common/audio/sound_player.hpp"
#include "common/rules/feature_unlocks.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/constants_bingo.hpp"
#include "common/settings/settings.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "features/store/shop/open_shop.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "framework/root/game.hpp"
#include "net/commands/round/round.hpp"
#include "sync/local/local_inventory_manager.hpp"

namespace {
// Needs the player's own "auto_play" switch and a last room whose boost level is in the
// "fast_mode_boost_levels" setting. A missing user or room row means no. The constructor asks
// once, so a change during the round has no effect on _fastmode.
bool playsFast() {
    TabulonRowPtr personal = Game::Me() ? Game::Me()->personal() : nullptr;
    if (!personal || !personal->getBool("auto_play")) return false;
    TypeRowPtr room = TypeSelect::Select("bingo_rooms", personal->getInt("last_bingo_room"));
    return room &&
           std::ranges::count(Helpers::settingListInt("fast_mode_boost_levels"), room->getInt("card_boost_level"));
}

// Runs when the server has answered a use and when the shop closes, the two moments at which a
// locally changed ticket count may differ from the real one.
void showTruePinkTickets() {
    if (LocalInventoryManager* shown = LocalInventoryManager::Instance())
        shown->resetLocalRow("currencies", {Constants::Currencies::PinkTicketId});
}
}  // namespace

PowerUpManager::PowerUpManager(BingoPlayer& bingoPlayer, BingoInformation& bingoInformation)
    : _bingoPlayer(bingoPlayer),
      _bingoInformation(bingoInformation),
      _lastPowerUp(TypeSelect::Select("power_ups", Constants::PowerUps::FreeDaubId)),
      _fastmode(playsFast()) {
    // The room's rules are not known yet at construction, so everything that depends on them waits
    // for this event.
    bingoInformation.onSettingsAvailable.add(this, &PowerUpManager::setUpRoom);
    bingoPlayer.onDaubbed.add(this, &PowerUpManager::charge);
    bingoPlayer.onGotDoubleXp.add(this, &PowerUpManager::exchangeWhatIsWon);
    bingoPlayer.onGotDoublePayout.add(this, &PowerUpManager::exchangeWhatIsWon);
}

void PowerUpManager::setUpRoom(const BingoRoomSettingsPtr& settings) {
    if (const TypeRowPtr& rules = settings->bingoRoomRules())
        _activePowerUpTypes = bingo::numbersOf(*rules, "active_powerups");
    // The allowed types above must be read before inStock() is called below, because allowed()
    // filters by them. Without room rules that list stays empty and only a rigged order can supply
    // a power-up.
    _rarityGroup = settings->rule("active_rarity_weight_id");
    _daubsPerPowerup = settings->rule("daubs_per_powerup");
    // setDaubs divides by this number, so zero must not get through.
    if (_daubsPerPowerup < 1) {
        Log::error("The room's \"daubs_per_powerup\" must be above 0.");
        _daubsPerPowerup = 10;
    }
    _noInventory = inStock().empty();

    // BingoInformation picks both rigged rows before it raises onSettingsAvailable, so they can be
    // read here. A story chapter's order wins over that of a rigged room.
    if (const TypeRowPtr& game = _bingoInformation.riggedStoryChapterBingoGame())
        _riggedList = bingo::numbersOf(*game, "game_forced_powerup_order");
    else if (_bingoInformation.isRigged())
        _riggedList = bingo::numbersOf(*_bingoInformation.riggedRow(), "power_up_order");
}

// Charging

void PowerUpManager::charge(BingoCardCell&, BingoCardCell::Reason reason) {
    // Free daubs do not charge; otherwise a power-up that daubs would help to pay for the next
    // one.
    if (reason != BingoCardCell::Reason::Called) return;
    setDaubs(_daubs + 1);
    // The exact comparison with 1 works because setDaubs caps the quotient at 1. With 10 daubs per
    // power-up, the tenth daub draws one. An eleventh on the full charge goes to _rollOverDaubs if
    // automatic use is on, and is otherwise lost to the next charge. At most one full charge is
    // carried over.
    if (_progress == 1) {
        if (_status == PowerUpStatus::NotReady && !_powerUp)
            preparePowerUp();
        else if (_autoPowerupEnabled)
            _rollOverDaubs = std::min(_rollOverDaubs + 1, _daubsPerPowerup);
    }
    onProgressChange(_progress);
}

// _daubs itself is not capped, only the progress: 3 of 10 gives 0.3, and 12 of 10 gives 1 while
// _daubs stays 12.
void PowerUpManager::setDaubs(int32_t daubs) {
    _daubs = daubs;
    _progress = std::min(static_cast<float>(daubs) / static_cast<float>(_daubsPerPowerup), 1.f);
}

// Drawing

// What the room allows, and may still be used in this round.
std::vector<TypeRowPtr> PowerUpManager::allowed() const {
    std::vector<TypeRowPtr> rows;
    for (TypeRow& row : TypeSelect::Select("power_ups")) {
        // A "max" of 0 means no limit. With a "max" of 2, the power-up drops out once it has been
        // counted twice in this round.
        int32_t id = row.id(), most = row.getInt("max");
        if (!std::ranges::count(_activePowerUpTypes, id) || (most > 0 && getPowerupUsed(id) >= most)) continue;
        if (hasItsEffect(row)) continue;
        if (id != Constants::PowerUps::MinigameId || Helpers::IsFeatureUnlocked(Constants::FeatureUnlocks::MinigameId))
            rows.push_back(row.shared());
    }
    return rows;
}

// A round is doubled once.
bool PowerUpManager::hasItsEffect(const TypeRow& powerUp) const {
    Text method = powerUp.getString("use_method");
    return (method == "doubleXP" && _bingoPlayer.doubleXp()) ||
           (method == "doublePayout" && _bingoPlayer.doublePayout());
}

// Runs when a doubling prize is won. If the waiting power-up would double the same thing, another
// is drawn; allowed() no longer offers the old one, since hasItsEffect now holds for it. Nothing
// is exchanged while a power-up is being consumed, because the status is then not Ready.
void PowerUpManager::exchangeWhatIsWon() {
    if (!powerUpReady() || !_powerUp || !hasItsEffect(*_powerUp)) return;
    preparePowerUp();
    onExchanged();
}

std::vector<TypeRowPtr> PowerUpManager::inStock() const {
    std::vector<TypeRowPtr> rows = allowed();
    std::erase_if(rows, [&](const TypeRowPtr& row) { return !_bingoPlayer.canAffordPowerUp(row->id()); });
    return rows;
}

// The price is not looked at here, so a power-up he cannot pay for may still be drawn. canUse
// holds it back until he has the tickets.
std::vector<TypeRowPtr> PowerUpManager::forSale() const {
    std::vector<TypeRowPtr> rows = allowed();
    std::erase_if(rows, [&](const TypeRowPtr& row) { return std::ranges::count(_usedLimitedPowerups, row->id()); });
    return rows;
}

// For the last few balls a daub is worth more than a prize that would hardly be found.
std::vector<TypeRowPtr> PowerUpManager::worthNow(std::vector<TypeRowPtr> candidates) const {
    // Prizes are dropped only if something else remains, so a list made up of prizes alone comes
    // back whole and the draw does not fail for this reason.
    auto prize = [](const TypeRowPtr& row) { return hidesPrize(*row); };
    auto* ender = _bingoInformation.object().get<BingoEnder>();
    if (ender && ender->nearlyOver() && !std::ranges::all_of(candidates, prize)) std::erase_if(candidates, prize);
    return candidates;
}

bool PowerUpManager::noItemsUsable() const {
    return inStock().empty() && forSale().empty();
}

void PowerUpManager::preparePowerUp() {
    // The status becomes Ready even if nothing can be drawn. _powerUp is then null, so canUse
    // refuses, and onStockupClosed can call this again for another attempt.
    _status = PowerUpStatus::Ready;
    if (chooseRigged()) return;

    std::vector<TypeRowPtr> own = inStock();
    _noInventory = own.empty();
    // His own stock comes first; the purchasable ones are considered only when he has none at all.
    _powerUp = draw(worthNow(_noInventory ? forSale() : own));
    if (!_powerUp) return onNoInventory();
    _lastPowerUp = _powerUp;
    onPowerUpSet(_lastPowerUp, _noInventory);
}

bool PowerUpManager::chooseRigged() {
    // Entries he lacks are passed over, and for good once a later one is taken. With the order 4,
    // 7, 5 and no 4 in stock, 7 is chosen and the next search starts at 5. If nothing fits, the
    // index stays, so the same entries are tried again at the next draw.
    for (size_t at = _riggedIndex; at < _riggedList.size(); ++at) {
        TypeRowPtr row = TypeSelect::Select("power_ups", _riggedList[at]);
        if (!row || !_bingoPlayer.canAffordPowerUp(row->id())) continue;
        _powerUp = row;
        ++_powerupUsed[row->id()];
        _riggedIndex = at + 1;
        return true;
    }
    return false;
}

// First a rarity, then one of its power-ups.
TypeRowPtr PowerUpManager::draw(const std::vector<TypeRowPtr>& candidates) const {
    if (candidates.empty()) return {};
    TypeTablePtr weights = TypeSelect::Select("rarity_drop_weights");
    if (weights)
        weights = weights->filter([&](const TypeRow& row) {
            // Only rarities that some candidate has stay in the running, so the rarity drawn
            // cannot leave the second draw empty. If the candidates have rarities 1 and 3, and the
            // weights for 1, 2 and 3 are 70, 20 and 10, rarity 1 comes up in 70 of 80 cases.
            return row.getInt("group_id") == _rarityGroup && std::ranges::any_of(candidates, [&](auto& powerUp) {
                       return powerUp->getInt("rarity") == row.getInt("rarity_id");
                   });
        });
    TypeRowPtr rarity = weights && weights->count() > 0 ? weights->weightedRandom("weight") : nullptr;
    if (!rarity) Log::error("\"rarity_drop_weights\" lacks rows of the group " + std::to_string(_rarityGroup));

    // Without a rarity row all candidates compete by their own weight alone.
    auto drawable = [&](const TypeRow& row) {
        return std::ranges::count(candidates, row.id(), &TypeRow::id) &&
               (!rarity || row.getInt("rarity") == rarity->getInt("rarity_id"));
    };
    return TypeSelect::Select("power_ups")->filter(drawable)->weightedRandom("weight");
}

// Using

bool PowerUpManager::canAffordCurrentPowerup() const {
    return _lastPowerUp && _lastPowerUp->getZML(Constants::PowerUps::PowerUpCostFlag)->canAfford();
}

// Every method but the two that daub counts as a prize, including one that apply does not know.
bool PowerUpManager::hidesPrize(const TypeRow& powerUp) {
    Text method = powerUp.getString("use_method");
    return method != "freeDaub" && method != "doubleDaub";
}

bool PowerUpManager::canUse() const {
    return _powerUp && powerUpReady() && (_bingoPlayer.canAffordPowerUp(_powerUp->id()) || canAffordCurrentPowerup());
}

void PowerUpManager::requestUse() {
    if (!canUse()) return;
    // Must be asked before updateAvailability lowers the stock: after the last one is taken, the
    // answer would wrongly be that it was bought.
    bool bought = !_bingoPlayer.canAffordPowerUp(_powerUp->id());

    _tutorialPowerup = false;
    setDaubs(0);
    if (_usePowerUp) SoundPlayer::PlaySoundClip(_usePowerUp);
    _status = PowerUpStatus::Consuming;
    Object& screen = _bingoInformation.object();
    if (screen.get<BingoState>()->afterGame()) return;

    // Holds the row on its own, since _powerUp is cleared before the server call that still needs
    // the id.
    TypeRowPtr used = _powerUp;
    updateAvailability(*used);
    onPowerUpUse(used);
    apply(*used);
    _powerUp = nullptr;
    Server::PowerUpsUse(used->id(), _autoPowerupEnabled, _bingoInformation.bingoRoomSettings()->id(), bought,
                        [](const ServerRequest&) { showTruePinkTickets(); });
    if (auto* logger = screen.get<BingoGameLogger>()) logger->triggerLog();
    rollOver();
}

// The stock or the price goes down at once, so that the next one can rely on it; the server's answer has the last word.
void PowerUpManager::updateAvailability(const TypeRow& powerUp) {
    ++_powerupUsed[powerUp.id()];
    TabulonRowPtr stock = (*Game::Me())["power_ups"]->getOrCreate(powerUp.id());
    int32_t amount = stock->getInt("amount");
    // Either one piece of stock or the price is taken, never both.
    if (amount > 0)
        stock->set("amount", amount - 1);
    else
        powerUp.getZML(Constants::PowerUps::PowerUpCostFlag)->charge();
    // The last piece has just gone, so forSale leaves this power-up out from now on. One that was
    // bought from an amount of 0 is not listed and may be offered again.
    if (amount == 1) _usedLimitedPowerups.push_back(powerUp.id());
    _noInventory = inStock().empty();
}

void PowerUpManager::apply(const TypeRow& powerUp) {
    using namespace Constants::CellPrizes;
    // A method either daubs a number of times or hides one prize for a later daub; a prize of 0
    // means none. A new "use_method" needs a row here, and one in hidesPrize if it hides nothing.
    struct Effect {
        std::string_view method;
        int daubs;
        int32_t prize;
    };
    constexpr Effect effects[] = {{"freeDaub", 1, 0},
                                  {"doubleDaub", 2, 0},
                                  {"chest", 0, ChestId},
                                  {"doubleXP", 0, DoublePointsId},
                                  {"bonusGame", 0, MiniGameId},
                                  {"doublePayout", 0, DoublePayoutId},
                                  {"instantWin", 0, InstantWinId}};
    Text method = powerUp.getString("use_method");
    const Effect* effect = std::ranges::find(effects, method.view(), &Effect::method);
    if (effect == std::end(effects)) return Log::error("No power-up works by \"" + method.string() + "\".");
    for (int i = 0; i < effect->daubs; ++i) _bingoPlayer.freeDaubs();
    if (effect->prize) _bingoPlayer.hidePrize(effect->prize);
}

void PowerUpManager::rollOver() {
    _status = PowerUpStatus::NotReady;
    // The kept daubs are taken and reset in one step, so they count once. If they fill the charge,
    // the next power-up is drawn right away, before the bank is checked and the display is told.
    setDaubs(std::exchange(_rollOverDaubs, 0));
    if (_progress == 1) preparePowerUp();
    checkBankedPowerUp();
    onProgressChange(_progress);
}

int32_t PowerUpManager::getPowerupUsed(int32_t id) const {
    auto found = _powerupUsed.find(id);
    return found == _powerupUsed.end() ? 0 : found->second;
}

int32_t PowerUpManager::powerUpsUsed() const {
    int32_t sum = 0;
    for (auto [id, uses] : _powerupUsed) sum += uses;
    return sum;
}

// By itself

void PowerUpManager::autoPowerUpFlow() {
    if (!_autoPowerupEnabled) return;
    // Whether the game is still being played is asked when the action runs, not when it is
    // scheduled, as the round may end during the delay.
    Action due = whileAlive(&_bingoInformation, [this] {
        if (_bingoInformation.object().get<BingoState>()->playing()) onAutoPowerUpUsed();
    });
    Game::DelayedCallback([due] { bingo::whenRoundMayGoOn(due); }, 0.5);
}

void PowerUpManager::toggleAutoPowerUp() {
    if (_fastmode || _bingoInformation.object().get<ActiveCards>()->tutorial()) return;
    // The flag changes only on the server's word, and a reply without "active" counts as off. The
    // event is raised after a failure too, so that the display can return to the real state.
    Server::PowerUpsAutoSet(!_autoPowerupEnabled, whileAlive(this, [this](const ServerRequest& reply) {
        if (reply.wasSuccessful()) _autoPowerupEnabled = Convert::integer(reply["active"]).value_or(0) != 0;
        onAutoPowerUpsUpdated();
    }));
}

bool PowerUpManager::nextDaubPowerUp() const {
    // Exact equality is meant: it holds when the charge has just been filled, and no longer once
    // further daubs have landed on it.
    return _daubs == _daubsPerPowerup && _autoPowerupEnabled && !inStock().empty();
}

void PowerUpManager::checkBankedPowerUp() {
    // A bank once noted survives switching automatic use off, as long as the charge stays full.
    _hasBankedPowerup = _progress == 1 && (_autoPowerupEnabled || _hasBankedPowerup);
}

void PowerUpManager::requestBankedPowerUp() {
    // Cleared before the event, so that a listener who asks already finds nothing banked.
    _hasBankedPowerup = false;
    onBankedPowerUp(_progress);
}

void PowerUpManager::openShop() {
    Helpers::OpenShop(ShopTab::PinkTickets, whileAlive(this, [this](MonoModal& shop) {
                          _shopOpen = true;
                          shop.onClose.add(this, [this] {
                              _shopOpen = false;
                              showTruePinkTickets();
                              onShopClosed();
                          });
                      }));
}
