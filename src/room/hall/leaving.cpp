#include "room/hall/leaving.hpp"

#include "bingo/caller/bingo_ball_caller.hpp"
#include "bingo/flow/bingo_ender.hpp"
#include "bingo/flow/bingo_game_logger.hpp"
#include "bingo/flow/interrupted_round.hpp"
#include "bingo/player/active_cards.hpp"
#include "bingo/player/bingo_player.hpp"
#include "common/settings/logging.hpp"
#include "common/settings/settings.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "framework/dev/menu/dialog_samples.hpp"
#include "framework/dialogs/modal_confirm1.hpp"
#include "framework/screens/context.hpp"
#include "net/commands/round/round.hpp"

namespace {
const DialogSample leaveSample("modal_confirm_leave",
                               [] { room::askToLeave(StringLocalized("bingo_leave_text"), {}); });
}  // namespace

bool room::mayLeave() {
    constexpr int32_t whoMayLeave = 128;
    return Helpers::settingZML(whoMayLeave, 1)->canAfford();
}

void room::askToLeave(const StringLocalized& message, MonoModal::Step<ModalConfirm1> setUp) {
    ModalConfirm1::Make(message, std::move(setUp), "modal_confirm_leave");
}

// While the answer is on its way no ball may be called, and no end may be reported.
void room::quit(Action answered) {
    Helpers::BigDataLog(Helpers::Log_type::Modals, "BingoCore", "close");
    if (auto* caller = Context::Get<BingoBallCaller>()) caller->pauseBallCalling();
    if (auto* ender = Context::Get<BingoEnder>()) ender->leave();
    if (auto* logger = Context::Get<BingoGameLogger>()) logger->stop();
    if (auto* cards = Context::Get<ActiveCards>()) cards->player().tellAll();
    Server::BingoGameQuit([answered = std::move(answered)](const ServerRequest& reply) {
        bingo::tellInLobby(reply);
        if (answered) answered();
    });
}
