#include "lobby/pregame/dialogs/modal_post_game_play_again.hpp"

#include "base/value/convert.hpp"
#include "bingo/flow/bingo_prepare.hpp"
#include "bingo/room/bingo_information.hpp"
#include "common/game/session.hpp"
#include "common/platform/navigation.hpp"
#include "data/live/row.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/motion/fade.hpp"
#include "engine/text/label.hpp"
#include "features/passes/events/reward_milestones_operation.hpp"
#include "features/progression/mascot/quips.hpp"
#include "framework/core/countdown.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/lists/mono_tray2.hpp"
#include "framework/screens/context.hpp"
#include "lobby/postgame/frame/modal_post_game.hpp"
#include "lobby/postgame/queue/post_game_queue.hpp"
#include "lobby/pregame/tiles/chicklet_pre_game.hpp"
#include "room/powerup/auto_toggles.hpp"

using PlayAgain = ModalPostGamePlayAgain;
using PlayStoryAgain = ModalPostGamePlayAgainProgression;

const ClassInfo PlayAgain::info(
    "ModalPostGamePlayAgain", &ModalPostGameStep::info, makes<PlayAgain>(),
    {field("_roomTray2", &PlayAgain::_roomTray2), field("_boostChicklets", &PlayAgain::_boostChicklets),
     field("_tileWidth", &PlayAgain::_tileWidth), field("_autoPlayArea", &PlayAgain::_autoPlayArea),
     field("_cardCount", &PlayAgain::_cardCount), field("_rays", &PlayAgain::_rays),
     field("_witch", &PlayAgain::_witch)},
    {method("tapChangeCards", &PlayAgain::tapChangeCards), method("leave", &PlayAgain::leave)});
const ClassInfo PlayStoryAgain::info("ModalPostGamePlayAgainProgression", &PlayAgain::info, makes<PlayStoryAgain>(), {},
                                     {}, {function("forceNextRoom", &PlayStoryAgain::forceNextRoom)});

namespace {
const DialogSample playAgainSample("modal_play_again", nullptr), playStoryAgainSample("play_again_*", nullptr);

TypeTablePtr roomsBeside(const TypeRow& room) {
    return TypeSelect::Select("bingo_rooms")->where("group_id", "=", room.getInt("group_id"));
}
}  // namespace

void PlayAgain::Make(Step<PlayAgain> initialization, const Text& prefabKey) {
    MonoModal::Make<PlayAgain>(std::move(initialization), prefabKey);
}

void PlayAgain::make() {
    ModalPostGameStep::make();
    auto* round = Context::Get<BingoInformation>();
    _played = round ? round->bingoRoomSettings() : nullptr;
    rootCanvasGroup().setAlpha(0);  // it may have nothing to offer
    if (!_played || !lastRoom() || isOver()) return leave();
    bool isEvent = dynamic_cast<RewardMilestonesLiveOperation*>(_played->liveOp.get()) != nullptr;
    if (isEvent && RewardMilestonesLiveOperation::AllFound()) return tapChangeCards();  // there he is told
    Helpers::setInactiveNotif();

    _lastCardCount = Game::Me()->personal()->getInt("last_bingo_card_amount");
    _cardCount->setText(StringLocalized("pregame_cards", {_lastCardCount}).value());
    showRooms();
    tween::fadeTo(rootCanvasGroup(), 1, 0.25);  // with its dusk
    if (_played->liveOp) _eventEnd = eachSecond(this, [this] { followEvent(); });
    afterSeconds(1, [this, won = round->getBingoCount() > 0] {
        if (_witch) _witch->speakAbout(won ? "quip_round_won" : "quip_round_lost");
    });
}

// He may take his time, and the event end meanwhile.
void PlayAgain::followEvent() {
    if (!_played->liveOp->ended() || !isOnTop() || BingoPrepare::isLaunching()) return;
    _eventEnd.dispose();
    Action goOn = whileAlive(this, [this] { leave(); });
    ModalMessage::Make(StringLocalized("event_over"), [goOn](ModalMessage& message) { message.onClose.add(goOn); });
}

TypeRowPtr PlayAgain::lastRoom() {
    return TypeSelect::Select("bingo_rooms", Game::Me()->personal()->getInt("last_bingo_room"));
}

bool PlayAgain::isOver() const {
    return _played->liveOp && _played->liveOp->ended();
}

