#include "display/connection/modal_connection_error.hpp"

#include "common/game/deferred.hpp"
#include "common/templates/templates.hpp"
#include "display/connection/above_all.hpp"
#include "framework/dialogs/modal_blocker.hpp"
#include "framework/screens/modal_screen_transition.hpp"
#include "net/pipeline/answered.hpp"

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
        modal->setLayer(ModalScreenTransition::topLayer());
        showAboveAll(*modal);
        modal->make();
        modal->blocker()->setBlockerBehindModal();  // else a screen that ends behind a curtain takes it along
        modal->_answered = OnServerAnswered->add(modal, &ModalConnectionError::tapRetry);
    }
    constexpr double pause = 5;
    if (modal->_retries.empty()) modal->afterSeconds(pause, [modal] { modal->retry(); });
    modal->_retries.push_back(std::move(retry));
    return modal;
}

void ModalConnectionError::tapRetry() {
    _answered.disconnect();
    close();
    retry();
}

void ModalConnectionError::retry() {
    for (const Action& retry : std::exchange(_retries, {})) guard("retry", retry);
}

// When it goes with its screen, what waits must not be lost: all later posts stand behind it.
void ModalConnectionError::onDestroyed() {
    MonoModalAnimated::onDestroyed();
    for (Action& retry : std::exchange(_retries, {})) Game::WaitOneFrame(std::move(retry));
}
