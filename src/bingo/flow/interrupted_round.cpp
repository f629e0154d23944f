#include "bingo/flow/interrupted_round.hpp"

#include "bingo/flow/bingo_prepare.hpp"
#include "common/game/per_player.hpp"
#include "common/rules/payouts.hpp"
#include "data/user/user.hpp"
#include "features/collections/payout/modal_items_received.hpp"
#include "features/toasts/quiet_lobby.hpp"
#include "framework/dialogs/after_closing.hpp"
#include "framework/root/game.hpp"
#include "net/commands/round/round.hpp"
#include "net/pipeline/unanswered.hpp"

namespace {
const PerPlayer<TabulonMLPtr> paidAsHeLeft;

bool isOwed(std::string_view column) {
    TabulonRowPtr personal = Game::Me() ? Game::Me()->personal() : nullptr;
    return personal && personal->nativeData().has(column) && !personal->getZML(column)->tokens().empty();
}
}  // namespace

void bingo::tellInLobby(const ServerRequest& left) {
    *paidAsHeLeft = Helpers::ServerRequestPayout(left);
}

void bingo::restoreInterruptedRound(Action next) {
    bool owed = isOwed("game_restore_payout") || isOwed("game_restore_items");
    if (BingoPrepare::isLaunching()) return next();  // what is owed is of the round that is about to begin
    if (TabulonMLPtr paid = std::exchange(*paidAsHeLeft, nullptr))
        return afterClosing(ModalItemsReceived::MakeRestore(paid), next);
    if (!owed || Game::Me()->getInt("disable_game_reimburse") == 1) return next();
    if (Unanswered::isSendingAgain()) return next();  // it may tell of more, or that the round was not cut off at all
    Server::BingoGameReimburse(whenFreeToSee([next](const ServerRequest& reply) {
        if (!reply.wasSuccessful()) return next();
        afterClosing(ModalItemsReceived::MakeRestore(Helpers::ServerRequestPayout(reply)), next);
    }));
}
