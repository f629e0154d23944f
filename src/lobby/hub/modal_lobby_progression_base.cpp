#include "lobby/hub/modal_lobby_progression_base.hpp"

#include "common/platform/navigation.hpp"
#include "data/user/user.hpp"
#include "engine/draw/canvas_group.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/dev/overlay/developer_overlay_controller.hpp"
#include "framework/dialogs/modal_confirm1.hpp"
#include "framework/root/game.hpp"
#include "lobby/hub/shared_progression_lobby_book_shelf.hpp"
#include "lobby/pregame/dialogs/modal_progression_pre_game.hpp"
#include "lobby/queue/main_queue.hpp"

using Hub = ModalLobbyProgressionBase;

const ClassInfo Hub::info("ModalLobbyProgressionBase", &MonoModal::info, makes<Hub>(),
                          {field("_sharedBookshelf", &Hub::_sharedBookshelf),
                           field("_storyInteractionParent", &Hub::_storyInteractionParent),
                           field("_starLevel", &Hub::_starLevel), field("_exitMarigale", &Hub::_exitMarigale)},
                          {method("tapPlayStory", &Hub::tapPlayStory), method("openModal", &Hub::openModal)});

namespace {
const DialogSample partOfItsScreen("modal_lobby_progression_base", nullptr);
}

void Hub::make() {
    MonoModal::make();
    for (auto* event : {&*OnModalOpen, &*OnModalClose}) event->add(this, [this](MonoModal&) { showUnlessCovered(); });
    Game::Me()->defaultRow()->onUpdate.add(this, [this](TabulonRow*) { showPlayer(); });
    showPlayer();
    object().toBack();

    MainQueue* queue = MainQueue::Running();
    if (!queue) return queueCompleted();
    _storyInteractionParent->get<CanvasGroup>()->setTakesTaps(false);
    queue->onQueueComplete.add(this, &Hub::queueCompleted);
}

void Hub::onStarted() {
    if (auto* overlay = DeveloperOverlayController::MakeForDeveloper(); overlay && Game::Me()->getInt("dev_stats") == 1)
        overlay->openStats();
}

void Hub::onDestroyed() {
    if (_sharedBookshelf) _sharedBookshelf->object().destroy();
    MonoModal::onDestroyed();
}

void Hub::queueCompleted() {
    _queueCompleted = true;
    _storyInteractionParent->get<CanvasGroup>()->setTakesTaps(true);
}

void Hub::showPlayer() {
    _starLevel->setText(std::to_string(Game::Me()->getLevel()));
}

void Hub::showUnlessCovered() {
    bool seen = OpenFullscreenModals().empty();
    if (_sharedBookshelf) _sharedBookshelf->object().setActive(seen);
    object().setActive(seen);
}

void Hub::processInput() {
    ModalConfirm1::Make(_exitMarigale, Action(Helpers::QuitGame));
}

void Hub::tapPlayStory() {
    if (_queueCompleted) ModalProgressionPreGame::Make({}, "pregame_forgetful_forest");
}
