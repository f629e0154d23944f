#include "bingo/caller/bingo_ball_caller.hpp"
#include "bingo/player/active_cards.hpp"
#include "bingo/player/bingo_player.hpp"
#include "bingo/player/power_up_manager.hpp"
#include "framework/screens/context.hpp"
#include "room/card/bingo_hall_animator.hpp"
#include "room/counters/shared_player_room_icon.hpp"
#include "room/hall/modal_bingo_room.hpp"
#include "room/hall/shared_bingo_hall.hpp"
#include "room/powerup/auto_toggles.hpp"
#include "room/powerup/power_up_display.hpp"

// Buttons in a running round, for developers: they try what the room can do and no round asks of it. The developer
// menu's round "Workbench" has them.
class RoomWorkbench : public Component {
    REGISTERED_CLASS

    void onStarted() override {
        _room = ModalBingoRoom::current();
        _animator = Context::Get<BingoHallAnimator>();
    }

    // Each move begins with the room as it was before the last.
    void putBack() {
        _move.complete();
        for (auto& [part, place] : std::exchange(_places, {})) {
            part->setAnchoredPosition(place);
            part->setScale(1);
        }
    }
    void beginMove() {
        putBack();
        for (const char* name : {"left", "middle", "right"}) {
            Object* part = _room->object().child(name);
            _places.emplace_back(part, part->anchoredPosition());
        }
        _move = Sequence(this);
    }

    void cardsLeft() {
        beginMove();
        _move.append(_animator->animateBingoCardsToLeft());
    }
    void cardsAside() {
        beginMove();
        _move.append(_room->repositionCardHolder());
    }
    void cardsAway() {
        beginMove();
        _move.append(_animator->animateBingoCardsOutro()).wait(1).append(_animator->animateBingoCardsForTally());
    }
    void sidesDown() {
        beginMove();
        _move.append(_room->disappearSides(0.5, false));
    }
    void sidesUp() {
        beginMove();
        _move.append(_room->disappearLeft(0.5, false)).join(_room->disappearRight(0.5, false));
        _move.wait(1).append(_room->bringSidesIn(1));
    }

    void inkOut() { _room->animateSICCounterOut(); }
    void hideBadge() {
        if (auto* badge = _room->object().getBelow<SharedPlayerRoomIcon>()) badge->tutorialHide();
    }
    void autoSwitch() { _room->object().getBelow<PowerUpDisplay>()->tapAutoPowerUp(); }
    void fireAtOnce() {
        if (object().get<DevAutoPowerup>()) return;
        Context::Get<ActiveCards>()->player().powerUpManager()->onProgressChange.add(
            &object().add<DevAutoPowerup>(), &DevAutoPowerup::powerUpManagerProgressChange);
    }
    void bareHall() {
        Context::Get<BingoBallCaller>()->pauseBallCalling();  // it has no cards
        SharedBingoHall::Make();
    }

    Ref<ModalBingoRoom> _room;
    Ref<BingoHallAnimator> _animator;
    std::vector<std::pair<Ref<Object>, Vec2>> _places;
    Sequence _move;
};

const ClassInfo RoomWorkbench::info(
    "RoomWorkbench", &Component::info, makes<RoomWorkbench>(), {},
    {method("putBack", &RoomWorkbench::putBack), method("cardsLeft", &RoomWorkbench::cardsLeft),
     method("cardsAside", &RoomWorkbench::cardsAside), method("cardsAway", &RoomWorkbench::cardsAway),
     method("sidesDown", &RoomWorkbench::sidesDown), method("sidesUp", &RoomWorkbench::sidesUp),
     method("inkOut", &RoomWorkbench::inkOut), method("hideBadge", &RoomWorkbench::hideBadge),
     method("autoSwitch", &RoomWorkbench::autoSwitch), method("fireAtOnce", &RoomWorkbench::fireAtOnce),
     method("bareHall", &RoomWorkbench::bareHall)});
