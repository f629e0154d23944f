#include "display/connection/modal_maintenance.hpp"

#include "common/game/session.hpp"
#include "common/templates/templates.hpp"
#include "display/connection/above_all.hpp"
#include "engine/draw/renderer.hpp"

const ClassInfo ModalMaintenance::info("ModalMaintenance", &MonoModal::info, makes<ModalMaintenance>(), {},
                                       {method("tapRetry", &ModalMaintenance::tapRetry)});

namespace {
PerWorld<Ref<ModalMaintenance>> shownNotice;
}

ModalMaintenance* ModalMaintenance::Make() {
    if (*shownNotice) return shownNotice->get();
    Object* made = Helpers::CreateSceneObject("modal/ModalMaintenance");
    auto* modal = made ? made->get<ModalMaintenance>() : nullptr;
    if (!modal) return nullptr;
    *shownNotice = modal;
    modal->setLayer(CanvasManager::Layer::DoNotDestroy);
    showAboveAll(*modal);
    Renderer::dissolve();
    modal->make();
    return modal;
}

// It often comes back at once.
void ModalMaintenance::tapRetry() {
    Renderer::dissolve();
    close();
    Game::leaveMaintenance();
}
