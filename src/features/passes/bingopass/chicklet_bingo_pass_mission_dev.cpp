/*
 * Lets a developer fulfil a mission by one tap, through a command to the server. The button is
 * shown or hidden once, at the start, and the row itself is not touched: its progress has to come
 * back with the player's data.
 */
#include "data/user/user.hpp"
#include "features/passes/bingopass/chicklet_bingo_pass_mission2.hpp"
#include "framework/root/game.hpp"
#include "net/commands/progress/missions.hpp"

namespace {
// For developers with "dev_bingo_pass", who do not want to daub sixty numbers: a button beside a mission that fulfils
// it.
class ChickletBingoPassMissionDev : public Component {
    REGISTERED_CLASS
public:
    void tapCompleteMission() {
        auto* mission = object().get<ChickletBingoPassMission2>();
        if (!mission) return;
        ServerBase::MissionsDevSetProgressFull(mission->missionTypeRow()->id(),
                                               whileAlive(this, [this](const ServerRequest& reply) {
                                                   // After a refusal the button stays, so he can try
                                                   // again.
                                                   if (reply.wasSuccessful()) _button->setActive(false);
                                               }));
    }

private:
    void onStarted() override {
        User* me = Game::Me();
        // Needs a player, his developer status and "dev_bingo_pass" at 1. A mission already
        // claimed hides the button; with no mission row set, nothing counts as claimed.
        _button->setActive(me && me->isDev() && me->getInt("dev_bingo_pass") == 1 &&
                           !(_chickletMission2 && _chickletMission2->isClaimed()));
    }

    Ref<Object> _button;
    Ref<ChickletBingoPassMission2> _chickletMission2;
};
}  // namespace

const ClassInfo ChickletBingoPassMissionDev::info(
    "ChickletBingoPassMissionDev", &Component::info, makes<ChickletBingoPassMissionDev>(),
    {field("_button", &ChickletBingoPassMissionDev::_button),
     field("_chickletMission2", &ChickletBingoPassMissionDev::_chickletMission2)},
    {method("tapCompleteMission", &ChickletBingoPassMissionDev::tapCompleteMission)});
