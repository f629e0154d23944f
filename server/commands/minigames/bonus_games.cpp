#include "server/commands/minigames/bonus_games.hpp"

#include "base/text/strings.hpp"
#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "common/rules/feature_unlocks.hpp"
#include "common/rules/payouts.hpp"
#include "common/settings/constants.hpp"
#include "data/types/type_select.hpp"
#include "server/commands/command.hpp"
#include "server/commands/hearing.hpp"
#include "server/commands/missions/deeds.hpp"
#include "server/commands/round/happenings.hpp"

// One game at a time. What was offered is kept in a row that no device can write, with what the player has won of it so
// far. If he leaves or is cut off, that is paid. Before his first prize he gets his ticket back, and the same game
// waits.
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

// That he is playing here: not one that waits, nor one that another device has begun since.
const BonusGame* playedGame(CommandCall& call) {
    TabulonRowPtr open = openGame(call);
    bool here = open->getInt("waits") == 0 && call.session >= open->getLong("session");
    return here ? gameOf(open->getInt("type")) : nullptr;
}

Value payoutOf(const BonusGame& game, const BonusGame::Prizes& won) {
    TabulonMLPtr payout = TabulonML::Make(List());
    for (int32_t id : won)  // one that is not in the tables any more must not keep him from all that he begins next
        if (TypeRowPtr prize = TypeSelect::Select(game.prizes, id)) payout->merge(prize->getZML("payout"));
    return payout->asArray();
}

// What his game would owe him if it broke off now.
Value owed(CommandCall& call) {
    const BonusGame* game = playedGame(call);
    if (!game) return List();
    TabulonRowPtr open = openGame(call);
    BonusGame::Prizes won = BonusGame::idsIn(open->getString("won"));
    if (!won.empty() || open->getInt("over") != 0) return payoutOf(*game, won);
    return Helpers::CreatePayoutZML("currencies", Constants::Currencies::MinigameId, "+=", 1)->asArray();
}

// The device asks for it at its next start.
void promise(CommandCall& call) {
    call.me().personal()->set("game_restore_items", Convert::text(owed(call)));
}

void countGame(CommandCall& call, const BonusGame& game, const Map& offer, const BonusGame::Prizes& won) {
    countDeed(call, "bonus_games");
    if (game.ended) game.ended(call, offer, won);
}

void breakOff(CommandCall& call, const BonusGame& game) {
    TabulonRowPtr open = openGame(call);
    BonusGame::Prizes won = BonusGame::idsIn(open->getString("won"));
    if (won.empty() && open->getInt("over") == 0) return open->set("waits", 1);
    open->set("type", 0);
    if (const Value offer = Json::read(open->getString("offer")); offer.ifMap())
        countGame(call, game, *offer.ifMap(), won);
}

const Hearing<MakingGood> makeGameGood([](CommandCall& call, const MakingGood& all) {
    const BonusGame* game = playedGame(call);
    if (!game) return;
    all.pay(call, owed(call));
    breakOff(call, *game);
    promise(call);
});

// The one that was dealt before and not played, unless its prizes have changed since.
const BonusGame* waitingGame(CommandCall& call) {
    TabulonRowPtr open = openGame(call);
    const BonusGame* game = open->getInt("waits") != 0 ? gameOf(open->getInt("type")) : nullptr;
    return game && open->getString("prizes") == TypeSelect::Select(game->prizes)->hash() ? game : nullptr;
}

// By chance, but nobody fails at a mission because its game never came.
const BonusGame& dealGame(CommandCall& call) {
    TypeTablePtr dealt =
        TypeTable::make("_bonus_games", call.definitions.rows("_bonus_games"))->filter([](const TypeRow& row) {
            return gameOf(row.id()) != nullptr;
        });
    TypeTablePtr wanted = dealt->filter([&](const TypeRow& row) { return isAskedFor(call, gameOf(row.id())->deed); });
    TypeRowPtr drawn = wanted->weightedRandom("weight");
    if (!drawn) drawn = dealt->weightedRandom("weight");
    call.need(drawn != nullptr);
    const BonusGame& game = *gameOf(drawn->id());
    Map offer;
    game.deal(call, offer);
    openGame(call)->set("type", game.type);
    openGame(call)->set("offer", Json::write(offer));
    openGame(call)->set("prizes", TypeSelect::Select(game.prizes)->hash());
    return game;
}

void startGame(CommandCall& call) {
    constexpr int noTicket = -1;
    call.needHimHere();
    call.need(Helpers::IsFeatureUnlocked(Constants::FeatureUnlocks::MinigameId));
    List earlier;
    announce(call, MakingGood{earlier});  // one that nobody has ended, as on another device
    call.need(call.takeOne(Constants::Currencies::MinigameId), noTicket);

    TabulonRowPtr open = openGame(call);
    const BonusGame* waiting = waitingGame(call);
    const BonusGame& game = waiting ? *waiting : dealGame(call);
    open->set("won", "[]");
    for (const char* flag : {"over", "waits"}) open->set(flag, 0);
    open->set("session", call.session);
    promise(call);

    call.reply.set("game_type", std::to_string(game.type));
    const Value offer = Json::read(open->getString("offer"));
    for (auto& [name, value] : *offer.ifMap()) call.reply.set(name, value);
}

struct Ending {
    const BonusGame& game;
    Map offer;
    BonusGame::Prizes won;
};

// What the device tells, if it can be so.
Ending needPossibleEnding(CommandCall& call) {
    TabulonRowPtr open = openGame(call);
    const BonusGame* game = playedGame(call);
    call.need(game && call.number("gameId") == game->type);
    Value offer = Json::read(open->getString("offer"));
    BonusGame::Prizes won;
    if (std::string_view ids = call.text("payoutIds"); !ids.empty())
        for (std::string_view id : Strings::split(ids, ",")) won.push_back(Convert::integer32(id).value_or(0));
    call.need(offer.ifMap() && game->canEnd(*offer.ifMap(), won));
    BonusGame::Prizes told = BonusGame::idsIn(open->getString("won"));
    call.need(open->getInt("over") != 0 ? won == told : won.size() >= told.size());
    return {*game, *offer.ifMap(), std::move(won)};
}

// Told with each prize, and before the player sees that he has lost.
void logGame(CommandCall& call) {
    Ending soFar = needPossibleEnding(call);
    TabulonRowPtr open = openGame(call);
    call.need(open->getInt("over") == 0);
    open->set("won", BonusGame::list(soFar.won));
    open->set("over", call.number("over") != 0 ? 1 : 0);
    if (open->getInt("over") != 0 && soFar.game.lost) soFar.game.lost(call, soFar.won, call.number("steps"));
    promise(call);
}

void endGame(CommandCall& call) {
    Ending end = needPossibleEnding(call);
    openGame(call)->set("type", 0);
    promise(call);
    call.reward(payoutOf(end.game, end.won));
    countGame(call, end.game, end.offer, end.won);
}

const Command bonusGameCommands[] = {
    {"MiniGameStart", startGame},
    {"MiniGameLog", logGame},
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
