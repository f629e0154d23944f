#include "server/commands/round/open_round.hpp"

#include <cmath>

#include "base/value/convert.hpp"
#include "base/value/json.hpp"
#include "common/settings/constants.hpp"
#include "common/settings/constants_bingo.hpp"
#include "common/settings/settings.hpp"
#include "data/types/type_select.hpp"
#include "server/commands/command.hpp"

namespace {
template <class Record>
struct Counted {
    const char* name;
    int32_t Record::* count;
};

constexpr Counted<Prizes> prizeCounts[] = {{"ink_drops", &Prizes::inkDrops},
                                           {"event_items", &Prizes::eventItems},
                                           {"chests", &Prizes::chests},
                                           {"bonus_games", &Prizes::bonusGames},
                                           {"club_balls", &Prizes::clubBalls},
                                           {"puzzle_pieces", &Prizes::puzzlePieces},
                                           {"bonus_cells", &Prizes::bonusCells},
                                           {"instant_wins", &Prizes::instantWins},
                                           {"double_points", &Prizes::doublePoints},
                                           {"double_payouts", &Prizes::doublePayouts}};
constexpr Counted<CardDeeds> deedCounts[] = {{"corner_bingos", &CardDeeds::cornerBingos},
                                             {"diagonal_bingos", &CardDeeds::diagonalBingos},
                                             {"instant_wins", &CardDeeds::instantWins},
                                             {"double_bingo_cards", &CardDeeds::doubleBingoCards},
                                             {"daubs_b", &CardDeeds::daubsB},
                                             {"daubs_o", &CardDeeds::daubsO},
                                             {"prizes", &CardDeeds::prizes}};
constexpr Counted<OpenRound> roundCounts[] = {{"number", &OpenRound::number},
                                              {"balls", &OpenRound::balls},
                                              {"bingos", &OpenRound::bingos},
                                              {"blackouts", &OpenRound::blackouts},
                                              {"points", &OpenRound::points},
                                              {"sure_bingos", &OpenRound::sureBingos},
                                              {"easy_rounds", &OpenRound::easyRounds},
                                              {"glasses", &OpenRound::glasses},
                                              {"daubs_bought", &OpenRound::daubsBought},
                                              {"began", &OpenRound::began},
                                              {"dealt", &OpenRound::dealt},
                                              {"called", &OpenRound::called},
                                              {"daubs", &OpenRound::daubs},
                                              {"shots_pending", &OpenRound::shotsPending}};

// Each count with its column of the player's row "_round".
template <class Round, class Call>
void eachCount(Round& round, Call call) {
    for (auto [name, count] : roundCounts) call(name, round.*count);
    for (auto [name, count] : deedCounts) call(std::string("did_") + name, round.deeds.*count);
    for (auto [name, count] : prizeCounts) {
        call(std::string("laid_") + name, round.laid.*count);
        call(std::string("found_") + name, round.found.*count);
    }
}

TabulonRowPtr roundRow(CommandCall& call) {
    return call.me()["_round"]->getOrCreateKey("");
}

TypeRowPtr scoringOf(const RoundPlace& place) {
    return place.room->getRelationalTypeRow("scoring_id", "bingo_room_scoring");
}
}  // namespace

int32_t RoundPlace::multiplier() const {
    if (!Helpers::settingBool("reward_multiplier_active", false)) return 1;
    return static_cast<int32_t>(std::ceil(rules->getFloat("overall_multiplier")));
}

RoundPlace placeOf(TypeRowPtr room, int32_t cards) {
    RoundPlace place{room, room->getRelationalTypeRow("group_id", "bingo_room_groups"),
                     room->getRelationalTypeRow("room_rules_id", "bingo_room_rules"), cards};
    if (!place.group || !place.rules || !scoringOf(place))
        throw GameError("room " + room->idText().string() + " lacks rows");
    return place;
}

int32_t* Prizes::item(int64_t id) {
    return id == inkDropId ? &inkDrops : id == eventItemId ? &eventItems : nullptr;
}

int32_t* Prizes::ofKind(int32_t prize) {
    using namespace Constants::CellPrizes;
    switch (prize) {
        case ChestId:
        case ChestWitchHat:
            return &chests;
        case ClubBallId:
        case ClubBallWitchHat:
            return &clubBalls;
        case BonusPointsId:
        case BonusPointslWitch:
            return &bonusCells;
        case MiniGameId:
            return &bonusGames;
        case InstantWinId:
            return &instantWins;
        case DoublePointsId:
            return &doublePoints;
        case DoublePayoutId:
            return &doublePayouts;
    }
    return nullptr;
}

int64_t Prizes::total() const {
    int64_t sum = 0;
    for (auto [name, count] : prizeCounts) sum += this->*count;
    return sum;
}

bool Prizes::keepTo(const Prizes& laid, int64_t most) {
    int64_t before = total();
    for (auto [name, count] : prizeCounts) {
        this->*count = static_cast<int32_t>(std::min<int64_t>({this->*count, laid.*count, most}));
        most -= this->*count;
    }
    return total() == before;
}

