#include "base/value/contents.hpp"
#include "base/value/convert.hpp"
#include "common/base/chance.hpp"
#include "common/rules/feature_unlocks.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/constants_bingo.hpp"
#include "common/settings/settings.hpp"
#include "data/ml/features/feature_link.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "data/types/type_select.hpp"
#include "server/commands/command.hpp"
#include "server/commands/hearing.hpp"
#include "server/commands/liveops/booster.hpp"
#include "server/commands/puzzles/puzzles.hpp"
#include "server/commands/round/grading.hpp"
#include "server/commands/round/winnings.hpp"

// A round begins: the player pays, and the server says which prizes lie on his cards.
namespace {
bool isOpenTo(User& player, const TypeRow& row) {
    if (!row.getBool("active")) return false;
    return player.isDev() || !row.hasColumn("req_ml") || row.getZML("req_ml", 1, &player)->canAfford();
}

int32_t drawFrom(const TypeRow& row, std::string_view range) {
    Value ends = row.getJson(range);
    return Helpers::Random(Convert::needInteger32(ends[0]), Convert::needInteger32(ends[1]) + 1);
}

// Event items look like those of the event that is running.
Map itemsOfKind(int32_t id, int32_t amount, const RoundPlace& place) {
    constexpr int32_t eventsThread = 2;
    Map items{{"id", id}, {"amount", amount}, {"collectValue", 1}};
    if (id != Prizes::eventItemId) return items;
    items.set("collectValue", place.eventFactor);
    for (ScheduledOperation* event : OperationLink::current().operationsOfThread(eventsThread))
        if (TypeRowPtr theme =
                event->active() ? TypeSelect::Select("lo_reward_milestones", event->firstTypeId()) : nullptr)
            items.set("sprite", theme->getString("item_art"));
    return items;
}

void deal(CommandCall& call, OpenRound& round) {
    TypeRowPtr rates = round.place.rules->getRelationalTypeRow("drop_rates", "card_item_drop_rates");
    if (!rates) throw GameError("the room's rules name no drop rates");
    bool events = !round.place.story() || Helpers::IsFeatureUnlocked(Constants::FeatureUnlocks::EventsId);
    bool pieces = wantsPuzzlePieces(call), balls = Helpers::IsFeatureUnlocked(Constants::FeatureUnlocks::ClubsId);

    Map items;
    List bonusCells, puzzlePieces, clubBalls;
    auto lay = [](List& byCard, int32_t& total, int32_t count) {
        byCard.add(count);
        total += count;
    };
    for (int32_t card = 1; card <= round.place.cards; ++card) {
        Prizes own{.inkDrops = drawFrom(*rates, "ink_drops")};
        (events ? own.eventItems : own.inkDrops) += drawFrom(*rates, "milestone_items");
        List onCard;
        for (int32_t id : {Prizes::inkDropId, Prizes::eventItemId}) {
            if (*own.item(id) > 0) onCard.add(itemsOfKind(id, *own.item(id), round.place));
            *round.laid.item(id) += *own.item(id);
        }
        items.set(std::to_string(card), onCard);
        lay(bonusCells, round.laid.bonusCells, drawFrom(*rates, "bonus_cells"));
        lay(puzzlePieces, round.laid.puzzlePieces, pieces ? drawFrom(*rates, "puzzle_pieces") : 0);
        lay(clubBalls, round.laid.clubBalls, balls ? drawFrom(*round.place.rules, "club_ball_rates") : 0);
    }
    call.reply.set("itemsGenerated", items);
    call.reply.set("chosenBonusXP", bonusCells);
    call.reply.set("chosenPuzzlePieces", puzzlePieces);
    call.reply.set("chosenClubBalls", clubBalls);
}

void countWitchHats(const Value& hats, OpenRound& round) {
    if (!hats.ifList()) return;
    for (const Value& hat : *hats.ifList())
        for (const Value& item : listIn(hat["items"])) {
            TypeRowPtr kind = TypeSelect::Select("bingo_streak_witch_items", item["id"]);
            if (!kind) throw GameError("a witch's hat holds something unknown");
            int32_t* count = kind->id() == Constants::WitchHatItems::CollectionItemId
                                 ? round.laid.item(round.place.group->getInt("item_generation"))
                                 : round.laid.ofKind(kind->getInt("cell_prize"));
            if (count) ++*count;
        }
}

// Both kinds of planned rounds are off unless their setting says otherwise.
void plan(CommandCall& call, OpenRound& round) {
    constexpr int32_t allBalls = 75;
    Text ruleSet = round.place.rules->getString("ruleset");
    round.balls = round.place.rules->getInt("bingo_ball_amount");
    if (ruleSet == "0" || ruleSet == "BingosLeft" || round.balls < 1) round.balls = allBalls;

    bool hasOwnPlan = round.place.room->getInt("plan") != 0;
    if (!hasOwnPlan && Helpers::settingInt(Constants::Settings::FTUERiggedProgression) == 1)
        if (TypeRowPtr game = TypeSelect::Select("bingo_rigged_games")->where("round", "=", round.number)->first()) {
            round.balls = std::max(round.balls, game->getInt("game_balls_called"));
            return call.reply.set("rigged_game_type_id", game->id());
        }
    if (Helpers::settingInt(Constants::Settings::GameGrading) == 1) gradeRound(call, round.place);
}

void beginRound(CommandCall& call) {
    constexpr int64_t mostCards = 4;
    int64_t cards = call.number("cardAmount");
    call.need(cards >= 1 && cards <= mostCards);
    OpenRound round;
    round.place = placeOf(call.needRow("bingo_rooms", "bingoRoom"), static_cast<int32_t>(cards));
    call.need(isOpenTo(call.me(), *round.place.room) && isOpenTo(call.me(), *round.place.group));

    // Once this one has begun, his device no longer asks for what an earlier round or bonus game owes him.
    std::optional<OpenRound> cutOff = OpenRound::of(call);
    List owed = cutOff ? makeGood(call, *cutOff) : List();
    announce(call, MakingGood{owed});
    if (!owed.empty()) call.reply.set("pregame_payout", owed);
    call.need(call.charge(round.place.room->getRaw("cost_ml"), static_cast<float>(cards)));

    if (EventBooster::runs(call)) round.place.eventFactor = 2;

    TabulonRowPtr played = call.me()["stats"]->getOrCreate("games_played"), personal = call.me().personal();
    round.number = played->getInt("c") + 1;
    round.session = call.session;
    round.began = static_cast<int32_t>(call.now);
    round.dealt = static_cast<int32_t>(call.store.clock.latest());
    played->set("c", round.number);
    personal->set("active_game", round.number);
    personal->set("last_bingo_room", round.place.room->id());
    personal->set("last_bingo_card_amount", cards);
    personal->set("brightest_light", std::max(personal->getInt("brightest_light"), round.place.light()));
    personal->set("add_balls_uses", 0);

    deal(call, round);
    plan(call, round);
    announce(call, RoundBegan{round.place});
    countWitchHats(call.reply["witchHatData"], round);
    round.store(call);
    promiseToMakeGood(call, round);
}

// Once in a round.
void spendOnRound(CommandCall& call, int32_t currency, int32_t OpenRound::* spent) {
    constexpr int throwsHimOut = -1;
    OpenRound round = OpenRound::need(call, throwsHimOut);
    call.need(round.*spent == 0 && call.takeOne(currency), throwsHimOut);
    round.*spent = 1;
    round.store(call);
    promiseToMakeGood(call, round);
}

const Command beginCommands[] = {
    {"BingoGameBegin", beginRound},
    {"BingoGuarantee",
     [](CommandCall& call) { spendOnRound(call, Constants::Currencies::GuaranteedBingoId, &OpenRound::sureBingos); }},
    {"BingoEasyMode",
     [](CommandCall& call) { spendOnRound(call, Constants::Currencies::EasyRoundId, &OpenRound::easyRounds); }},
};
}  // namespace
