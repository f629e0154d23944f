#include "display/connection/session_observers.hpp"

#include "display/connection/above_all.hpp"
#include "display/connection/modal_maintenance.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "framework/root/game.hpp"

const ClassInfo SessionExpirer::info("SessionExpirer", &Component::info, makes<SessionExpirer>());
const ClassInfo MaintenanceObserver::info("MaintenanceObserver", &Component::info, makes<MaintenanceObserver>());

void SessionExpirer::onCreated() {
    Game::onSessionExpired->add(this, [this](Action callback) { onSessionExpire(callback); });
}

// It may have ended while no screen was there to say so, or as the last one went.
void SessionExpirer::onStarted() {
    if (Game::sessionExpired()) onSessionExpire({});
}

void SessionExpirer::onSessionExpire(const Action& callback) {
    if (!Game::sessionExpired()) {
        if (callback) callback();
        return;
    }
    if (std::exchange(_said, true)) return;
    ModalMessage::Make(StringLocalized("session_expired"), [](ModalMessage& modal) {
        modal.initSessionExpire();
        modal.setLayer(CanvasManager::Layer::TopMost);  // rooms and other full screens hide what lies below them
        showAboveAll(modal);
    });
}

void MaintenanceObserver::onCreated() {
    Game::onMaintenanceMode->add(this, [] {
        if (Game::maintenanceMode()) ModalMaintenance::Make();
    });
}
