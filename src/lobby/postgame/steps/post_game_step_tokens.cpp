#include "lobby/postgame/steps/post_game_step_tokens.hpp"

#include "common/localization/string_localized.hpp"
#include "common/rules/payouts.hpp"
#include "common/settings/constants.hpp"
#include "display/info/modal_currency_info.hpp"
#include "features/progression/restoring/book_payout.hpp"

int32_t PostGameStepTokens::tokens() const {
    TabulonMLPtr payout = Helpers::GetZML(_bingoGameEndResult["payout"]);
    return payout ? BookPayout::tokensOf(*payout) : 0;
}

std::vector<PostGameNews> PostGameStepTokens::news() {
    return {{"icons/token", tokens(), StringLocalized("currency_tokens").value()}};
}

void PostGameStepTokens::run(Action callback) {
    open<ModalCurrencyInfo>("modal_currency_info", callback, [this, callback](ModalCurrencyInfo& info) {
        info.initialize({.rowId = Constants::Currencies::BingoTokenId, .amount = tokens()});
        info.onClose.add(callback);
    });
}
