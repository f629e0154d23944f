#include "lobby/pregame/pre_game.hpp"

#include "bingo/room/bingo_information.hpp"
#include "data/live/row.hpp"
#include "features/liveops/core/live_operation.hpp"
#include "features/tutorial/run/tutorial_triggers.hpp"
#include "framework/screens/context.hpp"
#include "net/commands/live/schedule.hpp"

const ClassInfo PreGame::info("PreGame", &Component::info, makes<PreGame>());

void PreGame::liveOpTutorial() {
    constexpr const char* seen = "tutorialSeen";
    auto* round = Context::Get<BingoInformation>();
    BingoRoomSettingsPtr room = round ? round->bingoRoomSettings() : nullptr;
    if (!room || !room->liveOp || room->liveOp->schedulerDataRow()->getBool(seen)) return;

    _actions.push_back([this, row = room->bingoRoomType(), operation = room->liveOp->id()] {
        auto tutorial = row->hasColumn("tutorial") ? Helpers::TutorialCreate(row->getString("tutorial")) : nullptr;
        if (!tutorial) return doNext();
        auto end = whileAlive(this, [this, operation](auto...) {
            Server::SchedulerSetFlag(operation, seen, 1);
            doNext();
        });
        tutorial->onKilled.add(this, end);
        tutorial->play(end);
    });
}

// Each action is called as a copy: it may change the list.
void PreGame::run() {
    Action next = _curActionIndex < _actions.size() ? _actions[_curActionIndex] : _afterPreGameAction;
    if (next) next();
}

void PreGame::doNext() {
    ++_curActionIndex;
    run();
}

void PreGame::kill(Action callback) {
    _curActionIndex = 0;
    _actions.clear();
    if (callback) callback();
}
