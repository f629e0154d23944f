#include "common/game/session.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/settings.hpp"
#include "data/ml/leaves/cell.hpp"
#include "data/ml/node.hpp"
#include "data/types/type_select.hpp"
#include "data/user/my_rows.hpp"
#include "data/user/user.hpp"
#include "net/pipeline/server_time.hpp"

// What the player who is signed in has, and can have today.

namespace {
int32_t bank(int32_t currency) {
    TabulonRowSet* currencies = Game::MyRows("currencies");
    return currencies ? currencies->getOrCreate(currency)->getInt("amount") : 0;
}
int32_t ownValue(std::string_view column) {
    TabulonRowPtr row = Game::Me() ? Game::Me()->personal() : nullptr;
    return row ? row->getInt(column) : 0;
}
}  // namespace

int32_t User::pinkTicketBank() {
    return bank(Constants::Currencies::PinkTicketId);
}
int32_t User::bingoTokenBank() {
    return bank(Constants::Currencies::BingoTokenId);
}
int32_t User::clubballBank() {
    return bank(Constants::Currencies::ClubBallId);
}

int32_t User::powerUpBank() {
    int32_t total = 0;
    for (TabulonRow& row : Game::MyRows("power_ups")) total += row.getInt("amount");
    return total;
}
int32_t User::powerupCountOfRarity(int32_t rarity) {
    int32_t total = 0;
    for (TabulonRow& row : Game::MyRows("power_ups"))
        if (rarity < 0 || row.getInt("rarity") == rarity) total += row.getInt("amount");
    return total;
}

bool User::hasDesignerPass() {
    constexpr int32_t season = 1;
    TabulonRowSet* seasons = Game::MyRows("event_seasons");
    TabulonRowPtr row = seasons ? seasons->get(season) : nullptr;
    return row && row->getInt("has_pass") > 0;
}

// Generic power-ups

TabulonMLPtr User::convertPowerupsToGeneric(const TabulonMLPtr& payout) {
    constexpr int32_t genericOfRarity[] = {6, 7, 8};  // currencies, from rarity 1
    TabulonMLPtr result = TabulonML::Make("[]");
    if (Helpers::settingInt("use_generic_powerups", 0) < 1) return result;

    bool several = dynamic_cast<TabulonMLNode*>(payout.get()) != nullptr;
    int32_t totals[3] = {};
    for (const TabulonMLPtr& token : several ? payout->tokens() : std::vector{payout}) {
        auto* cell = dynamic_cast<TabulonMLLeafCell*>(token.get());
        if (!cell) continue;
        int32_t amount = Convert::needInteger32(cell->target());
        int32_t id = Convert::integer32(cell->rowKey()).value_or(0);
        int32_t rarity = 0;
        if (cell->rowSet() == "power_ups") {
            TypeRowPtr powerUp = TypeSelect::Select("power_ups", id);
            rarity = powerUp ? powerUp->getInt("rarity") : 0;
        } else if (cell->rowSet() == "currencies" && id >= genericOfRarity[0] && id <= genericOfRarity[2]) {
            rarity = id - genericOfRarity[0] + 1;
        } else {
            result->merge(token);
        }
        if (rarity >= 1 && rarity <= 3) totals[rarity - 1] += amount;
    }

    for (size_t i = 0; i < 3; ++i) {
        if (totals[i] <= 0) continue;
        const Map cell = {
            {"type", "cell"},     {"rowSet", "currencies"}, {"rowKey", std::to_string(genericOfRarity[i])},
            {"column", "amount"}, {"operator", ">="},       {"target", std::to_string(totals[i])}};
        result->merge(TabulonML::Make(List{cell}));
    }
    return result;
}

// Each day

bool User::dailySpinReset() {
    return ownValue("daily_spin_reset") < ServerTime::Now();
}
bool User::dailyTickeBonus() {
    return ownValue("daily_ticket_reset") < ServerTime::Now() && ownValue("cur_daily_ticket_amount") > 0;
}

TabulonRowPtr User::getDailyRewardListener() {
    constexpr int32_t dailyReward = 8;
    TabulonRowSet* groups = Game::MyRows("login_reward_groups_2");
    return groups ? groups->where("type_id", "=", dailyReward)->first() : nullptr;
}
bool User::dailyRewardReset() {
    TabulonRowPtr reward = getDailyRewardListener();
    return !reward || reward->getInt("next_claim_time") < ServerTime::Now();
}
int32_t User::dailyRewardCoolDown() {
    TabulonRowPtr reward = getDailyRewardListener();
    return reward ? std::max(reward->getInt("next_claim_time") - ServerTime::Now(), 0) : 0;
}
