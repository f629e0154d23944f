/*
 * Opens the dialog that serves as the bingo room, remembers it when it arrives and announces it
 * two frames later. Both callbacks are tied to this component's life, so a room that arrives late
 * does not reach a dead invoker.
 */
#include "framework/builders/bingo_hall_invoker.hpp"

#include "common/settings/constants.hpp"
#include "common/settings/settings.hpp"
#include "framework/dialogs/mono_modal.hpp"
#include "framework/root/game.hpp"

const ClassInfo BingoHallInvoker::info("BingoHallInvoker", &Component::info, makes<BingoHallInvoker>());

void BingoHallInvoker::createBingoRoom(const Text& prefabKey, Round round) {
    // The setting matters to a tutorial round only: at 1 it is played in prefabKey's room like a
    // usual one.
    bool tutorial = round == Round::Tutorial && Helpers::settingInt(Constants::Settings::NoTutorialRoom) != 1;
    Text key = tutorial ? Helpers::settingString("tutorial_room_key", {}) : prefabKey;
    MonoModal::Make(whileAlive(this, [this](MonoModal& room) { handleRoomCreated(room); }), key);
}

// The room's own parts start in the first frame and are laid out by the second.
void BingoHallInvoker::handleRoomCreated(MonoModal& room) {
    _roomModal = &room;
    auto tell = whileAlive(this, [this] {
        // The room may have gone during the two frames.
        if (_roomModal) onRoomCreated(*_roomModal);
    });
    Game::WaitOneFrame([tell] { Game::WaitOneFrame(tell); });
}
