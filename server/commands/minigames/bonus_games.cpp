#include "server/commands/minigames/bonus_games.hpp"

#include "base/text/strings.hpp"
#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "common/rules/feature_unlocks.hpp"
#include "common/settings/constants.hpp"
#include "data/types/type_select.hpp"
#include "server/commands/command.hpp"
#include "server/commands/missions/deeds.hpp"

// One game at a time: a new one ends what is left of the one before, without its prizes. What was offered is kept in a
// row that no device can write.
namespace {
std::vector<BonusGame>& games() {
    static std::vector<BonusGame> all;
    return all;
}

const BonusGame* gameOf(int32_t type) {
    for (const BonusGame& game : games())
        if (game.type == type) return &game;
    return nullptr;
}

TabulonRowPtr openGame(CommandCall& call) {
    return call.me()["_bonus_game"]->getOrCreate();
}

void startGame(CommandCall& call) {
    constexpr int noTicket = -1;
    call.need(Helpers::IsFeatureUnlocked(Constants::FeatureUnlocks::MinigameId));
    TabulonRowPtr tickets = call.me()["currencies"]->getOrCreate(Constants::Currencies::MinigameId);
    call.need(tickets->getInt("amount") > 0, noTicket);
    tickets->set("amount", tickets->getInt("amount") - 1);

    TypeTablePtr dealt =
        TypeTable::make("_bonus_games", call.definitions.rows("_bonus_games"))->filter([](const TypeRow& row) {
            return gameOf(row.id()) != nullptr;
        });
    TypeRowPtr drawn = dealt->weightedRandom("weight");
    call.need(drawn != nullptr);
    const BonusGame& game = *gameOf(drawn->id());
    Map offer;
    game.deal(call, offer);
    openGame(call)->set("type", game.type);
    openGame(call)->set("offer", Json::write(offer));

    call.reply.set("game_type", std::to_string(game.type));
    for (auto& [name, value] : offer) call.reply.set(name, value);
}

void endGame(CommandCall& call) {
    TabulonRowPtr open = openGame(call);
    const BonusGame* game = gameOf(open->getInt("type"));
    call.need(game && call.number("gameId") == game->type);
    Value offer = Json::read(open->getString("offer"));

    BonusGame::Prizes won;
    if (std::string_view ids = call.text("payoutIds"); !ids.empty())
        for (std::string_view id : Strings::split(ids, ",")) won.push_back(Convert::integer32(id).value_or(0));
    call.need(offer.ifMap() && game->canEnd(*offer.ifMap(), won));
    open->set("type", 0);

    TabulonMLPtr payout = TabulonML::Make(List());
    for (int32_t id : won) payout->merge(TypeSelect::Select(game->prizes, id)->getZML("payout"));
    call.reward(payout->asArray());
    countDeed(call, "bonus_games");
    if (game->ended) game->ended(call, *offer.ifMap(), won);
}

const Command bonusGameCommands[] = {
    {"MiniGameStart", startGame},
    {"MiniGameEnd", endGame},
};
}  // namespace

DealtGame::DealtGame(const BonusGame& game) {
    games().push_back(game);
}

Text BonusGame::list(const Prizes& ids) {
    List list;
    for (int32_t id : ids) list.add(id);
    return Json::write(list);
}

BonusGame::Prizes BonusGame::idsIn(const Value& list) {
    Prizes ids;
    Value read = Json::read(list.text());
    if (const List* all = read.ifList())
        for (const Value& id : *all) ids.push_back(Convert::integer32(id).value_or(0));
    return ids;
}
