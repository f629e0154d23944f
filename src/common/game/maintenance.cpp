#include "common/game/maintenance.hpp"

#include "common/game/session.hpp"

void Game::waitOutMaintenance(Action again) {
    auto left = std::make_shared<Connection>();
    *left = onMaintenanceLeft->add([left, again = std::move(again)] {
        Action call = again;
        left->disconnect();
        call();
    });
    enterMaintenance();
}
