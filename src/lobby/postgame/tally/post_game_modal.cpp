/*
 * Shows what a finished round has brought and leads the player on to the lobby or into the next
 * round. ModalProgressionPostGame::Make() fills in the winnings first, since the steps after it
 * read them; initialize() then looks up the room and picks the buttons, and picture, claims,
 * winnings and counters follow. Room and winnings serve the taps as well: cardCount chooses the
 * picture and is also the number of cards the next round is started with. In a story the next
 * round begins in another dialog, and this one stays open but invisible until that closes.
 */
#include "lobby/postgame/tally/post_game_modal.hpp"

#include "bingo/flow/bingo_prepare.hpp"
#include "bingo/player/active_cards.hpp"
#include "bingo/player/bingo_player.hpp"
#include "bingo/room/bingo_information.hpp"
#include "common/content/content_slot.hpp"
#include "common/game/screens.hpp"
#include "common/game/session.hpp"
#include "common/rules/payouts.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/logging.hpp"
#include "common/settings/settings.hpp"
#include "common/templates/templates.hpp"
#include "data/live/row_set.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "display/rules/ml_display.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/ui/button.hpp"
#include "features/puzzles/area/modal_puzzle_area.hpp"
#include "features/store/sale_dialogs/progression_sales.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/root/game.hpp"
#include "framework/screens/context.hpp"
#include "fx/text/polishing_text_tween.hpp"
#include "lobby/pregame/cards/shared_card_count_selector_v3.hpp"
#include "sync/events/event_sync.hpp"

const ClassInfo PostGameModal::info(
    "PostGameModal", &MonoModal::info, makes<PostGameModal>(),
    {field("_buttonsArea", &PostGameModal::_buttonsArea), field("_powerupsHolder", &PostGameModal::_powerupsHolder),
     field("_claimer", &PostGameModal::_claimer), field("_cardImage", &PostGameModal::_cardImage),
     field("_xpTween", &PostGameModal::_xpTween), field("_bingosAmountText", &PostGameModal::_bingosAmountText),
     field("_spotsMarked", &PostGameModal::_spotsMarked), field("_leave", &PostGameModal::_leave),
     field("_playAgainButton", &PostGameModal::_playAgainButton), field("_tryFour", &PostGameModal::_tryFour)},
    {method("tapLeave", &PostGameModal::tapLeave), method("tapClaimPuzzle", &PostGameModal::tapClaimPuzzle),
     method("tapNextRound", &PostGameModal::tapNextRound), method("tapFourCards", &PostGameModal::tapFourCards)});
// tapNextRound needs no entry of its own here: the base registers a pointer to a virtual method,
// and a call through it reaches the override.
const ClassInfo ModalProgressionPostGame::info("ModalProgressionPostGame", &PostGameModal::info,
                                               makes<ModalProgressionPostGame>(), {},
                                               {method("openSalesPack", &ModalProgressionPostGame::openSalesPack)});

namespace {
// Without a round around it there is no room, so the card picture stays as authored and the bingo
// counter runs to 0.
const DialogSample tallySample("a round on one sheet", [] {
    ModalProgressionPostGame::Make(
        {.clubBallsCount = 2, .bonusGamesCount = 1, .pinkTicketsWon = 3, .xpDelta = 240, .cardCount = 2});
});

void showButton(const Ref<Button>& button, bool shown) {
    if (button) button->object().setActive(shown);
}

// A missing rule counts as not met, so a button that depends on it stays hidden.
bool holds(const TabulonMLPtr& rule) {
    return rule && rule->canAfford();
}

// Stops at the first item that falls short. The user's rows are looked up by item and event
// together, so what was gathered in another event does not count, and an item without a row fails
// the whole collection.
bool hasWholeCollection(const EventSync::Event& event) {
    if (!TypeSelect::Exists("collection_items")) return false;
    for (TypeRow& item : TypeSelect::Select("collection_items")) {
        if (item.getInt("collection_id") != event.subType()) continue;
        TabulonRowPtr mine = Game::Me()->getRowSet("collection_items")->get(item.id(), event.id());
        if (!mine || mine->getInt("amount") <= item.getInt("amount_required")) return false;
    }
    return true;
}
}  // namespace

// What it shows

