#include "display/connection/modal_maintenance.hpp"

#include "common/templates/templates.hpp"

const ClassInfo ModalMaintenance::info("ModalMaintenance", &MonoModal::info, makes<ModalMaintenance>());

namespace {
PerWorld<Ref<ModalMaintenance>> shown;
}

ModalMaintenance* ModalMaintenance::Make() {
    if (*shown) return shown->get();
    Object* made = Helpers::CreateSceneObject("modal/ModalMaintenance");
    auto* modal = made ? made->get<ModalMaintenance>() : nullptr;
    if (!modal) return nullptr;
    *shown = modal;
    modal->setLayer(CanvasManager::Layer::DoNotDestroy);
    modal->make();
    return modal;
}
