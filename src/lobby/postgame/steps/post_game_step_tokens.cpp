#include "lobby/postgame/steps/post_game_step_tokens.hpp"

#include "base/text/format.hpp"
#include "common/localization/string_localized.hpp"
#include "common/settings/constants.hpp"
#include "display/info/modal_currency_info.hpp"
#include "features/progression/restoring/book_payout.hpp"
#include "lobby/postgame/queue/post_game_queue.hpp"
#include "lobby/postgame/rewards/modal_post_game_chests.hpp"

// The chests have paid with the round; the embers of its bingos by themselves.
std::vector<std::pair<const char*, int32_t>> PostGameStepTokens::sources() const {
    const Value& round = _bingoGameEndResult;
    int32_t inChests = BookPayout::tokensOf(OpenedChests(round, OpenedChests::afterARound).tokens), inBook = 0;
    for (const PostGameStep* step : _postGameQueue.listed()) inBook += step->ownTokens();
    const TabulonMLPtr& level = _postGameQueue.levelUpReward;
    return {{"record_bingos",
             BookPayout::tokensOf(round["payout"]) - inChests + BookPayout::tokensOf(round["payout_fire_cards"])},
            {"currency_chests", inChests},
            {"postgame_book", inBook},
            {"term_level", level ? BookPayout::tokensOf(*level) : 0}};
}

int32_t PostGameStepTokens::tokens() const {
    int32_t sum = 0;
    for (auto& [source, amount] : sources()) sum += amount;
    return sum;
}

std::vector<PostGameNews> PostGameStepTokens::news() {
    constexpr size_t mostLines = 3;
    std::vector<std::pair<const char*, int32_t>> paid = sources();
    std::erase_if(paid, [](const auto& source) { return source.second < 1; });
    bool fits = paid.size() <= mostLines;
    std::string from;
    for (auto& [source, amount] : paid) {
        if (!from.empty()) from += fits ? "\n" : ", ";
        from += StringLocalized(source).value().string();
        if (fits && paid.size() > 1) from += " " + Format::grouped(amount);
    }
    return {{"icons/token", tokens(), StringLocalized("currency_tokens").value(), from}};
}

void PostGameStepTokens::run(Action callback) {
    open<ModalCurrencyInfo>("modal_currency_info", callback, [this, callback](ModalCurrencyInfo& info) {
        info.initialize({.rowId = Constants::Currencies::BingoTokenId, .amount = tokens()});
        info.onClose.add(callback);
    });
}