std::vector<TypeRowPtr> PlayAgain::roomsToOffer() {
    TypeRowPtr current = lastRoom();
    auto brighter = roomsBeside(*current)
                        ->where("card_boost_level", ">", current->getInt("card_boost_level"))
                        ->sort("card_boost_level");
    if (brighter.empty()) return {current};
    return {brighter.front(), current};
}

void PlayAgain::showRooms() {
    std::vector<TypeRowPtr> rooms = roomsToOffer();
    if (_autoPlayArea)
        _autoPlayArea->object().setActive(ChickletPreGame::autoPlayOffered() &&
                                          rooms.front()->getInt("card_boost_level") >=
                                              ChickletPreGame::FirstAutoPlayLight);
    for (const TypeRowPtr& room : rooms) {
        auto light = static_cast<size_t>(std::max(room->getInt("card_boost_level"), 1));
        _roomTray2->setChickletPrefabDefault(_boostChicklets[std::min(light, _boostChicklets.size()) - 1]);
        _roomTray2->addDefaultChicklet<ChickletPreGame>([&](auto& chicklet) { initPregameChicklet(chicklet, room); });
    }
    ChickletPreGame::showSupplies(_roomTray2->object());
    if (rooms.size() == 1) _rays->setAnchoredPosition(_roomTray2->object().anchoredPosition());
}

void PlayAgain::initPregameChicklet(ChickletPreGame& chicklet, const TypeRowPtr& room) {
    chicklet.object().setSize({_tileWidth, chicklet.object().height()});
    chicklet.initData(room);
    chicklet.setCardCount(_lastCardCount);
    chicklet.setRoomData(_played->prefabsTypeRow());
    chicklet.setUpAutoToggle(_autoPlayArea.get());
    chicklet.enableAutoPlayArea(Game::Me()->personal()->getBool("auto_play"));
    chicklet.roomSettings()->liveOp = _played->liveOp;
    chicklet.updateRoomItemGeneration(_played->itemGenerationRow);
    if (_played->liveOp && !_played->liveOp->collectableIcon().empty())
        chicklet.updateRewardArt(_played->liveOp->collectableIcon());
    else if (_played->itemGenerationRow > 0)
        chicklet.updateRewardArt(
            TypeSelect::Select("lo_item_generation", _played->itemGenerationRow)->getRaw("sprite"));

    // Whoever has tapped his way through the steps before must not pay for a round with the next tap.
    chicklet.restPlayButton(0.5);
}

Text PlayAgain::choiceOfCardsKey() const {
    Text key = Convert::text(_played->prefabData()["modal_play_again"]);
    bool another = !key.empty() && key != "0" && key != type()->getString("key");
    return another ? key : _played->bingoRoomMedia()->getString("pre_game_prefab");
}

void PlayAgain::tapChangeCards() {
    if (closing()) return;
    if (_queue && _queue->modalPostGame()) _queue->modalPostGame()->close();
    if (!_played->liveOp || !_played->liveOp->openLiveOp()) MonoModal::Make(choiceOfCardsKey());
    close();
}

// It stays until the curtain is down: behind it is only the empty room.
void PlayAgain::leave() {
    if (closing()) return;
    setClosing();
    interactabilityPause(0);
    if (Action callback = std::exchange(_callback, {})) callback();
    Helpers::leave();
}

// In a story

void PlayStoryAgain::Make(Step<PlayStoryAgain> initialization, const Text& prefabKey) {
    MonoModal::Make<PlayStoryAgain>(std::move(initialization), prefabKey);
}

void PlayStoryAgain::forceNextRoom(int32_t cardBoostLevel) {
    TypeRowPtr last = lastRoom();
    TypeRowPtr room = last ? roomsBeside(*last)->where("card_boost_level", "=", cardBoostLevel)->first() : nullptr;
    *forcedRoomNext = room ? room->id() : 0;
}

bool PlayStoryAgain::isOver() const {
    const Value* node = data() ? data()->find("chapter_node") : nullptr;
    TypeRowPtr chapter = node ? TypeSelect::Select("crafting_recipes", *node) : nullptr;
    return chapter && chapter->getZML("req_ml")->canAfford();
}

std::vector<TypeRowPtr> PlayStoryAgain::roomsToOffer() {
    TypeRowPtr forced = TypeSelect::Select("bingo_rooms", std::exchange(*forcedRoomNext, 0));
    return {forced ? forced : lastRoom()};
}