std::optional<OpenRound> OpenRound::of(CommandCall& call) {
    TabulonRowPtr row = roundRow(call);
    TypeRowPtr room = row->getInt("room") ? TypeSelect::Select("bingo_rooms", row->getInt("room")) : nullptr;
    if (!room) return {};
    OpenRound round;
    round.place = placeOf(room, row->getInt("cards"));
    round.place.eventFactor = row->getInt("event_factor");
    round.session = row->getLong("session");
    eachCount(round, [&](std::string_view column, int32_t& count) { count = row->getInt(column); });
    if (Value uses = Json::read(row->getString("power_ups")); uses.ifMap()) round.powerUps = *uses.ifMap();
    return round;
}

OpenRound OpenRound::need(CommandCall& call, int code) {
    std::optional<OpenRound> round = of(call);
    call.need(round && round->mayBeTouched(call), code);
    return *round;
}

// One device may sign in again in the middle of a round, when its player connects an account.
bool OpenRound::mayBeTouched(const CommandCall& call) const {
    return call.session >= session;
}

void OpenRound::store(CommandCall& call) const {
    TabulonRowPtr row = roundRow(call);
    row->set("room", place.room->id());
    row->set("cards", place.cards);
    row->set("event_factor", place.eventFactor);
    row->set("session", session);
    row->set("power_ups", Convert::text(powerUps));
    eachCount(*this, [&](std::string_view column, int32_t count) { row->set(Text(column), count); });
}

// The glasses count rounds, unless he has them for a time.
void OpenRound::close(CommandCall& call, bool usesUpGlasses) const {
    roundRow(call)->set("room", 0);
    TabulonRowPtr personal = call.me().personal();
    if (usesUpGlasses && personal->getLong("daub_highlight_end") <= call.now)
        call.takeOne(Constants::Currencies::DaubHighlighterId);
    personal->set("active_game", 0);
    personal->set("game_restore_payout", "[]");
    personal->set("game_restore_items", "[]");
}

int64_t OpenRound::mostWithoutBalls(CommandCall& call) const {
    constexpr int32_t byAPowerUp = 2, byTheStreak = 3;
    int64_t onACard = call.me()["_streak_round"]->getOrCreate()->getInt("streak") != 0 ? byTheStreak : 0;
    for (auto& [id, uses] : powerUps) onACard += byAPowerUp * uses.integer();
    return onACard;
}

// A ball comes no oftener than each second, and is on a card once. What he buys comes when there are no more. Only the
// server's clock counts: the moments that a device tells may lie before the round, or as far apart as it likes.
int32_t OpenRound::mostDaubs(CommandCall& call) const {
    int64_t seconds = call.store.clock.latest() - dealt;
    if (seconds < 1) return 0;  // his game has not even opened the room
    int64_t onACard = seconds + mostWithoutBalls(call);
    return place.cards * static_cast<int32_t>(std::min<int64_t>(onACard, cellsOnACard));
}

int32_t OpenRound::leastBalls(CommandCall& call) const {
    return daubs / place.cards - static_cast<int32_t>(std::min<int64_t>(mostWithoutBalls(call), cellsOnACard));
}

Value OpenRound::priceOfDaubs() const {
    TypeRowPtr price = TypeSelect::Select("bingo_room_additional_daub_costs",
                                          std::max(place.rules->getInt("bingo_room_additional_daub_costs"), 1));
    if (!price) throw GameError("the room's rules name no price for extra daubs");
    return price->getRaw("cost_ml");
}

int32_t OpenRound::usualBalls() const {
    return std::clamp(place.rules->getInt("bingo_ball_amount"), 1, std::max(balls, 1));
}

double OpenRound::ballsPlayed() const {
    return std::min(1.0, static_cast<double>(called) / usualBalls());
}

double OpenRound::played() const {
    constexpr double allBalls = 75, bingosOnACard = 1.5;
    double prizesToExpect = std::max(1.0, laid.total() * usualBalls() / allBalls);
    return std::min(1.0, std::max({ballsPlayed(), static_cast<double>(found.total()) / prizesToExpect,
                                   bingos / (bingosOnACard * place.cards)}));
}

int32_t OpenRound::mostBingosOnACard() const {
    int32_t limit = Helpers::settingInt(Constants::Settings::BingosPerCard);
    return (limit > 0 ? limit : patterns) + laid.instantWins / place.cards;
}

// Relative rules pay by the moment, which the server cannot know.
int64_t OpenRound::mostPoints(int64_t daubed, int64_t claimed, int64_t fullCards) const {
    TypeRowPtr scoring = scoringOf(place);
    if (scoring->getString("class") == "ScoreRulesRelative") return INT32_MAX;
    int64_t best = 0;
    for (auto& [count, value] : scoring->getJsonDictionary("bingo_values").value_or(Map()))
        best = std::max(best, Convert::integer(value).value_or(0));
    int64_t plain = daubed * scoring->getInt("daub") + claimed * best + fullCards * scoring->getInt("blackout_bingo") +
                    int64_t{laid.instantWins} * scoring->getInt("instant_win");
    return plain * std::llround(std::ceil(place.rules->getFloat("overall_multiplier"))) +
           std::min<int64_t>(laid.bonusCells, daubed) * scoring->getInt("bonus");
}

int32_t OpenRound::perfectBonus() const {
    constexpr int32_t ofRelativeRules = 2000;
    TypeRowPtr scoring = scoringOf(place);
    int32_t bonus =
        scoring->getString("class") == "ScoreRulesRelative" ? ofRelativeRules : scoring->getInt("perfect_daub");
    return bonus * static_cast<int32_t>(std::ceil(place.rules->getFloat("overall_multiplier")));
}
