#include "display/connection/modal_connection_error.hpp"

#include "common/templates/templates.hpp"

const ClassInfo ModalConnectionError::info("ModalConnectionError", &MonoModalAnimated::info,
                                           makes<ModalConnectionError>(), {},
                                           {method("tapRetry", &ModalConnectionError::tapRetry)});

namespace {
PerWorld<Ref<ModalConnectionError>> shown;
}

ModalConnectionError* ModalConnectionError::Make(Action retry) {
    ModalConnectionError* modal = shown->get();
    if (!modal || modal->closing()) {
        Object* made = Helpers::CreateSceneObject("modal/modalConnectionError");
        modal = made ? made->get<ModalConnectionError>() : nullptr;
        if (!modal) return nullptr;
        *shown = modal;
        modal->setLayer(CanvasManager::Layer::TopMost);
        modal->make();
    }
    modal->_retries.push_back(std::move(retry));
    return modal;
}

void ModalConnectionError::tapRetry() {
    auto retries = std::exchange(_retries, {});
    close();
    for (const Action& retry : retries) guard("retry", retry);
}
