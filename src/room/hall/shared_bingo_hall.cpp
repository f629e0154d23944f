/*
 * Gives a plain room its way out and its card count. onStarted() decides once whether the player
 * may leave, and both the button and the back input follow that answer. Both lead to tapLeave(),
 * whose question goes on to quitConfirmYes() when answered with yes.
 */
#include "room/hall/shared_bingo_hall.hpp"

#include "bingo/room/bingo_information.hpp"
#include "common/templates/templates.hpp"
#include "data/user/user.hpp"
#include "framework/canvas/transform_extensions.hpp"
#include "framework/dialogs/modal_confirm1.hpp"
#include "framework/screens/context.hpp"
#include "room/hall/leaving.hpp"

const ClassInfo SharedBingoHall::info("SharedBingoHall", &Component::info, makes<SharedBingoHall>(),
                                      {field("_leaveButton", &SharedBingoHall::_leaveButton),
                                       field("_quitConfirm", &SharedBingoHall::_quitConfirm)},
                                      {method("tapLeave", &SharedBingoHall::tapLeave)});
const ClassInfo SharedRoomUIProgression::info("SharedRoomUIProgression", &MonoStateMachine::info,
                                              makes<SharedRoomUIProgression>());
const ClassInfo SharedOldHallBackground::info("SharedOldHallBackground", &Component::info,
                                              makes<SharedOldHallBackground>());

SharedBingoHall* SharedBingoHall::Make() {
    return Helpers::Create<SharedBingoHall>("shared/sharedBingoHall");
}

void SharedBingoHall::onStarted() {
    auto* information = Context::Get<BingoInformation>();
    // Without BingoInformation _canUseBackButton stays false, so the back input does nothing, and
    // the button is left as authored.
    if (!information) return;
    TransformExtensions::SetCanvasLayer(object(), CanvasManager::Layer::UI);
    _cardNum = information->cardAmount();
    // The count read above is only a start: the event overwrites it, so cardNum() may change while
    // the room is open.
    information->onCardAmountAvailable.add(this, [this](int32_t cards) { _cardNum = cards; });
    _canUseBackButton = room::mayLeave();
    if (_leaveButton) _leaveButton->setActive(_canUseBackButton);
}

void SharedBingoHall::processBackInput() {
    if (_canUseBackButton) tapLeave();
}

void SharedBingoHall::tapLeave() {
    // quitConfirmYes() is static, so the callback holds no pointer to this frame.
    room::askToLeave(_quitConfirm, [](ModalConfirm1& question) { question.initYesButtonCallback(quitConfirmYes); });
}

void SharedBingoHall::quitConfirmYes() {
    room::quit();
    Game::loadContext(User::getLobbyContext());
}

void SharedRoomUIProgression::onStarted() {
    TransformExtensions::SetCanvasLayer(object(), CanvasManager::Layer::UI);
}
