#include "framework/dev/tools/modal_dev_tools.hpp"

#include "common/audio/music_player.hpp"
#include "common/templates/templates.hpp"
#include "engine/files/settings.hpp"
#include "engine/services/money/ads.hpp"
#include "framework/dev/overlay/developer_overlay_controller.hpp"
#include "framework/dev/tools/scoring_dialog.hpp"
#include "framework/dialogs/modal_message.hpp"
#include "net/commands/live/contests.hpp"

const ClassInfo ModalDevTools::info("ModalDevTools", &MonoModal::info, makes<ModalDevTools>(), {},
                                    {method("tapDevConsole", &ModalDevTools::tapDevConsole),
                                     method("tapAdDebugger", &ModalDevTools::tapAdDebugger),
                                     method("tapAddPoints", &ModalDevTools::tapAddPoints),
                                     method("tapClearPreferences", &ModalDevTools::tapClearPreferences)},
                                    {function("Make", &ModalDevTools::Make)});

ModalDevTools* ModalDevTools::Make() {
    Object* made = Helpers::CreateSceneObject("modal/modalDevTools");
    auto* modal = made ? made->get<ModalDevTools>() : nullptr;
    if (modal) modal->make();
    return modal;
}

void ModalDevTools::tapDevConsole() {
    if (auto* overlay = DeveloperOverlayController::current()) return overlay->object().destroy();
    if (auto* overlay = DeveloperOverlayController::MakeForDeveloper()) overlay->openStats();
}

void ModalDevTools::tapAdDebugger() {
    AdService::showDebugger();
}

void ModalDevTools::tapAddPoints() {
    Server::DailyTournamentScoring(0, [](const ServerRequest& reply) {
        if (reply.wasSuccessful()) return IScoringDialog::open(reply);
        ModalMessage::Make(
            StringLocalized("Request failed. \n To apply points set: \n post_game_active to 1 in personal. \n "
                            "recent_won_points to desired points in private."));
    });
}

void ModalDevTools::tapClearPreferences() {
    MusicPlayer::setMute(false);  // it only plays again when it is told
    Settings::current().removeAll();
}