void PostGameModal::initialize() {
    constexpr int32_t mayLeave = 308;
    auto* round = Context::Get<BingoInformation>();
    _bingoRoom = round ? round->bingoRoomSettings() : nullptr;
    showButton(_leave, holds(Helpers::settingZML(mayLeave, 1)));
    showButton(_playAgainButton, mayPlayAgain());
    showButton(_tryFour, winnings.cardCount < 4 && holds(Helpers::settingZML("play_again_try_four")));
}

bool PostGameModal::mayPlayAgain() const {
    return _bingoRoom && _bingoRoom->bingoRoomMedia()->getZML("play_again_req")->canAfford();
}

void PostGameModal::setupStats(Action setUpCallback) {
    // Round and cards are looked up when the delay is over, not when it starts; if either is gone
    // by then, its counter gets 0.
    afterSeconds(0.3, [this, then = std::move(setUpCallback)] {
        auto* cards = Context::Get<ActiveCards>();
        auto* round = Context::Get<BingoInformation>();
        for (auto [counter, value] : {std::pair(_xpTween, winnings.xpDelta),
                                      {_bingosAmountText, round ? round->getBingoCount() : 0},
                                      {_spotsMarked, cards ? cards->player().totalDaubCount() : 0}}) {
            // Puts the counter at 0 without animation, so that the next call has a start to count
            // up from.
            counter->setValue(0, PolishingTextTween::AnimationMode::Never);
            counter->setValue(value, 0.25, {});
        }
        // Runs right after the counters have been started; it does not wait for them to arrive.
        if (then) then();
    });
}

void PostGameModal::fillWonPowerups() {
    TabulonMLPtr won = TabulonML::Make(List());
    if (!winnings.wonFromChest.empty()) won->merge(TabulonML::Make(winnings.wonFromChest));
    // Counts of zero add no entry. With 2 club balls, 1 bonus game, no puzzle pieces and 3 pink
    // tickets, the rule gets currency 13 += 2, 4 += 1 and 14 += 3, and nothing for 15.
    for (auto [currency, count] : {std::pair(13, winnings.clubBallsCount),
                                   {4, winnings.bonusGamesCount},
                                   {15, winnings.puzzlePieceCount},
                                   {14, winnings.pinkTicketsWon}})
        if (count > 0) won->merge(Helpers::CreatePayoutZML("currencies", currency, "+=", count));
    for (const CardItemPtr& item : winnings.cardItems) won->merge(item->getZML());
    _powerupsHolder->getBelow<MLDisplay>()->show(won);
}

void PostGameModal::setCardImg() {
    constexpr std::pair<const char*, const char*> names[] = {{"card_one", "pregame/cards-1"},
                                                             {"card_two", "pregame/cards-2"},
                                                             {"card_three", "pregame/cards-3"},
                                                             {"card_four", "pregame/cards-4"}};
    // The range check also protects the index below, which is cardCount - 1.
    if (!_cardImage || !_bingoRoom || winnings.cardCount < 1 || winnings.cardCount > 4) return;
    constexpr const char* own = "play_bingo_sprites";
    const TypeRowPtr& media = _bingoRoom->bingoRoomMedia();
    Map pictures = media->hasColumn(own) ? media->getJsonDictionary(own).value_or(Map()) : Map();
    auto [name, usual] = names[winnings.cardCount - 1];
    // A room's own picture wins over the usual one, card count by card count. For 2 cards the name
    // is card_two; if the room has no such entry, or no column at all, pregame/cards-2 is used.
    Helpers::SetContent(_cardImage.get(), pictures.has(name) ? pictures[name] : Value(usual));
}

void PostGameModal::checkforPuzzleOrCollection() {
    constexpr int32_t collectionEvent = 5;
    // The answer may come after the dialog has gone, hence whileAlive. The claimer is hidden only
    // once it is known that no finished, unclaimed puzzle is there.
    if (_claimer)
        Game::Me()->activePuzzleGet(whileAlive(this, [this](const TabulonRowPtr& puzzle) {
            if (puzzle && puzzle->getInt("completed") == 1 && puzzle->getInt("claimed") == 0)
                toState<StateClaimPuzzle>();
            else
                _claimer->setActive(false);
        }));

    auto* events = Context::Get<EventSync>();
    auto running = events ? events->findCurrentEvents(collectionEvent) : std::nullopt;
    if (!running || running->empty() || !hasWholeCollection(*running->front())) return;
    // Stored before the state changes, so that whatever reacts to the state can already read
    // collectionEventId().
    _collectionEventId = running->front()->id();
    toState<StateClaimCollection>();
}

