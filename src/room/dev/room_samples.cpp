/*
 * Starts sample rounds from the developer menu and plays single pieces of the bingo room.
 * RoundSamples keeps the chosen cards, light and room; play() sends the toggle's state, then tells
 * the server the kind of round, then asks BingoPrepare to start it. Once that succeeds,
 * prepareScreenFor() waits for the next screen and fits it out for the kind, and it undoes its
 * setting when another screen follows. RoomPartSamples needs no round and works directly on its
 * stage.
 */
#include "room/dev/room_samples.hpp"

#include "bingo/flow/bingo_ender.hpp"
#include "bingo/flow/bingo_prepare.hpp"
#include "bingo/flow/bingo_state.hpp"
#include "bingo/player/active_cards.hpp"
#include "bingo/room/bingo_room_settings.hpp"
#include "common/base/chance.hpp"
#include "common/rules/player_room.hpp"
#include "common/settings/constants.hpp"
#include "common/templates/templates.hpp"
#include "data/types/type_select.hpp"
#include "data/user/user.hpp"
#include "engine/text/label.hpp"
#include "features/puzzles/panel/placing.hpp"
#include "framework/builders/bingo_hall_invoker.hpp"
#include "framework/buttons/shared_toggle.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/screens/context.hpp"
#include "net/commands/account/profile.hpp"
#include "room/banners/bingo_card_glint_animation.hpp"
#include "room/banners/shared_multiple_bingos.hpp"
#include "room/banners/shared_ready_go.hpp"
#include "room/offers/modal_add_more_balls.hpp"

const ClassInfo RoundSamples::info(
    "RoundSamples", &Component::info, makes<RoundSamples>(),
    {field("_chosen", &RoundSamples::_chosen), field("_autoPlay", &RoundSamples::_autoPlay),
     field("_layout", &RoundSamples::_layout)},
    {method("setCards", &RoundSamples::setCards), method("setLight", &RoundSamples::setLight),
     method("setEvent", &RoundSamples::setEvent), method("toggleLayout", &RoundSamples::toggleLayout),
     method("mix", &RoundSamples::mix), method("play", &RoundSamples::play)});
const ClassInfo RoomPartSamples::info("RoomPartSamples", &Component::info, makes<RoomPartSamples>(),
                                      {field("_stage", &RoomPartSamples::_stage),
                                       field("_glint", &RoomPartSamples::_glint)},
                                      {method("bingos", &RoomPartSamples::bingos),
                                       method("readyGo", &RoomPartSamples::readyGo),
                                       method("glint", &RoomPartSamples::glint)});

namespace {
// The kind travels as the command's only argument.
const Server::Command<Text> DevNextRound("DevNextRound", {"kind"});

// Once, in place of the round's end.
void offerMoreBalls(Object& screen) {
    Ref<BingoEnder> ender = screen.get<BingoEnder>();
    screen.get<BingoState>()->onOutOfBalls.add(
        ender.get(), once([ender] {
            // The round's end stays paused until release is called. Both answers release it first
            // and then either go on or end the round. As this handler runs once, running out of
            // balls a second time isn't held up here.
            Action release = ender->pauseGameEnd();
            ModalAddMoreBalls::Make([=] { release(), ender->gameContinue(); }, [=] { release(), ender->gameEnd(); },
                                    ender->object().get<ActiveCards>()->getRemainingItems());
        }));
}

// Once, before the round ends. Where the pieces will really lie is decided in the lobby.
void showPuzzle(Object& screen) {
    Ref<BingoEnder> ender = screen.get<BingoEnder>();
    screen.get<BingoState>()->onOutOfBalls.add(
        ender.get(), once([ender] {
            // One action serves both ways out, the puzzle's finish and the case without an active
            // puzzle. Without it in the second case the round would stay paused.
            Action end = [ender, release = ender->pauseGameEnd()] { release(), ender->gameEnd(); };
            Game::Me()->activePuzzleGet(
                [end](const TabulonRowPtr& puzzle) {
                    std::vector<PuzzlePieces::Cell> open = PuzzlePieces(puzzle->getString("progress")).missing();
                    // The cells still missing are shuffled, so the pieces don't come in the order
                    // of the board.
                    Helpers::Shuffle(open);
                    PuzzlePlacing::fromCards(puzzle, std::move(open), end);
                },
                end);
        }));
}

Text roomFor(const Text& kind, bool event) {
    // The two special kinds have rooms of their own and take no notice of the event choice.
    if (kind == "Plain cards") return "room_plain_cards";
    if (kind == "Framed cards") return "room_framed_cards";
    return event ? "room_event" : "room_forgetful_forest";
}

void furnish(Object& room, const Text& kind) {
    if (kind == "Workbench") Helpers::CreateSceneObject("room/workbench", &room);
    const char* path = kind == "Bingo bar" ? "room/bingoProgress" : kind == "Rigged" ? "room/plannedItems" : nullptr;
    // Kinds without a bar stop here and keep the streak, the workbench among them.
    if (!path) return;
    Object* top = room.child("top");
    // The streak is hidden and not destroyed, because the new bar takes over its position below.
    top->child("streak")->setActive(false);
    if (Object* bar = Helpers::CreateSceneObject(path, top))
        bar->setAnchoredPosition(top->child("streak")->anchoredPosition());
}

// The ink lies there as bottles.
Value inDisguise() {
    return Map{{"item_overrides", Map{{"lo_item_generation", Map{{"1", Map{{"sprite", "icons/ink-bottle"}}}}}}}};
}

// What the bingo screen must find when it opens. A setting is switched on for as long as that screen stays.
void prepareScreenFor(const Text& kind) {
    int32_t id = kind == "Graded" ? Constants::Settings::GameGrading : Constants::Settings::FTUERiggedProgression;
    // Only two kinds change a setting. For the others this stays null, and the id chosen above has
    // no effect.
    TypeRowPtr setting = kind == "Graded" || kind == "Planned" ? TypeSelect::Select("settings", id) : nullptr;
    // The callback must be able to disconnect itself, but the connection exists only after add()
    // has returned. Both therefore share this holder, which is filled afterwards.
    auto following = std::make_shared<Connection>();
    *following = Game::OnContextChange->add([=, before = Value(), opened = false](Object*, Object* screen) mutable {
        // A change that brings no screen doesn't count, neither as the opening nor as the leaving.
        if (!screen) return;
        // The first screen finds opened false and is prepared below. The second finds it true, so
        // the old value goes back and the listening ends. Both variables live in the callback
        // between the calls, which is why it is mutable.
        if (std::exchange(opened, true)) {
            if (setting) setting->set("value", before);
            return following->disconnect();
        }
        if (auto* cards = screen->get<ActiveCards>(); cards && (kind == "Tutorial" || kind == "Reminder"))
            cards->setTutorialActive();
        if (screen->get<BingoEnder>() && kind == "More balls") offerMoreBalls(*screen);
        if (screen->get<BingoEnder>() && kind == "Puzzle") showPuzzle(*screen);
        // The room comes later than its screen, so the furniture waits for it.
        if (auto* invoker = screen->get<BingoHallInvoker>())
            invoker->onRoomCreated.add(invoker, [kind](MonoModal& room) { furnish(room.object(), kind); });
        if (!setting) return;
        // Read before the line below overwrites it, or there would be nothing to put back.
        before = setting->getRaw("value");
        setting->set("value", "1");
    });
}
}  // namespace

