#include "common/settings/constants.hpp"
#include "common/settings/constants_bingo.hpp"
#include "common/settings/settings.hpp"
#include "data/ml/tabulon_ml.hpp"
#include "data/types/type_select.hpp"
#include "server/commands/command.hpp"
#include "server/commands/hearing.hpp"
#include "server/commands/round/winnings.hpp"

// What helps a player in a round: power-ups, extra daubs, and his switches.
namespace {
int32_t prizeLaidBy(const TypeRow& powerUp) {
    using namespace Constants::CellPrizes;
    constexpr std::pair<std::string_view, int32_t> prizes[] = {{"chest", ChestId},
                                                               {"doubleXP", DoublePointsId},
                                                               {"bonusGame", MiniGameId},
                                                               {"doublePayout", DoublePayoutId},
                                                               {"instantWin", InstantWinId}};
    for (auto [method, prize] : prizes)
        if (powerUp.getString("use_method") == method) return prize;
    return 0;
}

void usePowerUp(CommandCall& call) {
    constexpr int32_t cellsToCharge = 24;  // on each card
    OpenRound round = OpenRound::need(call);
    TypeRowPtr powerUp = call.needRow("power_ups", "powerupTypeId");
    call.need(call.number("bingoRoomType") == round.place.room->id());
    call.began = round.began;

    List allowed = round.place.rules->getJsonList("active_powerups").value_or(List());
    int64_t uses = round.powerUps[powerUp->idText()].integer() + 1, allUses = 1;
    for (auto& [id, count] : round.powerUps) allUses += count.integer();
    call.need(std::ranges::count(allowed, Value(powerUp->id())) &&
              (powerUp->getInt("max") < 1 || uses <= powerUp->getInt("max")));
    call.need(allUses * round.place.rules->getInt("daubs_per_powerup") <= round.place.cards * cellsToCharge);

    // One that he turns out to have is taken, even when he would have paid.
    TabulonRowPtr stock = call.me()["power_ups"]->getOrCreate(powerUp->id());
    bool bought = stock->getInt("amount") < 1;
    if (bought)
        call.need(call.number("useInGameCost") == 1 && call.charge(powerUp->getRaw("cost_buy_in_game_ml")));
    else
        stock->set("amount", stock->getInt("amount") - 1);

    stock->set("used", stock->getInt("used") + 1);

    round.powerUps.set(powerUp->idText(), uses);
    if (int32_t* laid = round.laid.ofKind(prizeLaidBy(*powerUp))) *laid += round.place.cards;
    round.store(call);
    announce(call, PowerUpUsed{powerUp, bought});
}

// Payouts name power-ups of a rarity, or of any, as currencies. Nobody holds those: each becomes a power-up by chance.
void drawPowerUps(CommandCall& call) {
    constexpr int32_t ofAnyRarity = 9, usualWeights = 1;
    auto draw = [&](int32_t currency, const std::function<int32_t()>& rarity) {
        TabulonRowPtr owed = call.me()["currencies"]->get(currency);
        if (!owed || owed->getInt("amount") < 1) return;
        for (int32_t left = owed->getInt("amount"); left > 0; --left) {
            TypeRowPtr drawn =
                TypeSelect::Select("power_ups")->where("rarity", "=", rarity())->weightedRandom("weight");
            TabulonRowPtr stock = call.me()["power_ups"]->getOrCreate(drawn->id());
            stock->set("amount", stock->getInt("amount") + 1);
        }
        owed->set("amount", 0);
    };
    for (TypeRow& rarity : TypeSelect::Select("power_ups_rarities"))
        draw(rarity.getInt("currency"), [&] { return rarity.id(); });
    draw(ofAnyRarity, [] {
        return TypeSelect::Select("rarity_drop_weights")
            ->where("group_id", "=", usualWeights)
            ->weightedRandom("weight")
            ->getInt("rarity_id");
    });
}
const Hearing<Paid> turnIntoPowerUps([](CommandCall& call, const Paid&) { drawPowerUps(call); });

// Each purchase costs more than the last. Once in his life, while it is explained, he may ask for the one before the
// first, which is free.
void buyDaubs(CommandCall& call) {
    OpenRound round = OpenRound::need(call);
    TabulonRowPtr personal = call.me().personal();
    Text ruleSet = round.place.rules->getString("ruleset");
    call.need(call.number("bingoRoomTypeId") == round.place.room->id() &&
              (ruleSet == "2" || ruleSet == "BallsLeftWithAddMore"));
    call.need(Helpers::settingZML(Constants::Settings::AdditionalDaubUnlockML, 1)->canAfford());
    if (call.number("costFuncValue") == -1) {
        call.need(!personal->getBool("free_daubs_taken"));
        return personal->set("free_daubs_taken", 1);
    }

    int32_t uses = personal->getInt("add_balls_uses");
    call.need(call.number("costFuncValue") == round.daubsBought &&
              uses < Helpers::settingInt("add_more_balls_limit", 0));
    call.need(call.charge(round.priceOfDaubs(), static_cast<float>(round.daubsBought)));
    personal->set("add_balls_uses", uses + 1);
    ++round.daubsBought;
    ++round.shotsPending;
    round.store(call);
    promiseToMakeGood(call, round);
}

bool setSwitch(CommandCall& call, std::string_view parameter, const Text& column) {
    bool on = call.number(parameter) != 0;
    call.me().personal()->set(column, on ? 1 : 0);
    return on;
}

void toggleAutoPlay(CommandCall& call) {
    if (!setSwitch(call, "setAutoPlay", "auto_play")) return;
    TabulonMLPtr level = Helpers::settingZML("auto_play_level");
    call.need(Helpers::settingBool("auto_play", false) && level && level->canAfford());
}

const Command helpCommands[] = {
    {"PowerUpsUse", usePowerUp},
    {"PowerUpsConvert", drawPowerUps},
    {"PowerUpsAutoSet",
     [](CommandCall& call) { call.reply.set("active", setSwitch(call, "auto", "auto_power_up") ? 1 : 0); }},
    {"BingoGameAdditionalDaubs", buyDaubs},
    {"BingoAutoPlayToggle", toggleAutoPlay},
    {"BingoSetFastForwardSetting", [](CommandCall& call) { setSwitch(call, "fast_forward", "fast_forward_enabled"); }},
};
}  // namespace