// Changes only how the buttons look; whether they take taps is set apart, in disableButtons().
void PostGameModal::setButtonvisibility(bool on) {
    _buttonsArea->setAlpha(on ? 1 : 0);
}

void PostGameModal::setCanvasGroup(float value) {
    rootCanvasGroup().setAlpha(value);
}

void PostGameModal::disableButtons() {
    _buttonsArea->setInteractable(false);
}

// Where it leads

void PostGameModal::tapLeave() {
    disableButtons();
    // The empty braces select the overload with an Action, which has the lock and gives the cards
    // back; goToLobby() without an argument does neither.
    goToLobby({});
}

void PostGameModal::tapClaimPuzzle() {
    disableButtons();
    goToLobby(&ModalPuzzleArea::Make);
}

void PostGameModal::tapNextRound() {
    if (_bingoRoom) Context::Get<BingoPrepare>()->playBingoCore(winnings.cardCount, _bingoRoom);
    close();
}

// Sets both the remembered card count and that of the winnings before going on, because the base
// tapNextRound() starts the round with winnings.cardCount. In a story the call reaches the
// override instead.
void PostGameModal::tapFourCards() {
    *SharedCardCountSelectorV3::CardCountLocal = winnings.cardCount = 4;
    tapNextRound();
}

void PostGameModal::goToLobby() {
    Game::loadContext(User::getLobbyContext());
}

void PostGameModal::goToLobby(Action inLobby) {
    // The first call wins and later ones are dropped, along with their action, so the cards go
    // back to the pool once and the lobby is loaded once.
    if (std::exchange(_goToLobbyLocked, true)) return;
    if (auto* cards = Context::Get<ActiveCards>()) cards->returnCardsToPool();
    Game::loadContext(User::getLobbyContext(), std::move(inLobby));
}

void PostGameModal::goToProgressionLobby() {
    if (!Game::onShelf()) Game::loadContext(Constants::General::LobbyContext);
}

// In a story

ModalProgressionPostGame* ModalProgressionPostGame::Make(Winnings winnings) {
    auto* dialog = Helpers::Create<ModalProgressionPostGame>("modal/ModalPlayAgainProgression");
    if (!dialog) return nullptr;
    dialog->winnings = std::move(winnings);
    dialog->make();
    // Must come before setCardImg(), which does nothing until the room is known.
    dialog->initialize();
    dialog->setCardImg();
    dialog->checkforPuzzleOrCollection();
    dialog->fillWonPowerups();
    dialog->setupStats();
    return dialog;
}

void ModalProgressionPostGame::initialize() {
    PostGameModal::initialize();
    setButtonvisibility(true);
    // Shown even if the room's rule for playing again is not met, since tapNextRound() then has
    // another dialog to offer.
    showButton(_playAgainButton, true);
}

void ModalProgressionPostGame::tapNextRound() {
    if (!_bingoRoom) return close();
    const TypeRow& media = *_bingoRoom->bingoRoomMedia();
    Text key = mayPlayAgain() ? Text() : media.getString("play_again_prefab");
    // Hidden rather than closed: the handler below lives only as long as this dialog, and it takes
    // the player to the lobby when the next one closes.
    setCanvasGroup(0);
    disableButtons();
    // An empty key means that the player may play again or that the room names no
    // play_again_prefab; both lead to the pre_game_prefab.
    MonoModal::Make(key.empty() ? media.getString("pre_game_prefab") : key,
                    whileAlive(this, [this](MonoModal& next) { next.onClose.add(this, [this] { tapLeave(); }); }));
}

void ModalProgressionPostGame::openSalesPack(int32_t id) {
    Text key = Helpers::GetPrefabKey(id);
    // Logged before the dialog is made, so the key is on record even if nothing opens.
    Helpers::Log(key.string());
    ModalProgressionStorySale::Make({}, key);
}