void RoundSamples::setCards(int32_t cards) {
    _cards = cards;
    show();
}

void RoundSamples::setLight(int32_t light) {
    _light = light;
    show();
}

void RoundSamples::setEvent(bool event) {
    _event = event;
    show();
}

void RoundSamples::show() {
    _chosen->setText("Cards: " + std::to_string(_cards) + ", light: " + std::to_string(_light) + ", in the " +
                     (_event ? "event's" : "story's") + " room");
    _layout->setText(Helpers::is4CardLayoutSet() ? "Four cards: all at once" : "Four cards: on two pages");
}

void RoundSamples::toggleLayout() {
    if (!Game::Me()) return;
    // The choice is kept as "1" or "-1". The label is written again only when the reply arrives,
    // and not if this component has gone by then.
    ServerBase::SwitchPersonal(Helpers::FourCardLayoutSetting, Helpers::is4CardLayoutSet() ? "-1" : "1",
                               whileAlive(this, [this](const ServerRequest&) { show(); }));
}

void RoundSamples::mix() {
    if (auto* prepare = Context::Get<BingoPrepare>()) prepare->setAudioMix();
}

void RoundSamples::play(const Text& kind) {
    constexpr int32_t beforeEventRooms = 120, relativeScoring = 22001;
    auto* prepare = Context::Get<BingoPrepare>();
    if (!prepare || !Game::Me()) return ModalMessage::Make(StringLocalized("A round needs a server."));
    // An event's room lies 120 above the story's with the same light: light 2 gives 2 or 122. The
    // relative kind has a fixed id, so light and event don't change it, though the event still
    // chooses the look of the room.
    int32_t id = kind == "Relative" ? relativeScoring : _light + (_event ? beforeEventRooms : 0);
    auto room = std::make_shared<BingoRoomSettings>(id, kind == "Drops" ? inDisguise() : Value());
    room->setPrefabsTypeRow(Helpers::GetPrefabRow(roomFor(kind, _event)));
    // The number of cards is copied at the tap, so a later choice in the menu doesn't change a
    // round that is on its way.
    Action start = whileAlive(prepare, [=, cards = _cards] {
        // The screen's changes are hooked up only after a successful reply. After a failure the
        // next screen would be some other one, and it would be taken for the bingo screen.
        prepare->playBingoCore(cards, room, [kind](const ServerRequest* reply) {
            if (reply && reply->wasSuccessful()) prepareScreenFor(kind);
        });
    });
    // Built from the inside out: the toggle is given this wish, the wish asks for the round, and a
    // good reply to that runs start. A refusal by the server ends the chain without a round.
    Action wish = [=] {
        DevNextRound(kind, [start](const ServerRequest& reply) {
            if (reply.wasSuccessful()) start();
        });
    };
    _autoPlay->sendStateToServer(wish);
}

void RoomPartSamples::bingos(int32_t count) {
    // Even counts show the second variant, so the menu can reach both. A count of 2 passes true
    // and 300.
    SharedMultipleBingos::Make(count, count % 2 == 0, _stage.get(), count * 150);
}

void RoomPartSamples::readyGo() {
    SharedReadyGo::Make(nullptr, {});
}

void RoomPartSamples::glint() {
    // The glint is the same object at each call, so it is reset before it runs again.
    _glint->resetAnim();
    _glint->animate();
}
