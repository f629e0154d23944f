#include "lobby/pregame/dialogs/modal_room_choice.hpp"

#include "common/game/screens.hpp"
#include "common/game/session.hpp"
#include "common/platform/navigation.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/settings.hpp"
#include "data/live/row.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "engine/draw/canvas_group.hpp"
#include "engine/motion/move.hpp"
#include "engine/motion/sequence.hpp"
#include "engine/run/app_events.hpp"
#include "features/liveops/core/live_operation.hpp"
#include "features/liveops/rollcalls/roll_call_location.hpp"
#include "features/minigames/streak/bingo_streaks.hpp"
#include "features/minigames/streak/shared_streak_blast_display.hpp"
#include "features/progression/mascot/speech_bubble.hpp"
#include "features/store/web/webstore.hpp"
#include "framework/lists/mono_tray2.hpp"
#include "framework/root/game.hpp"
#include "framework/screens/pop_up_turns.hpp"
#include "lobby/pregame/cards/shared_card_count_selector_v3.hpp"
#include "lobby/pregame/tiles/chicklet_pre_game.hpp"
#include "room/powerup/auto_toggles.hpp"

const ClassInfo ModalRoomChoice::info("ModalRoomChoice", &MonoModal::info, nullptr,
                                      {field("_background", &ModalRoomChoice::_background),
                                       field("_minigameButton", &ModalRoomChoice::_minigameButton),
                                       field("_cardSelector", &ModalRoomChoice::_cardSelector),
                                       field("_boostersTray2", &ModalRoomChoice::_boostersTray2),
                                       field("_boostChicklets", &ModalRoomChoice::_boostChicklets),
                                       field("_autoPlayArea", &ModalRoomChoice::_autoPlayArea),
                                       field("_fastModeMessage", &ModalRoomChoice::_fastModeMessage),
                                       field("_fastModeMessageAnchor", &ModalRoomChoice::_fastModeMessageAnchor),
                                       field("_streakBlastDisplay", &ModalRoomChoice::_streakBlastDisplay)},
                                      {method("updateCardBoostDisplays", &ModalRoomChoice::updateCardBoostDisplays)});

void ModalRoomChoice::make() {
    MonoModal::make();
    if (_autoPlayArea) _autoPlayArea->object().setActive(ChickletPreGame::autoPlayOffered());
    if (_minigameButton)
        _minigameButton->setActive(Helpers::settingBool(Constants::Settings::ShowMiniGameButtonSettingId, false));
    if (_fastModeMessage && _fastModeMessageAnchor) {
        _fastModeMessage->setParent(_fastModeMessageAnchor.get());
        _fastModeMessage->setAnchoredPosition({});
    }
    AppEvents::current().onFocus.add(this, [this](bool focused) {
        if (focused) checkWebPurchase();
    });
}

void ModalRoomChoice::processInput() {
    if (!interactabilityPaused()) close();
}

// After a round it stays until the curtain is down: behind it is only the empty room.
void ModalRoomChoice::close() {
    if (!afterARound()) return MonoModal::close();
    if (closing()) return;
    setClosing();
    interactabilityPause(0);
    Helpers::leave();
}

bool ModalRoomChoice::afterARound() {
    return Game::inRound();
}

// In the lobby, the lobby asks.
void ModalRoomChoice::checkWebPurchase() {
    constexpr bool skipMessage = true;
    if (afterARound() && Webstore::webstoreEnabled()) Webstore::CheckForPurchase(Action([] {}), skipMessage);
}

// The tiles

void ModalRoomChoice::makeChicklets(int32_t roomGroup) {
    auto rooms = TypeSelect::Select("bingo_rooms")->where("group_id", "=", roomGroup)->sort("sort_order");
    _cardSelector->updateCardCount();
    for (size_t i = 0; i < _boostChicklets.size() && i < rooms.size(); ++i) {
        _boostersTray2->setChickletPrefabDefault(_boostChicklets[i]);
        auto* chicklet = _boostersTray2->addDefaultChicklet<ChickletPreGame>();
        if (!chicklet) continue;
        chicklet->initData(rooms[i]);
        _chicklets.push_back(chicklet);
        initPregameChicklet(*chicklet);
    }
    ChickletPreGame::showSupplies(_boostersTray2->object());
    if (_streakBlastDisplay) _streakBlastDisplay->setCardCountSelector(_cardSelector.get());
    arrive();
}

void ModalRoomChoice::initPregameChicklet(ChickletPreGame& chicklet) {
    chicklet.setCardCountSelector(_cardSelector.get());
    if (!_autoPlayArea) return;
    chicklet.setUpAutoToggle(_autoPlayArea.get());
    chicklet.enableAutoPlayArea(Game::Me()->personal()->getBool("auto_play"));
}

void ModalRoomChoice::updateCardBoostDisplays() {
    for (const Ref<ChickletPreGame>& chicklet : _chicklets) chicklet->updateCostDisplay();
}

// They answer when they stand still. A plate that comes by itself waits so long, too: it would lie where they grow.
void ModalRoomChoice::arrive() {
    auto& tiles = _boostersTray2->object().add<CanvasGroup>();
    tiles.setInteractable(false);
    Sequence arrival(this);
    constexpr double growing = 0.25, apart = 0.04;
    double at = 0;
    for (const Ref<ChickletPreGame>& chicklet : _chicklets) {
        chicklet->object().setScale(0);
        arrival.insert(at, tween::scaleTo(chicklet->object(), 1, growing).ease(Ease::OutBack));
        at += apart;
    }
    SpeechBubble::awaitSpeaker(at + growing);
    arrival.call([&tiles] { tiles.setInteractable(true); });
}

// The streak

void ModalRoomChoice::followStreak() {
    if (!_streakBlastDisplay) return;
    _streakBlastDisplay->object().setActive(false);
    showStreak();
    // Who comes first thing in a new week has no lamps until the server has answered.
    if (LiveOperation* week = BingoStreaks::getCurrentActiveBingoStreak(); week && !week->hasReset())
        week->onReady.add(this, once([this] { showStreak(); }));
    awaitNextStreak();
}

void ModalRoomChoice::showStreak() {
    if (!BingoStreaks::checkActiveBingoStreaksEvent()) return;
    _streakBlastDisplay->object().setActive(true);
    _streakBlastDisplay->initStreakBlastDisplay();
}

void ModalRoomChoice::awaitNextStreak() {
    LiveOperation* next = BingoStreaks::getNextActiveBingoStreak();
    _upcomingBingoStreak = !next ? Connection() : next->onReady.add([this] {
        showStreak();
        Game::popUpInTurn(*this, PopUpKind::Offer, [this](Action next) {
            RollCallLocation::Make(BingoStreaks::RollCallLocation, std::move(next), &object())->fire();
        });
        awaitNextStreak();
    });
}
